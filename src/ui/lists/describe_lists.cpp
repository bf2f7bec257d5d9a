#include "ui/lists/describe_lists.h"

#include "platform/engine/scene_object.h"
#include "ui/lists/zr_item_pool.h"
#include "ui/lists/zr_scroll_view.h"

namespace game {

using engine::Class;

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

void Describe(Class<ZRViewport>& c) {
    c.Base<engine::Component>()
        .Field("sourceCamera", &ZRViewport::sourceCamera)
        .Field("topLeft", &ZRViewport::topLeft)
        .Field("bottomRight", &ZRViewport::bottomRight)
        .Field("fullSize", &ZRViewport::fullSize);
}

void Describe(Class<ZRScrollView>& c) {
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
        .Method("PreviewTrans", &ZRScrollView::PreviewTrans)
        .Method("ConstrainTrans", &ZRScrollView::ConstrainTrans)
        .Method("SetCameraPosition", &ZRScrollView::SetCameraPosition)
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

void DescribeLists() {
    engine::DescribeAll<ZRItemPool, ZRViewport, ZRScrollView>();
}

}  // namespace game
