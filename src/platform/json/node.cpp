/*
 * Implements the JSON value: numbers and short texts lie in the node itself, long texts and
 * containers in counted pieces that copies share. A table's row holds keys and values in turn, and
 * a removed entry may leave a gap there. Lookups that find nothing return a common empty node,
 * whereas typed reads and changes on the wrong kind throw.
 */
#include "platform/json/node.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <random>

#include "platform/json/memory.h"
#include "platform/json/number.h"
#include "platform/json/row.h"
#include "platform/json/scan.h"
#include "platform/system/error.h"

namespace engine::TinyJSON {

namespace {

// Set up at compile time, so lookups may return it even while other static objects are being
// built.
constinit const Node s_empty;

[[noreturn]] void FailCast(Kind kind, const char* wanted) {
    if (kind == Kind::NONE)
        throw engine::InvalidCastError(std::string("a JSON value is missing that should be ") + wanted);
    // Indexed by the kind's number, so the order must match the enum.
    static constexpr const char* kNames[] = {"no value", "null",  "boolean", "int",   "uint",  "double",
                                             "long",     "ulong", "string",  "array", "object"};
    throw engine::InvalidCastError(std::string("JSON ") + kNames[static_cast<int>(kind)] + " is not " +
                                   wanted);
}

// Casting a double that doesn't fit is undefined in C++, so the limits are checked first. For 32
// bits 3e9 gives 2147483647, and -2.7 gives -2.
template <class Integer>
Integer Truncated(double d) {
    if (std::isnan(d)) return 0;
    // The upper limit itself may not be a double; its successor, a power of two, always is.
    constexpr double kBound = -static_cast<double>(std::numeric_limits<Integer>::min());
    if (d >= kBound) return std::numeric_limits<Integer>::max();
    if (d <= -kBound) return std::numeric_limits<Integer>::min();
    return static_cast<Integer>(d);
}

}  // namespace

// Only for a node that shares a piece; in others these bytes are a number or characters.
void Node::Retain() const noexcept {
    m_value.piece->Retain();
}

void Node::Release() noexcept {
    if (!m_value.piece->Drop()) return;
    // A container has nodes of its own to let go, so its row does the work. A long text is just
    // memory.
    if (!IsString()) return Row::Release(m_value.row);
    Disposal().Free(m_value.piece);
}

Node Node::NewNumber(double d) {
    Node node(Kind::DOUBLE);
    node.m_value.d = d;
    return node;
}

Node::Node(std::string_view short_text) noexcept : Node(Kind::STRING) {
    // Put together in two words: pieces written singly would be slow to read back as a whole.
    const char* const text = short_text.data();
    const size_t size = short_text.size();
    const uint64_t low = LoadBytes(text, std::min<size_t>(size, 8));
    const uint64_t high = size > 8 ? LoadBytes(text + 8, size - 8) : 0;
    const uint64_t head = static_cast<uint64_t>(Kind::STRING) | uint64_t{size} << 8;
    // Byte 0 is the kind, byte 1 the length, and the characters follow. The first word has room
    // for six of them; of eight loaded characters the last two move to the start of the second
    // word, before those in high.
    const uint64_t words[] = {head | low << 16, low >> 48 | high << 16};
    std::memcpy(&m_short, words, sizeof m_short);
}

Node::Node(std::string_view long_text, Place place) noexcept : Node(Kind::STRING) {
    auto* const text = new (place.memory) LongText;
    // Disposal finds the block through this, so it must be the value that came with the memory.
    text->home = place.home;
    std::copy(long_text.begin(), long_text.end(), text->Characters());
    m_value.length = kShared;
    m_value.size = static_cast<uint32_t>(long_text.size());
    m_value.piece = text;
}

// Takes over the reference that the row was made with, hence no Retain.
Node::Node(Kind kind, Row* row) noexcept : Node(kind) {
    m_value.length = kShared;
    m_value.row = row;
}

Node Node::NewString(std::string_view s) {
    if (s.size() <= kShortText) return Node(s);
    // The length of a long text is kept in 32 bits.
    if (s.size() > std::numeric_limits<uint32_t>::max())
        throw engine::OutOfRangeError("JSON text is too long");
    return Node(s, {Allocate(sizeof(LongText) + s.size()), 0});
}

Node Node::NewString(Pool& pool, std::string_view s) {
    if (s.size() <= kShortText) return Node(s);
    return Node(s, pool.Take(sizeof(LongText) + s.size()));
}

Node Node::NewArray() {
    return Node(Kind::ARRAY, new (Allocate(sizeof(Row))) Row);
}
Node Node::NewTable() {
    return Node(Kind::TABLE, new (Allocate(sizeof(Row))) Row);
}

Node Node::NewTable(std::initializer_list<Member> members) {
    Node table = NewTable();
    for (const auto& [key, value] : members)
        table.Set(key, value);
    return table;
}

// Every double counts, as AsInt cuts off its fraction and clamps it. An unsigned value must fit:
// 3000000000 does not.
bool Node::IsInt() const {
    switch (GetKind()) {
        case Kind::INT:
        case Kind::DOUBLE:
            return true;
        case Kind::UINT:
            return std::in_range<int32_t>(m_value.l);
        default:
            return false;
    }
}

bool Node::IsUInt() const {
    return GetKind() == Kind::UINT || (GetKind() == Kind::INT && m_value.l >= 0);
}

// Narrower than AsLong, which also takes a ULONG and clamps it.
bool Node::IsLong() const {
    return IsNumber() && GetKind() != Kind::ULONG;
}

bool Node::AsBool() const {
    if (!IsBool()) FailCast(GetKind(), "a boolean");
    return m_value.l;
}

int32_t Node::AsInt() const {
    if (!IsInt()) FailCast(GetKind(), "an int");
    if (GetKind() == Kind::DOUBLE) return Truncated<int32_t>(m_value.d);
    return static_cast<int32_t>(m_value.l);
}

uint32_t Node::AsUInt() const {
    if (!IsUInt()) FailCast(GetKind(), "an unsigned int");
    return static_cast<uint32_t>(m_value.l);
}

int64_t Node::AsLong() const {
    if (!IsNumber()) FailCast(GetKind(), "a long");
    if (GetKind() == Kind::DOUBLE) return Truncated<int64_t>(m_value.d);
    // The bits are kept in a signed field, so a negative one stands for a value above the signed
    // range: 18446744073709551615 is held as -1 and gives 9223372036854775807.
    if (GetKind() == Kind::ULONG && m_value.l < 0) return std::numeric_limits<int64_t>::max();
    return m_value.l;
}

uint64_t Node::AsULong() const {
    if (!IsULong()) FailCast(GetKind(), "an unsigned long");
    return static_cast<uint64_t>(m_value.l);
}

double Node::AsNumber() const {
    if (!IsNumber()) FailCast(GetKind(), "a number");
    if (GetKind() == Kind::DOUBLE) return m_value.d;
    // Without the inner cast, values from 2^63 on would come out negative.
    if (GetKind() == Kind::ULONG) return static_cast<double>(static_cast<uint64_t>(m_value.l));
    return static_cast<double>(m_value.l);
}

List Node::AsArray() const {
    if (!IsArray()) FailCast(GetKind(), "an array");
    return List(*this);
}

Table Node::AsTable() const {
    if (!IsTable()) FailCast(GetKind(), "an object");
    return Table(*this);
}

std::string_view Node::Text() const {
    if (!IsString()) FailCast(GetKind(), "a string");
    // This view points into the node itself, so it ends with the node even if a copy lives on. A
    // long text's view lasts as long as its piece.
    if (!IsShared()) return {m_short.text, m_short.length};
    return {static_cast<LongText*>(m_value.piece)->Characters(), m_value.size};
}

// Text for display rather than JSON: booleans are capitalised, containers give just a word, and no
// kind raises an error.
std::string Node::ToText() const {
    switch (GetKind()) {
        case Kind::NONE:
            return "";
        case Kind::NIL:
            return "null";
        case Kind::BOOLEAN:
            return m_value.l ? "True" : "False";
        case Kind::STRING:
            return AsString();
        case Kind::ARRAY:
            return "array";
        case Kind::TABLE:
            return "object";
        default:
            break;
    }
    char digits[kNumberLength];
    return {digits, WriteNumber(digits, *this)};
}

// The gate for access to a row: m_value.row means something only in a container, so other kinds
// must be stopped here.
Row& Node::RowOf(Kind kind) const {
    if (GetKind() != kind) throw engine::NotSupportedError("not a JSON container of that kind");
    return *m_value.row;
}

size_t Node::Count() const {
    return IsTable() ? m_value.row->EntryCount() : RowOf(Kind::ARRAY).used;
}

void Node::Clear() {
    if (!IsTable()) return RowOf(Kind::ARRAY).Clear();
    if (m_value.row->used) m_value.row->NeedDirectory().Clear();
    m_value.row->Clear();
}

const Node& Node::Get(int64_t position) const {
    if (!IsArray() || position < 0 || position >= m_value.row->used) return s_empty;
    return m_value.row->nodes[position];
}

const Node& Node::Get(std::string_view key) const {
    if (!IsTable()) return s_empty;
    const int64_t entry = m_value.row->Find(key);
    // Entry 3 has its key at node 6 and its value at node 7.
    return entry < 0 ? s_empty : m_value.row->nodes[2 * entry + 1];
}

Entry Node::EntryAt(int64_t position) const {
    const Row& row = RowOf(Kind::TABLE);
    if (position < 0 || position >= static_cast<int64_t>(row.EntryCount())) return {{}, s_empty};
    const Node* at = row.nodes;
    // Without gaps the place can be computed. Otherwise the entries are counted off: with the
    // second of four pairs removed, position 1 is the third pair. The check above makes sure that
    // the loop ends.
    if (row.used / 2 == row.EntryCount())
        at += 2 * position;
    else
        for (;; at += 2)
            if (at->IsAny() && position-- == 0) break;
    return {at[0].Text(), at[1]};
}

// Positions between the old end and the new item are filled with null: setting 4 in an array of
// two gives five items. The value comes as a node of its own, so it may be an item of this array
// even if Reserve moves the nodes.
void Node::Set(int64_t position, Node value) {
    Row& row = RowOf(Kind::ARRAY);
    if (position < 0) throw engine::OutOfRangeError("negative position in a JSON array");
    row.Reserve(static_cast<size_t>(position) + 1);
    while (row.used <= position)
        row.Append(NewNull());
    row.nodes[position] = std::move(value);
}

void Node::Set(std::string_view key, Node value) {
    RowOf(Kind::TABLE).Set(key, std::move(value));
}

void Node::Remove(int64_t position) {
    Row& row = RowOf(Kind::ARRAY);
    if (position < 0) throw engine::OutOfRangeError("negative position in a JSON array");
    if (position >= row.used) return;
    // Moves the removed item behind the others, whose order stays: a, b, c, d without position 1
    // becomes a, c, d, b, and then b is destroyed.
    std::rotate(row.nodes + position, row.nodes + position + 1, row.nodes + row.used);
    row.nodes[--row.used].~Node();
}

void Node::Remove(std::string_view key) {
    RowOf(Kind::TABLE).Remove(key);
}

// As Keys reads it, the lower half counts the nodes in use, and the upper half stays the same
// while keys are only added. Other kinds than tables give 0.
uint64_t Node::KeysVersion() const {
    return IsTable() ? m_value.row->KeysVersion() : 0;
}

Node Node::Keys(uint64_t version) const {
    Node keys = NewArray();
    if (!IsTable()) return keys;
    const Row& row = *m_value.row;
    // While the table has only grown, the keys of that earlier moment are still the first ones: a
    // lower half of 4 gives the first two pairs, however many followed. If the upper half differs,
    // the present keys are returned.
    const bool has_only_grown = row.KeysVersion() >> 32 == version >> 32;
    const uint32_t end = has_only_grown ? static_cast<uint32_t>(version) : row.used;
    keys.m_value.row->Reserve(end / 2);
    for (uint32_t i = 0; i < end; i += 2)
        if (row.nodes[i].IsAny()) keys.m_value.row->Append(row.nodes[i]);
    return keys;
}

// Points straight into the row, so adding items during a walk may leave it dangling.
const Node* List::begin() const {
    return m_array.m_value.row->nodes;
}

Table::Iterator Table::begin() const {
    const Row& row = *m_table.m_value.row;
    return {row.nodes, row.nodes + row.used};
}

Table::Iterator Table::end() const {
    // Counts nodes in use rather than entries, since gaps take up room too.
    const Node* end = m_table.m_value.row->nodes + m_table.m_value.row->used;
    return {end, end};
}

}  // namespace engine::TinyJSON
