#pragma once

#include <string>
#include <string_view>

namespace game {

// MD5 as 32 lower-case hexadecimal digits. The file form raises the engine's errors and runs on any thread.
std::string Md5Text(std::string_view bytes);
std::string Md5TextOfFile(const std::string& path);

}  // namespace game
