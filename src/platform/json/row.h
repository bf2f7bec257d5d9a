#pragma once

#include <limits>
#include <vector>

#include "platform/json/memory.h"
#include "platform/json/node.h"

// How containers lie in memory. Only the JSON code itself looks in here.
namespace engine::TinyJSON {

// What a table needs once it is large or has lost entries.
class Directory {
  public:
    static uint32_t Hash(std::string_view key);

    bool IsIndexed() const { return !m_slots.empty(); }
    void Reserve(size_t entries);
    // same(entry) tells whether the entry has the key that was hashed.
    template <class Same>
    int64_t Find(uint32_t hash, const Same& same) const {
        for (size_t at = hash & m_mask; m_slots[at].entry; at = (at + 1) & m_mask)
            if (m_slots[at].hash == hash && same(m_slots[at].entry - 1)) return m_slots[at].entry - 1;
        return -1;
    }
    void Insert(uint32_t hash, uint32_t entry);
    void Remove(uint32_t hash, uint32_t entry);
    void Clear();

    uint32_t removals = 0;
    uint32_t freed_count = 0;
    int64_t freed_last = -1;  // each freed key holds the one freed before it

  private:
    struct Slot {
        uint32_t hash;
        uint32_t entry;  // counted from 1; 0 is a free slot
    };

    std::vector<Slot> m_slots;
    size_t m_mask = 0;
    size_t m_filled = 0;
};

// A row of nodes: the elements of an array, or a table's keys and values in turn.
struct Row : Piece {
    uint32_t used = 0;  // nodes, those of freed entries included
    uint32_t capacity = 0;
    Node* nodes = nullptr;  // right behind the row when a parser made it, else on the heap
    union {
        Directory* directory = nullptr;
        Row* next_dead;
    };

    static constexpr uint32_t kScanned = 8;  // entries that are found by looking at each

    // Takes the nodes over as they are. In a table a repeated key keeps its first place and its last value.
    static Row* New(Pool& pool, Node* nodes, uint32_t count, bool is_table);
    static void Release(Row* row) noexcept;

    // make returns the node, which is made right where it stays.
    template <class Make>
    void Emplace(const Make& make) {
        if (used == capacity) Reserve(size_t{used} + 1);
        new (&nodes[used]) Node(make());
        ++used;
    }
    void Append(Node node) {
        Emplace([&] { return std::move(node); });
    }
    void Reserve(size_t wanted);
    void Clear();
    void FreeNodes() noexcept;

    // For tables. Entries are numbered by position, freed ones included.
    size_t EntryCount() const { return used / 2 - (directory ? directory->freed_count : 0); }
    int64_t Find(std::string_view key) const;
    void Set(std::string_view key, Node value);
    void Remove(std::string_view key);
    Directory& NeedDirectory();
    // Changes whenever the keys do.
    uint64_t KeysVersion() const { return (directory ? uint64_t{directory->removals} << 32 : 0) | used; }

  private:
    Node* Behind() { return reinterpret_cast<Node*>(this + 1); }
    std::string_view KeyAt(uint32_t entry) const { return nodes[2 * size_t{entry}].Text(); }
    bool HasRepeatedKey() const;
    void JoinRepeated();
    bool Index();
};

}  // namespace engine::TinyJSON
