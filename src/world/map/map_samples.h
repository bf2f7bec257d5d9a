#pragma once

#include <vector>

#include "platform/drawing/renderer.h"
#include "platform/engine/component.h"

namespace game {

// References the assets that ZRMapUtil hands out by name. Being in the scene, it counts as their user and
// keeps the pools from unloading them.
class MapSamples : public engine::Component {
  public:
    std::vector<engine::Ref<engine::Sprite>> sprites;
    engine::Ref<engine::Material> march_material;
};

}  // namespace game
