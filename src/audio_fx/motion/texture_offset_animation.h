#pragma once

#include "platform/engine/component.h"

namespace game {

// Moves the texture of its object's line along the line.
class TextureOffsetAnimation : public engine::Component {
  public:
    float TilingXInit = 8;  // repetitions of the texture

    // Factor on the repetitions: a line that gets wider needs fewer.
    float TilingXMultiplier() const { return m_tiling_x_mul; }
    void SetTilingXMultiplier(float multiplier) { m_tiling_x_mul = multiplier; }

    void Update() override;

  private:
    float m_tiling_x_mul = 1;
};

}  // namespace game
