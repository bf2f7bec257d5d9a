#include "platform/toolkit/describe.h"

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_root.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

void Describe(Class<UIWidget>& c) {
    c.Base<Component>()
        .Field("pivot", &UIWidget::pivot)
        .Field("depth", &UIWidget::depth)
        .Field("color", &UIWidget::color)
        .Field("autoResizeBoxCollider", &UIWidget::autoResizeBoxCollider)
        .StoredAccessor("width", &UIWidget::Width, &UIWidget::SetWidth)
        .StoredAccessor("height", &UIWidget::Height, &UIWidget::SetHeight)
        .Accessor("alpha", &UIWidget::Alpha, &UIWidget::SetAlpha)
        .ReadOnly("panel", &UIWidget::Panel)
        .Method("MovePivot", &UIWidget::MovePivot)
        .Method("SetRect", &UIWidget::SetRect)
        .Method("MakePixelPerfect", &UIWidget::MakePixelPerfect)
        .ForScripts();
}

void Describe(Class<UIPanel>& c) {
    c.Base<Component>()
        .Field("alpha", &UIPanel::alpha)
        .Field("depth", &UIPanel::depth)
        .Field("sortingOrder", &UIPanel::sortingOrder)
        .Field("clipping", &UIPanel::clipping)
        .Field("baseClipRegion", &UIPanel::baseClipRegion)
        .Field("clipOffset", &UIPanel::clipOffset)
        .Field("clipSoftness", &UIPanel::clipSoftness)
        .StoredAccessor("sortingLayerId", &UIPanel::SortingLayerId, &UIPanel::SetSortingLayerId)
        .ForScripts();
}

void Describe(Class<UIRoot>& c) {
    c.Base<Component>()
        .Field("manualWidth", &UIRoot::manualWidth)
        .Field("manualHeight", &UIRoot::manualHeight)
        .ReadOnly("activeHeight", &UIRoot::ActiveHeight)
        .Method("UpdateScale", &UIRoot::UpdateScale)
        .ForScripts();
}

void Describe(Class<UICamera>& c) {
    c.Base<Component>()
        .Field("eventReceiverMask", &UICamera::eventReceiverMask)
        .ReadOnly("camera", &UICamera::GetCamera)
        .Static("ReSortCamera", &UICamera::ReSortCamera)
        .StaticReadOnly("currentCamera", &UICamera::CurrentCamera)
        .StaticField("lastTouchPosition", &UICamera::lastTouchPosition)
        .StaticAccessor("selectedObject", &UICamera::SelectedObject, &UICamera::Select)
        .StaticEvent("onClick", &UICamera::onClick)
        .StaticEvent("onDragStart", &UICamera::onDragStart)
        .StaticEvent("onDragEnd", &UICamera::onDragEnd)
        .ForScripts();
}

void DescribeToolkit() {
    DescribeAll<UIWidget, UIPanel, UIRoot, UICamera>();
}

}  // namespace engine
