#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

namespace game {

// How the blocks of an alliance are shown.
enum class DisplayType : int32_t { Empty = 0, Invalid = 1, Occupied = 2, Constructing = 3 };

struct BlockOwner {
    int64_t aid = 0;  // the alliance; 0 for none
    DisplayType displayType = DisplayType::Empty;
    friend auto operator<=>(const BlockOwner&, const BlockOwner&) = default;
};

// The owner of each block of a server tile. Blocks may be named by their place on the whole map: what
// counts is their place in the tile. Blocks before the map's edge are left out.
class BlockDict {
  public:
    static constexpr int kSide = 400;  // blocks
    // Cells lie row by row, with free ones all around the tile, so that every block has four neighbours.
    static constexpr int kRow = kSide + 2;
    static constexpr int CellOf(int x, int y) { return (y + 1) * kRow + x + 1; }

    // Blocks with the same number here have the same owner; 0 for free ones.
    using OwnerIndex = uint32_t;

    BlockDict() { Clear(); }

    // A block keeps its owner unless the new one has a higher sequence number. Each call tells whether
    // anything changed.
    bool Set(int x, int y, const BlockOwner& owner, int64_t seq);
    bool Remove(int x, int y);
    // A square around a block, as far as it lies in the tile. The block may have a negative place, in the
    // tile before this one. An even size covers as much as the next odd one.
    bool SetArea(int x, int y, int size, const BlockOwner& owner, int64_t seq);
    void Clear();

    BlockOwner At(int x, int y) const { return m_owners[m_cells[LocalCell(x, y)]]; }
    const std::vector<OwnerIndex>& Cells() const { return m_cells; }
    const BlockOwner& Owner(OwnerIndex index) const { return m_owners[index]; }

  private:
    static size_t LocalCell(int x, int y) { return static_cast<size_t>(CellOf(x % kSide, y % kSide)); }
    bool Put(size_t cell, OwnerIndex owner, int64_t seq);
    OwnerIndex IndexOf(const BlockOwner& owner);

    std::vector<OwnerIndex> m_cells;
    std::vector<int64_t> m_seqs;
    std::vector<BlockOwner> m_owners;
    std::map<BlockOwner, OwnerIndex> m_indices;
    std::pair<BlockOwner, OwnerIndex> m_last;  // neighbours mostly have the same owner
};

}  // namespace game
