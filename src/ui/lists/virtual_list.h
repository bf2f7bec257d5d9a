#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/engine/component.h"
#include "ui/lists/flow_placement.h"
#include "ui/lists/list_item.h"
#include "ui/lists/zr_item_pool.h"

namespace game {

// Shows any number of entries with a few objects: only entries near the view have one, and entries that leave
// the view hand theirs on. Scripts stage entries, commit them, and are called once for each entry that gets
// an object.
//
// The derived lists decide how the view moves over the entries.
//
// Value callbacks may change or destroy the very list that calls them. So every function that runs a callback
// compares m_commits afterwards and stops when the list has been replaced.
class VirtualList {
  public:
    using Transform = engine::Transform;
    using Vector2 = engine::Vector2;
    using Vector3 = engine::Vector3;
    using Item = ListItem;
    using ItemStatus = ListItem::Status;
    using ItemAnimStatus = ListItem::Animation::Status;
    using ValueCallback = ListItem::ValueCallback;
    using HashCallback = engine::Function<std::optional<std::string>(engine::Value)>;
    using Callback = engine::Function<void()>;
    enum class Axis { Horizontal, Vertical, None };

    // Stages entries for the next commit.
    void AddItems(const std::string& name, bool is_static_size, const engine::List& data_list,
                  const ValueCallback& callback, const HashCallback& hash_func);
    // Appends entries to those that are shown now.
    void AddExtraItems(const std::string& name, bool is_static_size, const engine::List& data_list,
                       const ValueCallback& callback, const HashCallback& hash_func);
    void ReplaceItems(const std::vector<int>& idxs, const std::string& name, bool is_static_size,
                      const engine::List& data_list, const ValueCallback& callback,
                      const HashCallback& hash_func);
    void UpdateItem(int idx, engine::Value data, const ValueCallback& callback,
                    const HashCallback& hash_func);
    // Saves the present sizes of the first idx entries. Later commits use them instead of filling the entries
    // to measure them.
    void SetReUseItemIdx(int idx);
    void ClearAllItems();

    // Brings an entry to the middle of the view, at once or by a spring that calls back when it has arrived.
    void PreviewIndex(int idx, bool immediate, Callback finished, Vector2 offset);
    // Like PreviewIndex, for the entry whose object has that name. Entries without an object are previewed in
    // turn until one matches.
    bool PreviewName(const std::string& trans_name, bool immediate, const Callback& finished, Vector2 offset);

    bool IsPreviewIndex(int idx, Vector2 border) const;
    int GetMaxIdxInScreen(Vector2 border) const;
    std::vector<int> GetIdxList(std::string_view name) const;
    int ItemCount() const { return static_cast<int>(m_item_list.size()); }
    const Item* GetItem(int idx) const { return IsIndex(idx) ? At(idx).get() : nullptr; }

    void SetCameraLeaveStableRectCallback(engine::Function<void(int)> callback) {
        m_camera_leave_stable_rect_callback = std::move(callback);
    }

    // For the test window, which shows screens without their data: "2:5,1:3" stages five entries of the
    // second template and three of the first.
    void UseEditorItems(const ValueCallback& callback);
    void SetEditorItems(const std::string& items);

  protected:
    VirtualList() = default;
    ~VirtualList() = default;

    // ---- What a list says of its view

    virtual const engine::SceneObject& ListObject() const = 0;
    virtual Transform* ObjectsPanel() const = 0;
    virtual Axis ScrollAxis() const = 0;
    virtual bool FlowsForward() const = 0;
    virtual Vector3 ViewSize() const = 0;
    // The middle of the view, in the space of the entries.
    virtual Vector3 ShownCentre() const = 0;
    // What moves when the player scrolls: a camera, or the panel with the entries.
    virtual Transform* Mover() const = 0;
    // True for a camera, which moves with the view; false for a panel, which moves against it.
    virtual bool MoverIsView() const = 0;

    virtual void ResetView() = 0;
    virtual void ShowAtCentre(Vector2 place) = 0;  // along the scroll axis; across it the view is reset
    virtual void StopSpring() = 0;
    virtual void StopMomentum() = 0;  // of a flick
    virtual void GlideFrom(Vector3 old_position, Callback finished) = 0;
    virtual void Constrain(bool immediate) = 0;
    virtual bool IsAtRest() const = 0;  // no finger and no spring moves the view
    // The mover's place at which the view shows what was asked for, if the ends of the list don't hold it
    // back.
    virtual void BroughtTo(Vector3) {}
    virtual void ShowScrollBar() = 0;

    virtual void SetUpNewAnimation(Item& item);
    virtual void OnUpdateNewItemAnim(Item& item, double now);

    // ---- What a list calls

    void RegisterTemplates();
    void Commit(bool re_position, bool need_anim);
    // Brings the view back to the entries, which may have become fewer or smaller. While a finger or a spring
    // moves it, that waits for their end, unless the list was positioned anew or nothing is left to see.
    void Settle(bool anew);
    void HideMeasuringCopies();
    // Hides the list's templates and free rows.
    void HideOthers();
    // After all per-frame work. Whether the mover has moved since the last frame.
    bool HasMoved() const;
    void KeepMoverPosition();
    void ShowWhatCameIntoView();
    void OnUpdateItemAnim();
    // Extends the bounds of the rows to the first and the last entry, which may have no row yet, and by the
    // final places of animating entries, so that a touch during the animation doesn't move the view.
    void AddPlaces(engine::Bounds& bounds) const;
    void SetItemAlpha(Item& item, float alpha);
    static float Progress(const Item& item, double now);
    void ForgetItems();  // the list ends

    // The bounds of the placed entries or, extrapolated from them, those of the whole list.
    engine::Bounds CalculateItemsBounds(bool whole_list) const;

    Vector3 m_last_mover_pos{0, 0, -10000};

  private:
    using ItemRef = std::shared_ptr<Item>;
    using Items = std::vector<ItemRef>;
    using Hashes = std::unordered_map<std::string, ItemRef>;
    struct SavedSize {
        Vector2 size, margin;
        std::string gap_id;
    };

    Items MakeItems(const std::string& name, bool is_static_size, const engine::List& data_list,
                    const ValueCallback& callback, const HashCallback& hash_func) const;
    static void Append(Items& items, Items added);
    bool IsIndex(int idx) const { return idx >= 0 && idx < ItemCount(); }
    const ItemRef& At(int idx) const { return m_item_list[static_cast<size_t>(idx)]; }
    int ClampIndex(int idx) const { return std::max(0, std::min(idx, ItemCount() - 1)); }
    void SetStatus(Item& item, ItemStatus status);
    void Restart();

    // Commits
    void UpdateItemList();
    void UpdateItemAnim(bool re_position, bool need_anim);
    void ContinueOrAdd(Item& item, double now);
    bool BeginRemoval(Item& item, double now);
    void Animate(Item& item, double now);
    void OnUpdateRemoveItemAnim(Item& item, double now);
    void ShowGrown(Item& item, float part);
    void BringBack();

    // Objects
    Transform* GetItemTrans(const std::string& name, int index);
    static void EndAnimation(Item& item);
    void RecycleItemTrans(Item& item);
    ItemRef Successor(const Item& before) const;  // the same entry among the live ones; see pressed_row.h
    // False when the callback has replaced the list or taken the entry's object. A row that is new to its
    // entry is switched off and on first.
    bool SetItemValue(Item& item, const ValueCallback& callback, bool is_new = true);

    // Sizes and places
    int InFlow(int idx) const { return FlowsForward() ? idx : ItemCount() - 1 - idx; }
    bool IsPlaced(int idx) const { return InFlow(idx) < m_flow.Placed(); }
    FlowPlacement::Area FlowArea() const;
    void SetVirtualItem(const ItemRef& item);
    static Vector2 RowSize(const Transform& row);
    static void TakeSize(Item& item);
    void TakeNewSize(Item& item);
    void GenerateItemsPlace(int idx);
    void PlaceUpTo(int count);

    // Visibility
    void SetItemListByCameraPos(bool first);
    engine::Rectangle CalculateCameraViewRect(bool first);
    void SetAllCanReuseItem(const engine::Rectangle& view);
    void UpdateItemsView(const engine::Rectangle& view);
    bool SetViewRectItem(const engine::Rectangle& view, int idx);
    int NextNear(const engine::Rectangle& view, int idx) const;
    void AddToStretch(const Item& item);

    Items m_item_list;
    Items m_item_temp_list;
    Items m_removing_item_list;  // entries of earlier commits that still fade out
    Hashes m_item_hash_dict;
    Hashes m_last_item_hash_dict;
    std::vector<SavedSize> reuse_size_item_list;
    ZRItemPool m_item_pool;
    FlowPlacement m_flow;
    int m_entries_placed = 0;  // after a change of size, all of them are placed again
    Vector3 m_view_size;       // at the last start from the beginning; the entries are placed for it
    Vector3 m_filled_view;     // at the last filling

    // Sorted indexes: of the entries in view and, by template, of those whose object may be taken.
    std::vector<int> m_shown;
    std::map<std::string, std::vector<int>, std::less<>> m_givers;

    // Bounds of 64 entries each, so that a search for what is in view skips most entries.
    std::vector<engine::Bounds> m_stretches;

    engine::Rectangle m_camera_stable_rect;  // the next visibility pass runs when the mover leaves it
    bool m_cur_drag_forward = true;
    int m_view_center_idx = 0;
    int m_entries_to_place = 0;  // again, in the next frame; the first ones in the order of placing
    int m_commits = 0;           // counts up whenever the list is replaced
    int m_depth = 0;             // of nested commits
    bool m_settles_later = false;
    int m_goal_idx = 0;            // of the entry to which the view glides
    bool m_was_refreshed = false;  // in place, so that the view may still be on its way
    engine::Function<void(int)> m_camera_leave_stable_rect_callback;
    std::string m_editor_item_str_list;
};

}  // namespace game
