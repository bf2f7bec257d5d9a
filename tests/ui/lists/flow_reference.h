/*
 * Computes the centre of each box from an empty start, as a yardstick for the incremental
 * placement. A stack holds the corners where a box may begin. Each box pops corners until one
 * leaves it enough width, then pushes the corner below itself, if that is a new edge, and the one
 * beside it. Nothing is kept between calls.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "ui/lists/flow_placement.h"

namespace game {

// The rules of placement written down step by step, always from the first box on.
inline std::vector<engine::Vector3> PlaceFromStart(const FlowPlacement::Area& area,
                                                   const std::vector<FlowPlacement::Box>& boxes) {
    using engine::Vector2;
    // As the guard's height this is below any real edge, so the first box of a row may always add
    // a corner beneath itself.
    constexpr float lowest = -3.4028235e38f;
    const float w = area.view.x, h = area.view.y;
    // Forward placement starts at the top and goes right and down. The other way starts at the
    // lower right corner and goes left and up.
    std::vector<Vector2> corners{area.forward ? Vector2{area.row_start, h / 2} : Vector2{w / 2, -h / 2}};
    Vector2 guard{corners[0].x, lowest};
    bool wrapped = false;
    std::vector<engine::Vector3> places;
    for (size_t i = 0; i < boxes.size(); ++i) {
        const auto [size, margin, row_margin] = boxes[i];
        const float mx = i == 0 && area.single_row ? 0 : margin.x;
        Vector2 t;
        bool found = false;
        while (!found && !corners.empty()) {
            t = corners.back();
            corners.pop_back();
            const float room = area.forward ? area.row_end - t.x : t.x + w / 2;
            // Both sides are rounded first, so a box 200.4 wide still fits into 199.6. A corner
            // that is too narrow is gone for later boxes, too.
            found = area.single_row || std::nearbyint(room) >= std::nearbyint(size.x + mx);
            if (!found) guard = {t.x, lowest}, wrapped = true;
        }
        // Boxes of the first row get no vertical margin. It counts from the first wrap on.
        const float my = !found ? margin.y : wrapped ? row_margin : 0;
        if (!found) t = {};
        engine::Vector3 place;
        if (found && area.forward) place = {t.x + size.x / 2 + mx, t.y - size.y / 2 - my};
        if (found && !area.forward) place = {t.x - size.x / 2 - mx, t.y + size.y / 2 + my};
        places.push_back(place);

        const float b = area.forward ? t.y - (size.y + my) : t.y + (size.y + my);
        float u = t.x;
        bool popped = false;
        // Corners that the new box reaches past are no longer free. Take heights 100 and 120 in
        // two columns from y 200: the second box ends at 80, removes the corner at 100 and puts
        // one at 80 in its place, at the left end, so the third box clears both.
        while (!corners.empty() &&
               (area.forward ? corners.back().y > b + 0.001f : corners.back().y < b - 0.001f)) {
            u = corners.back().x;
            corners.pop_back();
            popped = true;
        }
        // A box that reaches below its neighbours leaves room for the next row, too.
        const bool is_new_edge = corners.empty() || std::fabs(corners.back().y - b) > 0.001f;
        // Two boxes of equal height share one lower edge. The second adds no corner, and the next
        // row begins at the first one's.
        if (b > guard.y + 0.001f || (popped && is_new_edge)) corners.push_back({u, b});
        const float end = area.forward ? t.x + (size.x + mx) : t.x - (size.x + mx);
        corners.push_back({end, t.y});
        guard = {end, b};
    }
    return places;
}

}  // namespace game
