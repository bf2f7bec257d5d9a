#pragma once

#include <string_view>
#include <vector>

namespace engine {

// Letters of the East, from Thai on. Their lines don't break at blanks alone.
bool HasEasternLetters(std::u16string_view text);

// Where lines may begin in a text with such letters: true for each unit that may. Words of other letters are
// left whole; they end at blanks.
std::vector<bool> FindEasternBreaks(std::u16string_view text);

}  // namespace engine
