#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Texts inside URLs.
namespace engine {

// Form style: a blank becomes "+", and what means something in a URL an escape in lower case.
std::string EscapeForm(std::string_view text);
std::string UnescapeForm(std::string_view text);

// Leaves reserved characters and escapes alone: only what no URL may hold is escaped.
std::string EscapeUri(std::string_view text);
// A value inside a URL: whatever could end it there is escaped too.
std::string EscapeUriPart(std::string_view text);
std::string UnescapeUri(std::string_view text);

// What follows the "?" of a URL: decoded names and values, in order.
std::vector<std::pair<std::string, std::string>> ReadQuery(std::string_view url);

}  // namespace engine
