/*
 * Places random boxes step by step with FlowPlacement and compares them with PlaceFromStart, which
 * works out the same list from its first box on. The first test keeps one FlowPlacement through
 * many changes: Rewind goes back to a changed box, and Place continues from Placed() up to the end
 * of the list. The second test needs no reference and checks that the boxes, as rectangles, don't
 * overlap.
 */
#include "ui/lists/flow_placement.h"

#include <gtest/gtest.h>

#include <random>

#include "ui/lists/flow_reference.h"

namespace game {
namespace {

using Area = FlowPlacement::Area;
using Box = FlowPlacement::Box;

// Two boxes 300 wide fill a row from -300 to 300 exactly, so a third has to go to the next one.
constexpr Area kTwoColumns{{600, 400}, -300, 300};

// After any sequence of changes, the places equal those of a placement from the start.
TEST(FlowPlacementTest, GoesOnAsIfItHadStartedAnew) {
    // With a fixed seed each run makes the same changes, so the round and box in a failure message
    // can be found again.
    std::mt19937 random(7);
    const auto pick = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
    for (int round = 0; round < 300; ++round) {
        const Area area{
            {600, 400}, -300.0f + static_cast<float>(pick(3) * 10), 300, pick(4) == 0, pick(2) == 0};
        const auto make_box = [&] {
            const auto margin = static_cast<float>(pick(3) * 5);
            return Box{{static_cast<float>(50 + pick(12) * 50), static_cast<float>(40 + pick(5) * 20)},
                       {margin, static_cast<float>(pick(3) * 4)},
                       static_cast<float>(pick(3) * 7)};
        };
        FlowPlacement flow;
        flow.SetArea(area);
        std::vector<Box> boxes;
        std::vector<engine::Vector3> places;
        for (int step = 0; step < 30; ++step) {
            for (int added = pick(6); added > 0; --added)
                boxes.push_back(make_box());
            if (!boxes.empty() && pick(2) == 0) {
                const int changed = pick(static_cast<int>(boxes.size()));
                boxes[static_cast<size_t>(changed)] = make_box();
                // The changed box may not have been placed yet, as it may just have been added. If
                // a placed one stayed counted in Placed(), its old place would remain and differ
                // from the reference.
                flow.Rewind(changed);
            }
            places.resize(boxes.size());
            while (flow.Placed() < static_cast<int>(boxes.size())) {
                const auto next = static_cast<size_t>(flow.Placed());
                places[next] = flow.Place(boxes[next]);
            }
            const auto wanted = PlaceFromStart(area, boxes);
            // The difference must be exactly zero, so both sides have to do their float arithmetic
            // in an equivalent order.
            for (size_t i = 0; i < boxes.size(); ++i)
                ASSERT_EQ((places[i] - wanted[i]).SquaredLength(), 0) << "round " << round << ", box " << i;
        }
    }
}

// Rows of unlike heights leave no box on another one, and none on the origin.
TEST(FlowPlacementTest, TallNeighboursLeaveRoomForTheNextRow) {
    for (const auto& heights : std::vector<std::vector<float>>{{100, 120}, {120, 100}, {100, 160, 120}}) {
        FlowPlacement flow;
        flow.SetArea(kTwoColumns);
        std::vector<engine::Rectangle> placed;
        // With three heights in two columns the pattern shifts: 100 and 160 lie side by side
        // first, then 120 and 100.
        for (size_t i = 0; i < 12; ++i) {
            const engine::Vector2 size{300, heights[i % heights.size()]};
            const engine::Vector3 at = flow.Place({size, {}, 0});
            // Place returns the centre, from which half the size leads to the lower left corner of
            // the rectangle.
            const engine::Rectangle box{at.x - 150, at.y - size.y / 2, 300, size.y};
            for (const auto& other : placed)
                EXPECT_TRUE(box.Right() <= other.x || other.Right() <= box.x || box.Top() <= other.y ||
                            other.Top() <= box.y)
                    << heights[0] << ": box " << i;
            placed.push_back(box);
        }
    }
}

}  // namespace
}  // namespace game
