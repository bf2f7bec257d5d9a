/*
 * Escapes and unescapes text byte by byte and reads the members of a query. The form functions
 * write a blank as "+" and use small hex digits; the URI functions write "%20" and use capitals.
 * Both directions of unescaping share one loop and differ only in what a "+" means.
 */
#include "platform/system/url_text.h"

#include <algorithm>

namespace engine {
namespace {

constexpr std::string_view kFormSpecial = "@&;:<>=?\"'/\\!#%+$,{}|^[]`";
constexpr std::string_view kUriMarks = "-_.~!*'();:@&=+$,/?#[]";

// The byte is unsigned, so that 0xE9 picks digits 14 and 9; a negative char would index before the
// digits.
void AddEscape(std::string& out, unsigned char byte, const char* digits) {
    out += '%';
    out += digits[byte >> 4];
    out += digits[byte & 15];
}

bool IsAlphanumeric(char c) {
    // The bit turns capitals into small letters. Digits are tested on the unchanged letter, since
    // the bit would also turn control characters into digits.
    const char lower = static_cast<char>(c | 0x20);
    return (lower >= 'a' && lower <= 'z') || (c >= '0' && c <= '9');
}

int Digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    c = static_cast<char>(c | 0x20);
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

// Near the end the caller's substr is shorter than 3, so a cut-off "%4" is no escape and stays as
// it is.
bool IsEscape(std::string_view text) {
    return text.size() == 3 && text[0] == '%' && Digit(text[1]) >= 0 && Digit(text[2]) >= 0;
}

std::string Unescape(std::string_view text, bool plus_is_blank) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (IsEscape(text.substr(i, 3))) {
            // "%41" gives 4 * 16 + 1 = 65, an "A". The loop's own step passes the third letter.
            out += static_cast<char>(Digit(text[i + 1]) * 16 + Digit(text[i + 2]));
            i += 2;
        } else {
            out += plus_is_blank && text[i] == '+' ? ' ' : text[i];
        }
    }
    return out;
}

}  // namespace

std::string EscapeForm(std::string_view text) {
    std::string out;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (c == ' ') {
            out += '+';
        } else if (byte < 32 || byte > 126 || kFormSpecial.find(c) != std::string_view::npos) {
            AddEscape(out, byte, "0123456789abcdef");
        } else {
            out += c;
        }
    }
    return out;
}

std::string UnescapeForm(std::string_view text) {
    return Unescape(text, true);
}

std::string EscapeUri(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // An escape that is already there keeps its percent sign: "a%20b" stays, while "5%"
        // becomes "5%25".
        const bool plain =
            IsAlphanumeric(c) || kUriMarks.find(c) != std::string_view::npos || IsEscape(text.substr(i, 3));
        if (plain)
            out += c;
        else
            AddEscape(out, static_cast<unsigned char>(c), "0123456789ABCDEF");
    }
    return out;
}

// Escapes separators and percent signs too, so "a/b%20" becomes "a%2Fb%2520" and reads back as it
// was.
std::string EscapeUriPart(std::string_view text) {
    std::string out;
    for (const char c : text) {
        if (IsAlphanumeric(c) || c == '-' || c == '_' || c == '.' || c == '~')
            out += c;
        else
            AddEscape(out, static_cast<unsigned char>(c), "0123456789ABCDEF");
    }
    return out;
}

std::string UnescapeUri(std::string_view text) {
    return Unescape(text, false);
}

std::vector<std::pair<std::string, std::string>> ReadQuery(std::string_view url) {
    std::vector<std::pair<std::string, std::string>> members;
    // The fragment goes first, so that a "?" inside it starts no query.
    url = url.substr(0, url.find('#'));
    const size_t mark = url.find('?');
    std::string_view rest = mark == std::string_view::npos ? std::string_view() : url.substr(mark + 1);
    while (!rest.empty()) {
        const std::string_view member = rest.substr(0, rest.find('&'));
        // The last member has no "&" behind it to remove.
        rest.remove_prefix(std::min(member.size() + 1, rest.size()));
        // "?a=1&b&=2" gives "a" with "1" and "b" with an empty value; a member without a name is
        // dropped.
        const size_t equals = std::min(member.find('='), member.size());
        if (equals == 0) continue;
        // Unescaped only after splitting, so an escaped "&" or "=" stays part of its text. The
        // inner min keeps substr within a member that has no "=".
        members.emplace_back(UnescapeForm(member.substr(0, equals)),
                             UnescapeForm(member.substr(std::min(equals + 1, member.size()))));
    }
    return members;
}

}  // namespace engine
