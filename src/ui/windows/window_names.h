#pragma once

#include <string>
#include <string_view>

namespace game {

inline constexpr std::string_view WINDOW_END = "_uiwindow";
inline constexpr std::string_view SCENE_END = "_scene";

// Every occurrence goes.
inline std::string Without(std::string text, std::string_view part) {
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

// The plugin that a window belongs to.
inline std::string WithoutWindowEnd(std::string name) {
    return Without(std::move(name), WINDOW_END);
}

}  // namespace game
