/*
 * Fades graphics in real time and measures text by a simple rule instead of the font: a unit is as
 * wide as the font size, or half as wide. A fade keeps only its two ends, start and duration, and
 * the alpha is worked out anew at each reading. PreferredSize breaks lines at line feeds alone,
 * while CountVisible also wraps at the width of the rectangle.
 */
#include "platform/toolkit/canvas.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/utf16.h"

namespace engine {
namespace {

// As in labels: letters of the East are twice as wide as others.
float Advance(char16_t unit, int font_size) {
    if (IsLowSurrogate(unit)) return 0;
    return static_cast<float>(font_size) * (IsWide(unit) ? 1.0f : 0.5f);
}

}  // namespace

void CanvasGraphic::CrossFadeAlpha(float alpha, float duration) {
    // Has to come first: it reads the old fade, so that a new one begins at the alpha shown now.
    m_fade_from = RenderedAlpha();
    m_fade_to = alpha;
    m_fade_duration = duration;
    m_fade_start = Time::UnscaledNow();
}

float CanvasGraphic::RenderedAlpha() const {
    const double passed = Time::UnscaledNow() - m_fade_start;
    // Negated so that a duration of 0 gives the end value and never reaches the division.
    if (!(passed < m_fade_duration)) return m_fade_to;
    return m_fade_from + (m_fade_to - m_fade_from) * static_cast<float>(passed / m_fade_duration);
}

Vector2 CanvasText::PreferredSize() const {
    if (text.empty()) return {};
    float x = 0;
    Vector2 size{0, static_cast<float>(fontSize)};
    for (char16_t unit : ToUtf16(text)) {
        if (unit == '\n') {
            x = 0;
            size.y += static_cast<float>(fontSize);
            continue;
        }
        x += Advance(unit, fontSize);
        size.x = std::max(size.x, x);
    }
    return size;
}

size_t CanvasText::CountVisible(std::string_view value) const {
    const auto* rectangle = Owner().Get<CanvasRectangle>();
    const Vector2 room = rectangle ? rectangle->sizeDelta : CanvasRectangle().sizeDelta;
    const std::u16string units = ToUtf16(value);
    const auto line_height = static_cast<float>(std::max(fontSize, 1));
    float x = 0, bottom = line_height;
    for (size_t i = 0; i < units.size(); ++i) {
        const float advance = units[i] == '\n' ? 0 : Advance(units[i], fontSize);
        // With the default room of 100 by 100 and size 14, 14 narrow units fit in a line and 7
        // lines in the height, which makes 98.
        if (units[i] == '\n' || (x > 0 && x + advance > room.x)) {
            x = 0;
            bottom += line_height;
        }
        x += advance;
        if (bottom > room.y || x > room.x) return i;
    }
    return units.size();
}

}  // namespace engine
