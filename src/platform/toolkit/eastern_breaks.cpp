/*
 * Finds places for line breaks with ICU's line rules and keeps those that touch an Eastern letter.
 * One iterator is opened at first use and shared by later calls, so two threads must not call this
 * at once.
 */
#include "platform/toolkit/eastern_breaks.h"

#include <unicode/ubrk.h>

#include <algorithm>

#include "platform/system/utf16.h"

namespace engine {
namespace {

bool IsEastern(char16_t unit) {
    const bool is_southeast = (unit >= 0x0E00 && unit < 0x10A0) || (unit >= 0x1780 && unit < 0x1800);
    return is_southeast || IsWide(unit);
}

}  // namespace

bool HasEasternLetters(std::u16string_view text) {
    // Emoji and the symbols of the game's own fonts lie behind the letters.
    return std::ranges::any_of(text, [](char16_t unit) { return IsEastern(unit) && unit < 0xD800; });
}

std::vector<bool> FindEasternBreaks(std::u16string_view text) {
    UErrorCode status = U_ZERO_ERROR;
    static UBreakIterator* s_lines = ubrk_open(UBRK_LINE, "", nullptr, 0, &status);
    // On failure the list is empty and not as long as the text, so callers must check its size.
    if (!s_lines) return {};
    ubrk_setText(s_lines, text.data(), static_cast<int32_t>(text.size()), &status);
    if (U_FAILURE(status)) return {};
    std::vector<bool> breaks(text.size());
    for (int32_t at = ubrk_next(s_lines); at != UBRK_DONE; at = ubrk_next(s_lines)) {
        const auto next = static_cast<size_t>(at);
        // The last boundary is the end of the text, which has no unit to mark. The first is past
        // 0, so next - 1 is valid.
        if (next < text.size()) breaks[next] = IsEastern(text[next - 1]) || IsEastern(text[next]);
    }
    return breaks;
}

}  // namespace engine
