#include "platform/json/parser.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "platform/json/scan.h"
#include "platform/system/error.h"
#include "platform/system/utf16.h"

namespace engine::TinyJSON {

namespace {

constexpr int kReplacement = 0xFFFD;  // the Unicode replacement character
constexpr size_t kPadding = 16;       // what the scan may read beyond the end

bool IsBlank(char c) {
    return c == ' ' || c == '\t' || c == '\n' || c == '\r';
}
bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}
bool IsControl(char c) {
    return static_cast<unsigned char>(c) < 0x20;
}

// What may stand right after a number or a word.
bool EndsValue(char c) {
    return c == ',' || c == '}' || c == ']' || c == 0 || c == '/' || IsBlank(c);
}

constexpr double kPowers[] = {
#define TEN(p) \
    1e##p##0, 1e##p##1, 1e##p##2, 1e##p##3, 1e##p##4, 1e##p##5, 1e##p##6, 1e##p##7, 1e##p##8, 1e##p##9
    TEN(),   TEN(1),  TEN(2),  TEN(3),  TEN(4),  TEN(5),  TEN(6),  TEN(7),  TEN(8),  TEN(9),
    TEN(10), TEN(11), TEN(12), TEN(13), TEN(14), TEN(15), TEN(16), TEN(17), TEN(18), TEN(19),
    TEN(20), TEN(21), TEN(22), TEN(23), TEN(24), TEN(25), TEN(26), TEN(27), TEN(28), TEN(29),
#undef TEN
    1e300,   1e301,   1e302,   1e303,   1e304,   1e305,   1e306,   1e307,   1e308};

double PowerOfTen(int64_t n) {
    if (n < -308) return 0;
    if (n > 308) return std::numeric_limits<double>::infinity();
    return n >= 0 ? kPowers[n] : 1 / kPowers[-n];
}

// Reads four hexadecimal digits; -1 when they are none.
int ReadHex(const char* digits) {
    int code = 0;
    for (int i = 0; i < 4; ++i) {
        const char c = digits[i];
        const char letter = static_cast<char>(c | 0x20);
        if (IsDigit(c))
            code = code * 16 + c - '0';
        else if (letter >= 'a' && letter <= 'f')
            code = code * 16 + letter - 'a' + 10;
        else
            return -1;
    }
    return code;
}

char* WriteUtf8(char* out, int code) {
    if (code < 0x80) {
        *out++ = static_cast<char>(code);
        return out;
    }
    if (code < 0x800) {
        *out++ = static_cast<char>(0xC0 | code >> 6);
    } else {
        if (code < 0x10000) {
            *out++ = static_cast<char>(0xE0 | code >> 12);
        } else {
            *out++ = static_cast<char>(0xF0 | code >> 18);
            *out++ = static_cast<char>(0x80 | (code >> 12 & 0x3F));
        }
        *out++ = static_cast<char>(0x80 | (code >> 6 & 0x3F));
    }
    *out++ = static_cast<char>(0x80 | (code & 0x3F));
    return out;
}

}  // namespace

Parser::~Parser() {
    m_nodes.Clear();
    m_nodes.FreeNodes();
}

Node Parser::Load(std::string_view input) {
    m_fault = nullptr;
    if (input.size() > (IsExact() ? kLongestExact : kLongest)) {
        if (IsExact()) throw InputOutputError("JSON text is too long");
        return {};
    }
    m_input.resize(std::max(m_input.size(), input.size() + kPadding));
    m_cursor = m_input.data();
    m_end = std::copy(input.begin(), input.end(), m_cursor);
    std::fill_n(m_cursor + input.size(), kPadding, 0);
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (IsExact() && input.starts_with(kByteOrderMark)) m_cursor += kByteOrderMark.size();

    Node root;
    if (CheckCharacters(input) && ReadText()) {
        while (!m_open.empty())
            CloseContainer();
        if (m_nodes.used) root = std::move(m_nodes.nodes[0]);
    } else if (IsExact()) {
        RaiseFault(input);
    }
    Reset();
    return root;
}

bool Parser::Fail(const char* fault) {
    m_fault = fault;
    return false;
}

void Parser::RaiseFault(std::string_view input) {
    const std::string_view before = input.substr(0, static_cast<size_t>(m_cursor - m_input.data()));
    const auto line = 1 + std::count(before.begin(), before.end(), '\n');
    const size_t column = before.size() - (before.rfind('\n') + 1) + 1;
    Reset();
    throw InputOutputError("line " + std::to_string(line) + ", column " + std::to_string(column) + ": " +
                           m_fault);
}

bool Parser::ReadText() {
    // Item: a member of an object or an element of an array. Value: what follows a key.
    enum class Due { Root, FirstItem, Item, Value, Comma };
    for (Due due = Due::Root; SkipBlanks();) {
        const char c = *m_cursor;
        if (c == 0) return EndText();

        if (due == Due::Root) {
            if (!IsExact() && (c == ',' || c == ':' || c == ']' || c == '}')) {
                ++m_cursor;
                continue;
            }
            if (m_nodes.used) return Fail("more text after the value");
        } else if (due != Due::Value) {
            const bool is_table = m_open.back().is_table;
            if (due != Due::Item && c == (is_table ? '}' : ']')) {
                ++m_cursor;
                CloseContainer();
                due = m_open.empty() ? Due::Root : Due::Comma;
                continue;
            }
            if (due == Due::Comma) {
                if (c != ',') return Fail("a comma or a closing bracket is missing");
                ++m_cursor;
                due = Due::Item;
                continue;
            }
            if (is_table) {
                if (c != '"') return Fail("a name in quotes is missing");
                if (!ReadString() || !SkipBlanks()) return false;
                if (*m_cursor == 0) return EndText();
                if (*m_cursor != ':') return Fail("a colon is missing");
                ++m_cursor;
                due = Due::Value;
                continue;
            }
        }

        if (c == '{' || c == '[') {
            if (IsExact() && m_open.size() == kDeepest) return Fail("nested too deep");
            ++m_cursor;
            OpenContainer(c == '{');
            due = Due::FirstItem;
        } else {
            if (!ReadScalar()) return false;
            due = m_open.empty() ? Due::Root : Due::Comma;
        }
    }
    return false;
}

// Peers take any bytes.
bool Parser::CheckCharacters(std::string_view input) {
    const auto is_ascii = [](char c) { return (c & 0x80) == 0; };
    if (!IsExact() || std::all_of(input.begin(), input.end(), is_ascii)) return true;
    const std::string sound = ToUtf8(ToUtf16(input));
    const auto damaged = std::mismatch(input.begin(), input.end(), sound.begin(), sound.end()).first;
    if (damaged == input.end()) return true;
    m_cursor = m_input.data() + (damaged - input.begin());
    return Fail("text that is not UTF-8");
}

// At a NUL byte.
bool Parser::EndText() {
    if (!IsExact()) return true;
    if (m_cursor != m_end) return Fail("a NUL byte");
    return (m_open.empty() && m_nodes.used) || Fail("the text ends too early");
}

// White space and comments. False when a slash begins no comment or the comment does not end.
bool Parser::SkipBlanks() {
    for (;;) {
        while (IsBlank(*m_cursor))
            ++m_cursor;
        if (*m_cursor != '/') return true;
        if (SkipLine()) continue;
        if (m_cursor[1] != '*') return Fail("an unexpected slash");
        for (m_cursor += 2; m_cursor[0] != '*' || m_cursor[1] != '/'; ++m_cursor)
            if (IsControl(*m_cursor) && !IsBlank(*m_cursor)) return Fail("a comment that does not end");
        m_cursor += 2;
    }
}

// A comment up to the end of its line, which peers don't know.
bool Parser::SkipLine() {
    if (!IsExact() || m_cursor[1] != '/') return false;
    while (m_cursor != m_end && *m_cursor != '\n')
        ++m_cursor;
    return true;
}

bool Parser::ReadScalar() {
    switch (*m_cursor) {
        case '"':
            return ReadString();
        case 't':
            return ReadWord("true", Node::NewBool(true));
        case 'f':
            return ReadWord("false", Node::NewBool(false));
        case 'n':
            return ReadWord("null", Node::NewNull());
        default:
            return ReadNumber();
    }
}

bool Parser::ReadWord(std::string_view word, Node node) {
    if (std::strncmp(m_cursor, word.data(), word.size()) != 0 || !EndsValue(m_cursor[word.size()]))
        return Fail("an unknown word");
    m_cursor += word.size();
    m_nodes.Append(std::move(node));
    return true;
}

bool Parser::ReadString() {
    char* const begin = ++m_cursor;
    uint64_t marks;
    while (!(marks = MarkSpecial(LoadBytes(m_cursor))))
        m_cursor += sizeof marks;
    m_cursor += FirstMark(marks);
    if (*m_cursor != '"') return DecodeString(begin);
    PushText({begin, static_cast<size_t>(m_cursor++ - begin)});
    return true;
}

// A string whose plain beginning is read already. No escape is shorter than what it stands for, so the text
// is decoded where it is.
bool Parser::DecodeString(char* begin) {
    char* end = m_cursor;
    for (char c; (c = *m_cursor++) != '"';) {
        if (IsControl(c)) {
            --m_cursor;
            return Fail("a text that does not end, or holds a control character");
        }
        if (c != '\\') {
            *end++ = c;
            continue;
        }
        switch (const char letter = *m_cursor++) {
            case 'b':
                *end++ = '\b';
                break;
            case 'f':
                *end++ = '\f';
                break;
            case 'n':
                *end++ = '\n';
                break;
            case 'r':
                *end++ = '\r';
                break;
            case 't':
                *end++ = '\t';
                break;
            case '"':
            case '/':
            case '\\':
                *end++ = letter;
                break;
            case 'u': {
                int code = ReadHex(m_cursor);
                if (code < 0) return Fail("four hexadecimal digits are missing");
                m_cursor += 4;
                if (code >= 0xD800 && code < 0xE000) code = ReadLowHalf(code);
                if (code < 0 && IsExact()) return Fail("half a surrogate pair");
                if (code < 0) code = kReplacement;  // a lone surrogate isn't valid UTF-8
                end = WriteUtf8(end, code);
                break;
            }
            default:
                return Fail("an unknown escape");
        }
    }
    PushText({begin, static_cast<size_t>(end - begin)});
    return true;
}

// The character of a surrogate pair whose first half is read; -1 when this is none.
int Parser::ReadLowHalf(int high) {
    if (high >= 0xDC00 || m_cursor[0] != '\\' || m_cursor[1] != 'u') return -1;
    const int low = ReadHex(m_cursor + 2);
    if (low < 0xDC00 || low >= 0xE000) return -1;
    m_cursor += 6;
    return 0x10000 + ((high - 0xD800) << 10) + (low - 0xDC00);
}

bool Parser::ReadNumber() {
    const char* p = m_cursor;
    const bool is_negative = *p == '-';
    if (is_negative) ++p;
    const char* const digits = p;
    uint64_t magnitude = 0;
    for (; IsDigit(*p); ++p)
        magnitude = magnitude * 10 + static_cast<unsigned>(*p - '0');
    const ptrdiff_t length = p - digits;
    if (length == 0) return Fail("a value is missing");
    if (*digits == '0' && length > 1) return Fail("a number that begins with 0");
    if (*p == '.' || *p == 'e' || *p == 'E') return ReadDouble(digits, is_negative);
    if (!EndsValue(*p)) return Fail("a damaged number");

    // 19 digits always fit the magnitude; more never fit 64 bits.
    constexpr uint64_t kMost = std::numeric_limits<int64_t>::max();
    if (length > 19 || magnitude > kMost + (IsExact() && is_negative)) {
        if (IsExact()) return ReadDouble(digits, is_negative);
        magnitude = kMost;
    }
    m_cursor += p - m_cursor;
    const auto value = static_cast<int64_t>(is_negative ? 0 - magnitude : magnitude);
    if (is_negative)
        m_nodes.Append(magnitude <= INT32_MAX ? Node::NewInt(static_cast<int32_t>(value))
                                              : Node::NewLong(value));
    else
        m_nodes.Append(magnitude <= UINT32_MAX ? Node::NewUInt(static_cast<uint32_t>(value))
                                               : Node::NewLong(value));
    return true;
}

// A number with a point or an exponent, from its first digit on.
bool Parser::ReadDouble(const char* p, bool is_negative) {
    // Peers compute the value in just these steps: all digits as one number, the point ignored, times a power
    // of ten. The last bit may differ from the nearest double, which is the exact value.
    const char* const begin = p;
    double mantissa = 0;
    const auto read_digits = [&] {
        const char* const first = p;
        for (; IsDigit(*p); ++p)
            mantissa = mantissa * 10 + (*p - '0');
        return p - first;
    };
    const bool is_bare_zero = *p == '0' && p[1] != '.';
    read_digits();
    int64_t exponent = 0;
    if (*p == '.') {
        ++p;
        exponent = -read_digits();
        if (exponent == 0) return Fail("a number without digits after its point");
    }
    if (*p == 'e' || *p == 'E') {
        if (is_bare_zero && !IsExact()) return false;
        ++p;
        const bool is_small = *p == '-';
        if (*p == '+' || *p == '-') ++p;
        if (!IsDigit(*p)) return Fail("a number without digits in its exponent");
        int64_t written = 0;
        for (; IsDigit(*p); ++p)
            written = std::min<int64_t>(written * 10 + (*p - '0'), INT32_MAX);
        exponent += is_small ? -written : written;
    }
    if (!EndsValue(*p)) return Fail("a damaged number");

    const double scale = PowerOfTen(exponent);
    double value = mantissa == 0 || scale == 0 ? 0 : mantissa * scale;
    if (IsExact()) {
        std::from_chars(begin, p, value);  // leaves what is too small or too large as it is
        if (std::isinf(value)) return Fail("a number too large");
    }
    m_cursor += p - m_cursor;
    m_nodes.Append(Node::NewNumber(is_negative && (value != 0 || IsExact()) ? -value : value));
    return true;
}

// ---- The tree, whatever it is read from ----

void Parser::PushText(std::string_view text) {
    m_nodes.Emplace([&] { return Node::NewString(m_pool, text); });
}

void Parser::OpenContainer(bool is_table, uint32_t missing) {
    m_open.push_back({m_nodes.used, is_table, missing});
}

// Moves the nodes of the innermost container into it.
void Parser::CloseContainer() {
    const Open open = m_open.back();
    m_open.pop_back();
    uint32_t count = m_nodes.used - open.first;
    if (open.is_table && count % 2)
        m_nodes.nodes[open.first + --count].~Node();  // the text ended after a key
    Row* const row = Row::New(m_pool, m_nodes.nodes + open.first, count, open.is_table);
    m_nodes.used = open.first;
    m_nodes.Emplace([&] { return Node(open.is_table ? Kind::TABLE : Kind::ARRAY, row); });
}

void Parser::Reset() {
    m_open.clear();
    m_nodes.Clear();
    if (m_input.size() > kKeptBuffer) m_input = {};
    if (m_open.capacity() * sizeof(Open) > kKeptBuffer) m_open = {};
    if (m_nodes.capacity * sizeof(Node) > kKeptBuffer) m_nodes.FreeNodes();
}

}  // namespace engine::TinyJSON
