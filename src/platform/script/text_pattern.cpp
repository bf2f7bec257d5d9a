/*
 * Stops text patterns that would keep a script busy for too long, and finds plain parts of a text.
 * CheckTextPattern first estimates the ways to try from the lengths alone; where that isn't
 * enough, a Trial matches by backtracking and counts its steps. An Outcome thrown from deep inside
 * the recursion ends in Trial::Ends, so that the Lua error is raised from outside it. A faulty
 * pattern passes the check. FindLongPart needs no trial, as it knows no pattern characters.
 */
#include <cctype>
#include <cmath>
#include <cstring>

#include "platform/script/marshal.h"
#include "platform/system/text_search.h"

namespace engine {
namespace {

constexpr size_t kMostSteps = 50'000'000;  // a few tenths of a second
constexpr double kQuick = 1e6;             // ways to try: fewer need no trial, where the pattern is short
constexpr ptrdiff_t kOneStep = 4;  // characters of a set that are looked through in the time of a step
constexpr int kDeepest = 250;      // the library gives up a little earlier
constexpr int kMostCaptures = 32;

// Matches a text pattern of scripts the way the string library does, only to see whether that comes to an
// end: it tries one way after another, which may take for ever, and nothing can interrupt it.
class Trial {
  public:
    // Only pointers are kept, so both texts must outlive the trial. The ends are kept as pointers
    // because either text may contain zero bytes.
    Trial(std::string_view text, std::string_view pattern)
        : m_begin(text.data()),
          m_end(m_begin + text.size()),
          m_pattern_end(pattern.data() + pattern.size()) {}

    // False when there would be too many steps to the first match, or to the end of the text.
    bool Ends(size_t from, const char* pattern, bool is_anchored, bool to_the_end) {
        // Tries one place after another. The steps are not set back in between: the limit holds
        // for all places together.
        try {
            const char* at = m_begin + from;
            while (true) {
                m_captures = 0;
                const char* match = Match(at, pattern);
                // The end of the text is a place to try as well, since a pattern can match nothing
                // there.
                if (is_anchored || (match && !to_the_end) || at == m_end) return true;
                // Goes on behind a match; an empty one moves by one character, or the loop would
                // stay where it is.
                at = match && match > at ? match : at + 1;
            }
        } catch (Outcome outcome) {
            return outcome == Outcome::Error;
        }
    }

  private:
    // An error of the pattern: the library will find it just as soon.
    enum class Outcome { Error, TooLong };
    // Negative, so that they can't be mistaken for the length of a finished capture.
    enum : ptrdiff_t { kOpen = -1, kPosition = -2 };
    struct Capture {
        const char* begin;
        ptrdiff_t length;
    };

    void Count(size_t steps = 1) {
        m_steps += steps;
        if (m_steps > kMostSteps) throw Outcome::TooLong;
    }

    // The end of the match of the pattern from p on, or null. Plain items are handled in the loop;
    // wherever another way may have to be tried afterwards, the rest of the pattern is matched by
    // a recursive call.
    const char* Match(const char* s, const char* p) {
        struct Level {
            explicit Level(int& depth) : depth(depth) {
                if (++depth > kDeepest) {
                    // The destructor doesn't run when the constructor throws, so the depth is put
                    // back here.
                    --depth;
                    throw Outcome::Error;
                }
            }
            ~Level() { --depth; }
            int& depth;
        } level(m_depth);
        while (true) {
            Count();
            if (p == m_pattern_end) return s;
            const char next = p + 1 < m_pattern_end ? p[1] : '\0';
            if (*p == '(') return next == ')' ? Begin(s, p + 2, kPosition) : Begin(s, p + 1, kOpen);
            if (*p == ')') return Finish(s, p + 1);
            // Only as the last character is it the end of the text; elsewhere it falls through to
            // the ordinary letters.
            if (*p == '$' && p + 1 == m_pattern_end) return s == m_end ? s : nullptr;
            if (*p == '%' && (next == 'b' || next == 'f' || std::isdigit(Byte(next)))) {
                s = next == 'b' ? Balanced(s, p + 2) : next == 'f' ? Frontier(s, p + 2) : Again(s, next);
                if (!s) return nullptr;
                // "%bxy" has four characters, "%f" is followed by a set of any length, and "%1"
                // has two.
                p = next == 'b' ? p + 4 : next == 'f' ? EndOfItem(p + 2) : p + 2;
                continue;
            }
            const char* end = EndOfItem(p);
            switch (end < m_pattern_end ? *end : '\0') {
                case '?':
                    // First with the character, then without it. The second way goes on in the
                    // loop and needs no further depth.
                    if (Fits(s, p, end))
                        if (const char* match = Match(s + 1, end + 1)) return match;
                    p = end + 1;
                    continue;
                case '*':
                    return Most(s, p, end);
                case '+':
                    return Fits(s, p, end) ? Most(s + 1, p, end) : nullptr;
                case '-':
                    // The shortest way first: the rest is tried before one more character is
                    // taken. Fits fails at the end of the text, which ends the loop.
                    for (;; ++s) {
                        if (const char* match = Match(s, end + 1)) return match;
                        if (!Fits(s, p, end)) return nullptr;
                    }
                default:
                    if (!Fits(s, p, end)) return nullptr;
                    ++s;
                    p = end;
            }
        }
    }

    // Takes as many characters as fit, then gives back one at a time until the rest matches. For
    // "a*ab" on "aaab" it takes three, fails, and matches with two. Zero is tried too, which is
    // what "*" allows.
    const char* Most(const char* s, const char* p, const char* end) {
        ptrdiff_t count = 0;
        while (Fits(s + count, p, end)) {
            Count();
            ++count;
        }
        for (; count >= 0; --count)
            if (const char* match = Match(s + count, end + 1)) return match;
        return nullptr;
    }

    const char* Begin(const char* s, const char* p, ptrdiff_t length) {
        if (m_captures == kMostCaptures) throw Outcome::Error;
        m_capture[m_captures++] = {s, length};
        const char* match = Match(s, p);
        // The way failed, so the capture is dropped: the next way must find the captures as they
        // were before.
        if (!match) --m_captures;
        return match;
    }

    const char* Finish(const char* s, const char* p) {
        // A closing bracket belongs to the innermost capture that is still open.
        int last = m_captures - 1;
        while (last >= 0 && m_capture[last].length != kOpen)
            --last;
        if (last < 0) throw Outcome::Error;
        m_capture[last].length = s - m_capture[last].begin;
        const char* match = Match(s, p);
        // Open again, for another way may close it at a different place.
        if (!match) m_capture[last].length = kOpen;
        return match;
    }

    const char* Balanced(const char* s, const char* marks) {
        if (m_pattern_end - marks < 2) throw Outcome::Error;
        if (s == m_end || *s != marks[0]) return nullptr;
        for (int open = 1; ++s < m_end;) {
            Count();
            // The closing mark is tested first, so that "%bxx" with equal marks ends at the next
            // one. On "(a(b)c)" the count goes 1, 2, 1, 0 and the match takes the whole text.
            if (*s == marks[1]) {
                if (--open == 0) return s + 1;
            } else if (*s == marks[0]) {
                ++open;
            }
        }
        return nullptr;
    }

    // Matches between two characters and takes none: the one before must be outside the set, the
    // one here inside. A zero byte stands for what lies beyond either end, so "%f[%a]" matches at
    // the start of "the".
    const char* Frontier(const char* s, const char* set) {
        if (set == m_pattern_end || *set != '[') throw Outcome::Error;
        const char* end = EndOfItem(set);
        const char before = s == m_begin ? '\0' : s[-1];
        return !IsInSet(before, set, end - 1) && IsInSet(s < m_end ? *s : '\0', set, end - 1) ? s : nullptr;
    }

    const char* Again(const char* s, char digit) {
        const int index = digit - '1';
        // "%0" gives -1, and a capture that isn't closed has no text to repeat; both are errors of
        // the pattern.
        if (index < 0 || index >= m_captures || m_capture[index].length == kOpen) throw Outcome::Error;
        // For a capture of a position, -2 turns into a huge size, so the next test finds no match.
        const auto length = static_cast<size_t>(m_capture[index].length);
        if (static_cast<size_t>(m_end - s) < length) return nullptr;
        // Comparing is fast: 160 characters count as 10 steps, on top of the one for the item.
        Count(length / 16);
        return std::memcmp(m_capture[index].begin, s, length) == 0 ? s + length : nullptr;
    }

    // Just behind one item, without the sign for repeating that may follow. Throws when the
    // pattern breaks off inside it.
    const char* EndOfItem(const char* p) {
        if (*p == '%') {
            if (p + 1 == m_pattern_end) throw Outcome::Error;
            return p + 2;
        }
        if (*p++ != '[') return p;
        const char* begin = p;
        if (p < m_pattern_end && *p == '^') ++p;
        do {  // a bracket that comes first is a letter like others
            if (p == m_pattern_end) throw Outcome::Error;
            // Skips the character after "%", so "%]" doesn't close the set.
            if (*p++ == '%' && p < m_pattern_end) ++p;
        } while (p == m_pattern_end || *p != ']');
        Count(static_cast<size_t>((p - begin) / kOneStep));
        return p + 1;
    }

    // False at the end of the text, so callers may pass that place without a test of their own.
    bool Fits(const char* s, const char* p, const char* end) {
        if (s >= m_end) return false;
        switch (*p) {
            case '.':
                return true;
            case '%':
                return IsOfClass(*s, p[1]);
            case '[':
                // Long sets cost more: one of 40 characters adds 10 steps per look, even if the
                // character is found early.
                Count(static_cast<size_t>((end - p) / kOneStep));
                return IsInSet(*s, p, end - 1);
            default:
                return *p == *s;
        }
    }

    // The set from its opening to its closing bracket.
    static bool IsInSet(char c, const char* p, const char* closing) {
        const bool wanted = p[1] != '^';
        if (!wanted) ++p;
        while (++p < closing) {
            if (*p == '%') {
                if (IsOfClass(c, *++p)) return wanted;
            } else if (p[1] == '-' && p + 2 < closing) {
                // A range needs an end before the closing bracket; in "[a-]" the "-" is a letter
                // like others. Bytes are compared without sign, so those above 127 keep their
                // order.
                if (Byte(*p) <= Byte(c) && Byte(c) <= Byte(p[2])) return wanted;
                p += 2;
            } else if (*p == c) {
                return wanted;
            }
        }
        return !wanted;
    }

    static bool IsOfClass(char c, char name) {
        const int byte = Byte(c);
        bool is = false;
        switch (std::tolower(Byte(name))) {
            case 'a':
                is = std::isalpha(byte);
                break;
            case 'c':
                is = std::iscntrl(byte);
                break;
            case 'd':
                is = std::isdigit(byte);
                break;
            case 'g':
                is = std::isgraph(byte);
                break;
            case 'l':
                is = std::islower(byte);
                break;
            case 'p':
                is = std::ispunct(byte);
                break;
            case 's':
                is = std::isspace(byte);
                break;
            case 'u':
                is = std::isupper(byte);
                break;
            case 'w':
                is = std::isalnum(byte);
                break;
            case 'x':
                is = std::isxdigit(byte);
                break;
            case 'z':
                is = byte == 0;
                break;
            default:
                // Not a class: "%." stands for the dot itself, and the reversal below must not
                // touch it.
                return name == c;
        }
        // A capital letter means the opposite: "%D" is whatever "%d" is not.
        return is != (std::isupper(Byte(name)) != 0);
    }

    // The functions of <cctype> are undefined for negative values, which a plain char can have.
    static int Byte(char c) { return static_cast<unsigned char>(c); }

    const char* m_begin;
    const char* m_end;
    const char* m_pattern_end;
    size_t m_steps = 0;
    int m_depth = 0;
    int m_captures = 0;
    Capture m_capture[kMostCaptures] = {};
};

// Without a trial: each item that may stretch can try every length from every place, and each way can lead
// through the whole pattern.
bool IsSurelyQuick(std::string_view text, std::string_view pattern) {
    // Counts too many rather than too few, such as a "-" inside a set. That costs at most a
    // needless trial.
    int stretching = 0;
    for (size_t i = 0; i < pattern.size(); ++i)
        stretching +=
            std::strchr("*+-?", pattern[i]) || (pattern[i] == 'b' && i > 0 && pattern[i - 1] == '%');
    // For 999 characters and one stretching item, 1000^2 ways are still within kQuick, and a
    // pattern of up to 50 characters stays within kMostSteps. A second stretching item makes
    // 1000^3, which calls for a trial.
    const double ways = std::pow(static_cast<double>(text.size()) + 1, stretching + 1);
    return (stretching == 0 || ways <= kQuick) && ways * static_cast<double>(pattern.size()) <= kMostSteps;
}

}  // namespace

// (text, pattern, first place or nil, whether all matches are wanted, whether "^" is an anchor)
int CheckTextPattern(lua_State* L) {
    if (!lua_isstring(L, 1) || !lua_isstring(L, 2)) return 0;  // the library has the words for it
    size_t length;
    // A number is turned into text in its place on the stack, which keeps both texts alive during
    // the trial.
    const char* start = lua_tolstring(L, 1, &length);
    const std::string_view text(start, length);
    start = lua_tolstring(L, 2, &length);
    const std::string_view pattern(start, length);
    if (IsSurelyQuick(text, pattern)) return 0;
    const auto size = static_cast<double>(text.size());
    double from = lua_tonumber(L, 3);
    // From a place counted from 1 to an offset: 3 becomes 2, and -3 in a text of 10 becomes 7. nil
    // reads as 0 and begins at the start.
    from = from < 0 ? std::fmax(size + from, 0) : std::fmax(from - 1, 0);
    if (!(from <= size)) return 0;
    // Where "^" is an anchor it is skipped in the pattern and leaves one place to try; otherwise
    // it is matched as a letter.
    const bool is_anchored = lua_toboolean(L, 5) && pattern.starts_with('^');
    if (Trial(text, pattern)
            .Ends(static_cast<size_t>(from), pattern.data() + is_anchored, is_anchored, lua_toboolean(L, 4)))
        return 0;
    // The Trial is gone by now, so the jump out of this function passes over no destructor.
    return luaL_error(L, "the pattern takes too long on this text");
}

// (text, part, first place or nil)
int FindLongPart(lua_State* L) {
    size_t length;
    const char* text = luaL_checklstring(L, 1, &length);
    size_t part_length;
    const char* part = luaL_checklstring(L, 2, &part_length);
    const auto size = static_cast<double>(length);
    const lua_Number place = luaL_optnumber(L, 3, 1);
    // Fractions are cut off and the result is kept within the text: 0 begins at the start, -3 in a
    // text of 10 at offset 7, and 20 at the end.
    const double from = std::fmin(std::fmax(std::trunc(place < 0 ? size + place : place - 1), 0), size);
    const size_t before = FindPart({text, length}, {part, part_length}, static_cast<size_t>(from));
    if (before == std::string_view::npos) {
        lua_pushnil(L);  // no result at all would be missing in type(text:find(part, 1, true))
        return 1;
    }
    // First and last place, counted from 1: a part of 3 characters at offset 4 gives 5 and 7.
    lua_pushinteger(L, static_cast<lua_Integer>(before + 1));
    lua_pushinteger(L, static_cast<lua_Integer>(before + part_length));
    return 2;
}

}  // namespace engine
