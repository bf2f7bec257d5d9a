#include "platform/json/printer.h"

#include <algorithm>

#include "platform/json/number.h"
#include "platform/json/row.h"
#include "platform/json/scan.h"
#include "platform/system/utf16.h"

namespace engine::TinyJSON {

namespace {

// The tabs before each line add up: a small text nested very deep would fill the memory when indented.
constexpr size_t kDeepestIndent = 1000;

// The letter after the backslash, for what has one.
char EscapeLetter(char c) {
    switch (c) {
        case '\b':
            return 'b';
        case '\t':
            return 't';
        case '\n':
            return 'n';
        case '\f':
            return 'f';
        case '\r':
            return 'r';
        case '"':
        case '\\':
            return c;
        default:
            return 0;
    }
}

char* WriteUnit(char* out, unsigned unit) {
    *out++ = '\\';
    *out++ = 'u';
    for (int shift = 12; shift >= 0; shift -= 4)
        *out++ = "0123456789ABCDEF"[unit >> shift & 0xF];
    return out;
}

// Takes one character off the text. What is no UTF-8 reads as the replacement character, byte by byte; the
// three-byte halves of a surrogate pair are let through.
unsigned TakeCharacter(std::string_view& text) {
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned lead = byte(0);
    const size_t length = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    static constexpr unsigned kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
    unsigned code = length == 1 ? lead : lead & (0x7Fu >> length);
    bool is_good = length == 1 || (lead >= 0xC2 && lead < 0xF5);
    for (size_t i = 1; i < length && is_good; ++i) {
        is_good = (byte(i) & 0xC0) == 0x80;
        code = code << 6 | (byte(i) & 0x3F);
    }
    is_good = is_good && code >= kLeast[length] && code <= 0x10FFFF;
    text.remove_prefix(is_good ? length : 1);
    return is_good ? code : 0xFFFD;
}

}  // namespace

std::string Printer::String(const Node& node) {
    m_end = m_stream.data();
    m_open.clear();
    m_writed.clear();
    std::string text = Write(node) ? std::string(m_stream.data(), m_end) : std::string();
    if (m_stream.size() > kKeptBuffer) m_stream = {};
    return text;
}

void Printer::Grow(size_t room) {
    const auto used = static_cast<size_t>(m_end - m_stream.data());
    m_stream.resize(std::max(used + room, m_stream.size() * 2));
    m_end = m_stream.data() + used;
}

bool Printer::Write(const Node& root) {
    const Node* node = &root;
    for (;;) {
        Reserve(kNumberLength);
        if (node->IsArray() || node->IsTable()) {
            if (!OpenContainer(*node)) return false;
        } else if (node->IsAny()) {
            WriteScalar(*node);
        } else {
            return false;
        }
        // On to the next node, closing what has none left.
        for (;;) {
            if (m_open.empty()) return true;
            Open& top = m_open.back();
            if (top.is_table)
                while (top.at != top.end && !top.at->IsAny())
                    top.at += 2;
            if (top.at != top.end) break;
            const Open closed = top;
            m_open.pop_back();
            if (m_pretty && !closed.is_empty) WriteIndent();
            Reserve(2);
            *m_end++ = closed.is_table ? '}' : ']';
        }
        Open& top = m_open.back();
        Reserve(2);
        if (!top.is_empty) *m_end++ = ',';
        top.is_empty = false;
        if (m_pretty) WriteIndent();
        if (top.is_table) {
            WriteString(top.at++->Text());
            *m_end++ = ':';
            if (m_pretty) *m_end++ = ' ';
        }
        node = top.at++;
    }
}

bool Printer::OpenContainer(const Node& node) {
    if (m_pretty && m_open.size() == kDeepestIndent) return false;
    const Row& row = *node.m_value.row;
    // Only what is held more than once can be met twice.
    if (row.references.load(std::memory_order_relaxed) > 1 && !m_writed.insert(&row).second) return false;
    *m_end++ = node.IsTable() ? '{' : '[';
    m_open.push_back({row.nodes, row.nodes + row.used, node.IsTable(), true});
    return true;
}

void Printer::WriteIndent() {
    const size_t depth = m_open.size();
    Reserve(depth + 1);
    *m_end++ = '\n';
    m_end = std::fill_n(m_end, depth, '\t');
}

void Printer::WriteScalar(const Node& node) {
    const auto write = [this](std::string_view word) { m_end = std::copy(word.begin(), word.end(), m_end); };
    switch (node.GetKind()) {
        case Kind::NIL:
            return write("null");
        case Kind::BOOLEAN:
            return write(node.AsBool() ? "true" : "false");
        case Kind::STRING:
            return WriteString(node.Text());
        case Kind::DOUBLE:
            m_end = m_rules == Rules::EXACT ? WriteExactDouble(m_end, node.AsNumber())
                                            : WriteDouble(m_end, node.AsNumber());
            return;
        default:
            m_end = WriteNumber(m_end, node);
    }
}

void Printer::WriteString(std::string_view text) {
    std::string sound;
    if (m_rules == Rules::EXACT && std::any_of(text.begin(), text.end(), [](char c) { return c & 0x80; }))
        text = sound = ToUtf8(ToUtf16(text));
    // Room for eight bytes at a time, the quotes and what follows a key.
    Reserve(text.size() + 16);
    const uint64_t beyond_ascii = m_escape ? 0x8080808080808080u : 0;
    char* out = m_end;
    *out++ = '"';
    while (!text.empty()) {
        const size_t taken = std::min<size_t>(text.size(), 8);
        const uint64_t bytes = LoadBytes(text.data(), taken);
        std::memcpy(out, &bytes, sizeof bytes);
        // The zeros behind a short rest are marked too.
        const uint64_t marks = MarkSpecial(bytes) | (bytes & beyond_ascii);
        const size_t plain = marks ? std::min(taken, FirstMark(marks)) : taken;
        out += plain;
        text.remove_prefix(plain);
        if (plain == taken) continue;
        m_end = out;
        text = WriteEscaped(text);
        out = m_end;
    }
    *out++ = '"';
    m_end = out;
}

// Writes the escape of the first character and returns the text behind it.
std::string_view Printer::WriteEscaped(std::string_view text) {
    Reserve(text.size() + 32);
    if (const char letter = EscapeLetter(text.front())) {
        *m_end++ = '\\';
        *m_end++ = letter;
        return text.substr(1);
    }
    const unsigned code = TakeCharacter(text);
    if (code < 0x10000) {
        m_end = WriteUnit(m_end, code);
    } else {
        m_end = WriteUnit(m_end, 0xD800 + ((code - 0x10000) >> 10));
        m_end = WriteUnit(m_end, 0xDC00 + ((code - 0x10000) & 0x3FF));
    }
    return text;
}

}  // namespace engine::TinyJSON
