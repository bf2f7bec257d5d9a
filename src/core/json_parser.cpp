#include "core/json_parser.h"

#include <bit>
#include <cstring>
#include <limits>

#include "platform/engine/error.h"

namespace game::TinyJSON {

namespace {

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
    return c == 0 || c == ',' || c == '}' || c == ']' || c == '/' || IsBlank(c);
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

int HexDigit(char c) {
    if (IsDigit(c)) return c - '0';
    c |= 0x20;
    return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

// The halves of a surrogate pair are written one by one, three bytes each.
char* WriteUtf8(char* out, unsigned code) {
    if (code < 0x80) {
        *out++ = static_cast<char>(code);
        return out;
    }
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

Node Parser::Load(std::string_view input) {
    if (input.size() >= std::numeric_limits<int32_t>::max()) return {};
    m_input.assign(input);
    m_cursor = m_input.data();
    m_open.clear();
    m_nodes.Clear();
    if (!ReadText()) {
        m_nodes.Clear();
        return {};
    }
    while (!m_open.empty())
        Close();
    if (!m_nodes.used) return {};
    Node root = std::move(m_nodes.nodes[0]);
    m_nodes.Clear();
    return root;
}

bool Parser::ReadText() {
    enum class Due { Top, FirstKey, Key, Member, AfterMember, FirstElement, Element, AfterElement };
    Due due = Due::Top;
    const auto after_value = [this] {
        if (m_open.empty()) return Due::Top;
        return m_open.back().is_table ? Due::AfterMember : Due::AfterElement;
    };
    for (;;) {
        if (!SkipBlanks()) return false;
        const char c = *m_cursor;
        if (c == 0) return true;
        switch (due) {
            case Due::Top:
                if (c == ',' || c == ':' || c == ']' || c == '}') {
                    ++m_cursor;
                    continue;
                }
                if (m_nodes.used) return false;
                break;
            case Due::FirstKey:
            case Due::AfterMember:
                if (c == '}') {
                    ++m_cursor;
                    Close();
                    due = after_value();
                    continue;
                }
                if (due == Due::AfterMember) {
                    if (c != ',') return false;
                    ++m_cursor;
                    due = Due::Key;
                    continue;
                }
                [[fallthrough]];
            case Due::Key:
                if (c != '"' || !ReadString() || !SkipBlanks()) return false;
                if (*m_cursor == 0) return true;
                if (*m_cursor++ != ':') return false;
                due = Due::Member;
                continue;
            case Due::FirstElement:
            case Due::AfterElement:
                if (c == ']') {
                    ++m_cursor;
                    Close();
                    due = after_value();
                    continue;
                }
                if (due == Due::AfterElement) {
                    if (c != ',') return false;
                    ++m_cursor;
                    due = Due::Element;
                    continue;
                }
                break;
            case Due::Member:
            case Due::Element:
                break;
        }
        if (c == '{' || c == '[') {
            ++m_cursor;
            m_open.push_back({m_nodes.used, c == '{'});
            due = c == '{' ? Due::FirstKey : Due::FirstElement;
        } else {
            if (!ReadValue()) return false;
            due = after_value();
        }
    }
}

// White space and comments. False when a comment is none or does not end.
bool Parser::SkipBlanks() {
    for (;;) {
        while (IsBlank(*m_cursor))
            ++m_cursor;
        if (*m_cursor != '/') return true;
        if (m_cursor[1] != '*') return false;
        for (m_cursor += 2; m_cursor[0] != '*' || m_cursor[1] != '/'; ++m_cursor)
            if (IsControl(*m_cursor) && !IsBlank(*m_cursor)) return false;
        m_cursor += 2;
    }
}

bool Parser::ReadValue() {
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
    while (*m_cursor != '"' && *m_cursor != '\\' && !IsControl(*m_cursor))
        ++m_cursor;
    char* end = m_cursor;  // escapes shrink the text, so it is decoded in place
    while (*m_cursor != '"') {
        if (IsControl(*m_cursor)) return false;
        if (*m_cursor != '\\') {
            *end++ = *m_cursor++;
            continue;
        }
        const char letter = m_cursor[1];
        m_cursor += 2;
        switch (letter) {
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
                int code = 0;
                for (int i = 0; i < 4; ++i) {
                    const int digit = HexDigit(*m_cursor);
                    if (digit < 0) return false;
                    ++m_cursor;
                    code = code * 16 + digit;
                }
                end = WriteUtf8(end, static_cast<unsigned>(code));
                break;
            }
            default:
                return false;
        }
    }
    ++m_cursor;
    m_nodes.Append(Node::NewString({begin, static_cast<size_t>(end - begin)}));
    return true;
}

bool Parser::ReadNumber() {
    const char* p = m_cursor;
    const bool is_negative = *p == '-';
    if (is_negative) ++p;
    if (!IsDigit(*p)) return false;

    // All digits, the point ignored: exact as long as 64 bits hold them, rounded step by step beyond.
    uint64_t exact = 0;
    double rounded = 0;
    bool is_long = false;  // beyond 64 bits
    const auto read_digits = [&] {
        for (; IsDigit(*p); ++p) {
            const unsigned digit = static_cast<unsigned>(*p - '0');
            constexpr uint64_t kRoom = (std::numeric_limits<uint64_t>::max() - 9) / 10;
            if (!is_long && exact > kRoom) is_long = true;
            if (!is_long) exact = exact * 10 + digit;
            rounded = rounded * 10 + digit;
        }
    };
    const char* const digits = p;
    read_digits();
    const bool is_zero = *digits == '0';
    if (is_zero && p != digits + 1) return false;

    int64_t exponent = 0;
    const bool has_point = *p == '.';
    if (has_point) {
        const char* const fraction = ++p;
        read_digits();
        if (p == fraction) return false;
        exponent = fraction - p;
    }
    const bool has_exponent = (*p == 'e' || *p == 'E') && (has_point || !is_zero);
    if (has_exponent) {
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
    m_cursor = const_cast<char*>(p);

    if (has_point || has_exponent) {
        const double scale = PowerOfTen(exponent);
        const double value = rounded == 0 || scale == 0 ? 0 : rounded * scale;
        m_nodes.Append(Node::NewNumber(is_negative && rounded != 0 ? -value : value));
        return true;
    }
    const int64_t magnitude = is_long || exact > INT64_MAX ? INT64_MAX : static_cast<int64_t>(exact);
    if (is_negative)
        m_nodes.Append(magnitude <= INT32_MAX ? Node::NewInt(static_cast<int32_t>(-magnitude))
                                              : Node::NewLong(-magnitude));
    else
        m_nodes.Append(magnitude <= UINT32_MAX ? Node::NewUInt(static_cast<uint32_t>(magnitude))
                                               : Node::NewLong(magnitude));
    return true;
}

// Moves the nodes of the innermost container into it.
void Parser::Close() {
    const Open open = m_open.back();
    m_open.pop_back();
    Node container = open.is_table ? Node::NewTable() : Node::NewArray();
    Node* const nodes = m_nodes.nodes + open.first;
    const uint32_t count = m_nodes.used - open.first;
    if (open.is_table)
        for (uint32_t i = 0; i + 1 < count; i += 2)
            container.Set(nodes[i].Text(), std::move(nodes[i + 1]));
    else
        for (uint32_t i = 0; i < count; ++i)
            container.Set(i, std::move(nodes[i]));
    for (uint32_t i = 0; i < count; ++i)
        nodes[i].~Node();
    m_nodes.used = open.first;
    m_nodes.Append(std::move(container));
}

// ---- The binary form ----

namespace {

static_assert(std::endian::native == std::endian::little, "the binary form is read as it lies in memory");

enum TypeFlag : uint8_t {
    TYPE_INT8,
    TYPE_UINT8,
    TYPE_INT16,
    TYPE_UINT16,
    TYPE_INT32,
    TYPE_UINT32,
    TYPE_INT64,
    TYPE_UINT64,
    TYPE_FLOAT,
    TYPE_DOUBLE,
    TYPE_TRUE,
    TYPE_FALSE,
    TYPE_NULL,
    TYPE_STRING,
    TYPE_ARRAY,
    TYPE_TABLE
};

class BinaryReader {
  public:
    explicit BinaryReader(std::string_view rest) : m_rest(rest) {}

    Node Read() {
        struct Unfinished {
            Node container;
            uint32_t missing;
        };
        std::vector<Unfinished> open;
        std::string_view key;
        for (;;) {
            if (!open.empty() && open.back().container.IsTable()) key = ReadKey();
            const auto type = Take<uint8_t>();
            Node node = ReadItem(type);
            const uint32_t count = type == TYPE_ARRAY || type == TYPE_TABLE ? ReadCount(type) : 0;
            if (!open.empty()) {
                Unfinished& top = open.back();
                --top.missing;
                if (top.container.IsTable())
                    top.container.Set(key, node);
                else
                    top.container.Set(static_cast<int64_t>(top.container.Count()), node);
            }
            if (count) {
                open.push_back({std::move(node), count});
                continue;
            }
            if (open.empty()) return node;
            while (!open.back().missing) {
                node = std::move(open.back().container);
                open.pop_back();
                if (open.empty()) return node;
            }
        }
    }

  private:
    template <class T>
    T Take() {
        T value;
        std::memcpy(&value, TakeBytes(sizeof value).data(), sizeof value);
        return value;
    }

    std::string_view TakeBytes(size_t count) {
        if (count > m_rest.size()) throw engine::OutOfRangeError("binary JSON ends too early");
        const std::string_view bytes = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return bytes;
    }

    std::string_view ReadKey() {
        if (Take<uint8_t>() != TYPE_STRING) throw engine::ArgumentError("binary JSON: a key is no string");
        return TakeText();
    }

    std::string_view TakeText() { return TakeBytes(Take<uint32_t>()); }

    uint32_t ReadCount(uint8_t type) {
        const auto count = Take<uint32_t>();
        if (count > INT32_MAX) return 0;
        // An element takes a byte at least, an entry six: a larger count cannot come true.
        if (count > m_rest.size() / (type == TYPE_TABLE ? 6 : 1))
            throw engine::OutOfRangeError("binary JSON ends too early");
        return count;
    }

    Node ReadItem(uint8_t type) {
        switch (type) {
            case TYPE_INT8:
                return Node::NewInt(Take<int8_t>());
            case TYPE_UINT8:
                return Node::NewUInt(Take<uint8_t>());
            case TYPE_INT16:
                return Node::NewInt(Take<int16_t>());
            case TYPE_UINT16:
                return Node::NewUInt(Take<uint16_t>());
            case TYPE_INT32:
                return Node::NewInt(Take<int32_t>());
            case TYPE_UINT32:
                return Node::NewUInt(Take<uint32_t>());
            case TYPE_INT64:
                return Node::NewLong(Take<int64_t>());
            case TYPE_UINT64:
                return Node::NewULong(Take<uint64_t>());
            case TYPE_DOUBLE:
                return Node::NewNumber(Take<double>());
            case TYPE_TRUE:
                return Node::NewBool(true);
            case TYPE_FALSE:
                return Node::NewBool(false);
            case TYPE_NULL:
                return Node::NewNull();
            case TYPE_STRING:
                return Node::NewString(TakeText());
            case TYPE_ARRAY:
                return Node::NewArray();
            case TYPE_TABLE:
                return Node::NewTable();
            default:
                throw engine::ArgumentError("binary JSON: unknown type " + std::to_string(type));
        }
    }

    std::string_view m_rest;
};

}  // namespace

Node Parser::LoadBinary(std::string_view input) {
    return BinaryReader(input).Read();
}

Node Parser::LoadBinary(std::string_view input, Node root) {
    Node delta = LoadBinary(input);
    if (!delta.IsTable()) return delta;
    if (!root.IsTable()) throw engine::ArgumentError("a JSON change set needs an object to change");
    std::vector<std::pair<Node, Node>> merges{{root, delta}};
    for (size_t i = 0; i < merges.size(); ++i) {
        auto [target, changes] = merges[i];
        for (const auto& [key, value] : changes.AsTable()) {
            const Node& present = target.Get(key);
            if (present.IsTable() && value.IsTable())
                merges.emplace_back(present, value);
            else if (value.IsNull())
                target.Remove(key);
            else
                target.Set(key, value);
        }
    }
    return root;
}

}  // namespace game::TinyJSON
