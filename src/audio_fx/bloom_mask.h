#pragma once

#include "platform/drawing/material.h"
#include "platform/engine/component.h"

namespace game {

// What its camera has drawn goes through the material on its way to the screen.
class AE_Bloom_mask : public engine::Component {
  public:
    engine::Ref<engine::Material> m_bloom_mask;
};

}  // namespace game
