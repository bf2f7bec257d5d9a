#pragma once

#include "audio_fx/light/shader_global_color_ctl.h"
#include "platform/drawing/material.h"

namespace game {

// Tints everything that is drawn with one colour.
class globalcolor : public engine::Component {
  public:
    engine::Color currentColor = engine::Color::White();

    void Started() override { Update(); }
    void Update() override { engine::Shader::SetGlobal(kGlobalColor, currentColor); }
};

}  // namespace game
