/*
 * Stores for each cell an index into a list of distinct owners, next to the sequence number that
 * won it. Set and SetArea go through Put, which compares those numbers; Remove frees a cell
 * without asking.
 */
#include "world/territory/block_dict.h"

#include <algorithm>

namespace game {

void BlockDict::Clear() {
    m_cells.assign(size_t{kRow} * kRow, 0);
    m_seqs.assign(m_cells.size(), 0);
    // Entry 0 is an empty owner, so the index of a free cell can be looked up like any other.
    m_owners.assign(1, {});
    m_indices.clear();
    m_last = {};
}

BlockDict::OwnerIndex BlockDict::IndexOf(const BlockOwner& owner) {
    if (m_last.second != 0 && m_last.first == owner) return m_last.second;
    auto [found, is_new] = m_indices.emplace(owner, static_cast<OwnerIndex>(m_owners.size()));
    if (is_new) m_owners.push_back(owner);
    m_last = *found;
    return found->second;
}

bool BlockDict::Put(size_t cell, OwnerIndex owner, int64_t seq) {
    // The number left behind by Remove is ignored, since the cell is free.
    if (m_cells[cell] != 0 && m_seqs[cell] >= seq) return false;
    m_cells[cell] = owner;
    m_seqs[cell] = seq;
    return true;
}

bool BlockDict::Set(int x, int y, const BlockOwner& owner, int64_t seq) {
    return x >= 0 && y >= 0 && Put(LocalCell(x, y), IndexOf(owner), seq);
}

bool BlockDict::Remove(int x, int y) {
    return x >= 0 && y >= 0 && std::exchange(m_cells[LocalCell(x, y)], 0) != 0;
}

bool BlockDict::SetArea(int x, int y, int size, const BlockOwner& owner, int64_t seq) {
    if (size < 0) return false;
    // 405 becomes 5, while -3 stays: with size 7 the reach is 3, and column 0 is still claimed.
    for (int* place : {&x, &y})
        *place = *place < 0 ? std::max(*place, -kSide) : *place % kSide;
    int reach = size / 2;
    OwnerIndex index = IndexOf(owner);
    bool changed = false;
    for (int row = std::max(y - reach, 0); row <= std::min(y + reach, kSide - 1); ++row)
        for (int column = std::max(x - reach, 0); column <= std::min(x + reach, kSide - 1); ++column)
            changed |= Put(LocalCell(column, row), index, seq);
    return changed;
}

}  // namespace game
