#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace engine::TinyJSON {

class List;
class Table;
struct Entry;
struct Member;
class Pool;
struct Piece;
struct Place;
struct Row;

// How text is read and written. PEERS does as the game's servers do: reading forgives unfinished text, and
// numbers have fifteen digits. EXACT is for the client's own files and messages: all faults are errors, and
// every number reads back as it was.
enum class Rules : uint8_t { PEERS, EXACT };

// NIL is the JSON null; NONE is no value at all, what a look-up answers when there is nothing.
enum class Kind : uint8_t { NONE, NIL, BOOLEAN, INT, UINT, DOUBLE, LONG, ULONG, STRING, ARRAY, TABLE };

// One JSON value in sixteen bytes. Numbers, booleans and short texts are held inside; longer texts and
// containers are shared by all copies of the node, so a change to a container is seen through each of them.
// A container that is put inside itself is never freed: take it out again.
class Node {
  public:
    constexpr Node() noexcept : m_value{} {}
    Node(const Node& other) noexcept : m_value(other.m_value) {
        if (IsShared()) Retain();
    }
    Node(Node&& other) noexcept : m_value(other.m_value) { other.m_value = {}; }
    Node& operator=(Node other) noexcept {
        std::swap(m_value, other.m_value);
        return *this;
    }
    ~Node() {
        if (IsShared()) Release();
    }

    static Node NewNull() { return Node(Kind::NIL); }
    static Node NewBool(bool b) { return Node(Kind::BOOLEAN, b); }
    static Node NewInt(int32_t i) { return Node(Kind::INT, i); }
    static Node NewUInt(uint32_t u) { return Node(Kind::UINT, u); }
    static Node NewLong(int64_t l) { return Node(Kind::LONG, l); }
    static Node NewULong(uint64_t ul) { return Node(Kind::ULONG, static_cast<int64_t>(ul)); }
    static Node NewNumber(double d);
    static Node NewString(std::string_view s);
    static Node NewArray();
    static Node NewTable();
    static Node NewTable(std::initializer_list<Member> members);
    // From a plain value: a boolean, number or text. A node stays what it is.
    template <class T>
    static Node Of(const T& value);

    Kind GetKind() const { return m_value.kind; }
    bool IsAny() const { return GetKind() != Kind::NONE; }
    bool IsNull() const { return GetKind() == Kind::NIL; }
    bool IsBool() const { return GetKind() == Kind::BOOLEAN; }
    bool IsNumber() const { return GetKind() >= Kind::INT && GetKind() <= Kind::ULONG; }
    bool IsDouble() const { return GetKind() == Kind::DOUBLE; }
    bool IsString() const { return GetKind() == Kind::STRING; }
    bool IsArray() const { return GetKind() == Kind::ARRAY; }
    bool IsTable() const { return GetKind() == Kind::TABLE; }
    // Whether AsInt, AsUInt, AsLong, AsULong would answer; a double counts as int and long whatever it holds.
    bool IsInt() const;
    bool IsUInt() const;
    bool IsLong() const;
    bool IsULong() const { return GetKind() == Kind::ULONG; }

    // The value in the wanted type. Texts and numbers never turn into each other, and a 64-bit integer is
    // never an int, however small: such requests raise the invalid-cast error.
    bool AsBool() const;
    int32_t AsInt() const;
    uint32_t AsUInt() const;
    int64_t AsLong() const;
    uint64_t AsULong() const;
    double AsNumber() const;
    std::string AsString() const { return std::string(Text()); }
    List AsArray() const;
    Table AsTable() const;

    // The characters of a string, valid while this node is.
    std::string_view Text() const;
    // The value as plain text: a string without quotes, True, 12. JSON text comes from the Printer.
    std::string ToText() const;

    // Elements of an array, entries of a table. Other kinds raise the not-supported error, here and below.
    size_t Count() const;
    void Clear();

    // Reading outside an array, or a key that is absent, gives a node of kind NONE.
    const Node& Get(int64_t position) const;
    const Node& Get(std::string_view key) const;
    // A table's entries by their order; an empty key and a node of kind NONE beyond the last.
    Entry EntryAt(int64_t position) const;
    // Writing beyond the end of an array fills the gap with nulls. A key that is present keeps its place; a
    // new one takes the place freed last, or the end.
    void Set(int64_t position, Node value);
    void Set(std::string_view key, Node value);
    void Remove(int64_t position);
    void Remove(std::string_view key);

    // The keys of a table in their order, as an array. A version of an earlier moment leaves out what has
    // been added since; once keys were removed, all present ones are given.
    uint64_t KeysVersion() const;
    Node Keys(uint64_t version) const;

    // Whether the value counts as true in a condition: there is one, and it is neither null nor false.
    explicit operator bool() const { return IsAny() && !IsNull() && !(IsBool() && !m_value.l); }

  private:
    friend class List;
    friend class Table;
    friend class Parser;
    friend class Printer;
    friend struct Row;

    static constexpr uint8_t kShared = 0xFF;
    static constexpr size_t kShortText = 14;

    // Both start with the kind and the length of a short text, kShared when the value lies elsewhere.
    struct Value {
        Kind kind;
        uint8_t length;
        uint16_t unused;  // no padding: a copy has to carry every byte of a short text
        uint32_t size;    // of a long text
        union {
            int64_t l;  // booleans and all integers
            double d;
            Piece* piece;
            Row* row;
        };
    };
    struct ShortText {
        Kind kind;
        uint8_t length;
        char text[kShortText];
    };

    explicit Node(Kind kind, int64_t l = 0) noexcept : m_value{kind, 0, 0, 0, {l}} {}
    explicit Node(std::string_view short_text) noexcept;
    Node(std::string_view long_text, Place place) noexcept;
    Node(Kind kind, Row* row) noexcept;
    static Node NewString(Pool& pool, std::string_view s);

    bool HasSameText(const Node& other) const {
        if (m_value.length != other.m_value.length) return false;
        return IsShared() ? Text() == other.Text()
                          : std::memcmp(&m_short, &other.m_short, sizeof m_short) == 0;
    }
    bool IsShared() const { return m_value.length == kShared; }
    void Retain() const noexcept;
    void Release() noexcept;
    Row& RowOf(Kind kind) const;

    union {
        Value m_value;
        ShortText m_short;
    };
};
static_assert(sizeof(Node) == 16);

struct Entry {
    std::string_view key;
    const Node& value;
};

template <class T>
Node Node::Of(const T& value) {
    if constexpr (std::same_as<T, Node>)
        return value;
    else if constexpr (std::same_as<T, bool>)
        return NewBool(value);
    else if constexpr (std::floating_point<T>)
        return NewNumber(value);
    else if constexpr (std::integral<T>)
        return std::in_range<int64_t>(value) ? NewLong(static_cast<int64_t>(value))
                                             : NewULong(static_cast<uint64_t>(value));
    else
        return NewString(value);
}

// What a new table begins with.
struct Member {
    template <class T>
    Member(std::string_view name, const T& plain) : key(name), value(Node::Of(plain)) {}

    std::string_view key;
    Node value;
};

// The elements of an array, in a loop or by position. Keeps the array alive.
class List {
  public:
    explicit List(Node array) : m_array(std::move(array)) {}
    size_t size() const { return m_array.Count(); }
    const Node& operator[](size_t position) const { return m_array.Get(static_cast<int64_t>(position)); }
    const Node* begin() const;
    const Node* end() const { return begin() + size(); }

  private:
    Node m_array;
};

// The entries of a table in their order. Keeps the table alive; a loop that changes the table has to walk a
// copy of the keys instead.
class Table {
  public:
    class Iterator {
      public:
        Iterator(const Node* at, const Node* end) : m_at(at), m_end(end) { SkipFreed(); }
        Entry operator*() const { return {m_at[0].Text(), m_at[1]}; }
        Iterator& operator++() {
            m_at += 2;
            SkipFreed();
            return *this;
        }
        bool operator==(const Iterator& other) const { return m_at == other.m_at; }

      private:
        void SkipFreed() {
            while (m_at != m_end && !m_at->IsAny())
                m_at += 2;
        }
        const Node* m_at;
        const Node* m_end;
    };

    explicit Table(Node table) : m_table(std::move(table)) {}
    size_t size() const { return m_table.Count(); }
    Iterator begin() const;
    Iterator end() const;

  private:
    Node m_table;
};

}  // namespace engine::TinyJSON
