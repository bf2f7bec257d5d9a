/*
 * Makes the item pool, the viewport, the scroll view and both kinds of list known to the engine
 * under the names in the strings. DescribeLists is the entry: it sets the text of the rules, then
 * has DescribeAll go through the five classes, each with its own Describe overload here. What both
 * lists share is in the template DescribeList, which the two list overloads call between naming
 * their base and adding their own methods. The strings are what callers outside C++ use, so
 * renaming a member in C++ leaves them valid, while changing a string does not.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"
#include "platform/engine/scene_object.h"
#include "ui/describe_ui.h"
#include "ui/lists/zr_item_pool.h"
#include "ui/lists/zr_list_view.h"
#include "ui/lists/zr_list_view2.h"

namespace game {

using engine::Class;

// The pool is no component: it names no base and has a constructor without arguments, while the
// other four classes build on engine::Component, directly or through ZRScrollView.
void Describe(Class<ZRItemPool>& c) {
    c.Constructor<>()
        .Method("Init", &ZRItemPool::Init)
        .Method("GetParent", &ZRItemPool::GetParent)
        .Method("AddItem", &ZRItemPool::AddItem)
        .Method("HasItem", &ZRItemPool::HasItem)
        .Method("GetItem", &ZRItemPool::GetItem)
        .Method("JudgeItemNeedForceDrawCall", &ZRItemPool::JudgeItemNeedForceDrawCall)
        .Method("SetOtherDeactive", &ZRItemPool::SetOtherDeactive)
        .Method("SetOtherPosition", &ZRItemPool::SetOtherPosition)
        .Method("ClearAllItem", &ZRItemPool::ClearAllItem)
        .ForScripts();
}

// Describes fields alone, and the chain ends without ForScripts, unlike those of the other four
// classes.
void Describe(Class<ZRViewport>& c) {
    c.Base<engine::Component>()
        .Field("sourceCamera", &ZRViewport::sourceCamera)
        .Field("topLeft", &ZRViewport::topLeft)
        .Field("bottomRight", &ZRViewport::bottomRight)
        .Field("fullSize", &ZRViewport::fullSize);
}

void Describe(Class<ZRScrollView>& c) {
    // One empty value, given as the default for the last argument of PreviewTrans, ConstrainTrans
    // and SetCameraPosition. The methods registered without such a list get no default here.
    const engine::List none{engine::Value()};
    c.Base<engine::Component>()
        .Field("m_dirction", &ZRScrollView::m_dirction)
        .Field("m_drag_forward", &ZRScrollView::m_drag_forward)
        .Field("m_objects_panel_trans", &ZRScrollView::m_objects_panel_trans)
        .Field("m_camera_trans", &ZRScrollView::m_camera_trans)
        .Field("m_offset_index", &ZRScrollView::m_offset_index)
        .Field("m_scroll_bar", &ZRScrollView::m_scroll_bar)
        .Field("m_float_window_list", &ZRScrollView::m_float_window_list)
        .Method("Setup", &ZRScrollView::Setup)
        .Method("SetDirect", &ZRScrollView::SetDirect)
        .Method("SetOnRefresh", &ZRScrollView::SetOnRefresh)
        .Method("UpdateViewPort", &ZRScrollView::UpdateViewPort)
        .Method("UpdateView", &ZRScrollView::UpdateView)
        .Method("CanPreviewTrans", &ZRScrollView::CanPreviewTrans)
        .Method("PreviewTrans", &ZRScrollView::PreviewTrans, none)
        .Method("ConstrainTrans", &ZRScrollView::ConstrainTrans, none)
        .Method("SetCameraPosition", &ZRScrollView::SetCameraPosition, none)
        .Method("ConstrainToBounds", &ZRScrollView::ConstrainToBounds)
        .Method("ImmediateConstrain", &ZRScrollView::ImmediateConstrain)
        .Method("SetSpringPosition", &ZRScrollView::SetSpringPosition)
        .Method("SetScrollBarState", &ZRScrollView::SetScrollBarState)
        .Method("CaculateScrollStopTime", &ZRScrollView::CaculateScrollStopTime)
        .Method("UpdateFloatWindowPosition", &ZRScrollView::UpdateFloatWindowPosition)
        .Method("GetFloatTrans", &ZRScrollView::GetFloatTrans)
        .Method("GetDraggableCamera", &ZRScrollView::GetDraggableCamera)
        .Method("Draggable", &ZRScrollView::Draggable)
        .Method("SetDragCallback", &ZRScrollView::SetDragCallback)
        .Method("SetDragBottomCallback", &ZRScrollView::SetDragBottomCallback)
        .Method("SetDragTopCallback", &ZRScrollView::SetDragTopCallback)
        .Method("SetLeftOrRightDragCallBack", &ZRScrollView::SetLeftOrRightDragCallBack)
        .Method("OnUpdate", &ZRScrollView::OnUpdate)
        .ForScripts();
}

// What both lists offer.
template <class List>
void DescribeList(Class<List>& c) {
    // Defaults for arguments at the end of a call: callbacks and the like become an empty value,
    // but an omitted vector becomes zero, so the methods that take one need no check for none.
    const engine::Value none;
    const engine::Vector2 zero;
    // The key is built from the class's own name, so each instantiation of the template attaches
    // the text to its own AddItems.
    engine::SetMeaning(
        engine::ClassOf<List>().Name() + ".AddItems",
        "a row for each entry of data_list, made like the list's child of that name; the callback "
        "fills it, and gets the row, the entry and its number from 0");
    // Defaults fill from the end: UpdateView(true) runs as UpdateView(true, false), while
    // re_position must be given. That method goes through a lambda to fix its shape at two flags.
    // PreviewTrans leads to PreviewName here, whereas ZRScrollView binds the same name to its own
    // PreviewTrans, so look at both when changing what scripts get. The chain leaves out
    // ForScripts; the calling overload has to end with it after adding its own methods.
    c.Method("Setup", &List::Setup)
        .Method("AddItems", &List::AddItems, engine::List{none, none})
        .Method("AddExtraItems", &List::AddExtraItems, engine::List{none, none})
        .Method(
            "UpdateView",
            [](List& list, bool re_position, bool need_anim) { list.UpdateView(re_position, need_anim); },
            engine::Defaults(false))
        .Method("ReplaceItems", &List::ReplaceItems, engine::List{none, none})
        .Method("UpdateItem", &List::UpdateItem, engine::List{none, none})
        .Method("SetReUseItemIdx", &List::SetReUseItemIdx)
        .Method("ClearAllItems", &List::ClearAllItems)
        .Method("PreviewIndex", &List::PreviewIndex, engine::List{none, zero})
        .Method("PreviewTrans", &List::PreviewName, engine::List{none, zero})
        .Method("IsPreviewIndex", &List::IsPreviewIndex, engine::Defaults(zero))
        .Method("GetMaxIdxInScreen", &List::GetMaxIdxInScreen, engine::Defaults(zero))
        .Method("GetIdxList", &List::GetIdxList)
        .Method("SetCameraLeaveStableRectCallback", &List::SetCameraLeaveStableRectCallback);
}

void Describe(Class<ZRListView>& c) {
    // With this base the list has the fields and methods described for ZRScrollView, so only what
    // is special to lists follows.
    c.Base<ZRScrollView>();
    DescribeList(c);
    c.Method("SetHorizontalAnimValue", &ZRListView::SetHorizontalAnimValue)
        .Method("SetPressCallback", &ZRListView::SetPressCallback)
        .Method("SetDragInViewCallback", &ZRListView::SetDragInViewCallback, engine::List{engine::Value()})
        .ForScripts();
}

void Describe(Class<ZRListView2>& c) {
    // This list is a plain component and holds its scroll view in a field, so nothing described
    // for ZRScrollView carries over and the fields are named again. The three values under State
    // are registered apart from the fields. Writing m_last_panel_pos runs SetLastPanelPosition
    // instead of setting a member directly.
    c.Base<engine::Component>()
        .Field("m_direction", &ZRListView2::m_direction)
        .Field("m_drag_forward", &ZRListView2::m_drag_forward)
        .Field("m_box_collider", &ZRListView2::m_box_collider)
        .Field("m_objects_panel_trans", &ZRListView2::m_objects_panel_trans)
        .Field("m_scroll_view", &ZRListView2::m_scroll_view)
        .Field("m_scroll_panel", &ZRListView2::m_scroll_panel)
        .Field("m_drag_scroll_view", &ZRListView2::m_drag_scroll_view)
        .Field("m_softness", &ZRListView2::m_softness)
        .State("m_start_time", &ZRListView2::m_start_time)
        .State("m_move_objects_panel", &ZRListView2::m_move_objects_panel)
        .State("m_stop_scroll_time", &ZRListView2::m_stop_scroll_time)
        .Accessor("m_last_panel_pos", &ZRListView2::LastPanelPosition, &ZRListView2::SetLastPanelPosition);
    DescribeList(c);
    // Scripts that serve both kinds of list call these on either. Here they do nothing: panels report no
    // drags.
    using Callback = engine::Function<void()>;
    // Draggable is the one real member in this chain. CanPreviewTrans answers true, so a script
    // that asks before it previews goes on. The others drop their callback, which therefore never
    // runs, but they keep typed parameters and, for SetDragInViewCallback, the same optional last
    // argument as in ZRListView, so that one call suits both.
    c.Method("Draggable", &ZRListView2::Draggable)
        .Method("CanPreviewTrans", [](ZRListView2&) { return true; })
        .Method("SetDragBottomCallback", [](ZRListView2&, Callback callback, int distance) {})
        .Method("SetDragTopCallback", [](ZRListView2&, Callback callback, int distance) {})
        .Method("SetDragCallback",
                [](ZRListView2&, Callback in, Callback out, Callback refresh, int distance) {})
        .Method("SetPressCallback", [](ZRListView2&, engine::Function<void(bool)> callback) {})
        .Method(
            "SetDragInViewCallback", [](ZRListView2&, int idx, engine::Function<void(bool)> callback) {},
            engine::List{engine::Value()})
        .ForScripts();
}

void DescribeLists() {
    // Nothing here enforces these rules. The text tells what the lists do at a refresh, so a
    // change to that behaviour has to be carried over to it by hand.
    engine::SetRules(
        "lists",
        "In lists and tables on the screen an entry is the same when its hash is; where a list has "
        "no hashes, when its index is. A pressed row stays with its entry over a refresh: the "
        "refresh is no release, and the click is dropped only when the entry is gone (or its row is "
        "hidden, far out of view). A refresh restores grey buttons before it fills their rows, and "
        "so does hiding them; UpdateItem leaves them grey. A number that counts in a label ends with "
        "a new count there, or when its row is filled anew; UpdateItem lets those run on that count "
        "through a callback. Rows of list views get the alphas of their template at each refresh, "
        "unless all of those are 0, as after SetAllWidgetsAlpha(window, 0): then rows keep theirs, and "
        "one that is added later is invisible, too.");
    // A further class needs both a Describe overload and its name in this list.
    engine::DescribeAll<ZRItemPool, ZRViewport, ZRScrollView, ZRListView, ZRListView2>();
}

}  // namespace game
