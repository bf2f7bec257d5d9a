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

// A window that scripts drive. It fits itself to the screen once, and while it is shown its cameras share one
// band of depths: its own, then those of its scroll views, then those that objects got for themselves.
class ViewBase : public engine::Component {
  public:
    using Transform = engine::Transform;
    using Callback = engine::Function<void()>;
    using TouchCallback = engine::Function<void(Transform*)>;
    // The window, this view, and whether it is shown.
    using CameraCallback = engine::Function<void(Transform*, ViewBase*, bool)>;

    ViewBase();
    ~ViewBase() override;

    // The window's asset says so.
    bool m_is_opaque_view = false;
    bool m_is_float_view = false;

    Callback UpdateCallback;
    Callback LateUpdateCallback;

    void Init();
    virtual bool OnMessage(const std::string&, const engine::Table&) { return true; }
    // Lays the window out again.
    void UpdateView();

    // Full windows have a page with a head, a body and a foot.
    bool IsFullView() const { return m_is_full_view; }
    bool IsOpaqueView() const { return m_is_opaque_view; }
    bool IsFloatView() const { return m_is_float_view; }
    // Room below the foot of the page.
    void SetFootExtra(float height);
    float GetFootExtra() const;

    engine::Camera* GetViewCamera() const { return m_camera.Get(); }
    engine::Camera* GetScrollCamera(std::string_view name) const;
    int GetCameraDepth() const;
    // 0: above all windows that didn't ask for a depth.
    void SetCameraDepth(int depth);
    void SetCameraEnable(bool enabled);  // for touches
    void SetCameraActive(bool active);   // for the eye
    void ProcessCamera(bool show_camera);
    static void SetCameraCallback(CameraCallback func) { ProcessCameraCallback = std::move(func); }
    // On the layer that the object is on.
    static void SetUICameraLayer(engine::SceneObject* view_camera, int layer, int depth);

    // An object gets a camera of its own, to glow or to be drawn above the rest of the window.
    void SetBloom(Transform* trans);
    void SetNewCamera(Transform* trans, int layer);

    // Of touches that begin outside the window, with none where nothing is, and inside it.
    void SetTouchOtherCallback(TouchCallback callback) { m_touch_other_callback = std::move(callback); }
    void SetTouchSelfCallback(TouchCallback callback) { m_touch_self_callback = std::move(callback); }

    void Update() override;
    void LateUpdate() override;
    void SwitchedOff() override;
    void Quitting() override { ProcessCameraCallback = nullptr; }

  private:
    struct Bloom {
        engine::Ref<Transform> object;
        int layer;
    };

    void Prepare();
    void FitToScreen();
    void FitPages();
    std::vector<Transform*> FootExtras() const;
    void ShowCameras();
    void RecycleBloomLayer();
    int TakeBloomLayer(Transform& trans);
    float NextDepth();
    void CopyView(engine::SceneObject& to, int layer);
    void ShowBloom(engine::SceneObject& camera);
    static void LayGlowOver(const AE_Bloom_mask& mask);
    void TellTouches();

    static inline CameraCallback ProcessCameraCallback;
    static inline int s_bloom_layers = 0;  // in use, by all windows
    static inline engine::Ref<engine::Texture> m_render_texture;

    UICameraManeger::Record m_camera_obj;
    int m_window_depth = -1;
    int m_inner_cam_depth = 0;  // above the window's own camera, of the last one that was added
    std::unique_ptr<RenderTree> m_render_tree;
    std::vector<engine::Ref<ZRScrollView>> m_views;
    bool m_is_full_view = false;
    bool m_is_init = false;
    engine::Ref<engine::Camera> m_camera;
    engine::Ref<engine::UICamera> m_ui_camera;
    TouchCallback m_touch_other_callback, m_touch_self_callback;
    std::vector<engine::Ref<Transform>> m_new_add_cam_trans_list;
    std::vector<Bloom> m_blooms;
};

// For windows that are written in scripts altogether.
class ViewBaseLua : public ViewBase {
  public:
    Callback InitFinishCallback;  // once

    void Started() override;
};

class ViewBaseNative : public ViewBase {};

}  // namespace game
