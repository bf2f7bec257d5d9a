#pragma once

#include <string>
#include <string_view>

// Texts inside URLs.
namespace game::Util {

// Form style: a blank becomes "+", and what means something in a URL an escape in lower case.
std::string EscapeForm(std::string_view text);
std::string UnescapeForm(std::string_view text);

// Leaves reserved characters and escapes alone: only what no URL may hold is escaped.
std::string EscapeUri(std::string_view text);
std::string UnescapeUri(std::string_view text);

}  // namespace game::Util
