#pragma once

#include "platform/drawing/render_settings.h"
#include "platform/engine/component.h"

namespace game {

// The fog that a template brings for the scene it is put into, for as long as it is on. Low-tier devices show
// no fog.
class PrefabSceneSettingsData : public engine::Component {
  public:
    bool fog = false;
    engine::Color fogColor;
    float fogDensity = 0;
    engine::Fog::Mode fogMode = engine::Fog::Mode::Linear;
    float fogStartDistance = 0;
    float fogEndDistance = 0;

    void Created() override;
    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    void Apply() const;
};

}  // namespace game
