#pragma once

#include <string>

#include "platform/drawing/material.h"
#include "platform/engine/asset.h"
#include "platform/engine/step.h"
#include "ui/windows/window_views.h"

namespace game {

// Shows the progress of the start: a bar that creeps towards a bound and never goes back, how much has been
// downloaded, and a tip.
class LoadingView : public WindowBaseView {
  public:
    void view_init(const engine::Table& map) override;
    engine::Step view_open(engine::Table map) override;
    engine::Step view_close(engine::Table map) override;
    engine::Step view_check_progress(engine::Table map);

    // For the window's animations.
    engine::Step PlayLogoEffect();
    engine::Step PlayLoadingEffect();

    void Sample();
    // What the bar shows and is about to show.
    float Progress() const;
    const std::string& DownloadText() const { return m_download_text; }

  private:
    void Render(engine::Table map);
    engine::Step KeepSampling();
    engine::Step MoveBar(float target);
    void PlaceTrail();
    void SetUpdateAssetInfo();
    engine::SceneObject* AddEffect(const engine::SceneObject& effect);
    engine::Step PlayEffect(engine::Ref<engine::SceneObject>& effect, const char* path);
    static std::string RandomTip();

    engine::StepHandle m_sampling;
    double m_start_time = 0;
    engine::Table m_invoke_param;
    std::string m_tip_label;
    std::string m_download_text;
    float m_last_progress = -1;
    engine::Ref<engine::Texture> bg_obj_1;
    engine::Ref<engine::SceneObject> mTrailEffect, mLogoEffect, mLoadingEffect;
};

}  // namespace game
