#pragma once

#include "platform/drawing/material.h"
#include "platform/engine/component.h"

namespace game {

// The picture of its camera is drawn through this material. Without a material it stays as it is.
class AE_Bloom_mask : public engine::Component {
  public:
    engine::Ref<engine::Material> m_bloom_mask;
};

}  // namespace game
