#include "platform/system/pattern.h"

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

PCRE2_SPTR Bytes(std::string_view text) {
    return reinterpret_cast<PCRE2_SPTR>(text.data() ? text.data() : "");
}

}  // namespace

struct Pattern::Code {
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
                                 PCRE2_UTF | PCRE2_UCP | PCRE2_MATCH_INVALID_UTF | PCRE2_AUTO_CALLOUT, &error,
                                 &where, nullptr);
    if (!m_code->code) Fail(error);
    m_code->limits = pcre2_match_context_create(nullptr);
    m_code->match = pcre2_match_data_create_from_pattern(m_code->code, nullptr);
    pcre2_set_match_limit(m_code->limits, kMostSteps);
    pcre2_set_heap_limit(m_code->limits, kMostKilobytes);
}

Pattern::~Pattern() = default;
Pattern::Pattern(Pattern&&) noexcept = default;
Pattern& Pattern::operator=(Pattern&&) noexcept = default;

bool Pattern::Find(std::string_view text, size_t from, size_t& begin, size_t& end) const {
    Reading reading;
    pcre2_set_callout(m_code->limits, CountLetters, &reading);
    const int result =
        pcre2_match(m_code->code, Bytes(text), text.size(), from, 0, m_code->match, m_code->limits);
    if (result < 0 && result != PCRE2_ERROR_NOMATCH) Fail(result);
    if (result < 0) return false;
    const size_t* places = pcre2_get_ovector_pointer(m_code->match);
    begin = places[0];
    end = places[1];
    return true;
}

bool Pattern::IsIn(std::string_view text) const {
    size_t begin, end;
    return Find(text, 0, begin, end);
}

std::vector<std::string> Pattern::Matches(std::string_view text) const {
    std::vector<std::string> matches;
    size_t begin = 0, end = 0;
    for (size_t from = 0; from <= text.size() && Find(text, from, begin, end);) {
        if (end > begin) matches.emplace_back(text.substr(begin, end - begin));
        from = std::max(end, from + (end <= begin));
        // Not into the middle of a character.
        while (from < text.size() && (text[from] & 0xC0) == 0x80)
            ++from;
    }
    return matches;
}

}  // namespace engine
