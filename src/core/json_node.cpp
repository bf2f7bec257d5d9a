/*
 * Holds the JSON tree in memory: a node keeps small values and short texts in itself and shares
 * long texts and containers through a reference count. Arrays and tables use the same Row of
 * nodes; a table alternates key and value, so entry n sits at 2n and 2n + 1. Small tables are
 * scanned, and past kScanned entries a Directory maps key hashes to entry numbers. Removal leaves
 * a hole for a later Set to fill, so those numbers stay valid. Row, directory and free list must
 * therefore change together.
 */
#include "core/json_node.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <random>

#include "core/json_number.h"
#include "core/json_row.h"
#include "platform/engine/error.h"

namespace game::TinyJSON {

namespace {

// Lookups that find nothing return a reference to this node, so calls to Get can be chained
// without a test in between.
constinit const Node s_empty;

[[noreturn]] void FailCast(Kind kind, const char* wanted) {
    static constexpr const char* kNames[] = {"no value", "null",  "boolean", "int",   "uint",  "double",
                                             "long",     "ulong", "string",  "array", "object"};
    throw engine::InvalidCastError(std::string("JSON ") + kNames[static_cast<int>(kind)] + " is not " +
                                   wanted);
}

template <class Integer>
Integer Truncated(double d) {
    if (std::isnan(d)) return 0;
    // The upper limit itself may not be a double; its successor, a power of two, always is.
    constexpr double kBound = -static_cast<double>(std::numeric_limits<Integer>::min());
    // Casting a double outside the range is undefined in C++, hence the limits first: for int32_t,
    // 3e9 gives 2147483647, while -2.9 is cast to -2.
    if (d >= kBound) return std::numeric_limits<Integer>::max();
    if (d <= -kBound) return std::numeric_limits<Integer>::min();
    return static_cast<Integer>(d);
}

}  // namespace

// ---- Directory ----

uint32_t Directory::Hash(std::string_view key) {
    // Seeded, so that nobody can send keys that all fall into one slot.
    static const uint64_t s_seed = std::random_device{}() * 0x9E3779B97F4A7C15u;
    // The length goes in because the last bytes are padded with zeros; otherwise a short key and
    // the same key with a NUL behind it would hash alike. The seed changes from run to run, so
    // hashes must not be stored.
    uint64_t hash = s_seed ^ key.size();
    auto mix = [&hash](uint64_t word) {
        const auto product = static_cast<unsigned __int128>(hash ^ word) * 0xD6E8FEB86659FD93u;
        hash = static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
    };
    uint64_t word = 0;
    while (key.size() >= sizeof word) {
        std::memcpy(&word, key.data(), sizeof word);
        mix(word);
        key.remove_prefix(sizeof word);
    }
    word = 0;
    std::memcpy(&word, key.data(), key.size());
    mix(word);
    return static_cast<uint32_t>(hash ^ hash >> 32);
}

void Directory::Reserve(size_t entries) {
    // Room for 8 entries means 8 * 3 / 2 + 1 = 13, rounded up to 16 slots. The power of two makes
    // m_mask work, and the spare slots end a probe.
    const size_t wanted = std::bit_ceil(entries * 3 / 2 + 1);
    if (wanted <= m_slots.size()) return;
    std::vector<Slot> old(wanted);
    old.swap(m_slots);
    m_mask = wanted - 1;
    m_filled = 0;
    for (const Slot& slot : old)
        if (slot.entry) Insert(slot.hash, slot.entry - 1);
}

void Directory::Insert(uint32_t hash, uint32_t entry) {
    Reserve(++m_filled);
    size_t at = hash & m_mask;
    // Linear probing with wrap-around. Nothing tests for duplicates, so the entry must not be in
    // the directory already.
    while (m_slots[at].entry)
        at = (at + 1) & m_mask;
    // The stored number is one higher, as 0 marks a free slot.
    m_slots[at] = {hash, entry + 1};
}

void Directory::Remove(uint32_t hash, uint32_t entry) {
    size_t hole = hash & m_mask;
    // The entry must be in the directory under this hash, since the search stops at nothing else.
    while (m_slots[hole].entry != entry + 1)
        hole = (hole + 1) & m_mask;
    // Slots behind the hole move up unless that would put them before the place their hash names.
    for (size_t at = (hole + 1) & m_mask; m_slots[at].entry; at = (at + 1) & m_mask) {
        const size_t home = m_slots[at].hash & m_mask;
        // Compares how far the slot is from its home with how far it is from the hole. With the
        // hole at 3, a slot at 4 with home 4 stays (0 < 1), while one at 5 with home 3 moves, or
        // its probe would end at the hole.
        if (((at - home) & m_mask) < ((at - hole) & m_mask)) continue;
        m_slots[hole] = m_slots[at];
        hole = at;
    }
    m_slots[hole] = {};
    --m_filled;
}

void Directory::Clear() {
    m_slots.clear();
    m_filled = 0;
    freed_count = 0;
    freed_last = -1;
    ++removals;
}

// ---- Row ----

void Row::Reserve(size_t wanted) {
    if (wanted <= capacity) return;
    // Doubling keeps repeated appends cheap: capacity 4 grows to 8 for a fifth node, or straight
    // to 20 if 20 are wanted. References to nodes and views of short texts are void afterwards.
    const size_t grown = std::max<size_t>({wanted, capacity * size_t{2}, 4});
    if (grown > std::numeric_limits<uint32_t>::max())
        throw engine::OutOfRangeError("JSON container is too large");
    // Nodes hold no pointers into themselves, so their bytes may move.
    void* moved = std::realloc(static_cast<void*>(nodes), grown * sizeof(Node));
    // On failure realloc leaves the old block alone, and nodes still points to it, so the row
    // stays usable.
    if (!moved) throw std::bad_alloc();
    nodes = static_cast<Node*>(moved);
    capacity = static_cast<uint32_t>(grown);
}

Node& Row::Append(Node node) {
    Reserve(size_t{used} + 1);
    return *new (&nodes[used++]) Node(std::move(node));
}

void Row::Clear() {
    const uint32_t count = std::exchange(used, 0);
    for (uint32_t i = 0; i < count; ++i)
        nodes[i].~Node();
}

int64_t Row::Find(std::string_view key) const {
    auto same = [&](uint32_t entry) {
        // A removed entry has no string as its key and is passed over.
        return nodes[2 * size_t{entry}].IsString() && nodes[2 * size_t{entry}].Text() == key;
    };
    if (directory && directory->IsIndexed()) return directory->Find(Directory::Hash(key), same);
    for (uint32_t entry = 0; entry < used / 2; ++entry)
        if (same(entry)) return entry;
    return -1;
}

Directory& Row::NeedDirectory() {
    if (!directory) directory = new Directory;
    return *directory;
}

void Row::Set(std::string_view key, Node value) {
    if (const int64_t entry = Find(key); entry >= 0) {
        nodes[2 * entry + 1] = std::move(value);
        return;
    }
    Node name = Node::NewString(key);  // the key may be a view into these very nodes
    int64_t entry = used / 2;
    // The newest hole is filled first. Its key node holds the number of the next hole, which must
    // be read before the new key overwrites it.
    if (directory && directory->freed_count) {
        entry = directory->freed_last;
        --directory->freed_count;
        ++directory->removals;
        directory->freed_last = nodes[2 * entry].m_value.l;
        nodes[2 * entry] = std::move(name);
        nodes[2 * entry + 1] = std::move(value);
    } else {
        // Space for both nodes is made first, so running out of memory can't leave a key without
        // its value.
        Reserve(size_t{used} + 2);
        Append(std::move(name));
        Append(std::move(value));
    }
    // Hashes the stored key and not the argument, which may have pointed into nodes that have
    // moved since.
    if (directory && directory->IsIndexed())
        directory->Insert(Directory::Hash(nodes[2 * entry].Text()), static_cast<uint32_t>(entry));
    else if (used / 2 > kScanned)
        Index();
}

void Row::Index() {
    NeedDirectory().Reserve(used / 2);
    for (uint32_t entry = 0; entry < used / 2; ++entry)
        if (nodes[2 * entry].IsString()) directory->Insert(Directory::Hash(nodes[2 * entry].Text()), entry);
}

void Row::Remove(std::string_view key) {
    const int64_t entry = Find(key);
    if (entry < 0) return;
    Directory& freed = NeedDirectory();
    // The key may be a view into the entry itself, so it is hashed before the entry is emptied.
    if (freed.IsIndexed()) freed.Remove(Directory::Hash(key), static_cast<uint32_t>(entry));
    ++freed.removals;
    ++freed.freed_count;
    // The old value lives until the function ends, so its tree is destroyed when the row is
    // consistent again.
    const Node old_value = std::exchange(nodes[2 * entry + 1], Node());
    nodes[2 * entry] = Node();
    // Chains the holes: after removing entries 2 and 5, freed_last is 5, entry 5 names 2, and
    // entry 2 names -1, the end.
    nodes[2 * entry].m_value.l = std::exchange(freed.freed_last, entry);
}

// A loop and not a recursion: input may be nested as deep as it is long.
void Row::Release(Row* row) noexcept {
    // Rows whose last reference is gone wait in a list linked through next_dead, each with its
    // directory deleted before it is linked in.
    row->next_dead = (delete row->directory, nullptr);
    while (row) {
        Row* dead = row;
        row = dead->next_dead;
        for (uint32_t i = 0; i < dead->used; ++i) {
            Node& node = dead->nodes[i];
            // References are dropped by hand, as the destructors of these nodes are not run. A
            // piece with other owners is left alone.
            if (!node.IsShared() || !node.m_value.piece->Drop()) continue;
            if (node.IsString()) {
                std::free(node.m_value.piece);
                continue;
            }
            Row* child = node.m_value.row;
            delete child->directory;
            child->next_dead = row;
            row = child;
        }
        std::free(static_cast<void*>(dead->nodes));
        delete dead;
    }
}

// ---- Node ----

void Node::Retain() const noexcept {
    m_value.piece->Retain();
}

void Node::Release() noexcept {
    if (!m_value.piece->Drop()) return;
    if (IsString())
        std::free(m_value.piece);
    else
        Row::Release(m_value.row);
}

Node Node::NewBool(bool b) {
    Node node(Kind::BOOLEAN);
    node.m_value.b = b;
    return node;
}

Node Node::NewInt(int32_t i) {
    Node node(Kind::INT);
    node.m_value.i = i;
    return node;
}

Node Node::NewUInt(uint32_t u) {
    Node node(Kind::UINT);
    node.m_value.u = u;
    return node;
}

Node Node::NewLong(int64_t l) {
    Node node(Kind::LONG);
    node.m_value.l = l;
    return node;
}

Node Node::NewULong(uint64_t ul) {
    Node node(Kind::ULONG);
    node.m_value.ul = ul;
    return node;
}

Node Node::NewNumber(double d) {
    Node node(Kind::DOUBLE);
    node.m_value.d = d;
    return node;
}

Node Node::NewString(std::string_view s) {
    Node node(Kind::STRING);
    if (s.size() <= kShortText) {
        node.m_short.length = static_cast<uint8_t>(s.size());
        std::copy(s.begin(), s.end(), node.m_short.text);
        return node;
    }
    if (s.size() > std::numeric_limits<uint32_t>::max())
        throw engine::OutOfRangeError("JSON text is too long");
    // One block holds the header and, right behind it, the characters without a closing NUL, so
    // readers must go by the size.
    void* memory = std::malloc(sizeof(LongText) + s.size());
    if (!memory) throw std::bad_alloc();
    auto* text = new (memory) LongText;
    std::copy(s.begin(), s.end(), text->Characters());
    node.m_value.length = kShared;
    node.m_value.size = static_cast<uint32_t>(s.size());
    node.m_value.piece = text;
    return node;
}

Node Node::NewArray() {
    Node node(Kind::ARRAY);
    node.m_value.row = new Row;
    node.m_value.length = kShared;
    return node;
}

Node Node::NewTable() {
    Node node = NewArray();
    node.m_value.kind = Kind::TABLE;
    return node;
}

bool Node::IsInt() const {
    switch (GetKind()) {
        case Kind::INT:
        // A double passes as an int and is truncated by AsInt, but a LONG is refused even when its
        // value would fit.
        case Kind::DOUBLE:
            return true;
        case Kind::UINT:
            return std::in_range<int32_t>(m_value.u);
        default:
            return false;
    }
}

bool Node::IsUInt() const {
    return GetKind() == Kind::UINT || (GetKind() == Kind::INT && m_value.i >= 0);
}

bool Node::IsLong() const {
    return IsNumber() && GetKind() != Kind::ULONG;
}

bool Node::AsBool() const {
    if (!IsBool()) FailCast(GetKind(), "a boolean");
    return m_value.b;
}

int32_t Node::AsInt() const {
    if (!IsInt()) FailCast(GetKind(), "an int");
    if (GetKind() == Kind::DOUBLE) return Truncated<int32_t>(m_value.d);
    return m_value.i;
}

uint32_t Node::AsUInt() const {
    if (!IsUInt()) FailCast(GetKind(), "an unsigned int");
    return m_value.u;
}

int64_t Node::AsLong() const {
    switch (GetKind()) {
        case Kind::INT:
            return m_value.i;
        case Kind::UINT:
            return m_value.u;
        case Kind::LONG:
            return m_value.l;
        case Kind::DOUBLE:
            return Truncated<int64_t>(m_value.d);
        case Kind::ULONG:
            return static_cast<int64_t>(std::min<uint64_t>(m_value.ul, INT64_MAX));
        default:
            FailCast(GetKind(), "a long");
    }
}

uint64_t Node::AsULong() const {
    if (!IsULong()) FailCast(GetKind(), "an unsigned long");
    return m_value.ul;
}

double Node::AsNumber() const {
    switch (GetKind()) {
        case Kind::INT:
            return m_value.i;
        case Kind::UINT:
            return m_value.u;
        case Kind::LONG:
            return static_cast<double>(m_value.l);
        case Kind::ULONG:
            return static_cast<double>(m_value.ul);
        case Kind::DOUBLE:
            return m_value.d;
        default:
            FailCast(GetKind(), "a number");
    }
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
    // A view of a short text points into this node and is void once the node moves or ends; a view
    // of a long one points into the shared block.
    if (!IsShared()) return {m_short.text, m_short.length};
    return {static_cast<LongText*>(m_value.piece)->Characters(), m_value.size};
}

std::string Node::ToText() const {
    switch (GetKind()) {
        case Kind::NONE:
            return "";
        case Kind::NIL:
            return "null";
        case Kind::BOOLEAN:
            return m_value.b ? "True" : "False";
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

Row& Node::RowOf(Kind kind) const {
    if (GetKind() != kind) throw engine::NotSupportedError("not a JSON container of that kind");
    // The row is mutable even from a const node, and nodes that share it all see a change.
    return *m_value.row;
}

size_t Node::Count() const {
    return IsTable() ? m_value.row->EntryCount() : RowOf(Kind::ARRAY).used;
}

void Node::Clear() {
    if (!IsTable()) return RowOf(Kind::ARRAY).Clear();
    // The directory goes with the nodes, as its entry numbers and free list would name entries
    // that are gone.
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
    return entry < 0 ? s_empty : m_value.row->nodes[2 * entry + 1];
}

Entry Node::EntryAt(int64_t position) const {
    const Row& row = RowOf(Kind::TABLE);
    if (position < 0 || position >= static_cast<int64_t>(row.EntryCount())) return {{}, s_empty};
    const Node* at = row.nodes;
    // Without holes the place follows from the position. Otherwise filled entries are counted:
    // with entry 1 removed, position 1 finds entry 2.
    if (row.used / 2 == row.EntryCount())
        at += 2 * position;
    else
        for (;; at += 2)
            if (at->IsAny() && position-- == 0) break;
    return {at[0].Text(), at[1]};
}

void Node::Set(int64_t position, Node value) {
    Row& row = RowOf(Kind::ARRAY);
    if (position < 0) throw engine::OutOfRangeError("negative position in a JSON array");
    row.Reserve(static_cast<size_t>(position) + 1);
    // Fills the gap with nulls: setting position 3 in [1] gives [1,null,null,x]. The value is a
    // parameter of its own, so moving the nodes can't void it.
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
    // Carries the removed node to the end and keeps the order of the rest.
    std::rotate(row.nodes + position, row.nodes + position + 1, row.nodes + row.used);
    row.nodes[--row.used].~Node();
}

void Node::Remove(std::string_view key) {
    RowOf(Kind::TABLE).Remove(key);
}

const Node* List::begin() const {
    return m_array.m_value.row->nodes;
}

Table::Iterator Table::begin() const {
    const Row& row = *m_table.m_value.row;
    // The span includes holes. Adding to the table may move the nodes, which voids its iterators.
    return {row.nodes, row.nodes + row.used};
}

Table::Iterator Table::end() const {
    const Node* end = m_table.m_value.row->nodes + m_table.m_value.row->used;
    return {end, end};
}

}  // namespace game::TinyJSON
