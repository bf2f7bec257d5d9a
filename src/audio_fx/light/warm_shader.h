#pragma once

#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

namespace game {

// Keeps the shaders of a template loaded by referring to them.
class WarmShader : public engine::Component {
  public:
    std::vector<engine::Ref<engine::Asset>> shader_variants;
};

}  // namespace game
