#include "ui/lists/zr_viewport.h"

#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {

void ZRViewport::Init() {
    mCam = Owner().Get<engine::Camera>();
}

engine::Vector2 ZRViewport::Size() const {
    if (!topLeft || !bottomRight) return {};
    const engine::Vector3 first = topLeft->LocalPosition(),
                          last = bottomRight->ToSpaceOf(topLeft->Parent()).Point({});
    return {last.x - first.x, first.y - last.y};
}

void ZRViewport::UpdateCam() {
    if (!mCam) Init();
    if (!mCam || !sourceCamera || !topLeft || !bottomRight) return;
    // A window's own camera moves with it, the one that draws it doesn't. What lies in the rows of a list is
    // seen by the camera of that list alone.
    const bool is_windows = !sourceCamera->Owner().Get<ZRViewport>();
    const engine::Camera* drawing =
        is_windows ? UICameraManeger::GetInstance().GetUICameraByTrans(&sourceCamera->GetTransform())
                   : nullptr;
    const engine::Camera* camera = drawing && drawing->IsRunning() ? drawing : sourceCamera.Get();
    const engine::Vector3 top_left = camera->WorldToScreen(topLeft->Position());
    const engine::Vector3 bottom_right = camera->WorldToScreen(bottomRight->Position());
    const engine::Vector2 screen = engine::Screen::Size();
    const engine::Rectangle place{top_left.x / screen.x, bottom_right.y / screen.y,
                                  (bottom_right.x - top_left.x) / screen.x,
                                  (top_left.y - bottom_right.y) / screen.y};
    if (mCam->viewport != place) mCam->viewport = place;
    const float size = fullSize * place.height;
    if (mCam->orthographicSize != size) mCam->orthographicSize = size;
}

}  // namespace game
