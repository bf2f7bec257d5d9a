/*
 * Places boxes by keeping a stack of free corners, linked by index through below. Place pops
 * corners until the box fits, then pushes the corners that the box leaves open. Corners are only
 * appended while placing, and each Step records the top and the count after its box, so Rewind
 * restores an earlier state by cutting both vectors. SetArea has to come first, as without a start
 * corner each box ends on the origin.
 */
#include "ui/lists/flow_placement.h"

#include <cmath>
#include <limits>

namespace game {

using engine::RoundHalfEven;
using engine::Vector2;
using engine::Vector3;

namespace {

// Lower than any real edge, so the first box after a wrap always opens a corner at its far edge.
constexpr float kNoEdge = std::numeric_limits<float>::lowest();
constexpr float kSameHeight = 0.001f;

}  // namespace

void FlowPlacement::SetArea(const Area& area) {
    // The same area keeps all places; the check for corners lets the first call through even when
    // its area equals the default.
    if (area == m_area && !m_corners.empty()) return;
    m_area = area;
    m_corners.clear();
    const Vector2 half = area.view * 0.5f;
    const Vector2 start = area.forward ? Vector2{area.row_start, half.y} : Vector2{half.x, -half.y};
    m_corners.push_back({start, -1});
    m_steps.assign(1, {0, 1, kNoEdge, false});
}

void FlowPlacement::Rewind(int count) {
    if (count >= Placed()) return;
    m_steps.resize(static_cast<size_t>(count) + 1);
    m_corners.resize(static_cast<size_t>(m_steps.back().corners));
}

int FlowPlacement::Push(Vector2 at, int below) {
    m_corners.push_back({at, below});
    return static_cast<int>(m_corners.size()) - 1;
}

bool FlowPlacement::Fits(float x, float width) const {
    if (m_area.single_row) return true;
    const float room = m_area.forward ? m_area.row_end - x : x + m_area.view.x / 2;
    // Rounded, so tiny errors don't wrap a row: a width of 100.4 still fits a room of 99.6.
    return RoundHalfEven(room) >= RoundHalfEven(width);
}

Vector3 FlowPlacement::Place(const Box& box) {
    Step step = m_steps.back();
    const float way = m_area.forward ? 1.0f : -1.0f;  // along a row; the next row lies the other way
    const float margin_x = m_area.single_row && Placed() == 0 ? 0 : box.margin.x;
    const auto corner = [this](int index) -> const Corner& { return m_corners[static_cast<size_t>(index)]; };

    // With a row from -50 to 50, a box 60 wide leaves 40, so a second one drops to the corner
    // below the first. The wrapped flag stays set for later boxes.
    while (step.top >= 0 && !Fits(corner(step.top).at.x, box.size.x + margin_x)) {
        step.top = corner(step.top).below;
        step.last_edge = kNoEdge;
        step.wrapped = true;
    }
    Vector2 at;
    Vector3 centre;
    float margin_y = box.margin.y;
    if (step.top >= 0) {
        at = corner(step.top).at;
        step.top = corner(step.top).below;
        margin_y = step.wrapped ? box.row_margin : 0;
        centre = {at.x + way * (box.size.x / 2) + way * margin_x,
                  at.y - way * (box.size.y / 2) - way * margin_y};
    }

    // Corners that the box covers go. Where it ends, another row may start.
    const float edge = at.y - way * (box.size.y + margin_y);
    float covered = at.x;
    bool covers = false;
    while (step.top >= 0 && way * (corner(step.top).at.y - edge) > kSameHeight) {
        covered = corner(step.top).at.x;
        step.top = corner(step.top).below;
        covers = true;
    }
    const bool joins_row = step.top >= 0 && std::fabs(corner(step.top).at.y - edge) <= kSameHeight;
    // A covered stretch needs a new corner unless the next one already lies at this height.
    if (edge - step.last_edge > kSameHeight || (covers && !joins_row))
        step.top = Push({covered, edge}, step.top);
    step.top = Push({at.x + way * (box.size.x + margin_x), at.y}, step.top);
    step.last_edge = edge;
    step.corners = static_cast<int>(m_corners.size());
    m_steps.push_back(step);
    return centre;
}

}  // namespace game
