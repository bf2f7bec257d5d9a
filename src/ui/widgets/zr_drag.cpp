/*
 * Sums the drag steps from press to release and judges the swipe by the sum when the finger lifts.
 */
#include "ui/widgets/zr_drag.h"

#include <cmath>

namespace game {

void ZRDrag::SetCallback(Callback dragLeft, Callback dragRight, float can_call_back_distance) {
    DragLeftCallback = std::move(dragLeft);
    DragRightCallback = std::move(dragRight);
    CanCallBackDistance = can_call_back_distance;
}

void ZRDrag::OnPress(bool isPressed) {
    if (isPressed) {
        m_detla_pos = {};
        return;
    }
    const auto [x, y] = m_detla_pos;
    // With a distance of 10, (-30, 12) calls the left callback and (30, 30) calls neither.
    if (std::abs(x) <= CanCallBackDistance || std::abs(x) <= std::abs(y)) return;
    const Callback& callback = x < 0 ? DragLeftCallback : DragRightCallback;
    callback();
}

}  // namespace game
