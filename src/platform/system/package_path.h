#pragma once

#include <string>
#include <string_view>

namespace engine {

// "jar:file://ARCHIVE!/ENTRY": a file inside the application's package, a zip archive. Both paths are taken
// as they stand.
bool IsPackagePath(std::string_view path);
// Raises the engine's errors.
std::string ReadPackageFile(const std::string& path);

}  // namespace engine
