#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// JSON written member by member, each followed by a comma; the caller writes the braces and removes the last
// comma.
namespace game::Util {

// The values go in as they are: EscapeJson what comes from outside.
void AddJsonString(std::string& ab, std::string_view key, std::string_view value);
void AddJsonInt(std::string& ab, std::string_view key, int32_t value);
void AddJsonLong(std::string& ab, std::string_view key, int64_t value);
void AddJsonFloat(std::string& ab, std::string_view key, float value);
void AddJsonBool(std::string& ab, std::string_view key, bool value);

// Any bytes as the inside of a JSON string. What is no UTF-8 becomes the replacement character.
std::string EscapeJson(std::string_view text);

// Up to seven digits: 1, 0.25, 1E+10.
std::string FloatText(float value);

}  // namespace game::Util
