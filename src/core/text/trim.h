#pragma once

#include <algorithm>
#include <string_view>

namespace game {

// Without the blanks at both ends.
inline std::string_view Trim(std::string_view text) {
    constexpr const char* kBlanks = " \t\r\n";
    const size_t first = std::min(text.find_first_not_of(kBlanks), text.size());
    return text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

}  // namespace game
