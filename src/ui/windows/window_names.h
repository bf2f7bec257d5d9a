#pragma once

#include <string>
#include <string_view>

namespace game {

inline constexpr std::string_view WINDOW_END = "_uiwindow";
inline constexpr std::string_view SCENE_END = "_scene";

// Removes every occurrence of the part.
inline std::string Without(std::string text, std::string_view part) {
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

// "[3]buy_btn" becomes "buy_btn".
inline std::string WithoutBrackets(std::string text) {
    for (size_t open = text.find('['); open != std::string::npos; open = text.find('[', open)) {
        const size_t close = text.find(']', open);
        if (close == std::string::npos) break;
        text.erase(open, close - open + 1);
    }
    return text;
}

// The plugin that a window belongs to.
inline std::string WithoutWindowEnd(std::string name) {
    return Without(std::move(name), WINDOW_END);
}

}  // namespace game
