/*
 * Takes the target's world position into the game camera's viewport and from there into the UI
 * camera's world, so that the widget stays over the target on screen. LateUpdate does this and
 * hands the visibility it worked out to OnUpdate, for subclasses to act on.
 */
#include "ui/widgets/ui_follow_target.h"

#include "core/logs/debuger.h"
#include "platform/engine/camera.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Camera;
using engine::Vector3;

void UIFollowTarget::Started() {
    if (target) return;
    Debuger::LogError("Expected to have 'target' set to a valid transform");
    SetEnabled(false);
}

void UIFollowTarget::SetVisible(bool val) {
    mIsVisible = val;
    const std::vector<engine::Transform*> children = GetTransform().Children();
    for (engine::Ref<engine::Transform> child :
         std::vector<engine::Ref<engine::Transform>>(children.begin(), children.end()))
        if (child) ZRUI::SetActive(val, child.Get());
}

void UIFollowTarget::LateUpdate() {
    if (!target) return;
    // Cameras come and go with their scenes.
    if (!gameCamera) gameCamera = Camera::ForLayer(target->Owner().layer);
    if (!uiCamera) uiCamera = Camera::ForLayer(Owner().layer);
    if (!gameCamera || !uiCamera) return;
    const Vector3 point = gameCamera->WorldToViewport(target->Position());
    const bool is_inside = point.x > 0 && point.x < 1 && point.y > 0 && point.y < 1;
    const bool is_visible = (point.z > 0 || gameCamera->orthographic) && (!disableIfInvisible || is_inside);
    GetTransform().SetPosition(uiCamera->ViewportToWorld(point));
    // The depth came from the game camera, so it is flattened here, after SetPosition has written
    // it.
    GetTransform().SetLocalZ(0);
    OnUpdate(is_visible);
}

}  // namespace game
