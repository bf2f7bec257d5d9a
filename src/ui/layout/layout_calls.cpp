// Layout from scripts.
#include "platform/engine/class_builder.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/ui_tween.h"
#include "ui/layout/block_spacing.h"
#include "ui/layout/render_util.h"

namespace game {
namespace {

using engine::Transform;
using engine::UIWidget;
using engine::Vector2;
using Path = ZRUI::Path;

// These two take the target first.
void ForceSize(Transform* trans, const Path& path, float width, float height) {
    auto* node = FindOnTarget<RenderContainer>(trans, path, "ForceSetRenderContainer trans null", "");
    if (!node) return;
    // A 0 asks for measuring: that side takes the extent of the widgets inside. With width 200 and
    // height 0 around widgets of 180 by 60, the container becomes 200 by 60.
    if (width == 0 || height == 0) {
        const engine::Vector3 measured = UIWidget::RelativeBounds(node->GetTransform()).Size();
        if (width == 0) width = measured.x;
        if (height == 0) height = measured.y;
    }
    // On an automatic side the next placing can replace this with a measured size.
    node->m_size = {width, height};
    node->SetDirty();
}

void ForceMargin(Transform* trans, const Path& path, float marginx, float marginy) {
    auto* node = FindOnTarget<RenderContainer>(trans, path, "ForceSetRenderContainerMargin trans null", "");
    if (!node) return;
    node->m_margin = {marginx, marginy};
    // The margin is applied by the parent: the pass over a dirty container reports a change, and
    // the parent then places its children anew.
    node->SetDirty();
}

// Marks the container dirty: scripts read these values to change them.
template <Vector2 RenderContainer::*kField>
Vector2 Read(RenderContainer& node) {
    // The mark stays until the next pass, so it also covers a value that the script writes back
    // after this call.
    node.SetDirty();
    return node.*kField;
}

// Leaves the caller's spacing unchanged when the table has none.
bool GetBlockSpacingInfo(std::string_view upId, std::string_view downId, float& spacing) {
    return BlockSpacing::Find(upId, downId, spacing);
}

RenderContainer* NodeOf(Transform* trans) {
    return trans ? trans->Owner().Get<RenderContainer>() : nullptr;
}

// The list hangs below a holder, which makes room for it in its own parent.
Transform* HolderOf(const Transform* drop_list) {
    // Two levels up: holder, frame, list. With fewer parents the result is null, and the callers
    // then do nothing.
    const Transform* frame = drop_list ? drop_list->Parent() : nullptr;
    return frame ? frame->Parent() : nullptr;
}

void Unfold(const Transform* holder) {
    Transform* around = holder ? holder->Parent() : nullptr;
    if (!around) return;
    // Set before the tween, so that the unfolding starts at half height. OutBack overshoots the
    // full height a little before it settles.
    around->SetLocalScale({1, 0.5f, 1});
    UiTween::To(around, engine::kLocalScale, engine::Vector3::One(), 0.4f).SetEase(engine::Ease::OutBack);
}

void SetPopListAnimate(Transform* drop_list, bool drop_down) {
    Transform* holder = HolderOf(drop_list);
    const RenderContainer* background = holder ? NodeOf(holder->Find("bg_sp")) : nullptr;
    const RenderContainer* list = NodeOf(drop_list);
    if (RenderContainer* node = NodeOf(holder); node && background && list) {
        // A list 120 high in a background with borders of 10 above and below needs 140, so the
        // margin becomes 140 or -140. It counts when the holder's parent is next placed, as no
        // mark is set here.
        const float room = list->m_size.y + background->m_border.z + background->m_border.w;
        node->m_margin.y = drop_down ? room : -room;
    }
    Unfold(holder);
}

void SetAimLayoutPopListAnimate(Transform* drop_list, bool drop_down) {
    Transform* holder = HolderOf(drop_list);
    // A holder 80 high gets 40 or -40. Anchored in the middle row, 40 puts its centre 40 below the
    // parent's, so that its top edge lies on the parent's middle.
    if (RenderContainer* node = NodeOf(holder))
        node->m_margin.y = node->m_size.y * (drop_down ? 0.5f : -0.5f);
    Unfold(holder);
}

}  // namespace

// The defaults fill the path and the two numbers. Numbers left out are 0, which makes the size
// call measure both sides and the margin call clear the margin.
void DescribeLayoutCalls(engine::Class<ZRUI>& c) {
    c.Static("UpdateView", RenderUtil::UpdateView)
        .Static("SetDirty",
                OnComponent<RenderContainer, "SetDirty trans null">([](RenderContainer& r) { r.SetDirty(); }),
                NoPath())
        .Static("ForceSetRenderContainer", ForceSize, engine::Defaults(engine::Value(), 0, 0))
        .Static("ForceSetRenderContainerMargin", ForceMargin, engine::Defaults(engine::Value(), 0, 0))
        .Static("GetRenderContainerMargin",
                OnComponent<RenderContainer, "GetRenderContainerMargin trans null">(
                    [](RenderContainer& r) { return Read<&RenderContainer::m_margin>(r); }),
                NoPath())
        .Static("GetRenderContainerSize",
                OnComponent<RenderContainer, "GetRenderContainerSize trans null">(
                    [](RenderContainer& r) { return Read<&RenderContainer::m_size>(r); }),
                NoPath())
        .Static("GetBlockSpacingInfo", GetBlockSpacingInfo)
        .Static("CalculateRelativeWidgetBounds",
                [](Transform* trans) { return trans ? UIWidget::RelativeBounds(*trans) : engine::Bounds(); })
        .Static("CalculateAbsoluteWidgetBounds",
                [](Transform* trans) { return trans ? UIWidget::AbsoluteBounds(*trans) : engine::Bounds(); })
        .Static("SetPopListAnimate", SetPopListAnimate)
        .Static("SetAimLayoutPopListAnimate", SetAimLayoutPopListAnimate);
}

}  // namespace game
