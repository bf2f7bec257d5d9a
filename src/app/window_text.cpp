/*
 * Turns a live window into lines of text for a terminal and notes where a finger has to go for
 * each numbered button. A window is first cut into pieces (text, place, touch point), which are
 * put into reading order and levelled into lines; the constructor then sets each piece at a column
 * that matches its place across the window. What tools draw over the game takes a shorter way to
 * the same result. Places are in units of the window, touch points in pixels and widths of text in
 * terminal columns, so the three must not be mixed. Key numbers are counted from the list of
 * touchables: a target has to be pushed before its key is written.
 */
#include "app/window_text.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/drawing/immediate_gui.h"
#include "platform/engine/screen.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_root.h"
#include "platform/toolkit/ui_scroll_view.h"
#include "ui/input/on_click_handle.h"
#include "ui/input/on_press_handle.h"
#include "ui/input/on_ui_event_handle.h"
#include "ui/lists/zr_scroll_view.h"
#include "ui/text/native_edit_box.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::UILabel;
using engine::Vector3;

// Measured from the highest piece of a line, not from the neighbour: with pieces at 100, 80 and 70
// the first two share a line, and the third, 30 below the first, begins a new one.
constexpr float kSameLine = 24;   // units of the screen between what still stands on one line
constexpr float kParagraph = 90;  // and between what an empty line divides

struct Piece {
    Vector3 place;  // in the window
    std::string text;
    SceneObject* touchable = nullptr;
    bool is_field = false;
    // Where the finger goes down. For a scroll key this is the start of its drag, not the corner
    // where the key is printed.
    engine::Vector2 on_screen;
    engine::Vector2 drag;
};

// "buy_oil_btn" for who has no better name.
std::string Spoken(std::string name) {
    // The ending has to go while the underscores are still there: "buy_oil_btn" becomes "buy_oil"
    // and then "buy oil".
    if (name.ends_with("_btn")) name.resize(name.size() - 4);
    std::ranges::replace(name, '_', ' ');
    return name;
}

// Where the player sees a widget. The content of a scroll view lies elsewhere in the world, in front of a
// camera of its own; none for what is scrolled out of view.
struct Seen {
    Vector3 in_world;
    engine::Vector2 on_screen;
};
std::optional<Seen> SeenPlace(SceneObject& widget, Vector3 place) {
    const auto* scroll = widget.GetAbove<ZRScrollView>();
    const engine::Camera* camera = scroll ? scroll->GetCamera() : nullptr;
    const auto* whole = UICameraManeger::GetInstance().GetUICameraByTrans(&widget.GetTransform());
    // Without a camera for the window no pixel can be worked out; the piece keeps its place, and
    // its touch point stays at the default.
    if (!whole) return Seen{place, {}};
    const Vector3 screen = (camera ? camera : whole)->WorldToScreen(place);
    const auto* panel = widget.GetAbove<engine::UIPanel>();
    // A plain scroll view cuts by its panel, one with a camera by that camera's viewport, which is
    // tested below.
    if (!camera && panel && !panel->Shows(place)) return std::nullopt;
    if (!camera) return Seen{place, {screen.x, screen.y}};
    // Viewport coordinates run from 0 to 1 over the camera's part of the screen, so x = 1.2 lies
    // past the right edge and is left out.
    const Vector3 in_view = camera->WorldToViewport(place);
    if (in_view.x < 0 || in_view.x > 1 || in_view.y < 0 || in_view.y > 1) return std::nullopt;
    // The pixel found with the scroll view's camera is taken back into the world with the window's
    // camera. Only then can the place be compared with those of widgets outside the scroll view.
    return Seen{whole->ScreenToWorld(screen), {screen.x, screen.y}};
}

bool IsField(const SceneObject& object) {
    return object.Get<engine::UIInput>();
}

bool IsTouchable(const SceneObject& object) {
    // The event handle alone does not make an object touchable; a click or press handler must be
    // set on it.
    const auto* events = object.Get<OnUIEventHandle>();
    return IsField(object) || object.Get<OnClickHandle>() || object.Get<OnPressHandle>() ||
           object.Get<engine::UIButton>() || object.Get<engine::UIToggle>() ||
           (events && (events->onClick || events->onPress));
}

bool IsPartOfTouchable(const SceneObject& object) {
    // The walk begins at the object itself and goes up to the root, so a label deep inside a
    // button is found too. PiecesOf leaves such labels out, because TextOf speaks for the button.
    for (const engine::Transform* at = &object.GetTransform(); at; at = at->Parent())
        if (IsTouchable(at->Owner())) return true;
    return false;
}

std::string TextOf(const SceneObject& touchable) {
    if (const auto* input = touchable.Get<engine::UIInput>()) {
        const std::string text = input->label ? input->label->Text() : "";
        // An empty field shows its default text, so the player can tell what it is for.
        return text.empty() ? input->DefaultText() : text;
    }
    const auto* label = touchable.GetBelow<UILabel>();
    std::string text = label ? label->VisibleText() : "";
    // A button with a picture and no words is called by its object's name.
    if (text.empty()) text = Spoken(touchable.name);
    const auto* toggle = touchable.Get<engine::UIToggle>();
    return toggle && toggle->Value() ? "✓ " + text : text;
}

std::string WithoutOrders(std::string text) {
    // The test for letter >= 0 matters where char is signed: the bytes of a letter beyond ASCII
    // are negative there and would be dropped as control characters. Line breaks stay, since Wrap
    // splits at them.
    std::erase_if(
        text, [](char letter) { return (letter >= 0 && letter < ' ' && letter != '\n') || letter == 127; });
    return text;
}

// The visible part of a scroll view.
struct Scrolled {
    engine::Rectangle view;  // on the screen
    bool is_across = false;
    float before = 0, after = 0;  // length of the content outside the view, along the scroll axis
};

Scrolled LookAt(ZRScrollView& scroll, const engine::Camera& camera) {
    const engine::Bounds content = scroll.GetObjectsPanelBounds();
    const Vector3 place = scroll.m_camera_trans->LocalPosition(), half = scroll.ViewportSize() / 2;
    const engine::Vector2 screen = engine::Screen::Size();
    const engine::Rectangle& part = camera.viewport;
    const bool is_across = scroll.m_dirction == ZRScrollView::ScrollDirction::Horizontal;
    // The camera's viewport holds shares of the screen: a width of 0.5 on 1080 pixels gives 540.
    Scrolled seen{{part.x * screen.x, part.y * screen.y, part.width * screen.x, part.height * screen.y},
                  is_across};
    // Nothing to scroll: both lengths stay 0 and no key is made.
    if (content.IsEmpty()) return seen;
    // The camera stands at the middle of the view. With content from -100 to 900, the camera at
    // 200 and half a view of 150, 150 units are hidden on the left and 550 on the right. Heights
    // grow upwards, so "before" is what lies above.
    seen.before = is_across ? place.x - half.x - content.low.x : content.high.y - place.y - half.y;
    seen.after = is_across ? content.high.x - place.x - half.x : place.y - half.y - content.low.y;
    return seen;
}

Scrolled LookAt(engine::UIScrollView& scroll, const engine::Camera& whole) {
    const auto* panel = scroll.Owner().Get<engine::UIPanel>();
    // Has to come before the bounds are read, so that they are measured anew and not taken from an
    // earlier layout.
    scroll.InvalidateBounds();
    const engine::Bounds content = scroll.ContentBounds();
    if (!panel || content.IsEmpty()) return {};
    const engine::Rectangle cut = panel->ClipRect();
    // Both corners are taken to the screen separately, which brings in the scale of the window.
    const Vector3 low = whole.WorldToScreen(scroll.GetTransform().PointToWorld({cut.x, cut.y}));
    const Vector3 high = whole.WorldToScreen(scroll.GetTransform().PointToWorld({cut.Right(), cut.Top()}));
    const bool is_across = scroll.movement == engine::UIScrollView::Movement::Horizontal;
    // With content from -1000 to 200 and the cut from -600 to 200, nothing is hidden above and 400
    // units below. Content smaller than the view gives negative lengths, which make no key.
    return {{low.x, low.y, high.x - low.x, high.y - low.y},
            is_across,
            is_across ? cut.x - content.low.x : content.high.y - cut.Top(),
            is_across ? content.high.x - cut.Right() : cut.y - content.low.y};
}

// A key for each direction in which there is more.
void AddScrollKeys(const SceneObject& window, std::vector<Piece>& pieces) {
    const auto add = [&](SceneObject& scrolled, const Scrolled& seen, const engine::Camera& whole) {
        constexpr float kMore = 10;     // hidden content that is worth a key, in units
        constexpr float kReach = 0.4f;  // a key drags from this far on one side of the middle to the other
        const engine::Rectangle& view = seen.view;
        const engine::Vector2 middle{view.x + view.width / 2, view.y + view.height / 2};
        // The finger pushes the content: to see what is further right it moves left, to see what
        // is further down it moves up.
        const engine::Vector2 reach = seen.is_across ? engine::Vector2{-view.width * kReach, 0}
                                                     : engine::Vector2{0, view.height * kReach};
        const auto add_key = [&](const char* text, engine::Vector2 at, engine::Vector2 way) {
            const Vector3 place = window.GetTransform().PointToLocal(whole.ScreenToWorld(Vector3(at)));
            // In a view 500 pixels wide the drag to the right begins 200 right of the middle and
            // goes 400 to the left, so both ends stay inside the view.
            pieces.push_back({place, text, &scrolled, false, middle - way, way * 2});
        };
        if (seen.before > kMore) add_key(seen.is_across ? "◀" : "▲", {view.x, view.Top()}, reach * -1);
        if (seen.after > kMore) add_key(seen.is_across ? "▶" : "▼", {view.Right(), view.y}, reach);
    };
    for (auto* scroll : window.GetAllBelow<ZRScrollView>()) {
        const auto* whole = UICameraManeger::GetInstance().GetUICameraByTrans(&scroll->GetTransform());
        const engine::Camera* camera = scroll->GetCamera();
        if (camera && whole && scroll->m_dirction != ZRScrollView::ScrollDirction::None)
            add(scroll->Owner(), LookAt(*scroll, *camera), *whole);
    }
    for (auto* scroll : window.GetAllBelow<engine::UIScrollView>())
        if (const auto* whole = UICameraManeger::GetInstance().GetUICameraByTrans(&scroll->GetTransform()))
            add(scroll->Owner(), LookAt(*scroll, *whole), *whole);
}

std::vector<Piece> PiecesOf(const SceneObject& window, bool has_keys) {
    std::vector<Piece> pieces;
    auto add = [&](SceneObject& widget, const Vector3& place, std::string text, SceneObject* touchable) {
        const std::optional<Seen> seen = SeenPlace(widget, place);
        if (!seen) return;
        // Some texts come from other players: none may give the terminal orders.
        pieces.push_back({window.GetTransform().PointToLocal(seen->in_world),
                          WithoutOrders(std::move(text)),
                          touchable,
                          touchable && IsField(*touchable),
                          seen->on_screen,
                          {}});
    };
    // The keys go in first, and as the sorting is stable, a key comes before a widget at the same
    // place.
    if (has_keys) AddScrollKeys(window, pieces);
    for (auto* place : window.GetAllBelow<engine::Transform>()) {
        SceneObject& object = place->Owner();
        if (IsTouchable(object)) {
            add(object, place->Position(), TextOf(object), &object);
            continue;
        }
        const auto* label = object.Get<UILabel>();
        if (!label || label->Text().empty() || IsPartOfTouchable(object)) continue;
        // The middle of two opposite corners, because the position of a label may be at one of its
        // edges.
        const auto corners = label->WorldCorners();
        add(object, (corners[0] + corners[2]) * 0.5f, label->VisibleText(), nullptr);
    }
    std::ranges::stable_sort(pieces, [](const Piece& a, const Piece& b) { return a.place.y > b.place.y; });
    for (auto line = pieces.begin(); line != pieces.end();) {
        // The first piece is at distance 0 from itself, so a line has at least one piece and the
        // loop moves on.
        const auto end = std::find_if(line, pieces.end(), [&](const Piece& piece) {
            return line->place.y - piece.place.y > kSameLine;
        });
        std::stable_sort(line, end, [](const Piece& a, const Piece& b) { return a.place.x < b.place.x; });
        // The constructor tells lines apart by unequal heights, so the pieces of one line must
        // carry exactly the same number.
        for (auto piece = line; piece != end; ++piece)
            piece->place.y = line->place.y;
        line = end;
    }
    return pieces;
}

// Breaks at blanks and line breaks. A word wider than the columns is not cut but stands alone on a
// line that is too long; empty text gives one empty line.
std::vector<std::string> Wrap(const std::string& text, int columns) {
    std::vector<std::string> lines(1);
    std::string word;
    auto end_word = [&] {
        const int room = columns - ColumnsOf(lines.back());
        // One more column for the blank between: with 10 columns, "hello" takes "four" beside it
        // but not "world".
        if (!lines.back().empty() && ColumnsOf(word) + 1 > room) lines.emplace_back();
        if (!lines.back().empty()) lines.back() += ' ';
        lines.back() += std::exchange(word, {});
    };
    // Going byte by byte is fine in UTF-8, where no byte of a longer letter equals a blank or a
    // line break.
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
    // The native edit box goes before the selection of the toolkit.
    const SceneObject* edited = NativeEditBox::Edited();
    return edited ? edited : engine::UICamera::SelectedObject();
}

std::string Coloured(const std::string& text, const char* code, const WindowText::Style& style) {
    return style.is_coloured ? std::string("\033[") + code + "m" + text + "\033[0m" : text;
}

// The key of the last touchable widget.
std::string KeyOf(const std::vector<Touchable>& touchables, const WindowText::Style& style) {
    // The target is already in the list, hence the -1: with first_key 5 the third one gets 7.
    return std::to_string(style.first_key + static_cast<int>(touchables.size()) - 1) + ": ";
}

std::string FieldText(const std::string& key, const std::string& text) {
    // Filled up to 24 columns without the key: a text of 10 gets 14 underscores, one of 30 still
    // gets one.
    return "[" + key + text + std::string(static_cast<size_t>(std::max(24 - ColumnsOf(text), 1)), '_') + "]";
}

}  // namespace

int ColumnsOf(std::string_view text) {
    int columns = 0;
    bool in_colour = false;
    for (const char16_t unit : engine::ToUtf16(text)) {
        // The escape is looked for before counting and the closing "m" after it, so neither is
        // counted: "\033[7mok\033[0m" has 2 columns.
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
        // One step takes a whole colour order or a whole UTF-8 letter with its following bytes, so
        // neither is cut in two. A colour order without its "m" takes the rest of the line.
        size_t end = at + 1;
        const bool is_colour = line[at] == '\033';
        if (is_colour)
            end = std::min(line.find('m', at), line.size() - 1) + 1;
        else
            while (end < line.size() && (line[end] & 0xC0) == 0x80)
                ++end;
        const std::string letter = line.substr(at, end - at);
        if (!is_colour) used += ColumnsOf(letter);
        // Colour orders are kept even after the cut, or the closing one would be lost and the
        // colour would run on. The count keeps growing, so no narrow letter slips in after a wide
        // one that did not fit.
        if (is_colour || used <= columns) fitting += letter;
        at = end;
    }
    return fitting;
}

WindowText ToolText(const WindowText::Style& style) {
    using Kind = engine::Gui::Kind;
    std::vector<engine::Gui::Element> elements = engine::Gui::Drawn();
    std::ranges::stable_sort(elements, {},
                             [](const auto& element) { return std::pair(element.place.y, element.place.x); });
    WindowText tools;
    for (const engine::Gui::Element& element : elements) {
        if (element.kind == Kind::Label) {
            for (const std::string& line : Wrap(WithoutOrders(element.text), style.columns))
                tools.lines.push_back(line);
            continue;
        }
        std::string key = " ";
        if (style.first_key > 0) {
            const engine::Rectangle& place = element.place;
            const auto height = static_cast<float>(engine::Screen::Height());
            // Tools measure from the top of the screen, touches from the bottom: an element at 100
            // with height 40 on a screen of 1000 is touched at 880.
            tools.touchables.push_back(
                {{place.x + place.width / 2, height - place.y - place.height / 2}, false, {}, {}});
            key = KeyOf(tools.touchables, style);
        }
        const std::string text = WithoutOrders(element.text);
        tools.has_marks |= element.kind == Kind::Mark;
        tools.lines.push_back(element.kind == Kind::TextField
                                  ? Coloured(FieldText(key, text), "4", style)
                                  : Coloured("[" + key + text + " ]", "7", style));
    }
    return tools;
}

WindowText::WindowText(const SceneObject& window, const Style& style) {
    const auto* root = window.GetAbove<engine::UIRoot>();
    // The width that stands for the whole row of columns; 750 if the window has no root above it.
    const float width = root ? static_cast<float>(root->manualWidth) : 750;
    std::string line;
    float line_y = 0;
    auto end_line = [&] {
        if (!line.empty()) lines.push_back(std::exchange(line, {}));
    };
    for (const Piece& piece : PiecesOf(window, style.first_key > 0 && !style.is_behind)) {
        // Also true for the first piece unless it is at height 0, but then there is no line to end
        // and no paragraph to divide.
        if (piece.place.y != line_y) {
            end_line();
            if (!lines.empty() && line_y - piece.place.y > kParagraph) lines.emplace_back();
            line_y = piece.place.y;
        }
        std::string text = piece.text;
        const char* colour = nullptr;
        if (piece.touchable) {
            std::string key = " ";
            // In a window behind another, a button gets a number only if a touch at its point
            // would really reach it. The rest are printed without one.
            if (style.first_key > 0 &&
                (!style.is_behind || engine::UICamera::Find(piece.on_screen).object == piece.touchable)) {
                touchables.push_back({piece.on_screen, true, piece.touchable, piece.drag});
                key = KeyOf(touchables, style);
            }
            text = piece.is_field ? FieldText(key, text) : "[" + key + text + " ]";
            const bool is_lit = piece.touchable == (piece.is_field ? EditedField() : style.pressed);
            colour = is_lit ? "1;30;42" : piece.is_field ? "4" : "7";
        }
        // A button that fits is kept whole, since Wrap could break it at a blank. Text that needs
        // several lines gets them to itself, and neighbours are not set beside it.
        const std::vector<std::string> parts = piece.touchable && ColumnsOf(text) <= style.columns
                                                   ? std::vector<std::string>{text}
                                                   : Wrap(text, style.columns);
        for (const std::string& part : parts) {
            if (parts.size() > 1) end_line();
            const int own = ColumnsOf(part);
            // Zero is the middle of the window: with a width of 750 and 74 columns, a text of 10
            // columns at -187.5 has its middle at 18.5, rounded to 19, and starts at column 14.
            const float middle = (0.5f + piece.place.x / width) * static_cast<float>(style.columns);
            // Places may be far away or no number at all, and then the text stands at an edge.
            const auto last = static_cast<float>(std::max(style.columns - own, 0));
            const float start = std::round(middle) - static_cast<float>(own / 2);
            // The 0.0f must stand first: std::max returns its first argument when the comparison
            // fails, so a place that is no number becomes 0. The limits come before the
            // conversion, as a float too large for an int has no defined result.
            int column = static_cast<int>(std::min(std::max(0.0f, start), last));
            const int used = ColumnsOf(line);
            // Neighbours keep two blanks between them, even if this pushes the right one from its
            // place.
            if (used > 0 && column < used + 2) column = used + 2;
            if (used > 0 && column + own > style.columns) {
                end_line();
                column = 0;
            }
            // Counted again, because the line may just have been ended. The column is not less
            // than what is used, so the difference cannot turn into a huge size.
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
        // Counted in columns, not bytes, so colours and wide letters do not shift the right
        // border. A line that is too long is not cut here and pushes the border out.
        const int room = std::max(style.columns - ColumnsOf(line), 0);
        framed.push_back(side + " " + line + std::string(static_cast<size_t>(room), ' ') + " " + side);
    }
    framed.push_back(Coloured("╰" + bar + "╯", "2", style));
    return framed;
}

}  // namespace game
