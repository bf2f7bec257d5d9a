#pragma once

#include <string>
#include <string_view>

namespace engine {

// Where the part begins at or behind the place; npos when it doesn't. However long both are, this takes about
// as long as a look through the text, where the standard library compares the whole part at each place.
size_t FindPart(std::string_view text, std::string_view part, size_t from = 0);

// The text with the one part in place of the other wherever that stands. An empty part stands nowhere.
std::string Replaced(std::string_view text, std::string_view part, std::string_view by);

}  // namespace engine
