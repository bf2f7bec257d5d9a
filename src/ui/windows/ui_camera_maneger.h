#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/camera.h"
#include "platform/engine/scene_object.h"
#include "ui/lists/obj_instantian.h"

namespace game {

// A hold on a layer. Once nobody holds it any more, the layer is free.
class UILayer {
  public:
    UILayer() = default;
    explicit UILayer(int number) : m_number(std::make_shared<const int>(number)) {}

    operator int() const { return m_number ? *m_number : 0; }
    std::weak_ptr<const int> Watch() const { return m_number; }

  private:
    std::shared_ptr<const int> m_number;
};

// The record of a window's camera. The camera has a layer of its own and a band of depths: the first depth is
// the camera's, the others are for the window's scroll views. Whoever holds the record holds all of this, and
// gives it back by dropping the record: a window that ends gives back everything, shown or not.
struct CameraQueueObj {
    static constexpr int WINDOW_DEPTH = 14;

    CameraQueueObj() = default;
    CameraQueueObj(const CameraQueueObj&) = delete;
    CameraQueueObj& operator=(const CameraQueueObj&) = delete;
    ~CameraQueueObj();

    engine::Ref<engine::Transform> m_uiwindow;
    engine::Ref<engine::Transform> m_camera;
    engine::Ref<engine::Transform> m_use_tran;
    int m_camera_depth = 0;
    UILayer m_layer;
    bool m_is_static_depth = false;  // the window asked for its depth
    std::array<bool, WINDOW_DEPTH> m_depth_use_list{true};
};

// A scroll view's camera in the band of its window.
struct ScrollInfo {
    engine::Ref<engine::Transform> m_trans;
    int m_depth = 0;
    int m_layer = 0;
    float m_parent_x_offset = 0;  // local x before the camera was moved to a strip of its own
};

// Hands out the pooled cameras that draw the windows. Each window gets a layer of its own, and a depth above
// the windows that were opened earlier.
class UICameraManeger {
  public:
    using Record = std::shared_ptr<CameraQueueObj>;

    static constexpr int CAMERA_BEGIN_LAYER = 13;
    static constexpr int CAMERA_END_LAYER = 31;
    static constexpr int UI_CAMERA_DEPTH = 10;
    static constexpr int CAMERA_BEGIN_DEPTH = 20;
    static constexpr int UI_TEMP_LAYER = 12;  // of idle cameras, and of windows when no layer is free

    static UICameraManeger& GetInstance();
    // Starts anew, without any windows.
    void Init(engine::Transform* root);

    // A window's camera, or a slot in its window's band for a scroll view. A window that still holds a camera
    // gives it back first. Depth 0: above all windows that didn't ask for a depth. A depth beyond
    // Const::LAYER_BASIC is above them in any case.
    Record GetCamera(engine::Transform* trans, bool is_window_camera = true, int depth = 0);
    // With consider_active, scroll views that are still active keep their slots.
    bool ReturnWindowCamera(engine::Transform* window, bool consider_active);
    void ReturnWindowCamera(const Record& record, bool consider_active);
    void ReturnCamera(const Record& record, bool consider_active) {
        ReturnWindowCamera(record, consider_active);
    }

    // A free layer for a window; UI_TEMP_LAYER when none is free.
    UILayer GetLayer();
    // A free layer for an object that glows, of which there may be three; none (0) when there is none left.
    UILayer GetBloomLayer();

    // Draws nothing; it serves to convert screen points.
    engine::Camera* GetUICamera() const { return m_first_uicamera.Get(); }
    engine::Camera* GetUICameraByWindow(std::string_view name) const;
    engine::Camera* GetUICameraByTrans(engine::Transform* trans) const;
    static engine::Transform* GetWindowsTrans(engine::Transform* trans);

    static void SetUILayerDepth(engine::Transform* root, engine::SceneObject* camera, const Record& record);
    Record HandleSpeicialCamera(engine::Transform* camera_trans, const std::vector<ScrollInfo>& list);
    void SetSpeicalCamera(const Record& record, const std::vector<ScrollInfo>& list);
    void ReturnSpecialCamera(const Record& record, const std::vector<ScrollInfo>& list);

    // What higher layers hand in at start-up.
    struct FromAbove {
        std::function<void(const std::string&)> operate_log = [](const std::string&) {};
    };
    static FromAbove& HandedIn();

  private:
    friend CameraQueueObj;
    using WatchedLayer = std::weak_ptr<const int>;  // expired: free

    Record GetScrollCamera(engine::Transform* trans);
    CameraQueueObj* RecordOf(const engine::Transform* window) const;
    void Return(CameraQueueObj& record, bool consider_active);

    ObjInstantian m_ui_camera_pool;
    std::vector<CameraQueueObj*> m_used_cameras;  // in the order in which windows came
    std::map<int, WatchedLayer> m_layer_status_dic;
    std::vector<WatchedLayer> m_bloom_layers;
    std::vector<ScrollInfo> m_scroll_cameras;
    engine::Ref<engine::Camera> m_first_uicamera;
    float X_OFFSET = 1500;
};

}  // namespace game
