#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// All bytes of a file; none when there is no such file. Any other failure is raised, so that an unreadable
// file is never mistaken for a missing one.
std::optional<std::string> ReadFile(const std::string& path);

// Replaces a file as a whole: readers, a kill or a full disk see the old content or the new, never a part.
// The folder must exist. `mode` is for files that hold something private.
void WriteFile(const std::string& path, std::string_view bytes, unsigned mode = 0666);

}  // namespace engine
