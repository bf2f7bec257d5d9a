/*
 * Shows a long list with objects for just the entries near the view. AddItems collects entries in
 * m_item_temp_list; Commit makes them the current list, then places and fills what the view needs.
 * GenerateItemsPlace measures entries in flow order, and SetItemListByCameraPos gives objects to
 * those in view, taken from entries out of view or from the pool. ShowWhatCameIntoView repeats
 * this as the view moves or sizes change. Script callbacks may refresh the list in the middle of
 * this, so functions compare m_commits before they go on.
 */
#include "ui/lists/virtual_list.h"

#include <algorithm>
#include <utility>

#include "core/bus/name_params.h"
#include "core/logs/debuger.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene_object.h"
#include "platform/script/script_state.h"
#include "platform/system/guard.h"
#include "platform/toolkit/running_text.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/layout/block_spacing.h"
#include "ui/layout/render_container.h"
#include "ui/layout/render_util.h"
#include "ui/lists/pressed_row.h"
#include "ui/widgets/item_batch.h"

namespace game {

using engine::Bounds;
using engine::Guarded;
using engine::Rectangle;
using engine::Ref;
using engine::SceneObject;

namespace {

// These three work together along the scroll axis; CalculateCameraViewRect shows how.
constexpr float c_view_extra_distance = 600;
constexpr float c_view_drag_distance = 300;
constexpr float c_view_offset_distance = 150;
constexpr int kPlacedAhead = 5;
// Entries in a stretch. NextNear can pass over a whole stretch with one test of its box.
constexpr int kStretch = 64;
constexpr int kMostCommitsInside = 4;
constexpr float kFarOutside = 100000;

// Boxes that merely touch don't overlap. y is the lower edge and Top() the upper one.
bool Overlap(const Rectangle& a, const Rectangle& b) {
    return a.Right() > b.x && b.Right() > a.x && a.Top() > b.y && b.Top() > a.y;
}

Rectangle Around(VirtualList::Vector2 centre, VirtualList::Vector2 size) {
    return {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
}

VirtualList::Vector2 Flat(VirtualList::Vector3 v) {
    return {v.x, v.y};
}

// Without a function, or when it fails, the entry has no hash and is then recognised by its index.
std::optional<std::string> HashOf(const VirtualList::HashCallback& hash_func, const engine::Value& data) {
    std::optional<std::string> hash;
    if (hash_func) Guarded("hash callback", [&] { hash = hash_func(data); });
    return hash;
}

// Keeps a sorted list of indexes.
void Note(std::vector<int>& indexes, int idx, bool is_in) {
    const auto place = std::ranges::lower_bound(indexes, idx);
    const bool was_in = place != indexes.end() && *place == idx;
    if (is_in && !was_in) indexes.insert(place, idx);
    if (!is_in && was_in) indexes.erase(place);
}

bool IsHeldRow(const ListItem& item) {
    return item.m_trans && IsHeld(item.m_trans->Owner());
}

// An UnValue entry may give its object too: it was merely measured with it, so no shown value is
// lost.
bool MayGive(ListItem::Status status) {
    return status == ListItem::Status::UnValue || status == ListItem::Status::CanReuse;
}

}  // namespace

// ---- Entries

VirtualList::Items VirtualList::MakeItems(const std::string& name, bool is_static_size,
                                          const engine::List& data_list, const ValueCallback& callback,
                                          const HashCallback& hash_func) const {
    // Warns here, where the script's line is known; the pool would only log it later. In the frame in which a
    // window opens the pool has no templates yet, so the panel's children are asked.
    const Transform* rows = ObjectsPanel();
    // With neither a pool nor a panel there is nothing to check the name against, and it passes.
    // An unknown name just causes the warning; the entries are made all the same.
    const bool is_known = m_item_pool.GetParent()
                              ? m_item_pool.HasItem(name)
                              : !rows || std::ranges::any_of(rows->Children(), [&](const Transform* row) {
                                    return Util::RemoveParamList(row->Name()) == name;
                                });
    if (!is_known)
        engine::ScriptState::Warn("the list " + ListObject().name + " has no row \"" + name + "\"");
    Items made;
    made.reserve(data_list.size());
    for (const engine::Value& data : data_list) {
        auto item = std::make_shared<Item>();
        item->m_name = name;
        item->m_is_static_size = is_static_size;
        item->m_data = data;
        item->m_set_value_func = callback;
        // Hashes are computed at once, while the value callback is kept until the entry is
        // measured or shown.
        item->m_hash = HashOf(hash_func, data);
        made.push_back(std::move(item));
    }
    return made;
}

void VirtualList::Append(Items& items, Items added) {
    for (ItemRef& item : added) {
        // An entry's index is its position in the list; m_shown, m_givers and the flow rely on
        // that.
        item->m_idx = static_cast<int>(items.size());
        items.push_back(std::move(item));
    }
}

void VirtualList::AddItems(const std::string& name, bool is_static_size, const engine::List& data_list,
                           const ValueCallback& callback, const HashCallback& hash_func) {
    // Nothing changes on screen until Commit takes over the temporary list.
    Append(m_item_temp_list, MakeItems(name, is_static_size, data_list, callback, hash_func));
}

void VirtualList::AddExtraItems(const std::string& name, bool is_static_size, const engine::List& data_list,
                                const ValueCallback& callback, const HashCallback& hash_func) {
    Items added = MakeItems(name, is_static_size, data_list, callback, hash_func);
    if (!FlowsForward()) {
        // In a backward flow they are placed first and move all others.
        m_flow.Clear();
        // What was placed has to be placed again behind the new entries. With 10 placed and 3
        // added, 13 are due. When nothing was placed yet, nothing becomes due.
        if (m_entries_placed > 0) m_entries_placed += static_cast<int>(added.size());
    }
    Append(m_item_list, std::move(added));
    // At least 1, so that ShowWhatCameIntoView notices the new entries even when the view stands
    // still.
    m_entries_to_place = std::max(m_entries_to_place, 1);
}

void VirtualList::ReplaceItems(const std::vector<int>& idxs, const std::string& name, bool is_static_size,
                               const engine::List& data_list, const ValueCallback& callback,
                               const HashCallback& hash_func) {
    for (size_t i = 0; i < idxs.size() && i < data_list.size(); ++i) {
        const int idx = idxs[i];
        // The hash callback is script code and may change the list, so the index is checked after
        // it.
        std::optional<std::string> hash = HashOf(hash_func, data_list[i]);
        if (!IsIndex(idx)) continue;
        const ItemRef item = At(idx);
        EndAnimation(*item);
        // A copy of the old entry, which KeepPressedRow and the pool need after the entry itself
        // is overwritten.
        Item before = *item;
        // Has to come before the new name is set, as m_givers files the entry under its old one.
        SetStatus(*item, ItemStatus::UnInit);
        item->m_name = name;
        item->m_data = data_list[i];
        item->m_hash = std::move(hash);
        item->m_trans = nullptr;
        item->m_set_value_func = callback;
        item->m_is_static_size = is_static_size;
        // Two missing hashes compare equal, so without hashes the entry at the same index counts
        // as the same.
        ListItem* same = before.m_hash == item->m_hash ? item.get() : nullptr;
        if (KeepPressedRow(before, same, ObjectsPanel())) EndAnimation(*item);
        // When the row was kept for the new value, before.m_trans is null by now and the row stays
        // out of the pool.
        m_item_pool.AddItemOf(before.m_name, before.m_trans.Get(), true, idx);
        m_flow.Rewind(InFlow(idx));
        m_entries_to_place = std::max(m_entries_to_place, InFlow(idx) + 1);
        SetVirtualItem(item);
    }
}

void VirtualList::UpdateItem(int idx, engine::Value data, const ValueCallback& callback,
                             const HashCallback& hash_func) {
    std::optional<std::string> hash = HashOf(hash_func, data);
    if (!IsIndex(idx)) return;
    const ItemRef item = At(idx);
    // Just two known hashes that differ prove another entry. Without them the row counts as the
    // same one, and clicks on it stay valid.
    const bool is_another = item->m_hash && hash && item->m_hash != hash;
    if (is_another && item->m_trans) LetGo(item->m_trans->Owner());
    item->m_data = std::move(data);
    item->m_hash = std::move(hash);
    item->m_is_updated = true;
    const bool has_value = item->m_status == ItemStatus::Using || item->m_status == ItemStatus::CanReuse;
    // An entry without a filled object has its new value stored and is filled when it comes into
    // view. While its own callback runs it isn't filled again, or a callback that updates its
    // entry would call itself without end.
    if (!item->m_trans || !has_value || item->m_is_filling) return;
    // Using takes the entry off the givers while it is filled. If it is out of view, the next pass
    // over the view makes it reusable again.
    SetStatus(*item, ItemStatus::Using);
    engine::RunningText::EndBelow(item->m_trans->Owner(), !is_another);
    if (SetItemValue(*item, callback, is_another)) TakeNewSize(*item);
}

// Saves the sizes of the first `idx` entries, to be called before a refresh. SetVirtualItem then
// uses them by index instead of measuring the new entries.
void VirtualList::SetReUseItemIdx(int idx) {
    reuse_size_item_list.clear();
    for (int i = 0; i < idx && i < ItemCount(); ++i)
        reuse_size_item_list.push_back({At(i)->m_size, At(i)->m_margin, At(i)->m_gap_id});
}

void VirtualList::ClearAllItems() {
    // The list is emptied before the rows go back, so that whatever runs meanwhile finds no old
    // entries.
    const Items cleared = std::exchange(m_item_list, {});
    Restart();
    for (auto item = cleared.rbegin(); item != cleared.rend(); ++item) {
        EndAnimation(**item);
        m_item_pool.AddItemOf((*item)->m_name, (*item)->m_trans.Get(), true, (*item)->m_idx);
        (*item)->m_trans = nullptr;
    }
    m_item_pool.ClearAllItem();
}

std::vector<int> VirtualList::GetIdxList(std::string_view name) const {
    std::vector<int> indexes;
    for (const ItemRef& item : m_item_list)
        if (item->m_name == name) indexes.push_back(item->m_idx);
    return indexes;
}

// The one place that keeps m_givers and m_shown in step with the status, apart from
// SetAllCanReuseItem. Setting m_status directly elsewhere would leave an index in the wrong list.
void VirtualList::SetStatus(Item& item, ItemStatus status) {
    if (MayGive(item.m_status) != MayGive(status)) Note(m_givers[item.m_name], item.m_idx, MayGive(status));
    if ((item.m_status == ItemStatus::Using) != (status == ItemStatus::Using))
        Note(m_shown, item.m_idx, status == ItemStatus::Using);
    item.m_status = status;
}

// Forgets what is shown and placed. Functions that still work on the old entries see the new m_commits and
// stop.
void VirtualList::Restart() {
    ++m_commits;
    m_shown.clear();
    m_givers.clear();
    m_stretches.clear();
    m_flow.Clear();
    m_entries_placed = 0;
    m_entries_to_place = 0;
}

// Unlike ClearAllItems, this doesn't hand rows back to the pool.
void VirtualList::ForgetItems() {
    Restart();
    m_item_list.clear();
    m_item_temp_list.clear();
    m_removing_item_list.clear();
    m_item_hash_dict.clear();
    m_last_item_hash_dict.clear();
}

// ---- Commits

void VirtualList::RegisterTemplates() {
    // The panel also holds rows that current or leaving entries still use. They are withdrawn, so
    // that the pool doesn't take them for its own.
    m_item_pool.Init(ObjectsPanel());
    for (const Items* items : {&m_item_list, &m_removing_item_list})
        for (const ItemRef& item : *items)
            if (item->m_trans) m_item_pool.Withdraw(item->m_trans.Get());
}

void VirtualList::Commit(bool re_position, bool need_anim) {
    // m_depth counts commits that value callbacks start inside other commits. Four may be nested;
    // a fifth is refused, as a list that refreshes itself on each fill would exhaust the stack.
    if (m_depth >= kMostCommitsInside) {
        Debuger::LogError("\"" + ListObject().name + "\" is refreshed by its own entries without end");
        return;
    }
    ++m_depth;
    UpdateItemList();
    // Read after UpdateItemList, which raises m_commits itself. When it differs later, a nested
    // commit has already shown newer entries, and the rest here would work on old ones.
    const int commit = m_commits;
    UpdateItemAnim(re_position, need_anim);
    if (commit == m_commits) {
        // A list that was never positioned has no view size yet.
        const bool is_anew = re_position || m_view_size == Vector3();
        // A preview may still be gliding to an entry that the shorter list no longer has.
        if (is_anew || m_goal_idx >= ItemCount()) {
            StopSpring();
            m_goal_idx = 0;
        }
        if (is_anew) {
            StopMomentum();
            ResetView();
            m_view_size = ViewSize();
            m_view_center_idx = FlowsForward() ? 0 : ItemCount() - 1;
        }
        SetItemListByCameraPos(true);
        m_was_refreshed = !re_position;
        m_filled_view = ViewSize();
    }
    --m_depth;
}

void VirtualList::Settle(bool anew) {
    // m_shown also holds entries in the wider rectangle around the view, so what is really seen is
    // asked one by one.
    const bool sees_any = std::ranges::any_of(m_shown, [this](int idx) { return IsPreviewIndex(idx, {}); });
    if (!sees_any) StopSpring();
    // What is hidden has no bounds.
    m_settles_later = !IsAtRest() || !ListObject().IsActive();
    if (anew || !sees_any || IsAtRest()) BringBack();
}

void VirtualList::BringBack() {
    const int commit = m_commits;
    if (m_shown.empty() && !m_item_list.empty()) {
        // The view is far past an end, where no row is shown that it could be constrained to.
        GenerateItemsPlace(FlowsForward() ? ItemCount() - 1 : 0);
        if (commit != m_commits || !Mover()) return;
        StopSpring();
        StopMomentum();
        // The call above has placed the list up to the far end of its flow, so both the first and
        // the last entry have a position to compare.
        const Vector3 centre = ShownCentre(), first = At(0)->m_position,
                      last = At(ItemCount() - 1)->m_position;
        const bool is_nearer = (first - centre).SquaredLength() < (last - centre).SquaredLength();
        ShowAtCentre(Flat(is_nearer ? first : last));
        SetItemListByCameraPos(false);
    }
    // New entries in view may extend the bounds that limit the view.
    for (int round = 0; round < 10 && commit == m_commits && Mover(); ++round) {
        const Vector3 before = Mover()->LocalPosition();
        Constrain(true);
        // 0.1 is a squared length, so a shift of about 0.3 units ends the rounds.
        if ((Mover()->LocalPosition() - before).SquaredLength() <= 0.1f) return;
        SetItemListByCameraPos(false);
    }
}

// Makes the collected entries current and the old ones leaving. The old ones keep their rows in
// m_removing_item_list until the next commit, which recycles those that aren't animated.
void VirtualList::UpdateItemList() {
    Items removing;
    for (const ItemRef& item : std::exchange(m_removing_item_list, {})) {
        if (item->IsAnimated())
            removing.push_back(item);
        else
            RecycleItemTrans(*item);
    }
    const Items before = std::exchange(m_item_list, std::exchange(m_item_temp_list, {}));
    removing.insert(removing.end(), before.begin(), before.end());
    m_removing_item_list = std::move(removing);
    m_last_item_hash_dict = std::exchange(m_item_hash_dict, {});
    for (const ItemRef& item : m_item_list)
        if (item->m_hash) m_item_hash_dict[*item->m_hash] = item;
    // Has to come before the rows are kept, since it sets m_entries_placed to 0 and the loop below
    // raises it again.
    Restart();
    for (const ItemRef& item : before) {
        const ItemRef same = item->m_trans ? Successor(*item) : nullptr;
        if (!KeepPressedRow(*item, same.get(), ObjectsPanel())) continue;
        EndAnimation(*same);
        // Its row needs a place, also out of view.
        m_entries_placed = std::max(m_entries_placed, InFlow(same->m_idx) + 1);
    }
}

VirtualList::ItemRef VirtualList::Successor(const Item& before) const {
    // Also covers lists without hashes: both are empty and equal, so the entry at the same index
    // follows.
    if (IsIndex(before.m_idx) && At(before.m_idx)->m_hash == before.m_hash) return At(before.m_idx);
    const auto moved = before.m_hash ? m_item_hash_dict.find(*before.m_hash) : m_item_hash_dict.end();
    return moved != m_item_hash_dict.end() ? moved->second : nullptr;
}

// Hides the unfilled copies that static entries were measured with.
void VirtualList::HideMeasuringCopies() {
    // The copies are gathered first, so that the walk over m_givers can't be disturbed by what
    // switching them off sets going.
    std::vector<Ref<Transform>> copies;
    for (const auto& [name, givers] : m_givers)
        for (const int idx : givers)
            if (At(idx)->m_status == ItemStatus::UnValue && At(idx)->m_trans)
                copies.push_back(At(idx)->m_trans);
    for (const Ref<Transform>& copy : copies)
        if (copy) copy->Owner().SetActive(false);
}

void VirtualList::HideOthers() {
    HideMeasuringCopies();
    // Before RegisterTemplates the pool has no parent, and the templates still lie visible in the
    // panel.
    m_item_pool.GetParent() ? m_item_pool.SetOtherDeactive() : ZRItemPool::HideTemplates(ObjectsPanel());
}

// ---- Objects

engine::Transform* VirtualList::GetItemTrans(const std::string& name, int index) {
    // Takes the object of the entry that lies farthest behind the movement.
    const std::vector<int>& givers = m_givers[name];
    // An entry whose callback is running and a row that the player holds must keep their objects.
    const auto is_free = [this](int idx) { return !At(idx)->m_is_filling && !IsHeldRow(*At(idx)); };
    int found = -1;
    // m_givers is sorted. When the view moves to later entries, the lowest index is farthest
    // behind; when it moves back, the highest is.
    if (m_cur_drag_forward) {
        const auto giver = std::ranges::find_if(givers, is_free);
        if (giver != givers.end()) found = *giver;
    } else {
        const auto giver = std::find_if(givers.rbegin(), givers.rend(), is_free);
        if (giver != givers.rend()) found = *giver;
    }
    if (found >= 0) {
        Item& giver = *At(found);
        SetStatus(giver, ItemStatus::Reusing);
        // The giver may still be animating in.
        EndAnimation(giver);
        if (Transform* row = std::exchange(giver.m_trans, nullptr).Get()) {
            engine::Motion::Settle(row->Owner());
            return row;
        }
    }
    // No entry can give an object, so the pool has to.
    return m_item_pool.GetItem(name, index, true);
}

// Resets position, scale and alpha, and nothing else that a script may have set.
void VirtualList::EndAnimation(Item& item) {
    item.m_rest.reset();
    if (!item.m_trans) return;
    item.m_trans->SetLocalPosition(item.m_position);
    item.m_trans->SetLocalScale(Vector3::One());
    if (auto* panel = item.m_trans->Owner().Get<engine::UIPanel>()) panel->alpha = 1;
}

// Runs the value callback and tells whether the entry still has the same row afterwards. Switching
// the row and the callback itself may destroy the row, pass it on or refresh the list, so is_same
// is asked after such steps. On false the caller must leave the row alone.
bool VirtualList::SetItemValue(Item& item, const ValueCallback& callback, bool is_new) {
    const Ref<Transform> row = item.m_trans;
    const int commit = m_commits;
    const auto is_same = [&] {
        return row && !row->Owner().IsDying() && item.m_trans == row && commit == m_commits;
    };
    const ValueCallback fill = callback ? callback : item.m_set_value_func;
    if (!fill || !row) return is_same();
    // Before the fill, so as not to undo what that greys or animates. A held row has stayed with its entry.
    if (is_new && !IsHeldRow(item)) {
        row->Owner().SetActive(false);
        if (row) row->Owner().SetActive(true);
    }
    if (!is_same()) return false;
    // Keeps GetItemTrans from giving this row to another entry that the callback causes to be
    // measured.
    item.m_is_filling = true;
    Guarded("value callback", [&] { fill(row.Get(), item.m_data, item.m_idx); });
    item.m_is_filling = false;
    if (!is_same()) return false;
    // Lays the row out at once, because the caller may read the container's size right after this.
    if (row->Owner().Get<RenderContainer>()) {
        const auto tree = RenderUtil::GenerateRenderTree(row.Get());
        RenderUtil::SetRenderTreeDirty(*tree);
        RenderUtil::UpdateUI(*tree, false);
    }
    return is_same();
}

// ---- Sizes and places

VirtualList::Vector2 VirtualList::RowSize(const Transform& row) {
    const auto* container = row.Owner().Get<RenderContainer>();
    return container ? container->m_size : Flat(engine::UIWidget::RelativeBounds(row).Size());
}

void VirtualList::TakeSize(Item& item) {
    if (!item.m_trans) return;
    auto* container = item.m_trans->Owner().Get<RenderContainer>();
    // A row without a size leaves that to layout, which skips what is hidden.
    if (container && (container->m_size.x == 0 || container->m_size.y == 0)) container->ForceRefresh();
    item.m_size = RowSize(*item.m_trans);
    if (container) {
        item.m_margin = container->m_margin;
        item.m_gap_id = container->m_id;
    }
}

// Measures a row after its value has changed. What comes into view by that is shown in the next frame.
void VirtualList::TakeNewSize(Item& item) {
    const Vector2 size = RowSize(*item.m_trans);
    if (size == item.m_size) return;
    item.m_size = size;
    // This entry and those behind it in the flow have to move. GenerateItemsPlace does that now,
    // and m_entries_to_place makes ShowWhatCameIntoView fill what the shift brings into view.
    m_flow.Rewind(InFlow(item.m_idx));
    m_entries_to_place = std::max(m_entries_to_place, InFlow(item.m_idx) + 1);
    GenerateItemsPlace(item.m_idx);
}

// Measures an entry once; its status is UnInit just until then. A static entry is measured with an
// unfilled copy. One whose size depends on its value is filled first and then measured again.
void VirtualList::SetVirtualItem(const ItemRef& item) {
    if (item->m_status != ItemStatus::UnInit) return;
    const int commit = m_commits;
    if (!item->m_trans) {
        item->m_trans = GetItemTrans(item->m_name, item->m_idx);
        if (commit != m_commits) return;
        // The row waits far outside until PlaceUpTo has a place for it; where it lay before, it
        // might be seen.
        if (item->m_trans) item->m_trans->SetLocalPosition({0, kFarOutside});
    }
    const auto idx = static_cast<size_t>(item->m_idx);
    // An entry that was not measured when the sizes were saved has none.
    if (idx < reuse_size_item_list.size() && !(reuse_size_item_list[idx].size == Vector2())) {
        const SavedSize& saved = reuse_size_item_list[idx];
        item->m_size = saved.size;
        item->m_margin = saved.margin;
        item->m_gap_id = saved.gap_id;
        // The value is still missing, so SetViewRectItem fills the row when it comes into view.
        SetStatus(*item, ItemStatus::UnValue);
        return;
    }
    TakeSize(*item);
    // Set before the callback runs, which may itself cause placing and then has to find this entry
    // measured.
    SetStatus(*item, item->m_is_static_size ? ItemStatus::UnValue : ItemStatus::CanReuse);
    if (!item->m_is_static_size && SetItemValue(*item, {})) TakeSize(*item);
}

FlowPlacement::Area VirtualList::FlowArea() const {
    FlowPlacement::Area area;
    area.view = Flat(m_view_size);
    area.forward = FlowsForward();
    area.single_row = ScrollAxis() == Axis::Horizontal;
    const auto* container = ListObject().Get<RenderContainer>();
    const float left = m_view_size.x / 2;
    // x 0 is the middle of the view. Without a container, a view 400 wide gives rows from -200 to
    // 200.
    area.row_start = container ? container->m_padding.x - left : -left;
    area.row_end =
        container ? container->m_size.x - left + container->m_padding.x + container->m_padding.y : left;
    return area;
}

// Places some entries more than asked for, so that not every new entry causes a call.
void VirtualList::GenerateItemsPlace(int idx) {
    // When InFlow(idx) is 10, 16 entries are placed, as far as the list has them.
    PlaceUpTo(InFlow(idx) + 1 + kPlacedAhead);
}

void VirtualList::PlaceUpTo(int count) {
    // This is never lowered here. After a rewind the loop therefore goes again through what had
    // been placed before, even when `count` is smaller.
    m_entries_placed = std::max(m_entries_placed, std::min(count, ItemCount()));
    m_flow.SetArea(FlowArea());
    const int commit = m_commits;
    while (m_flow.Placed() < m_entries_placed) {
        const int next = m_flow.Placed();
        // InFlow turns a place in the flow into an index and back, so a backward flow starts with
        // the last entry.
        const ItemRef item = At(InFlow(next));
        SetVirtualItem(item);
        if (commit != m_commits) return;
        // The entry's callback may have placed others, or changed the size of an earlier one.
        if (m_flow.Placed() != next || At(InFlow(next)) != item) continue;
        // row_margin starts as the entry's own lower margin, and the lookup by gap id can put
        // another value there.
        FlowPlacement::Box box{item->m_size, item->m_margin, item->m_margin.y};
        BlockSpacing::Find(item->m_gap_id, item->m_gap_id, box.row_margin);
        item->m_position = m_flow.Place(box);
        AddToStretch(*item);
        if (item->m_trans) item->m_trans->SetLocalPosition(item->m_position);
    }
}

Bounds VirtualList::CalculateItemsBounds(bool whole_list) const {
    Bounds bounds;
    if (m_entries_placed == 0) return bounds;
    // Entries are placed without gaps in flow order, so the first and the farthest placed one span
    // the rest.
    const int farthest = InFlow(m_entries_placed - 1);
    const Item& first = *At(FlowsForward() ? 0 : farthest);
    const Item& last = *At(FlowsForward() ? farthest : ItemCount() - 1);
    const Vector3 top_left =
        first.m_position + Vector3(-first.m_size.x / 2 - first.m_margin.x, first.m_size.y / 2);
    const Vector3 bottom_right =
        last.m_position + Vector3(last.m_size.x / 2, -last.m_size.y / 2 - last.m_margin.y);
    Vector2 size{bottom_right.x - top_left.x, top_left.y - bottom_right.y};
    if (whole_list) {
        float& length = ScrollAxis() == Axis::Horizontal ? size.x : size.y;
        // Estimates the length from what is placed: 10 of 40 entries that take 1000 units give
        // 4000. It is exact once the whole list is placed.
        length *= static_cast<float>(ItemCount()) / static_cast<float>(m_entries_placed);
    }
    // The box grows from the end where the flow starts: down and to the right in a forward flow,
    // up and to the left in a backward one.
    if (FlowsForward()) {
        bounds.low = {top_left.x, top_left.y - size.y, top_left.z};
        bounds.high = {top_left.x + size.x, top_left.y, top_left.z};
    } else {
        bounds.low = {bottom_right.x - size.x, bottom_right.y, bottom_right.z};
        bounds.high = {bottom_right.x, bottom_right.y + size.y, bottom_right.z};
    }
    return bounds;
}

// ---- Visibility

void VirtualList::SetItemListByCameraPos(bool first) {
    const int commit = m_commits;
    const Rectangle view = CalculateCameraViewRect(first);
    if (!m_item_list.empty()) {
        // Entries that left the view become givers first, so that those coming into view can take
        // their objects in the next step.
        SetAllCanReuseItem(view);
        UpdateItemsView(view);
    }
    if (commit != m_commits) return;
    m_item_pool.SetOtherDeactive();
    if (MoverIsView()) KeepMoverPosition();
}

// The view rectangle reaches farther ahead of the movement than behind it.
Rectangle VirtualList::CalculateCameraViewRect(bool first) {
    const Vector3 place = Mover() ? Mover()->LocalPosition() : Vector3();
    const Vector3 way = place - m_last_mover_pos;
    const Vector3 size = ViewSize();
    // The larger of both sizes, so that a view that has grown since the commit is still covered.
    Vector2 view{std::max(m_view_size.x, size.x), std::max(m_view_size.y, size.y)};
    Vector2 shown = Flat(ShownCentre()), stable_centre = Flat(place), stable = view;
    const Axis axis = ScrollAxis();
    if (axis != Axis::None) {
        const bool across = axis == Axis::Horizontal;
        const bool ahead = first ? FlowsForward() : across ? way.x > 0 : way.y < 0;
        // A panel moves against the direction in which the view passes over the entries.
        m_cur_drag_forward = first || MoverIsView() ? ahead : !ahead;
        const auto shift = [across](Vector2& centre, bool to_later) {
            if (across)
                centre.x += to_later ? c_view_offset_distance : -c_view_offset_distance;
            else
                centre.y += to_later ? -c_view_offset_distance : c_view_offset_distance;
        };
        shift(shown, m_cur_drag_forward);
        shift(stable_centre, ahead);
        (across ? view.x : view.y) += c_view_extra_distance;
        (across ? stable.x : stable.y) = c_view_drag_distance;
    }
    // For a view 800 high, the filled rectangle is 1400 high and reaches 450 units ahead and 150
    // behind. The stable one is 300 high and begins at the mover's place, so the next pass comes
    // after 300 units ahead, when 150 are still filled, or as soon as the mover turns back.
    m_camera_stable_rect = Around(stable_centre, stable);
    return Around(shown, view);
}

void VirtualList::SetAllCanReuseItem(const Rectangle& view) {
    std::erase_if(m_shown, [&](int idx) {
        Item& item = *At(idx);
        if (Overlap(item.Box(), view)) return false;
        // SetStatus would erase the index from m_shown while erase_if walks over it. So the status
        // is set directly, and the list of givers is updated by hand below.
        item.m_status = ItemStatus::CanReuse;
        // Only shown entries are animated on, so it would freeze halfway, perhaps in view.
        if (item.IsAnimated()) EndAnimation(item);
        Note(m_givers[item.m_name], idx, true);
        return true;
    });
}

// Shows what overlaps the view and keeps m_view_center_idx in its middle. If the old centre is
// still in view, it goes outwards from there; after a jump it searches from the first entry on.
void VirtualList::UpdateItemsView(const Rectangle& view) {
    const int commit = m_commits;
    const int centre = m_view_center_idx = ClampIndex(m_view_center_idx);
    if (!IsPlaced(centre)) GenerateItemsPlace(centre);
    const auto show = [&](int idx) {
        return commit == m_commits && IsIndex(idx) && SetViewRectItem(view, idx) && commit == m_commits;
    };
    int first = centre, last = centre;
    if (commit == m_commits && Overlap(At(centre)->Box(), view)) {
        while (show(first) && first > 0)
            --first;
        while (show(last) && last < ItemCount() - 1)
            ++last;
    } else {
        first = 0;
        while (first < ItemCount() && !show(first) && commit == m_commits)
            first = NextNear(view, first);
        last = first;
        while (show(last + 1))
            ++last;
        // Makes the middle of the list the new centre: with 10 entries, (8 + 0) / 2 = 4.
        if (first >= ItemCount()) first = ItemCount() - 2, last = 0;  // nothing is in view
    }
    if (commit == m_commits) m_view_center_idx = (first + last) / 2;
}

// The next entry that may be in view.
int VirtualList::NextNear(const Rectangle& view, int idx) const {
    for (++idx; idx % kStretch == 0 && idx + kStretch <= ItemCount(); idx += kStretch) {
        // Placing follows the flow, so when both ends of a stretch are placed, what lies between
        // them is too. From 63 the search steps to 64 and, if the box of 64 to 127 is out of view,
        // on to 128. A last stretch that isn't full is walked entry by entry.
        if (!IsPlaced(idx) || !IsPlaced(idx + kStretch - 1)) break;
        const Bounds& around = m_stretches[static_cast<size_t>(idx / kStretch)];
        if (around.high.x > view.x && view.Right() > around.low.x && around.high.y > view.y &&
            view.Top() > around.low.y)
            break;
    }
    return idx;
}

// Each stretch of entries has a box around all of them.
void VirtualList::AddToStretch(const Item& item) {
    const auto stretch = static_cast<size_t>(item.m_idx / kStretch);
    if (stretch >= m_stretches.size()) m_stretches.resize(stretch + 1);
    Bounds& around = m_stretches[stretch];
    // The stretch's first entry in flow order starts its box anew. After a rewind into the middle,
    // the box keeps its old extent and may be too large, which costs a few tests but hides no
    // entry.
    if (item.m_idx % kStretch == (FlowsForward() ? 0 : kStretch - 1)) around = {};
    const Vector3 half(item.m_size * 0.5f);
    around.Add(item.m_position - half);
    around.Add(item.m_position + half);
}

// False ends the caller's walk: the entry is out of view, or the list was refreshed. An entry in
// view that has no object still gives true, so that those behind it are shown.
bool VirtualList::SetViewRectItem(const Rectangle& view, int idx) {
    const int commit = m_commits;
    if (!IsPlaced(idx)) GenerateItemsPlace(idx);
    if (commit != m_commits) return false;
    const ItemRef item = At(idx);
    if (item->m_status == ItemStatus::Using && item->m_trans) return true;
    if (!Overlap(item->Box(), view)) return false;
    bool needs_value = item->m_status == ItemStatus::UnValue;
    if (!item->m_trans) {
        // An unknown template: the pool has logged it when the entry was measured.
        if (!m_item_pool.HasItem(item->m_name)) return true;
        needs_value = true;
        // Takes the entry off the givers, or GetItemTrans might choose this very entry, which has
        // no object to give.
        SetStatus(*item, ItemStatus::Reusing);
        item->m_trans = GetItemTrans(item->m_name, idx);
        EndAnimation(*item);
    }
    if (item->m_trans && !item->m_trans->Owner().IsActiveSelf()) item->m_trans->Owner().SetActive(true);
    if (commit != m_commits || !item->m_trans) return true;
    SetStatus(*item, ItemStatus::Using);
    if (!needs_value || !SetItemValue(*item, {})) return true;
    // The callback may have moved the row, so it is put back in its place before it is measured.
    item->m_trans->SetLocalPosition(item->m_position);
    // A static entry is measured again just when its value was changed by UpdateItem.
    if (!item->m_is_static_size || item->m_is_updated) TakeNewSize(*item);
    return true;
}

bool VirtualList::HasMoved() const {
    return Mover() && (Mover()->LocalPosition() - m_last_mover_pos).SquaredLength() >= 1;
}

void VirtualList::KeepMoverPosition() {
    if (Mover()) m_last_mover_pos = Mover()->LocalPosition();
}

void VirtualList::ShowWhatCameIntoView() {
    if (!Mover()) return;
    // The window's layout may have resized the view since the list was filled.
    const bool is_resized = m_filled_view != Vector3() && (ViewSize() - m_filled_view).SquaredLength() > 1;
    if (is_resized) m_filled_view = ViewSize();
    m_settles_later |= is_resized;
    // What was put off by Settle, or by a new view size, is done once the movement has ended.
    const bool must_settle = m_settles_later && IsAtRest();
    const bool has_new_sizes = m_entries_to_place > 0;
    if (has_new_sizes) PlaceUpTo(m_entries_to_place + kPlacedAhead);
    const bool left = Mover() && !m_camera_stable_rect.Contains(Flat(Mover()->LocalPosition()));
    // A refresh shows more rows in the direction of the flow; the panel may be gliding against it.
    const bool is_known = m_last_mover_pos.z > -10000;  // where it was in the last frame
    // exchange stands first, so that the flag is cleared also when the other conditions fail.
    const bool glides = std::exchange(m_was_refreshed, false) && !MoverIsView() && is_known && HasMoved();
    if (!left && !has_new_sizes && !must_settle && !glides && !is_resized) return;
    // Reset before the view is filled: a callback in there may change sizes and ask for another
    // pass, which the next call then makes.
    m_entries_to_place = 0;
    const int commit = m_commits;
    if (left || has_new_sizes || glides || is_resized) SetItemListByCameraPos(false);
    if (commit != m_commits || !Mover()) return;
    if (must_settle || (has_new_sizes && m_shown.empty()))
        Settle(false);
    else if (has_new_sizes && IsAtRest())
        Constrain(false);
    if (left) Guarded("leave callback", [this] { m_camera_leave_stable_rect_callback(m_view_center_idx); });
}

// ---- Previews

void VirtualList::PreviewIndex(int idx, bool immediate, Callback finished, Vector2 offset) {
    if (m_item_list.empty()) return;
    const int target = m_view_center_idx = ClampIndex(idx), commit = m_commits;
    // The target needs a position before the view can be centred on it.
    GenerateItemsPlace(target);
    if (commit != m_commits || !Mover()) return;
    StopSpring();
    StopMomentum();
    const Vector3 old = Mover()->LocalPosition();
    ShowAtCentre(Flat(At(target)->m_position) + offset);
    // Kept before BringBack, which may move the view away from this place to stay within the
    // list's ends.
    const Vector3 wanted = Mover()->LocalPosition();
    SetItemListByCameraPos(false);
    if (commit == m_commits) BringBack();
    if (commit != m_commits || !Mover()) return;
    m_settles_later = !ListObject().IsActive();
    BroughtTo(wanted);
    if (immediate) {
        StopSpring();
        ShowScrollBar();
    } else {
        m_goal_idx = target;
        // The view has already been at the goal, so the rows there are placed and filled, and the
        // limits are known. The glide gets the old position to start from.
        GlideFrom(old, std::move(finished));
    }
}

// Looks for a row by its object's name. An object exists just near the view, so entries that
// aren't shown are previewed one after another until the name matches; on a long list that fills
// many rows.
bool VirtualList::PreviewName(const std::string& trans_name, bool immediate, const Callback& finished,
                              Vector2 offset) {
    const int centre = m_view_center_idx, commit = m_commits;
    for (int idx = 0; idx < ItemCount(); ++idx) {
        if (At(idx)->m_status != ItemStatus::Using) PreviewIndex(idx, true, {}, offset);
        if (commit != m_commits) return false;
        const Transform* row = At(idx)->m_trans.Get();
        if (!row || row->Name() != trans_name) continue;
        // Goes back to the entry that was in the centre, so that a glide starts from there and not
        // from the last entry searched.
        PreviewIndex(centre, true, {}, {});
        PreviewIndex(idx, immediate, finished, offset);
        return true;
    }
    return false;
}

bool VirtualList::IsPreviewIndex(int idx, Vector2 border) const {
    if (!IsIndex(idx)) return false;
    const Item& item = *At(idx);
    if (item.m_status != ItemStatus::Using || !item.m_trans) return false;
    // Tests the real view, without the distance added for filling ahead, and the row's present
    // position, which an animation may have shifted. The border is split between both sides: 20
    // widens the box by 10 on each, and a negative one narrows it.
    return Overlap(Around(Flat(ShownCentre()), Flat(ViewSize())),
                   Around(Flat(item.m_trans->LocalPosition()), item.m_size + border));
}

int VirtualList::GetMaxIdxInScreen(Vector2 border) const {
    const auto last =
        std::find_if(m_shown.rbegin(), m_shown.rend(), [&](int idx) { return IsPreviewIndex(idx, border); });
    // m_shown is sorted, so the first match from behind is the highest index. 0 also stands for no
    // match.
    return last == m_shown.rend() ? 0 : *last;
}

// ---- Screens without data

void VirtualList::UseEditorItems(const ValueCallback& callback) {
    m_item_temp_list.clear();
    const Transform* panel = ObjectsPanel();
    if (!panel) return;
    // Pairs of a child's number, counted from 1, and how many entries to make of it: "2:3" gives
    // three entries of the second child, with empty values.
    for (const auto& [child, count] : ReadPairs(m_editor_item_str_list)) {
        const Transform* original = panel->GetChild(child - 1);
        if (original && count > 0)
            AddItems(original->Name(), true, engine::List(static_cast<size_t>(count)), callback, {});
    }
}

void VirtualList::SetEditorItems(const std::string& items) {
    m_editor_item_str_list = items;
    // An empty text stands for one entry of each child: three children give "1:1,2:1,3:1".
    const int children = items.empty() && ObjectsPanel() ? ObjectsPanel()->ChildCount() : 0;
    for (int child = 1; child <= children; ++child)
        m_editor_item_str_list += (child > 1 ? "," : "") + std::to_string(child) + ":1";
}

}  // namespace game
