/*
 * Turns JSON text into a tree of nodes in one pass, with a stack in place of recursion. Finished
 * values wait in m_nodes, and m_open records where on that stack the nodes of an open container
 * begin; closing it folds them into one node in their place. Load copies the input into a padded
 * buffer, runs ReadText over it, closes what is still open and takes the one node left as the
 * root. Reset then empties the stacks for the next run.
 */
#include "core/json/json_parser.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/json/json_scan.h"

namespace game::TinyJSON {

namespace {

// ReadString loads several bytes at once and others look one byte ahead. Zeros behind the text
// keep them inside the buffer and make them stop.
constexpr size_t kPadding = 16;  // what the scan may read beyond the end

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
    // Powers out of range become 0 or infinity instead of an index outside the table. Negative
    // ones are divided out of the positive: -4 gives 1 / 1e4.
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

// Each escape stands for itself: the halves of a surrogate pair become three bytes each.
char* WriteUtf8(char* out, int code) {
    if (code < 0x80) {
        *out++ = static_cast<char>(code);
        return out;
    }
    // Two bytes reach up to 0x7FF and three cover the rest: 0xE9 becomes C3 A9, and 0x20AC becomes
    // E2 82 AC.
    if (code < 0x800) {
        *out++ = static_cast<char>(0xC0 | code >> 6);
    } else {
        *out++ = static_cast<char>(0xE0 | code >> 12);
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
    if (input.size() >= std::numeric_limits<int32_t>::max()) return {};
    m_input.resize(std::max(m_input.size(), input.size() + kPadding));
    m_cursor = m_input.data();
    // The buffer keeps its length between runs and may still hold a longer earlier text, so the
    // zeros are written anew behind each input.
    std::fill_n(std::copy(input.begin(), input.end(), m_cursor), kPadding, 0);

    Node root;
    if (ReadText()) {
        while (!m_open.empty())
            CloseContainer();
        if (m_nodes.used) root = std::move(m_nodes.nodes[0]);
    }
    Reset();
    return root;
}

// Works as a state machine: due says what may come next, and m_open tells whether the innermost
// container is a table. For {"a":[1]} it goes Root, FirstItem, Value, FirstItem, Comma, Comma,
// Root.
bool Parser::ReadText() {
    // Item: a member of an object or an element of an array. Value: what follows a key.
    enum class Due { Root, FirstItem, Item, Value, Comma };
    for (Due due = Due::Root; SkipBlanks();) {
        const char c = *m_cursor;
        if (c == 0) return true;

        if (due == Due::Root) {
            if (c == ',' || c == ':' || c == ']' || c == '}') {
                ++m_cursor;
                continue;
            }
            // At the root the stack is empty until a value is complete, so a node here means that
            // a second value follows the first.
            if (m_nodes.used) return false;
        } else if (due != Due::Value) {
            const bool is_table = m_open.back().is_table;
            // A closing bracket may follow the opening one or a value, but not a comma: [] and [1]
            // pass, [1,] fails. A bracket of the wrong kind fails further down.
            if (due != Due::Item && c == (is_table ? '}' : ']')) {
                ++m_cursor;
                CloseContainer();
                due = m_open.empty() ? Due::Root : Due::Comma;
                continue;
            }
            if (due == Due::Comma) {
                if (c != ',') return false;
                ++m_cursor;
                due = Due::Item;
                continue;
            }
            if (is_table) {
                if (c != '"' || !ReadString() || !SkipBlanks()) return false;
                // The text ended after a key, which CloseContainer drops: {"a":1,"b" gives one
                // entry.
                if (*m_cursor == 0) return true;
                if (*m_cursor != ':') return false;
                ++m_cursor;
                due = Due::Value;
                continue;
            }
        }

        if (c == '{' || c == '[') {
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

// White space and comments. False when a slash begins no comment or the comment does not end.
bool Parser::SkipBlanks() {
    for (;;) {
        while (IsBlank(*m_cursor))
            ++m_cursor;
        if (*m_cursor != '/') return true;
        if (m_cursor[1] != '*') return false;
        // A NUL is a control character and not blank, so an unclosed comment ends here instead of
        // running past the buffer. The search begins behind the opening star, so one star can't
        // both open and close.
        for (m_cursor += 2; m_cursor[0] != '*' || m_cursor[1] != '/'; ++m_cursor)
            if (IsControl(*m_cursor) && !IsBlank(*m_cursor)) return false;
        m_cursor += 2;
    }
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
        return false;
    m_cursor += word.size();
    m_nodes.Append(std::move(node));
    return true;
}

bool Parser::ReadString() {
    char* const begin = ++m_cursor;
    uint64_t marks;
    // Skips whole words that hold nothing special, then steps to the first marked byte. A quote
    // there means no escapes, and the text is taken straight from the buffer.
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
    // end writes while m_cursor reads ahead of it, and begin still covers the plain part. The four
    // bytes of a\nb shrink to three.
    char* end = m_cursor;
    for (char c; (c = *m_cursor++) != '"';) {
        // The zeros behind the text are control characters too, so an unclosed string fails here.
        if (IsControl(c)) return false;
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
                const int code = ReadHex(m_cursor);
                if (code < 0) return false;
                end = WriteUtf8(end, code);
                m_cursor += 4;
                break;
            }
            default:
                return false;
        }
    }
    PushText({begin, static_cast<size_t>(end - begin)});
    return true;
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
    if (length == 0 || (*digits == '0' && length > 1)) return false;
    if (*p == '.' || *p == 'e' || *p == 'E') return ReadDouble(digits, is_negative);
    if (!EndsValue(*p)) return false;
    m_cursor += p - m_cursor;

    // 19 digits always fit the magnitude; more never fit 64 bits.
    constexpr uint64_t kMost = std::numeric_limits<int64_t>::max();
    // Whole numbers outside the range are clamped to plus or minus 9223372036854775807.
    if (length > 19 || magnitude > kMost) magnitude = kMost;
    const auto value = is_negative ? -static_cast<int64_t>(magnitude) : static_cast<int64_t>(magnitude);
    // The kind follows from sign and size: 5 becomes a UINT, -5 an INT and 5000000000 a LONG.
    // IsInt accepts a UINT in range, so 5 can still be read as an int.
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
    // of ten. The last bit may differ from the nearest double.
    double mantissa = 0;
    const auto read_digits = [&] {
        const char* const first = p;
        for (; IsDigit(*p); ++p)
            mantissa = mantissa * 10 + (*p - '0');
        return p - first;
    };
    // A zero without a point takes no exponent: 0e5 is refused, 0.0e5 passes.
    const bool is_bare_zero = *p == '0' && p[1] != '.';
    read_digits();
    int64_t exponent = 0;
    if (*p == '.') {
        ++p;
        // Each decimal lowers the exponent by one: 2.5e-3 has mantissa 25 and exponent -1 - 3 =
        // -4, hence 25 * (1 / 1e4) = 0.0025. A point without digits behind it fails.
        exponent = -read_digits();
        if (exponent == 0) return false;
    }
    if (*p == 'e' || *p == 'E') {
        if (is_bare_zero) return false;
        ++p;
        const bool is_small = *p == '-';
        if (*p == '+' || *p == '-') ++p;
        if (!IsDigit(*p)) return false;
        int64_t written = 0;
        for (; IsDigit(*p); ++p)
            written = std::min<int64_t>(written * 10 + (*p - '0'), INT32_MAX);
        exponent += is_small ? -written : written;
    }
    if (!EndsValue(*p)) return false;
    m_cursor += p - m_cursor;

    const double scale = PowerOfTen(exponent);
    // Zero times infinity would be NaN, as in 0.0e999, so a zero on either side settles the
    // result.
    const double value = mantissa == 0 || scale == 0 ? 0 : mantissa * scale;
    // A negative zero is stored as plain 0.
    m_nodes.Append(Node::NewNumber(is_negative && value != 0 ? -value : value));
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
    // In [1,[2,3]] the inner array begins at 1 with three nodes on the stack, so count is 2. Its
    // own node then takes place 1, and the outer array closes over two nodes.
    uint32_t count = m_nodes.used - open.first;
    if (open.is_table && count % 2)
        m_nodes.nodes[open.first + --count].~Node();  // the text ended after a key
    Row* const row = Row::New(m_pool, m_nodes.nodes + open.first, count, open.is_table);
    // used drops without running destructors because the new row has taken the nodes over;
    // destroying them here would drop their references twice.
    m_nodes.used = open.first;
    m_nodes.Emplace([&] { return Node(open.is_table ? Kind::TABLE : Kind::ARRAY, row); });
}

void Parser::Reset() {
    m_open.clear();
    m_nodes.Clear();
    // Buffers up to kKeptBuffer stay for the next run, so one huge input doesn't hold its memory
    // for good. The nodes are destroyed first, while their memory is still there.
    if (m_input.size() > kKeptBuffer) m_input = {};
    if (m_open.capacity() * sizeof(Open) > kKeptBuffer) m_open = {};
    if (m_nodes.capacity * sizeof(Node) > kKeptBuffer) m_nodes.FreeNodes();
}

}  // namespace game::TinyJSON
