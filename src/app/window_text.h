#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// A window as lines of text: each label about where it stands on the screen, buttons and fields marked as
// such.
struct WindowText {
    struct Style {
        int columns = 74;
        bool is_coloured = false;
        int first_key = 0;  // the number before the first button or field; 0: no numbers
        const engine::SceneObject* pressed = nullptr;
    };

    WindowText(const engine::SceneObject& window, const Style& style);

    std::vector<std::string> lines;
    std::vector<engine::Ref<engine::SceneObject>> touchables;  // in reading order
};

// Letters of the East take two columns, colours none.
int ColumnsOf(std::string_view text);
// As much of a line as fits, colours included.
std::string FirstColumns(const std::string& line, int columns);
// With a border.
std::vector<std::string> Framed(const std::vector<std::string>& lines, const WindowText::Style& style);

}  // namespace game
