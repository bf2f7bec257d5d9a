#pragma once

#include "platform/engine/component.h"

namespace game {

// Makes the texture of its object coarser on weaker devices, once, and removes itself.
class MipmapBiasByDeviceLevel : public engine::Component {
  public:
    int high_mipmapbias = 0;
    int medium_mipmapbias = 1;
    int low_mipmapbias = 2;

    void Created() override;
};

}  // namespace game
