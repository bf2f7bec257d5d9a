/*
 * Keeps the marks that lead a layout pass to the containers that need it, and the shifts that
 * passes may repeat. Marks climb to the containers above, so that a pass can skip branches without
 * any. The position left last time is remembered, which tells a move from outside from layout's
 * own.
 */
#include "ui/layout/render_container.h"

#include <utility>

#include "platform/engine/motion.h"
#include "platform/engine/scene_object.h"
#include "ui/layout/render_util.h"

namespace game {

void RenderContainer::SetDirty(bool dirty) {
    m_is_dirty = dirty;
    if (dirty) AskForLook();
}

void RenderContainer::AskForLook() {
    m_wants_look = true;
    for (const engine::Transform* at = GetTransform().Parent(); at; at = at->Parent()) {
        auto* above = at->Owner().Get<RenderContainer>();
        // One that already wants a look has passed this on to those above it. A parent without a
        // container ends the tree that a pass visits.
        if (!above || above->m_wants_look) return;
        above->m_wants_look = true;
    }
}

void RenderContainer::MoveHiddenWithCorner() {
    // Without a noted size nothing moves. Growth from 100 by 50 to 140 by 70 moves the corner, and
    // the hidden children with it, by (-20, 10).
    const engine::Vector2 before = std::exchange(m_placed_for, m_size).value_or(m_size);
    const engine::Vector3 way = {(before.x - m_size.x) / 2, (m_size.y - before.y) / 2};
    if (way == engine::Vector3()) return;
    for (engine::Transform* child : GetTransform().Children()) {
        const auto* item = child->Owner().Get<RenderContainer>();
        if (item && !child->Owner().IsActiveSelf() && item->m_layout_type == LayoutType::Auto)
            child->MoveLocal(way);
    }
}

void RenderContainer::PutAt(engine::Vector3 world) {
    GetTransform().SetPosition(world);
    m_pivot_shift = m_border_shift = {};
    m_own_place = m_left_at = GetTransform().LocalPosition();
}

void RenderContainer::ShiftToPivot() {
    Shift(m_pivot_shift, -engine::Vector3(RenderUtil::GetCenterPos(m_pivot, m_size)));
}

void RenderContainer::ShiftByBorder() {
    Shift(m_border_shift, {0, (m_border.z - m_border.w) / 2});
}

void RenderContainer::Shift(engine::Vector3& part, engine::Vector3 way) {
    engine::Transform& place = GetTransform();
    // The position at rest: a running effect's offset must not be taken for a new position.
    const engine::Vector3 rest = engine::AtRest(place, engine::kLocalPosition);
    // Something else has moved the element since the last shift: this is its new own place, with
    // no shift in it yet.
    if (rest != m_left_at) {
        m_own_place = rest;
        m_pivot_shift = m_border_shift = {};
    }
    // Replaced, not added: with an own y of 0 and borders of 30 above and 10 below, each pass
    // leaves y at 10.
    part = way;
    m_left_at = m_own_place + m_pivot_shift + m_border_shift;
    if (rest != m_left_at) place.SetLocalPosition(m_left_at);
}

void RenderContainer::ForceRefresh() {
    RenderUtil::UpdateView(&GetTransform());
}

}  // namespace game
