#pragma once

#include <string>
#include <string_view>

#include "platform/engine/asset.h"
#include "ui/windows/base_view.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {

// The base of the views of windows that are written in the client. A window has a camera of its own while it
// is switched on.
class WindowBaseView : public BaseView {
  public:
    void view_init(const engine::Table& map) override {}
    void view_uninit(const engine::Table& map) override {}
    engine::Step view_open(engine::Table map) override;
    engine::Step view_close(engine::Table map) override;
    void view_gem_btn(const engine::Table& map);
    void view_set_adv_info(const engine::Table& map) {}
    void view_refresh_adv_window(const engine::Table& map);

    void SwitchedOn() override;
    void SwitchedOff() override;

    int WindowDepth() const { return m_window_depth; }
    void SetWindowDepth(int depth);
    // Sets the depth relative to Const::LAYER_BASIC, which scripts may have set to any value.
    void SetDepthAboveBasic(int places);
    void SetCamera(bool consider_active);

    void SetBackground();
    void SetFrameFrontBg();
    void SetGems();
    int TotalNodeCount() const { return m_total_node; }

    // Tools for designers. AddSlide finds the pictures of bars by their usual names; TransformSPToTex
    // replaces sprites by texture widgets.
    void AddSlide();
    void TransformSPToTex();
    static engine::Texture* LoadTexture(const std::string& sp_name);
    void SetTexture();

  protected:
    // The object of that name that is nearest to the window's root.
    engine::Transform* Find(std::string_view name) const;

    int m_total_node = 0;  // counted when it was last switched off
    int m_window_depth = 0;
    UICameraManeger::Record m_camera_obj;
};

}  // namespace game
