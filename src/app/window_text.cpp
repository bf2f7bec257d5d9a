#include "app/window_text.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/system/utf16.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_root.h"
#include "ui/input/on_click_handle.h"
#include "ui/lists/zr_scroll_view.h"
#include "ui/text/native_edit_box.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::UILabel;
using engine::Vector3;

constexpr float kSameLine = 24;   // units of the screen between what still stands on one line
constexpr float kParagraph = 90;  // and between what an empty line divides

struct Piece {
    Vector3 place;  // in the window
    std::string text;
    SceneObject* touchable = nullptr;
    bool is_field = false;
};

// "buy_oil_btn" for who has no better name.
std::string Spoken(std::string name) {
    if (name.ends_with("_btn")) name.resize(name.size() - 4);
    std::ranges::replace(name, '_', ' ');
    return name;
}

// Where the player sees a widget, in the world. The content of a scroll view lies elsewhere, in front of a
// camera of its own; none for what is scrolled out of view.
std::optional<Vector3> SeenPlace(SceneObject& widget, Vector3 place) {
    const auto* scroll = widget.GetAbove<ZRScrollView>();
    const engine::Camera* camera = scroll ? scroll->GetCamera() : nullptr;
    const auto* whole = UICameraManeger::GetInstance().GetUICameraByTrans(&widget.GetTransform());
    if (!camera || !whole) return place;
    const Vector3 in_view = camera->WorldToViewport(place);
    if (in_view.x < 0 || in_view.x > 1 || in_view.y < 0 || in_view.y > 1) return std::nullopt;
    return whole->ScreenToWorld(camera->WorldToScreen(place));
}

std::vector<Piece> PiecesOf(const SceneObject& window) {
    std::vector<Piece> pieces;
    auto add = [&](SceneObject& widget, const Vector3& place, std::string text, SceneObject* touchable,
                   bool is_field) {
        const std::optional<Vector3> seen = SeenPlace(widget, place);
        if (!seen) return;
        // Some texts come from other players: none may give the terminal orders.
        std::erase_if(text, [](char letter) {
            return (letter >= 0 && letter < ' ' && letter != '\n') || letter == 127;
        });
        pieces.push_back({window.GetTransform().PointToLocal(*seen), std::move(text), touchable, is_field});
    };
    for (auto* button : window.GetAllBelow<OnClickHandle>()) {
        const auto* label = button->Owner().GetBelow<UILabel>();
        std::string text = label ? label->VisibleText() : "";
        add(button->Owner(), button->GetTransform().Position(), text.empty() ? Spoken(button->Name()) : text,
            &button->Owner(), false);
    }
    for (auto* input : window.GetAllBelow<engine::UIInput>()) {
        std::string text = input->label ? input->label->Text() : "";
        add(input->Owner(), input->GetTransform().Position(), text.empty() ? input->DefaultText() : text,
            &input->Owner(), true);
    }
    for (auto* label : window.GetAllBelow<UILabel>()) {
        if (label->Text().empty() || label->Owner().GetAbove<OnClickHandle>() ||
            label->Owner().GetAbove<engine::UIInput>())
            continue;
        const auto corners = label->WorldCorners();
        add(label->Owner(), (corners[0] + corners[2]) * 0.5f, label->VisibleText(), nullptr, false);
    }
    std::ranges::stable_sort(pieces, [](const Piece& a, const Piece& b) { return a.place.y > b.place.y; });
    for (auto line = pieces.begin(); line != pieces.end();) {
        const auto end = std::find_if(line, pieces.end(), [&](const Piece& piece) {
            return line->place.y - piece.place.y > kSameLine;
        });
        std::stable_sort(line, end, [](const Piece& a, const Piece& b) { return a.place.x < b.place.x; });
        for (auto piece = line; piece != end; ++piece)
            piece->place.y = line->place.y;
        line = end;
    }
    return pieces;
}

std::vector<std::string> Wrap(const std::string& text, int columns) {
    std::vector<std::string> lines(1);
    std::string word;
    auto end_word = [&] {
        const int room = columns - ColumnsOf(lines.back());
        if (!lines.back().empty() && ColumnsOf(word) + 1 > room) lines.emplace_back();
        if (!lines.back().empty()) lines.back() += ' ';
        lines.back() += std::exchange(word, {});
    };
    for (const char letter : text) {
        if (letter != ' ' && letter != '\n') {
            word += letter;
            continue;
        }
        // Blanks that were put there to keep things apart stay.
        if (!word.empty())
            end_word();
        else if (letter == ' ' && ColumnsOf(lines.back()) < columns)
            lines.back() += ' ';
        if (letter == '\n') lines.emplace_back();
    }
    if (!word.empty()) end_word();
    return lines;
}

const SceneObject* EditedField() {
    const SceneObject* edited = NativeEditBox::Edited();
    return edited ? edited : engine::UICamera::SelectedObject();
}

std::string Coloured(const std::string& text, const char* code, const WindowText::Style& style) {
    return style.is_coloured ? std::string("\033[") + code + "m" + text + "\033[0m" : text;
}

}  // namespace

int ColumnsOf(std::string_view text) {
    int columns = 0;
    bool in_colour = false;
    for (const char16_t unit : engine::ToUtf16(text)) {
        if (unit == '\033') in_colour = true;
        // The halves of a surrogate pair make two columns together.
        if (!in_colour)
            columns += engine::IsWide(unit) && !engine::IsHighSurrogate(unit) && !engine::IsLowSurrogate(unit)
                           ? 2
                           : 1;
        if (unit == 'm') in_colour = false;
    }
    return columns;
}

std::string FirstColumns(const std::string& line, int columns) {
    if (ColumnsOf(line) <= columns) return line;
    std::string fitting;
    int used = 0;
    for (size_t at = 0; at < line.size();) {
        size_t end = at + 1;
        const bool is_colour = line[at] == '\033';
        if (is_colour)
            end = std::min(line.find('m', at), line.size() - 1) + 1;
        else
            while (end < line.size() && (line[end] & 0xC0) == 0x80)
                ++end;
        const std::string letter = line.substr(at, end - at);
        if (!is_colour) used += ColumnsOf(letter);
        if (is_colour || used <= columns) fitting += letter;
        at = end;
    }
    return fitting;
}

WindowText::WindowText(const SceneObject& window, const Style& style) {
    const auto* root = window.GetAbove<engine::UIRoot>();
    const float width = root ? static_cast<float>(root->manualWidth) : 750;
    std::string line;
    float line_y = 0;
    auto end_line = [&] {
        if (!line.empty()) lines.push_back(std::exchange(line, {}));
    };
    for (const Piece& piece : PiecesOf(window)) {
        if (piece.place.y != line_y) {
            end_line();
            if (!lines.empty() && line_y - piece.place.y > kParagraph) lines.emplace_back();
            line_y = piece.place.y;
        }
        std::string text = piece.text;
        const char* colour = nullptr;
        if (piece.touchable) {
            const std::string key =
                style.first_key > 0
                    ? std::to_string(style.first_key + static_cast<int>(touchables.size())) + ": "
                    : " ";
            touchables.emplace_back(piece.touchable);
            text = piece.is_field
                       ? "[" + key + text +
                             std::string(static_cast<size_t>(std::max(24 - ColumnsOf(text), 1)), '_') + "]"
                       : "[" + key + text + " ]";
            const bool is_lit = piece.touchable == (piece.is_field ? EditedField() : style.pressed);
            colour = is_lit ? "1;30;42" : piece.is_field ? "4" : "7";
        }
        const std::vector<std::string> parts = piece.touchable && ColumnsOf(text) <= style.columns
                                                   ? std::vector<std::string>{text}
                                                   : Wrap(text, style.columns);
        for (const std::string& part : parts) {
            if (parts.size() > 1) end_line();
            const int own = ColumnsOf(part);
            const float middle = (0.5f + piece.place.x / width) * static_cast<float>(style.columns);
            int column = std::clamp(static_cast<int>(std::lround(middle)) - own / 2, 0,
                                    std::max(style.columns - own, 0));
            const int used = ColumnsOf(line);
            if (used > 0 && column < used + 2) column = used + 2;
            if (used > 0 && column + own > style.columns) {
                end_line();
                column = 0;
            }
            line.append(static_cast<size_t>(column - ColumnsOf(line)), ' ');
            line += colour ? Coloured(part, colour, style) : part;
        }
        if (parts.size() > 1) end_line();
    }
    end_line();
}

std::vector<std::string> Framed(const std::vector<std::string>& lines, const WindowText::Style& style) {
    std::string bar;
    for (int i = 0; i < style.columns + 2; ++i)
        bar += "─";
    const std::string side = Coloured("│", "2", style);
    std::vector<std::string> framed{Coloured("╭" + bar + "╮", "2", style)};
    for (const std::string& line : lines) {
        const int room = std::max(style.columns - ColumnsOf(line), 0);
        framed.push_back(side + " " + line + std::string(static_cast<size_t>(room), ' ') + " " + side);
    }
    framed.push_back(Coloured("╰" + bar + "╯", "2", style));
    return framed;
}

}  // namespace game
