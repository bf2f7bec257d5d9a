/*
 * Compiles an expression once with PCRE2 and searches texts with it, piece by piece between
 * damaged bytes. VisitMatches does the searching and hands each match to a visitor: IsIn stops at
 * the first, Matches gathers them. Steps, heap and the distance travelled in the text are all
 * limited. A search writes to the match data and limits that the Pattern owns, so one Pattern
 * serves one search at a time.
 */
#include "platform/system/pattern.h"

// Must come before the header, where it makes the plain names stand for the 8-bit functions.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <algorithm>
#include <string>

#include "platform/system/error.h"

namespace engine {
namespace {

// Far more than a sensible pattern needs; a few tens of milliseconds.
constexpr uint32_t kMostSteps = 1'000'000;
constexpr size_t kMostLetters = 20'000'000;
constexpr uint32_t kMostKilobytes = 16 * 1024;

// A step may run over a whole long text: what is read counts too.
struct Reading {
    size_t place = 0;
    size_t letters = 0;
};

// Called before each item of the pattern. Moves in both directions add up: from 10 to 50 and back
// to 10 makes 80. A negative answer ends the match with that error, which VisitMatches then
// raises.
int CountLetters(pcre2_callout_block* step, void* data) {
    auto& reading = *static_cast<Reading*>(data);
    const size_t place = step->current_position;
    reading.letters += place > reading.place ? place - reading.place : reading.place - place;
    reading.place = place;
    return reading.letters > kMostLetters ? PCRE2_ERROR_MATCHLIMIT : 0;
}

[[noreturn]] void Fail(int error) {
    unsigned char text[256] = {};
    pcre2_get_error_message(error, text, sizeof text);
    throw ArgumentError("regular expression: " + std::string(reinterpret_cast<char*>(text)));
}

// An empty view may hold a null pointer; PCRE2 gets a valid one instead.
PCRE2_SPTR Bytes(std::string_view text) {
    return reinterpret_cast<PCRE2_SPTR>(text.data() ? text.data() : "");
}

}  // namespace

struct Pattern::Code {
    // The free functions accept null, as needed when the constructor fails before all three are
    // made.
    ~Code() {
        pcre2_match_data_free(match);
        pcre2_match_context_free(limits);
        pcre2_code_free(code);
    }
    pcre2_code* code = nullptr;
    pcre2_match_context* limits = nullptr;
    pcre2_match_data* match = nullptr;
};

Pattern::Pattern(std::string_view expression) : m_code(std::make_unique<Code>()) {
    int error = 0;
    size_t where = 0;
    m_code->code = pcre2_compile(Bytes(expression), expression.size(),
                                 PCRE2_UTF | PCRE2_UCP | PCRE2_AUTO_CALLOUT, &error, &where, nullptr);
    if (!m_code->code) Fail(error);
    m_code->limits = pcre2_match_context_create(nullptr);
    m_code->match = pcre2_match_data_create_from_pattern(m_code->code, nullptr);
    pcre2_set_match_limit(m_code->limits, kMostSteps);
    pcre2_set_heap_limit(m_code->limits, kMostKilobytes);
}

// Defined here, where Code is complete, as unique_ptr needs it to be.
Pattern::~Pattern() = default;
Pattern::Pattern(Pattern&&) noexcept = default;
Pattern& Pattern::operator=(Pattern&&) noexcept = default;

template <class Visit>
void Pattern::VisitMatches(std::string_view text, Visit visit) const {
    Reading reading;
    // The count runs over the whole search, not over each match.
    pcre2_set_callout(m_code->limits, CountLetters, &reading);
    // Damaged bytes match nothing: what lies between them is searched piece by piece. Each piece is checked
    // once, since every check reads to the end.
    for (size_t start = 0; start <= text.size();) {
        std::string_view piece = text.substr(start);
        // A later piece doesn't begin the text, so "^" must not match there.
        uint32_t options = start > 0 ? PCRE2_NOTBOL : 0;
        for (size_t from = 0; from <= piece.size();) {
            const int result = pcre2_match(m_code->code, Bytes(piece), piece.size(), from, options,
                                           m_code->match, m_code->limits);
            options |= PCRE2_NO_UTF_CHECK;
            // The codes are negative and descend from ERR1 to ERR21. The piece now ends before the
            // damaged byte and is searched again, without "$" matching at the cut.
            if (result <= PCRE2_ERROR_UTF8_ERR1 && result >= PCRE2_ERROR_UTF8_ERR21) {
                piece = piece.substr(0, pcre2_get_startchar(m_code->match));
                options |= PCRE2_NOTEOL;
                continue;
            }
            if (result == PCRE2_ERROR_NOMATCH) break;
            if (result < 0) Fail(result);
            const size_t* places = pcre2_get_ovector_pointer(m_code->match);
            // With \K in a lookahead a match can start behind its end; it then counts as empty.
            const size_t begin = places[0], end = std::max(places[0], places[1]);
            if (visit(piece.substr(begin, end - begin))) return;
            // An empty match at the place where the search began moves it on by one, or it would
            // be found forever.
            from = std::max(end, from + (end <= begin));
            // Not into the middle of a character.
            while (from < piece.size() && (piece[from] & 0xC0) == 0x80)
                ++from;
        }
        // Steps over the damaged byte: "ab", a bad byte and "cd" give pieces at 0 and 3. After an
        // undamaged piece this passes the end and stops the loop.
        start += piece.size() + 1;
    }
}

bool Pattern::IsIn(std::string_view text) const {
    bool is_in = false;
    VisitMatches(text, [&](std::string_view) { return is_in = true; });
    return is_in;
}

std::vector<std::string> Pattern::Matches(std::string_view text) const {
    std::vector<std::string> matches;
    VisitMatches(text, [&](std::string_view match) {
        if (!match.empty()) matches.emplace_back(match);
        return false;
    });
    return matches;
}

}  // namespace engine
