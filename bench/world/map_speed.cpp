/*
 * Measures the world map's border tracing, fog and marches, and registers a suite for each. The
 * borders are compared with PlainTracer, a simpler search that must find the same number of turns.
 * The other measurements compare a task with a larger or smaller one of its kind, to show that
 * cost follows the size of the change.
 */
#include <cstring>
#include <unordered_map>

#include "platform/drawing/pixel_texture.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"
#include "ratio.h"
#include "world/fog/rhombus_mask.h"
#include "world/fog/world_map_fog.h"
#include "world/map/zr_map_util.h"
#include "world/territory/alliance_territory_border_generator.h"
#include "world/territory/border_tracing.h"

using namespace game;

namespace {

// The same search with a hash map of blocks and one of lines for each direction.
class PlainTracer {
  public:
    struct Block {
        BlockOwner owner;
        bool reached = false;
    };
    std::unordered_map<int, Block> blocks;  // by x * 1000 + y

    // Gives the number of turns in all borders. Each flood covers one connected area of one owner
    // and leaves its border lines behind, which Follow uses up before the next area begins. The
    // marks are cleared at the end so that Trace can run again.
    size_t Trace() {
        size_t turns = 0;
        for (auto& [key, block] : blocks) {
            if (block.reached) continue;
            Flood(key, block.owner);
            while (m_count > 0)
                turns += Follow();
        }
        for (auto& [key, block] : blocks)
            block.reached = false;
        return turns;
    }

  private:
    struct Line {
        int to, direction;
    };
    void Flood(int start, const BlockOwner& owner) {
        std::vector<int> stack{start};
        // The key is there already, so nothing is inserted and the loop in Trace can go on over
        // the same map.
        blocks[start].reached = true;
        while (!stack.empty()) {
            int at = stack.back();
            stack.pop_back();
            // Left, up, right, down; and the line between, from corner to corner.
            constexpr int kSides[4][3] = {{-1000, 0, 1}, {1, 1, 1001}, {1000, 1001, 1000}, {-1, 1000, 0}};
            for (int side = 0; side < 4; ++side) {
                // A side gives the neighbour's offset, then the corners where the line begins and
                // ends. Block 2005, at x 2 and y 5, has 1005 on its left, with a line from 2005 to
                // 2006. The four lines run round the block in one direction, so each begins where
                // another ends.
                int next = at + kSides[side][0];
                // Below y = 0 the key slips into the column before: 2000 - 1 is 1999, whose y of
                // 999 is refused. Left of x = 0 it turns negative.
                bool in_tile = next >= 0 && next / 1000 < 400 && next % 1000 < 400;
                auto found = in_tile ? blocks.find(next) : blocks.end();
                if (found == blocks.end() || found->second.owner != owner) {
                    // Kept by direction because two blocks that touch at a corner can both have a
                    // line beginning there. Within one direction a corner begins at most one line.
                    m_lines[side][at + kSides[side][1]] = {at + kSides[side][2], side};
                    ++m_count;
                } else if (!found->second.reached) {
                    found->second.reached = true;
                    stack.push_back(next);
                }
            }
        }
    }
    // Takes out a line that begins at the corner, trying the directions in their fixed order.
    // Without one it leaves line as it was and gives false.
    bool Pop(int corner, Line& line) {
        for (auto& lines : m_lines) {
            auto found = lines.find(corner);
            if (found == lines.end()) continue;
            line = found->second;
            lines.erase(found);
            --m_count;
            return true;
        }
        return false;
    }
    // Follows one closed border and gives its number of turns. Needs at least one line left, or
    // the search for a filled map would run past the fourth.
    size_t Follow() {
        auto* lines = m_lines;
        while (lines->empty())
            ++lines;
        Line first, next;
        Pop(lines->begin()->first, first);
        Line last = first;
        std::vector<engine::Vector3> points;
        while (Pop(last.to, next)) {
            if (next.direction != last.direction)
                points.emplace_back(static_cast<float>(last.to / 1000 * 3) / 10, 0.0f,
                                    static_cast<float>(last.to % 1000 * 3) / 10);
            last = next;
        }
        // The loop never compares the last line with the first, so the corner where the border
        // closes is added here. A single block gives 3 turns in the loop and 1 here, 4 in all.
        return points.size() + (last.direction != first.direction);
    }

    std::unordered_map<int, Line> m_lines[4];
    int m_count = 0;
};

void RunTerritory() {
    BlockDict blocks;
    PlainTracer plain;
    // The whole tile belongs to somebody, in patches as buildings claim them.
    for (int i = 0; i < 6000; ++i)
        blocks.SetArea(engine::Random::Range(0, 400), engine::Random::Range(0, 400), 9,
                       {engine::Random::Range(1, 30), DisplayType::Occupied}, i);
    blocks.SetArea(200, 200, 400, {30, DisplayType::Occupied}, -1);
    for (int x = 0; x < BlockDict::kSide; ++x)
        for (int y = 0; y < BlockDict::kSide; ++y) {
            // Cells that no patch has reached get an owner too, so the plain tracer has a block
            // for each of the 160,000 cells.
            if (blocks.At(x, y).aid == 0) blocks.Set(x, y, {30, DisplayType::Occupied}, 0);
            plain.blocks[x * 1000 + y].owner = blocks.At(x, y);
        }
    size_t found = 0;
    auto ours = [&] {
        found = 0;
        TraceBorders(
            blocks, [](const BlockOwner&) { return true; },
            [&](const BlockOwner&, std::span<const BorderTurn> turns) {
                std::vector<engine::Vector3> points;
                for (const BorderTurn& turn : turns)
                    points.push_back(TilePlace().PositionOf(turn));
                found += points.size();
            });
    };
    ours();
    // Checked before anything is timed: if the two searches disagree, a value of 1 against a limit
    // of 0 marks the run as missed.
    if (found != plain.Trace()) bench::Limit("territory.same_borders", 0, 1);
    bench::Speed("territory.trace", 5, ours, [&] { plain.Trace(); });

    auto times = [](size_t count) {
        std::vector<int64_t> result(count);
        for (int64_t& time : result)
            time = engine::Random::Range(0, 1 << 30);
        return result;
    };
    // n log n: 10 times as many take 13 times as long; a little more where they no longer fit close by.
    std::vector<int64_t> few = times(1000), many = times(10000);
    bench::Time(
        "territory.sort_10000_to_1000", 20, [&] { AllianceTerritoryBorderGenerator::OldestFirst(many); },
        [&] { AllianceTerritoryBorderGenerator::OldestFirst(few); });
}

void RunFog() {
    engine::DescribeEngine();
    auto* fog = engine::SceneObject::Create("fog")->Add<WorldMapFog>();
    std::vector<int32_t> x, y;
    for (int i = 0; i < 160000; ++i) {
        // Runs through the tile line by line: number 401 is x 1, y 1.
        x.push_back(i % 400);
        y.push_back(i / 400);
    }
    bool visible = false, cell_visible = false;
    auto all = [&] {
        // Flipped on every call, so each one really changes the fog. In fog.one_cell the single
        // cell goes first and flips in step with the rest, so from the second round on it differs
        // from what the last full change left.
        fog->SetGridXYListVisible(x, y, visible = !visible, false, -1);
        fog->Update();
    };
    auto cell = [&] {
        fog->SetGridXYListVisible({200}, {200}, cell_visible = !cell_visible, false, -1);
        fog->Update();
    };
    bench::Time("fog.one_cell", 0.05, cell, all);
    bench::Time(
        "fog.no_change", 0.0001, [&] { fog->Update(); }, all);

    RhombusMask mask;
    std::vector<RhombusMask::Change> cells;
    for (int i = 0; i < 90 * 90; ++i)
        cells.push_back({i % 90 + 1, i / 90 + 1, 0});
    auto lift = [&](std::vector<RhombusMask::Change>& changes) {
        // Turns 0 into 1 and back, so that each Apply has a change to make.
        for (auto& change : changes)
            change.alpha = 1 - change.alpha;
        mask.Apply(changes);
    };
    std::vector<RhombusMask::Change> one{{45, 45, 0}};
    bench::Time(
        "rhombus_fog.one_cell", 0.05, [&] { lift(one); }, [&] { lift(cells); });
    engine::Scene::Clear();
}

// Each march that sets out costs the same, however many are under way.
void RunMarches() {
    std::vector<engine::Transform*> troops(20000);
    for (engine::Transform*& troop : troops)
        troop = &engine::SceneObject::Create("troop")->GetTransform();
    const auto send = [&](size_t count) {
        for (size_t i = 0; i < count; ++i)
            ZRMapUtil::SetActionMove(troops[i], 0, 0, 0, 9, 0, 0, true, 0, 1);
        engine::Loop::RunFrame();  // they arrive
    };
    // Four times as many marches may take eight times as long. Cost that grew with the square of
    // their number would take sixteen.
    bench::Time(
        "marches.20000_to_5000", 8, [&] { send(20000); }, [&] { send(5000); });
    engine::Scene::Clear();
}

// Objects in one file are built from top to bottom, so the suites are registered, and run, in this
// order.
bench::Suite s_territory(RunTerritory);
bench::Suite s_marches(RunMarches);
bench::Suite s_fog(RunFog);

}  // namespace
