/*
 * Animates entries from one commit to the next and gives up the rows of those that have left. When
 * a commit asks for animation, a status and times go into each entry's m_anim_param. A plain
 * refresh picks them by looking up value hashes from before and after the commit, so both hash
 * dictionaries must be filled by then. Every frame, the elapsed time becomes a fraction that sets
 * place, scale and alpha of the rows. Once nothing visible or leaving animates and the view is at
 * rest, the view is constrained again.
 */
#include <algorithm>

#include "platform/engine/collider.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_panel.h"
#include "ui/api/tween_values.h"
#include "ui/lists/virtual_list.h"

// How entries come, go and move when a list is refreshed.
namespace game {

using engine::Clamp01;

namespace {

constexpr double kRefreshSeconds = 0.3;
constexpr float kNearlyClear = 0.01f;

// Pairs the row's scale and its panel's alpha with their full values of 1. SetItemAlpha creates it
// once and leaves it in the entry's m_rest.
struct Rest {
    engine::MotionOf<engine::Transform, engine::Vector3> scale;
    engine::MotionOf<engine::UIPanel, float> alpha;
};

// Clamps part, so an animation that is still in its delay, with negative progress, stays at from.
float Mix(float from, float to, float part) {
    return from + (to - from) * Clamp01(part);
}

}  // namespace

// ---- At a commit

void VirtualList::UpdateItemAnim(bool re_position, bool need_anim) {
    const double now = engine::Time::UnscaledNow();  // lists also animate in a pause
    if (need_anim) {
        for (const ItemRef& item : m_item_list) {
            if (re_position) {
                item->m_anim_param = {.m_status = ItemAnimStatus::New, .m_start_time = now};
                // Virtual, like OnUpdateNewItemAnim: the two must agree on what m_position means.
                // Here it is an offset from the entry's place.
                SetUpNewAnimation(*item);
            } else {
                ContinueOrAdd(*item, now);
            }
        }
    }
    // Callbacks of the rows may refresh the list again and so add to m_removing_item_list.
    Items leaving;
    for (const ItemRef& item : std::exchange(m_removing_item_list, {})) {
        if (need_anim && !re_position && BeginRemoval(*item, now))
            leaving.push_back(item);
        else
            RecycleItemTrans(*item);
    }
    // Inserted rather than assigned, because an assignment would drop the entries that a nested
    // refresh has added, and their rows would never be recycled.
    m_removing_item_list.insert(m_removing_item_list.begin(), leaving.begin(), leaving.end());
}

void VirtualList::SetUpNewAnimation(Item& item) {
    // Staggers the rows: entry 0 has no delay, entry 5 has 0.1 s.
    item.m_anim_param.m_delay = item.m_idx * 0.02;
    item.m_anim_param.m_duration = 0.15;
    item.m_anim_param.m_position = ScrollAxis() == Axis::Horizontal ? Vector3(0, -100) : Vector3(-50, 0);
}

// An entry whose value was in the list before moves from its old place; any other one is added.
void VirtualList::ContinueOrAdd(Item& item, double now) {
    item.m_anim_param = {.m_status = ItemAnimStatus::Add, .m_start_time = now, .m_duration = kRefreshSeconds};
    const auto last = item.m_hash ? m_last_item_hash_dict.find(*item.m_hash) : m_last_item_hash_dict.end();
    // Without a hash there is nothing to match, and an entry that was never placed has no old
    // position to start from. Both stay with Add.
    if (last == m_last_item_hash_dict.end() || !last->second->WasPlaced()) return;
    const Item& before = *last->second;
    if (before.IsAnimated()) {
        // Copies the start time too, so a quick second refresh continues the animation instead of
        // starting it over. A Move keeps its old starting point but heads for the new place.
        item.m_anim_param = before.m_anim_param;
    } else {
        item.m_anim_param.m_status = ItemAnimStatus::Move;
        // For Move this is the absolute old place, not an offset as for New.
        item.m_anim_param.m_position = before.m_position;
    }
}

// False when the entry leaves without an animation.
bool VirtualList::BeginRemoval(Item& item, double now) {
    // An entry that is already leaving skips this block and keeps its start time, so further
    // commits don't prolong its exit.
    if (item.m_anim_param.m_status != ItemAnimStatus::Remove) {
        const bool is_gone = item.m_hash && !m_item_hash_dict.contains(*item.m_hash);
        if (!is_gone || !item.m_trans || !item.WasPlaced()) return false;
        item.m_anim_param = {
            .m_status = ItemAnimStatus::Remove, .m_start_time = now, .m_duration = kRefreshSeconds};
    }
    SetItemValue(item, {});
    // The call above can take the row away. The entry then stays listed until its time is up, and
    // OnUpdateRemoveItemAnim passes over it.
    if (!item.m_trans) return true;
    // A leaving row can no longer be found by its full name or touched.
    engine::SceneObject& row = item.m_trans->Owner();
    // Cuts everything up to the last bracket: "[3]Row" becomes "Row". Without a bracket, rfind
    // gives npos, npos + 1 is 0, and nothing is erased.
    row.name.erase(0, row.name.rfind(']') + 1);
    for (auto* collider : row.GetAllBelow<engine::Collider>(true))
        collider->SetEnabled(false);
    return true;
}

void VirtualList::RecycleItemTrans(Item& item) {
    // Read before the status is cleared, since it decides what happens to the row.
    const bool was_removed = item.m_anim_param.m_status == ItemAnimStatus::Remove;
    item.m_anim_param.m_status = ItemAnimStatus::None;
    if (item.m_trans && was_removed) {
        // A row that left by animation has lost part of its name and its colliders are off, so it
        // is destroyed instead of going back to the pool.
        engine::Scene::DestroyNow(&item.m_trans->Owner());
    } else if (item.m_trans) {
        EndAnimation(item);
        item.m_trans->Owner().SetActive(false);
        m_item_pool.AddItemOf(item.m_name, item.m_trans.Get(), true, ZRItemPool::NO_INDEX);
    }
    item.m_trans = nullptr;
}

// ---- Each frame

void VirtualList::OnUpdateItemAnim() {
    const double now = engine::Time::UnscaledNow();
    bool has_ended = false;
    const int commit = m_commits;
    // Runs backwards, so that erasing an entry doesn't shift those still to be visited.
    for (size_t i = m_removing_item_list.size(); i-- > 0 && commit == m_commits;) {
        // A copy of the pointer, because the entry is still used after its erasure from the list.
        const ItemRef item = m_removing_item_list[i];
        if (now < item->m_anim_param.EndTime()) {
            if (item->m_anim_param.m_status == ItemAnimStatus::Remove) OnUpdateRemoveItemAnim(*item, now);
            continue;
        }
        m_removing_item_list.erase(m_removing_item_list.begin() + static_cast<std::ptrdiff_t>(i));
        RecycleItemTrans(*item);
        has_ended = true;
    }
    // Entries out of view keep their animation until they are shown.
    for (size_t i = 0; i < m_shown.size() && commit == m_commits; ++i) {
        const ItemRef item = At(m_shown[i]);
        if (!item->IsAnimated()) continue;
        if (now < item->m_anim_param.EndTime()) {
            Animate(*item, now);
        } else {
            item->m_anim_param.m_status = ItemAnimStatus::None;
            EndAnimation(*item);
            has_ended = true;
        }
    }
    const auto moves = [](const ItemRef& item) { return item->IsAnimated(); };
    // Waits for the last animation, so the view isn't corrected while rows are still on their way.
    if (has_ended && IsAtRest() && std::ranges::none_of(m_removing_item_list, moves) &&
        std::ranges::none_of(m_shown, [&](int idx) { return moves(At(idx)); }))
        Constrain(false);
}

void VirtualList::AddPlaces(engine::Bounds& bounds) const {
    for (const int idx : m_shown) {
        const Item& item = *At(idx);
        if (!item.IsAnimated()) continue;
        const Vector3 half(item.m_size * 0.5f);
        bounds.Add(item.m_position - half);
        bounds.Add(item.m_position + half);
    }
    const int placed = m_flow.Placed();
    const Transform* rows = ObjectsPanel();
    if (placed == 0 || !rows || !rows->Owner().IsActiveSelf()) return;  // hidden rows have no bounds
    const bool across = ScrollAxis() == Axis::Horizontal;
    const Item &first = *At(InFlow(0)), &farthest = *At(InFlow(placed - 1));
    const auto add = [&](const Item& item, Vector3 further) {
        // Only the extent along the scroll axis counts here.
        const Vector3 half = across ? Vector3(item.m_size.x / 2, 0) : Vector3(0, item.m_size.y / 2);
        bounds.Add(item.m_position + further - half);
        bounds.Add(item.m_position + further + half);
    };
    add(first, {});
    // Entries without a place go on like the others.
    const Vector3 way = farthest.m_position - first.m_position;
    // Extrapolates by the average step. With 100 entries, 11 of them placed from 0 to 1000, part
    // is 89 / 10 = 8.9, and the end lands at 1000 + 8900 = 9900, which is 99 steps of 100. The max
    // avoids a division by zero when one entry is placed; way is zero then.
    const float part = static_cast<float>(ItemCount() - placed) / static_cast<float>(std::max(placed - 1, 1));
    add(farthest, (across ? Vector3(way.x, 0) : Vector3(0, way.y)) * part);
}

// Not clamped: negative until the delay is over. ShowGrown's callers clamp it, as a negative part
// would mirror the row's scale.
float VirtualList::Progress(const Item& item, double now) {
    return static_cast<float>((now - item.m_anim_param.BeginTime()) / item.m_anim_param.m_duration);
}

void VirtualList::Animate(Item& item, double now) {
    if (!item.m_trans) return;
    const float part = Progress(item, now);
    switch (item.m_anim_param.m_status) {
        case ItemAnimStatus::New:
            return OnUpdateNewItemAnim(item, now);
        case ItemAnimStatus::Add:
            return ShowGrown(item, Clamp01(part));
        case ItemAnimStatus::Move:
            return item.m_trans->SetLocalPosition(
                Vector3::Lerp(item.m_anim_param.m_position, item.m_position, part));
        // Leaving entries are driven from m_removing_item_list instead.
        default:
            return;
    }
}

void VirtualList::OnUpdateRemoveItemAnim(Item& item, double now) {
    // Plays the arrival backwards: 0.1 s into the 0.3 s, part is 2/3.
    if (item.m_trans) ShowGrown(item, 1 - Clamp01(Progress(item, now)));
}

// At part 0 the entry is invisible and half its size before its place; at part 1 it is whole and in place.
void VirtualList::ShowGrown(Item& item, float part) {
    const Vector3 slide =
        ScrollAxis() == Axis::Horizontal ? Vector3(-item.m_size.x / 2, 0) : Vector3(0, item.m_size.y / 2);
    // In a vertical list, an entry 80 high at part 0.25 is 40 * 0.75 = 30 from its place, at a
    // quarter of its scale.
    item.m_trans->SetLocalPosition(item.m_position + slide * (1 - part));
    item.m_trans->SetLocalScale(Vector3::One() * part);
    SetItemAlpha(item, Mix(kNearlyClear, 1, part));
}

void VirtualList::OnUpdateNewItemAnim(Item& item, double now) {
    const float part = Progress(item, now);
    item.m_trans->SetLocalPosition(
        Vector3::Lerp(item.m_position + item.m_anim_param.m_position, item.m_position, part));
    SetItemAlpha(item, Mix(kNearlyClear, 1, part));
}

// The entry must have a row. A row without a panel of its own gets one that takes over the layer
// and order of the panel around the list, one depth higher.
void VirtualList::SetItemAlpha(Item& item, float alpha) {
    engine::SceneObject& row = item.m_trans->Owner();
    auto* panel = row.Get<engine::UIPanel>();
    if (!panel) {
        panel = row.Add<engine::UIPanel>();
        const auto* outer = ObjectsPanel() ? ObjectsPanel()->Owner().GetAbove<engine::UIPanel>() : nullptr;
        if (outer) {
            panel->SetSortingLayerId(outer->SortingLayerId());
            panel->sortingOrder = outer->sortingOrder;
            panel->depth = outer->depth + 1;
        }
    }
    if (!item.m_rest)
        item.m_rest = std::make_shared<Rest>(
            Rest{{item.m_trans.Get(), engine::kLocalScale, Vector3::One()}, {panel, kPanelAlpha, 1.0f}});
    panel->alpha = alpha;
}

}  // namespace game
