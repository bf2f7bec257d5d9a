#include "platform/json/row.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <limits>
#include <random>

#include "platform/json/scan.h"
#include "platform/system/error.h"

namespace engine::TinyJSON {

uint32_t Directory::Hash(std::string_view key) {
    // Seeded, so that no sender can choose keys that all fall into one slot.
    static const uint64_t s_seed = std::random_device{}() * 0x9E3779B97F4A7C15u;
    uint64_t hash = s_seed ^ key.size();
    auto mix = [&hash](uint64_t word) {
        const auto product = static_cast<unsigned __int128>(hash ^ word) * 0xD6E8FEB86659FD93u;
        hash = static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
    };
    for (; key.size() >= 8; key.remove_prefix(8))
        mix(LoadBytes(key.data()));
    mix(LoadBytes(key.data(), key.size()));
    return static_cast<uint32_t>(hash ^ hash >> 32);
}

void Directory::Reserve(size_t entries) {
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
    Reserve(m_filled + 1);
    size_t at = hash & m_mask;
    while (m_slots[at].entry)
        at = (at + 1) & m_mask;
    m_slots[at] = {hash, entry + 1};
    ++m_filled;
}

void Directory::Remove(uint32_t hash, uint32_t entry) {
    size_t hole = hash & m_mask;
    while (m_slots[hole].entry != entry + 1)
        hole = (hole + 1) & m_mask;
    // Slots behind the hole move up unless that would put them before the place their hash names.
    for (size_t at = (hole + 1) & m_mask; m_slots[at].entry; at = (at + 1) & m_mask) {
        const size_t home = m_slots[at].hash & m_mask;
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

Row* Row::New(Pool& pool, Node* nodes, uint32_t count, bool is_table) {
    const size_t size = count * sizeof(Node);
    const auto [memory, home] = pool.Take(sizeof(Row) + size);
    Row* const row = new (memory) Row;
    row->home = home;
    row->nodes = row->Behind();
    if (size) std::memcpy(static_cast<void*>(row->nodes), static_cast<void*>(nodes), size);
    row->used = row->capacity = count;
    if (is_table && (count / 2 > kScanned ? !row->Index() : row->HasRepeatedKey())) row->JoinRepeated();
    return row;
}

void Row::Reserve(size_t wanted) {
    if (wanted <= capacity) return;
    const size_t grown = std::max<size_t>({wanted, capacity * size_t{2}, 4});
    if (grown > std::numeric_limits<uint32_t>::max())
        throw engine::OutOfRangeError("JSON container is too large");
    // Nodes hold no pointers into themselves, so their bytes may move.
    void* const own = nodes == Behind() ? nullptr : nodes;
    void* const moved = std::realloc(own, grown * sizeof(Node));
    if (!moved) throw std::bad_alloc();
    if (!own && used) std::memcpy(moved, static_cast<void*>(nodes), used * sizeof(Node));
    nodes = static_cast<Node*>(moved);
    capacity = static_cast<uint32_t>(grown);
}

void Row::Clear() {
    const uint32_t count = std::exchange(used, 0);
    for (uint32_t i = 0; i < count; ++i)
        nodes[i].~Node();
}

void Row::FreeNodes() noexcept {
    if (nodes != Behind()) std::free(static_cast<void*>(nodes));
    nodes = nullptr;
    used = capacity = 0;
}

int64_t Row::Find(std::string_view key) const {
    if (directory && directory->IsIndexed())
        return directory->Find(Directory::Hash(key), [&](uint32_t entry) { return KeyAt(entry) == key; });
    for (uint32_t i = 0; i < used; i += 2)
        if (nodes[i].IsString() && nodes[i].Text() == key) return i / 2;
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
    if (directory && directory->freed_count) {
        entry = directory->freed_last;
        --directory->freed_count;
        ++directory->removals;
        directory->freed_last = nodes[2 * entry].m_value.l;
        nodes[2 * entry] = std::move(name);
        nodes[2 * entry + 1] = std::move(value);
    } else {
        Reserve(size_t{used} + 2);
        Append(std::move(name));
        Append(std::move(value));
    }
    if (directory && directory->IsIndexed())
        directory->Insert(Directory::Hash(KeyAt(static_cast<uint32_t>(entry))), static_cast<uint32_t>(entry));
    else if (used / 2 > kScanned)
        Index();
}

bool Row::HasRepeatedKey() const {
    for (uint32_t i = 2; i < used; i += 2)
        for (uint32_t earlier = 0; earlier < i; earlier += 2)
            if (nodes[i].HasSameText(nodes[earlier])) return true;
    return false;
}

void Row::JoinRepeated() {
    delete std::exchange(directory, nullptr);
    const uint32_t count = std::exchange(used, 0);
    for (uint32_t i = 0; i < count; i += 2) {
        const Node key = std::move(nodes[i]);
        Set(key.Text(), std::move(nodes[i + 1]));
    }
}

// Makes a large table searchable. False when a key is there twice; the directory is of no use then.
bool Row::Index() {
    NeedDirectory().Reserve(used / 2);
    for (uint32_t i = 0; i < used; i += 2) {
        if (!nodes[i].IsString()) continue;
        const std::string_view key = nodes[i].Text();
        const uint32_t hash = Directory::Hash(key);
        if (directory->Find(hash, [&](uint32_t earlier) { return KeyAt(earlier) == key; }) >= 0) return false;
        directory->Insert(hash, i / 2);
    }
    return true;
}

void Row::Remove(std::string_view key) {
    const int64_t entry = Find(key);
    if (entry < 0) return;
    Directory& freed = NeedDirectory();
    if (freed.IsIndexed()) freed.Remove(Directory::Hash(key), static_cast<uint32_t>(entry));
    ++freed.removals;
    ++freed.freed_count;
    const Node old_value = std::exchange(nodes[2 * entry + 1], Node());
    nodes[2 * entry] = Node();
    nodes[2 * entry].m_value.l = std::exchange(freed.freed_last, entry);
}

// A loop and not a recursion: input may be nested as deep as it is long.
void Row::Release(Row* row) noexcept {
    Disposal disposal;
    const auto bury = [](Row* dead, Row* next) {
        delete dead->directory;
        dead->next_dead = next;
        return dead;
    };
    for (row = bury(row, nullptr); row;) {
        Row* const dead = row;
        row = dead->next_dead;
        for (Node *node = dead->nodes, *end = node + dead->used; node != end; ++node) {
            if (!node->IsShared() || !node->m_value.piece->Drop()) continue;
            if (node->IsString())
                disposal.Free(node->m_value.piece);
            else
                row = bury(node->m_value.row, row);
        }
        dead->FreeNodes();
        disposal.Free(dead);
    }
}

}  // namespace engine::TinyJSON
