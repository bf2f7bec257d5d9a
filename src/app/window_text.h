#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// What a finger can touch: a widget, or a button that a tool draws over the game.
struct Touchable {
    engine::Vector2 place;  // in pixels of the screen
    bool is_widget = false;
    engine::Ref<engine::SceneObject> widget;  // may be gone
    engine::Vector2 drag;                     // for scroll keys: the drag from that point

    bool IsThere() const { return !is_widget || (widget && widget->IsActive()); }
};

// A window as lines of text: each label about where it stands on the screen, buttons, switches and fields
// marked as such.
struct WindowText {
    struct Style {
        int columns = 74;
        bool is_coloured = false;
        int first_key = 0;       // the number before the first button or field; 0: no numbers
        bool is_behind = false;  // another window may cover what is here: numbers for the rest only
        const engine::SceneObject* pressed = nullptr;
    };

    WindowText() = default;
    WindowText(const engine::SceneObject& window, const Style& style);

    std::vector<std::string> lines;
    std::vector<Touchable> touchables;  // those with numbers, in reading order
    bool has_marks = false;             // places in the scene are among them
};

// The texts and buttons that tools draw over the game. In the order of their places.
WindowText ToolText(const WindowText::Style& style);

// Letters of the East take two columns, colours none.
int ColumnsOf(std::string_view text);
// As much of a line as fits, colours included.
std::string FirstColumns(const std::string& line, int columns);
// With a border.
std::vector<std::string> Framed(const std::vector<std::string>& lines, const WindowText::Style& style);

}  // namespace game
