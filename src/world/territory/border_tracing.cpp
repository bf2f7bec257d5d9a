#include "world/territory/border_tracing.h"

#include <array>

namespace game {
namespace {

constexpr int kRow = BlockDict::kRow;
constexpr uint8_t kReached = 1 << 4;  // after a bit for each side with a border
constexpr int kNoWay = 4;

// To the next cell, or the next corner, in each direction of a border.
constexpr std::array<int, 4> kStep{kRow, 1, -kRow, -1};
// A block's border runs upward on its left side, rightward above it, and so on around.
constexpr std::array<int, 4> kNeighbour{-1, kRow, 1, -kRow};
// From a corner, which has the number of the cell above and to the right of it, to the block whose border
// begins there.
constexpr std::array<int, 4> kBlockOfCorner{0, -kRow, -kRow - 1, -1};

class Tracer {
  public:
    explicit Tracer(const BlockDict& blocks) : m_cells(blocks.Cells()), m_marks(m_cells.size()) {}

    bool IsReached(int cell) const { return m_marks[cell] != 0; }

    // Marks the area around a block, and the sides of its blocks where it ends.
    void Flood(int start) {
        // Marks are bytes, which may alias anything: after a write to them, members would be read anew.
        const BlockDict::OwnerIndex* const cells = m_cells.data();
        uint8_t* const marks = m_marks.data();
        const BlockDict::OwnerIndex owner = cells[start];
        m_starts.clear();
        marks[start] = kReached;
        m_stack.push_back(start);
        while (!m_stack.empty()) {
            int cell = m_stack.back();
            m_stack.pop_back();
            int borders = 0;
            for (int side = 0; side < 4; ++side) {
                int next = cell + kNeighbour[side];
                if (cells[next] != owner) {
                    borders |= 1 << side;
                } else if (marks[next] == 0) {
                    marks[next] = kReached;
                    m_stack.push_back(next);
                }
            }
            marks[cell] |= borders;
            if (borders & 1 << BorderTurn::Upward) m_starts.push_back(cell);
        }
    }

    // Every closed way goes upward somewhere.
    template <class Visit>
    void FollowBorders(const Visit& visit) {
        for (int start : m_starts) {
            if (!(m_marks[start] & 1 << BorderTurn::Upward)) continue;
            m_turns.clear();
            int corner = start, last = TakeWay(corner);
            while (true) {
                corner += kStep[last];
                int next = TakeWay(corner);
                if (next == kNoWay) break;
                if (next != last) AddTurn(corner, last, next);
                last = next;
            }
            if (last != BorderTurn::Upward) AddTurn(corner, last, BorderTurn::Upward);
            visit(std::span<const BorderTurn>(m_turns));
        }
    }

  private:
    int TakeWay(int corner) {
        for (int way = 0; way < 4; ++way) {
            uint8_t& marks = m_marks[corner + kBlockOfCorner[way]];
            if (!(marks & 1 << way)) continue;
            marks &= ~(1 << way);
            return way;
        }
        return kNoWay;
    }
    void AddTurn(int corner, int from, int to) {
        m_turns.push_back({corner % kRow - 1, corner / kRow - 1, static_cast<BorderTurn::LineDirection>(from),
                           static_cast<BorderTurn::LineDirection>(to)});
    }

    const std::vector<BlockDict::OwnerIndex>& m_cells;
    std::vector<uint8_t> m_marks;
    std::vector<int> m_stack;
    std::vector<int> m_starts;  // blocks with a border on the left
    std::vector<BorderTurn> m_turns;
};

}  // namespace

engine::Vector3 TilePlace::PositionOf(const BorderTurn& corner) const {
    // A block is 3 map coordinates wide, and 10 of those are one unit of the world.
    auto world = [](int block) { return static_cast<float>(block * 3) / 10; };
    return {world(corner.x + col * BlockDict::kSide), 0, world(corner.y + row * BlockDict::kSide)};
}

void TraceBorders(const BlockDict& blocks, bool (*is_shown)(const BlockOwner&),
                  const std::function<void(const BlockOwner&, std::span<const BorderTurn>)>& visit) {
    Tracer tracer(blocks);
    for (int y = 0; y < BlockDict::kSide; ++y) {
        for (int x = 0; x < BlockDict::kSide; ++x) {
            int cell = BlockDict::CellOf(x, y);
            BlockDict::OwnerIndex index = blocks.Cells()[cell];
            if (index == 0 || tracer.IsReached(cell)) continue;
            const BlockOwner& owner = blocks.Owner(index);
            if (!is_shown(owner)) continue;
            tracer.Flood(cell);
            tracer.FollowBorders([&](std::span<const BorderTurn> turns) { visit(owner, turns); });
        }
    }
}

OverviewMeshData MakeBorderBand(std::span<const BorderTurn> turns, float width, const TilePlace& tile) {
    // To the right of each direction.
    constexpr std::array<std::array<float, 2>, 4> kInward{{{1, 0}, {0, -1}, {-1, 0}, {0, 1}}};

    OverviewMeshData mesh;
    mesh.vertices.reserve(turns.size() * 4);
    mesh.triangles.reserve(turns.size() * 6);
    mesh.uv.reserve(turns.size() * 4);
    for (const BorderTurn& turn : turns) {
        int count = static_cast<int>(mesh.vertices.size());
        if (count > 0) {
            // Each straight piece has corners of its own, for the texture starts anew.
            engine::Vector3 outer = mesh.vertices[count - 2], inner = mesh.vertices[count - 1];
            mesh.vertices.insert(mesh.vertices.end(), {outer, inner});
            mesh.uv.insert(mesh.uv.end(), {{0, 0}, {0, 1}});
            int n = count + 2;
            mesh.triangles.insert(mesh.triangles.end(), {n, n - 1, n - 2, n + 1, n - 1, n});
        }
        engine::Vector3 corner = tile.PositionOf(turn);
        float x = kInward[turn.from][0] + kInward[turn.to][0],
              z = kInward[turn.from][1] + kInward[turn.to][1];
        mesh.vertices.insert(mesh.vertices.end(),
                             {corner, corner + engine::Vector3{x * width, 0, z * width}});
        mesh.uv.insert(mesh.uv.end(), {{1, 0}, {1, 1}});
    }
    int count = static_cast<int>(mesh.vertices.size());
    mesh.triangles.insert(mesh.triangles.end(), {0, count - 1, count - 2, 1, count - 1, 0});
    return mesh;
}

}  // namespace game
