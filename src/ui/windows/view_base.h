#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/camera.h"
#include "platform/engine/function.h"
#include "platform/toolkit/ui_camera.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {

struct RenderTree;
class AE_Bloom_mask;
class ZRScrollView;

// The view of a window that scripts drive. It fits itself to the screen once. While it is shown, its cameras
// share one band of depths: first its own, then those of its scroll views, then those of single objects.
// Layers are few, so a hidden window holds none: what it asks for then it gets when it is switched on.
class ViewBase : public engine::Component {
  public:
    using Transform = engine::Transform;
    using Callback = engine::Function<void()>;
    using TouchCallback = engine::Function<void(Transform*)>;
    // The window, this view, and whether it is shown.
    using CameraCallback = engine::Function<void(Transform*, ViewBase*, bool)>;

    ViewBase();
    ~ViewBase() override;

    // Set in the window's template.
    bool m_is_opaque_view = false;
    bool m_is_float_view = false;

    Callback UpdateCallback;
    Callback LateUpdateCallback;

    void Init();
    virtual bool OnMessage(const std::string& message, const engine::Table& map) { return true; }
    // Lays the window out again.
    void UpdateView();

    // Full windows have a page with a head, a body and a foot.
    bool IsFullView() const { return m_is_full_view; }
    bool IsOpaqueView() const { return m_is_opaque_view; }
    bool IsFloatView() const { return m_is_float_view; }
    // The height of the extra room below the foot of the page.
    void SetFootExtra(float height);
    float GetFootExtra() const;

    engine::Camera* GetViewCamera() const { return m_camera.Get(); }
    engine::Camera* GetScrollCamera(std::string_view name) const;
    int GetCameraDepth() const;
    // Any value but 0 is a fixed depth; 0 puts the window above all others without a fixed one.
    void SetCameraDepth(int depth);
    void SetCameraEnable(bool enabled);  // whether the window takes touches
    void SetCameraActive(bool active);   // whether the window is drawn
    void ProcessCamera(bool show_camera);
    static void SetCameraCallback(CameraCallback func);
    // The camera draws the layer of its own object; the layer argument is not used.
    static void SetUICameraLayer(engine::SceneObject* view_camera, int layer, int depth);
    // Puts the cameras of scroll views above each other and above that depth. Gives the highest one.
    static int LiftScrollCameras(const std::vector<engine::Ref<ZRScrollView>>& views, int depth);

    // Give an object a camera of its own, so that it glows or is drawn above the rest of the window.
    void SetBloom(Transform* trans);
    void SetNewCamera(Transform* trans, int layer);

    // Called with the touched object when a touch begins outside the window (none where there is nothing),
    // and inside it.
    void SetTouchOtherCallback(TouchCallback callback) { m_touch_other_callback = std::move(callback); }
    void SetTouchSelfCallback(TouchCallback callback) { m_touch_self_callback = std::move(callback); }

    void SwitchedOn() override;
    void Update() override;
    void LateUpdate() override;
    void SwitchedOff() override;

  private:
    struct Bloom {
        engine::Ref<Transform> object;
        UILayer layer;
    };

    void Prepare();
    void FitToScreen();
    void FitPages();
    std::vector<Transform*> FootExtras() const;
    void ShowCameras();
    void RecycleBloomLayer();
    int BloomLayerOf(const Transform& trans) const;
    float NextDepth();
    void CopyView(engine::SceneObject& to, int layer);
    void ShowBloom(engine::SceneObject& camera);
    static void LayGlowOver(const AE_Bloom_mask& mask);
    void ReportTouches();

    UICameraManeger::Record m_camera_obj;
    int m_window_depth = -1;
    int m_inner_cam_depth = 0;  // of the last camera, above the window's own one
    std::unique_ptr<RenderTree> m_render_tree;
    std::vector<engine::Ref<ZRScrollView>> m_views;
    bool m_is_full_view = false;
    bool m_is_init = false;
    engine::Ref<engine::Camera> m_camera;
    engine::Ref<engine::UICamera> m_ui_camera;
    TouchCallback m_touch_other_callback, m_touch_self_callback;
    std::vector<engine::Ref<Transform>> m_new_add_cam_trans_list;
    std::vector<Bloom> m_blooms;
    bool m_shows_when_on = false;
    std::vector<engine::Ref<Transform>> m_blooms_when_on;
};

// For windows without code in the client.
class ViewBaseLua : public ViewBase {
  public:
    Callback InitFinishCallback;  // called once

    void Started() override;
};

class ViewBaseNative : public ViewBase {};

}  // namespace game
