#pragma once

#include <cstdlib>
#include <memory>
#include <new>
#include <vector>

#include "core/json_node.h"

// How containers and long texts lie in memory. Only the JSON code itself looks in here.
namespace game::TinyJSON {

struct Piece {
    std::atomic<uint32_t> references{1};

    void Retain() noexcept { references.fetch_add(1, std::memory_order_relaxed); }
    // True when that was the last one. Whoever holds the only reference need not pay for the atomic step.
    bool Drop() noexcept {
        return references.load(std::memory_order_acquire) == 1 ||
               references.fetch_sub(1, std::memory_order_acq_rel) == 1;
    }
};

struct LongText : Piece {
    char* Characters() { return reinterpret_cast<char*>(this + 1); }
};

// What a table needs once it is large or has lost entries.
class Directory {
  public:
    struct Slot {
        uint32_t hash;
        uint32_t entry;  // counted from 1, 0 is a free slot
    };

    static uint32_t Hash(std::string_view key);

    template <class Same>
    int64_t Find(uint32_t hash, const Same& same) const {
        for (size_t at = hash & m_mask; m_slots[at].entry; at = (at + 1) & m_mask)
            if (m_slots[at].hash == hash && same(m_slots[at].entry - 1)) return m_slots[at].entry - 1;
        return -1;
    }
    bool IsIndexed() const { return !m_slots.empty(); }
    void Reserve(size_t entries);
    void Insert(uint32_t hash, uint32_t entry);
    void Remove(uint32_t hash, uint32_t entry);
    void Clear();

    uint32_t removals = 0;
    uint32_t freed_count = 0;
    int64_t freed_last = -1;  // each freed key holds the one freed before it

  private:
    std::vector<Slot> m_slots;
    size_t m_mask = 0;
    size_t m_filled = 0;
};

// A row of nodes: the elements of an array, or a table's keys and values in turn.
struct Row : Piece {
    uint32_t used = 0;  // nodes, those of freed entries included
    uint32_t capacity = 0;
    Node* nodes = nullptr;
    union {
        Directory* directory = nullptr;
        Row* next_dead;
    };

    static constexpr uint32_t kScanned = 8;  // entries that are found by looking at each

    Node& Append(Node node);
    void Reserve(size_t wanted);
    void Clear();

    // For tables. Entries are numbered by position, freed ones included.
    size_t EntryCount() const { return used / 2 - (directory ? directory->freed_count : 0); }
    int64_t Find(std::string_view key) const;
    void Set(std::string_view key, Node value);
    void Remove(std::string_view key);
    void Index();
    Directory& NeedDirectory();
    // Changes whenever the keys do.
    uint64_t KeysVersion() const { return (directory ? uint64_t{directory->removals} << 32 : 0) | used; }

    static void Release(Row* row) noexcept;
};

}  // namespace game::TinyJSON
