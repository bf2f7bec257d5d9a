#include "platform/toolkit/ui_label.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/scene_object.h"
#include "platform/system/utf16.h"

namespace engine {
namespace {

constexpr char16_t kEllipsis = 0x2026;

bool IsHexDigit(char16_t unit) {
    return (unit >= '0' && unit <= '9') || (unit >= 'a' && unit <= 'f') || (unit >= 'A' && unit <= 'F');
}

}  // namespace

Function<std::string(std::string)> UILabel::filterText;

void UILabel::SetText(std::string text) {
    // A template keeps what its author wrote.
    if (Owner().IsTemplate()) return Change(m_text, std::move(text));
    if (text == m_text) return;
    SetSpacingY(mySpacingY);
    Change(m_text, text.empty() || !filterText ? std::move(text) : filterText(std::move(text)));
    if (autoResizeBoxCollider) FitCollider(Owner());
    // A single line needs no distance to the next one.
    bool one_line = mySpacingY >= 1 && LineCount() == 1 &&
                    (m_overflow == Overflow::ShrinkContent || m_overflow == Overflow::CustomEllipsis);
    if (one_line || m_overflow == Overflow::ResizeFreely) SetSpacingY(0);
}

int UILabel::Width() const {
    if (m_overflow != Overflow::ResizeFreely) return UIWidget::Width();
    return static_cast<int>(std::ceil(Printed().width));
}

int UILabel::Height() const {
    if (m_overflow != Overflow::ResizeFreely && m_overflow != Overflow::ResizeHeight)
        return UIWidget::Height();
    return static_cast<int>(std::ceil(Printed().height));
}

void UILabel::SetSize(int width, int height) {
    m_is_printed = false;
    UIWidget::SetSize(width, height);
}

void UILabel::MakePixelPerfect() {
    Print print = Wrap(ToUtf16(m_text), m_font_size, 0);
    SetSize(static_cast<int>(std::ceil(print.width)), static_cast<int>(std::ceil(print.height)));
}

std::string UILabel::ProcessedText() const {
    return m_text.empty() ? std::string() : ToUtf8(Printed().text);
}

std::string UILabel::VisibleText() const {
    const std::u16string text = ToUtf16(m_text);
    std::u16string visible;
    for (size_t i = 0; i < text.size();) {
        const size_t mark = MarkLength(text, i);
        if (mark == 0) visible += text[i];
        i += std::max<size_t>(mark, 1);
    }
    return ToUtf8(visible);
}

// ---- Printing

size_t UILabel::MarkLength(std::u16string_view text, size_t at) const {
    if (!m_uses_marks || text[at] != '[') return 0;
    size_t end = text.substr(at, 10).find(']');
    if (end == std::u16string_view::npos) return 0;
    std::u16string_view mark = text.substr(at + 1, end - 1);
    bool known = mark == u"-";
    if (mark.size() == 6 || mark.size() == 8) known = std::all_of(mark.begin(), mark.end(), IsHexDigit);
    if (mark.starts_with('/')) mark.remove_prefix(1);
    known = known || mark == u"b" || mark == u"i" || mark == u"u" || mark == u"s";
    return known ? end + 1 : 0;
}

float UILabel::Advance(const Print& print, size_t at) const {
    char16_t unit = print.text[at];
    if (unit == '\n' || IsLowSurrogate(unit)) return 0;
    float size = static_cast<float>(print.font_size);
    return (IsWide(unit) ? size : size / 2) + static_cast<float>(m_spacing_x);
}

UILabel::Print UILabel::Wrap(const std::u16string& text, int font_size, float width) const {
    Print print;
    print.font_size = font_size;
    print.text.reserve(text.size() + 8);
    constexpr size_t kNone = std::u16string::npos;
    size_t begin = 0, space = kNone;  // of the line
    float x = 0, x_behind_space = 0;
    auto break_line = [&](size_t end, size_t next, float left) {
        print.lines.push_back({begin, end, 0});
        begin = next;
        space = kNone;
        x = left;
    };
    for (size_t i = 0; i < text.size();) {
        if (size_t mark = MarkLength(text, i)) {
            print.text.append(text, i, mark);
            i += mark;
            continue;
        }
        char16_t unit = text[i++];
        if (unit == '\r') continue;
        if (unit == '\n' && !m_multi_line) unit = ' ';
        print.text += unit;
        size_t at = print.text.size() - 1;
        if (unit == '\n') {
            break_line(at, at + 1, 0);
            continue;
        }
        float advance = Advance(print, at);
        if (width > 0 && advance > 0 && x > 0 && x + advance - static_cast<float>(m_spacing_x) > width) {
            if (unit == ' ') {
                print.text[at] = '\n';
                break_line(at, at + 1, 0);
                continue;
            }
            if (space != kNone && !IsWide(unit)) {
                print.text[space] = '\n';
                break_line(space, space + 1, x - x_behind_space);
            } else {
                print.breaks_words = print.breaks_words || !IsWide(unit);
                print.text.insert(at, 1, '\n');
                break_line(at, at + 1, 0);
            }
        }
        x += advance;
        if (unit == ' ') {
            space = print.text.size() - 1;
            x_behind_space = x;
        }
    }
    print.lines.push_back({begin, print.text.size(), 0});
    Measure(print);
    return print;
}

void UILabel::Measure(Print& print) const {
    print.width = 0;
    for (Line& line : print.lines) {
        line.width = 0;
        for (size_t i = line.begin; i < line.end;) {
            size_t mark = MarkLength(print.text, i);
            if (mark == 0) line.width += Advance(print, i);
            i += std::max<size_t>(mark, 1);
        }
        if (line.width > 0) line.width -= static_cast<float>(m_spacing_x);
        print.width = std::max(print.width, line.width);
    }
    int lines = print.text.empty() ? 0 : static_cast<int>(print.lines.size());
    print.height = static_cast<float>(std::max((print.font_size + m_spacing_y) * lines - m_spacing_y, 0));
}

bool UILabel::Fits(const Print& print) const {
    if (print.breaks_words && m_overflow == Overflow::ShrinkContent) return false;
    return print.width <= static_cast<float>(UIWidget::Width()) &&
           print.height <= static_cast<float>(UIWidget::Height()) &&
           (m_max_line_count <= 0 || static_cast<int>(print.lines.size()) <= m_max_line_count);
}

// Leaves the lines that there is room for, the last one with an ellipsis.
void UILabel::CutOff(Print& print) const {
    int line_height = std::max(print.font_size + m_spacing_y, 1);
    int room = std::max((UIWidget::Height() + m_spacing_y) / line_height, 1);
    if (m_max_line_count > 0) room = std::min(room, m_max_line_count);
    if (static_cast<int>(print.lines.size()) > room) print.lines.resize(static_cast<size_t>(room));
    Line& last = print.lines.back();
    float left = static_cast<float>(UIWidget::Width()) - static_cast<float>(print.font_size) / 2;
    size_t end = last.begin;
    for (size_t i = last.begin; i < last.end;) {
        size_t mark = MarkLength(print.text, i);
        if (mark == 0) left -= Advance(print, i);
        if (left < 0) break;
        i += std::max<size_t>(mark, 1);
        end = i;
    }
    print.text.resize(end);
    print.text += kEllipsis;
    last.end = print.text.size();
    Measure(print);
}

const UILabel::Print& UILabel::Printed() const {
    if (m_is_printed) return m_print;
    m_is_printed = true;
    std::u16string text = ToUtf16(m_text.empty() ? placeholder : m_text);
    auto width = static_cast<float>(UIWidget::Width());
    bool wraps = m_multi_line && m_overflow != Overflow::ResizeFreely;
    auto wrap = [&](int font_size) { return Wrap(text, font_size, wraps ? width : 0); };
    m_print = wrap(m_font_size);
    if (m_overflow == Overflow::CustomEllipsis) {
        if (!Fits(m_print)) CutOff(m_print);
    } else if (m_overflow == Overflow::ShrinkContent) {
        // The largest size that fits lies between one that does (or is the smallest) and one that doesn't.
        for (int low = 1, high = m_font_size; !Fits(m_print) && low < high;) {
            int middle = (low + high) / 2;
            Print smaller = wrap(middle);
            if (Fits(smaller))
                low = middle;
            else
                high = middle;
            if (high - low <= 1) {
                m_print = wrap(low);
                break;
            }
        }
    } else if (m_max_line_count > 0 && static_cast<int>(m_print.lines.size()) > m_max_line_count) {
        m_print.lines.resize(static_cast<size_t>(m_max_line_count));
        m_print.text.resize(m_print.lines.back().end);
        Measure(m_print);
    }
    return m_print;
}

// ---- Points

int UILabel::CharacterIndex(Vector2 point) const {
    if (m_text.empty()) return -1;
    const Print& print = Printed();
    Rectangle rect = LocalRect();
    int place = std::clamp(static_cast<int>(pivot), 0, 8);
    float top = rect.Top() - (rect.height - print.height) * static_cast<float>(place / 3) / 2;
    float down = top - point.y;
    if (down < 0) return -1;
    auto number = static_cast<size_t>(down / static_cast<float>(std::max(print.font_size + m_spacing_y, 1)));
    if (number >= print.lines.size()) return -1;
    const Line& line = print.lines[number];
    int side =
        alignment == Alignment::Automatic ? place % 3 : std::clamp(static_cast<int>(alignment), 1, 3) - 1;
    float x = rect.x + (rect.width - line.width) * static_cast<float>(side) / 2;
    for (size_t i = line.begin; i < line.end;) {
        if (size_t mark = MarkLength(print.text, i)) {
            i += mark;
            continue;
        }
        float advance = Advance(print, i);
        if (point.x >= x && point.x < x + advance) return static_cast<int>(i);
        x += advance;
        ++i;
    }
    return -1;
}

int UILabel::CharacterIndexAtWorld(Vector3 world_point) const {
    Vector3 point = GetTransform().PointToLocal(world_point);
    return CharacterIndex({point.x, point.y});
}

std::string UILabel::GetUnderLineStringAtPosition(Vector3 world_point) const {
    constexpr std::u16string_view kStart = u"[u]", kEnd = u"[/u]";
    std::u16string text = ToUtf16(m_text);
    int index = CharacterIndexAtWorld(world_point);
    if (index < 0 || index + 3 >= static_cast<int>(text.size())) return {};
    auto at = static_cast<size_t>(index);
    size_t start = text.rfind(kStart, at);
    if (start == std::u16string::npos) return {};
    start += kStart.size();
    size_t end = text.find(kEnd, start);
    if (end == std::u16string::npos || end < at) return {};
    return ToUtf8(std::u16string_view(text).substr(start, end - start));
}

}  // namespace engine
