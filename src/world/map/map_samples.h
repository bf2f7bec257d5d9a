#pragma once

#include <vector>

#include "platform/drawing/renderer.h"
#include "platform/engine/component.h"

namespace game {

// What ZRMapUtil hands out by name. As a part of the scene it keeps these assets loaded, whether or not a
// place shows them at the moment, and also when the samples that they were taken from are gone.
class MapSamples : public engine::Component {
  public:
    std::vector<engine::Ref<engine::Sprite>> sprites;
    engine::Ref<engine::Material> march_material;
};

}  // namespace game
