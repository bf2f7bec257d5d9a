#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <utility>
#include <vector>

namespace game {

// The picture of a fog over a grid of rhombic cells: each cell is a small rhombus of pixels, and everything
// is softened once. Only what a change can reach is worked out anew.
class RhombusMask {
  public:
    static constexpr int kWidth = 513;
    static constexpr int kHeight = 321;

    struct Change {
        int x, y;  // the cell
        float alpha;
    };
    struct Rows {
        int first = kHeight, last = -1;
        void Add(int row);
        void Add(const Rows& other);
    };

    RhombusMask();

    // All fogged. Cells keep their values, and come back with the next change.
    void Reset();
    // Gives the rows that look different now.
    Rows Apply(const std::vector<Change>& changes);

    // Opacity as the texture has it, the lowest row first.
    std::span<const uint8_t> Row(int row) const;

  private:
    // The first and the last changed column of each row.
    struct Extent {
        int low = kWidth, high = -1;
        void Add(int column);
        bool IsEmpty() const { return high < 0; }
    };
    struct Cell {
        int column, row;  // of its middle
        float alpha;
    };
    template <class Work>
    static void ForEachPixel(const Cell& cell, const Work& work);
    void Stamp(int cell);
    Rows Soften();
    float Softened(int row, int column) const;

    std::map<std::pair<int, int>, int> m_cell_numbers;
    std::vector<Cell> m_cells;
    std::vector<int> m_owners;  // of each pixel: the last cell that came to lie on it
    std::vector<float> m_stamped;
    std::vector<float> m_softened;
    std::vector<uint8_t> m_bytes;
    std::array<Extent, kHeight> m_changed;  // in m_stamped since it was softened
    bool m_is_reset = false;
};

}  // namespace game
