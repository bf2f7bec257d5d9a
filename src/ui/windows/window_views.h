#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"
#include "platform/engine/transform.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {

// Shows a window. Its view steps are named after the actions of the controller beside it.
class BaseView : public engine::Component {
  public:
    virtual void view_init(const engine::Table& map) = 0;
    virtual void view_uninit(const engine::Table& map) = 0;
    virtual engine::Step view_open(engine::Table map) = 0;
    virtual engine::Step view_close(engine::Table map) = 0;

    void AddParam(std::string_view key, engine::Value val) { m_param.Set(key, std::move(val)); }
    void ClearParam() { m_param.Clear(); }
    void SetParam(engine::Table param) { m_param = std::move(param); }

  protected:
    engine::Table m_param;
    engine::Ref<engine::Transform> m_trans;
};

// A window that is written in the client. While it is on it has a camera of its own.
class WindowBaseView : public BaseView {
  public:
    void view_init(const engine::Table&) override {}
    void view_uninit(const engine::Table&) override {}
    engine::Step view_open(engine::Table map) override;
    engine::Step view_close(engine::Table map) override;
    void view_gem_btn(const engine::Table& map);
    void view_set_adv_info(const engine::Table&) {}
    void view_refresh_adv_window(const engine::Table& map);

    void SwitchedOn() override;
    void SwitchedOff() override;

    int WindowDepth() const { return m_window_depth; }
    void SetWindowDepth(int depth);
    void SetCamera(bool consider_active);
    const UICameraManeger::Record& CameraRecord() const { return m_camera_obj; }

    void SetBackground();
    void SetFrameFrontBg();
    void SetGems();
    int TotalNodeCount() const { return m_total_node; }

    // For people who make windows: bars find their pictures by the usual names, and pictures from atlases
    // become textures of their own.
    void AddSlide();
    void TransformSPToTex();
    static engine::Texture* LoadTexture(const std::string& sp_name);
    void SetTexture();

  protected:
    // An object of the window by its name, the nearest to the root.
    engine::Transform* Find(std::string_view name) const;

    int m_total_node = 0;  // counted when it was last switched off
    int m_window_depth = 0;
    UICameraManeger::Record m_camera_obj;
    std::vector<engine::Ref<engine::Transform>> m_gem_tran_list;
};

}  // namespace game
