/*
 * Holds the fog picture in three layers: the raw value of each pixel, its softened value and the
 * byte for the texture. Apply writes cells into the raw layer through Stamp, which notes the
 * changed columns of each row. Soften then works out the pixels near those columns again and
 * reports the rows it altered. Cells are numbered when they first change, and keep their number
 * and value through Reset.
 */
#include "world/fog/rhombus_mask.h"

#include <algorithm>

#include "platform/drawing/pixel_texture.h"
#include "platform/engine/math.h"

namespace game {
namespace {

constexpr float kCellWidth = 4.251554f;  // pixels
constexpr float kCellHeight = kCellWidth / 2;
constexpr float kOrigin = -45 * kCellWidth;  // the grid is 90 cells wide
constexpr int kCenterX = 256, kCenterY = 160;
constexpr std::array<int, 3> kCellRows{3, 4, 3};  // pixels of a cell, from below

// Clear neighbours take a little more away than there is.
float Weight(float alpha) {
    // An alpha of 0.5 counts as 0.3 and one of 0.1 as -0.1, so the sum over a clear area can fall
    // below 0. Softened cuts it off there.
    return alpha > 0.5f ? alpha : alpha - 0.2f;
}

}  // namespace

void RhombusMask::Rows::Add(int row) {
    first = std::min(first, row);
    last = std::max(last, row);
}

void RhombusMask::Rows::Add(const Rows& other) {
    first = std::min(first, other.first);
    last = std::max(last, other.last);
}

void RhombusMask::Extent::Add(int column) {
    low = std::min(low, column);
    high = std::max(high, column);
}

RhombusMask::RhombusMask() : m_owners(size_t{kWidth} * kHeight, -1) {
    Reset();
}

// A picture of ones softens to itself, as (1 + 8) / 9 is 1, so the layers can be filled without
// running Soften. The sizes come from m_owners, which must be set up before.
void RhombusMask::Reset() {
    m_stamped.assign(m_owners.size(), 1);
    m_softened.assign(m_owners.size(), 1);
    m_bytes.assign(m_owners.size(), 255);
    m_changed.fill({});
    m_is_reset = true;
}

std::span<const uint8_t> RhombusMask::Row(int row) const {
    return std::span(m_bytes).subspan(static_cast<size_t>(row) * kWidth, kWidth);
}

RhombusMask::Rows RhombusMask::Apply(const std::vector<Change>& changes) {
    for (const Change& change : changes) {
        auto x = static_cast<float>(change.x), y = static_cast<float>(change.y);
        auto [found, is_new] =
            m_cell_numbers.emplace(std::pair(change.x, change.y), static_cast<int>(m_cells.size()));
        int cell = found->second;
        if (is_new) {
            // One step in x moves the middle about 2.13 columns right and 1.06 rows down, one step
            // in y as far right and up. Cell (1, 1) lands on column 67, row 160.
            float column = (x * 0.5f + (y - 1) * 0.5f) * kCellWidth + kOrigin;
            float row = ((y - 1) * 0.5f - (x - 1) * 0.5f) * kCellHeight;
            m_cells.push_back({static_cast<int>(engine::RoundHalfEven(column)) + kCenterX,
                               static_cast<int>(engine::RoundHalfEven(row)) + kCenterY, 1});
            // Where cells overlap, the newer one takes the pixels, and a later change of the older
            // one leaves them alone.
            ForEachPixel(m_cells.back(), [&](int pixel) { m_owners[pixel] = cell; });
        }
        m_cells[cell].alpha = change.alpha;
        if (!m_is_reset) Stamp(cell);
    }
    // The raw layer lost its cells in the reset, so every known cell is stamped again, even if the
    // list of changes is empty.
    if (std::exchange(m_is_reset, false))
        for (int cell = 0; cell < static_cast<int>(m_cells.size()); ++cell)
            Stamp(cell);
    return Soften();
}

template <class Work>
void RhombusMask::ForEachPixel(const Cell& cell, const Work& work) {
    int row = cell.row - 1;
    for (int length : kCellRows) {
        // Three pixels span column - 1 to column + 1, four span column - 2 to column + 1.
        int first = cell.column - length / 2;
        if (row >= 0 && row < kHeight)
            for (int column = std::max(first, 0); column < std::min(first + length, kWidth); ++column)
                work(row * kWidth + column);
        ++row;
    }
}

void RhombusMask::Stamp(int cell) {
    ForEachPixel(m_cells[cell], [&](int pixel) {
        // Pixels that hold the value already aren't noted, which keeps the work of Soften small.
        if (m_owners[pixel] != cell || m_stamped[pixel] == m_cells[cell].alpha) return;
        m_stamped[pixel] = m_cells[cell].alpha;
        m_changed[pixel / kWidth].Add(pixel % kWidth);
    });
}

// Row by row from below, and from left to right, as each pixel looks at neighbours that are already soft. A
// pixel whose surroundings are as before stays as it is.
RhombusMask::Rows RhombusMask::Soften() {
    Rows rows;
    Extent below;  // what became different in the row before
    for (int row = 0; row < kHeight; ++row) {
        Extent look = below;
        if (!m_changed[row].IsEmpty()) {
            look.Add(m_changed[row].low);
            look.Add(m_changed[row].high);
        }
        if (row + 1 < kHeight && !m_changed[row + 1].IsEmpty()) {
            look.Add(m_changed[row + 1].low);
            look.Add(m_changed[row + 1].high);
        }
        below = {};
        if (look.IsEmpty()) continue;
        bool left_changed = false;
        // A pixel reads its direct neighbours, hence one more column on both sides. To the right
        // the loop runs on while the last pixel changed, because the next one reads its softened
        // value.
        for (int column = std::max(look.low - 1, 0);
             column < kWidth && (column <= look.high + 1 || left_changed); ++column) {
            int pixel = row * kWidth + column;
            float alpha = Softened(row, column);
            left_changed = alpha != m_softened[pixel];
            if (!left_changed) continue;
            m_softened[pixel] = alpha;
            m_bytes[pixel] = engine::PixelTexture::ToByte(alpha);
            below.Add(column);
            rows.Add(row);
        }
    }
    m_changed.fill({});
    return rows;
}

float RhombusMask::Softened(int row, int column) const {
    int pixel = row * kWidth + column;
    float sum = m_stamped[pixel];
    if (row > 0 && row < kHeight - 1 && column > 0 && column < kWidth - 1) {
        const float* below = &m_softened[pixel - kWidth];
        const float* above = &m_stamped[pixel + kWidth];
        sum += Weight(below[-1]) + Weight(below[0]) + Weight(below[1]) + Weight(m_softened[pixel - 1]) +
               Weight(m_stamped[pixel + 1]) + Weight(above[-1]) + Weight(above[0]) + Weight(above[1]);
        return std::max(0.0f, sum) / 9;
    }
    // Beyond the edge, the edge stands in.
    float around = 0;
    for (int y = row - 1; y <= row + 1; ++y) {
        for (int x = column - 1; x <= column + 1; ++x) {
            if (y == row && x == column) continue;
            int other = std::clamp(y, 0, kHeight - 1) * kWidth + std::clamp(x, 0, kWidth - 1);
            // Lower pixel numbers are softened already, higher ones are still raw. In the lowest
            // left corner the pixel stands in for some of its own neighbours, with its raw value.
            around += Weight(other < pixel ? m_softened[other] : m_stamped[other]);
        }
    }
    return std::max(0.0f, sum + around) / 9;
}

}  // namespace game
