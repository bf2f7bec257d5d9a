#pragma once

#include "platform/engine/component.h"

namespace game {

// Each SetScale multiplies the size of the object. The effects below it are scaled by the first call only.
class ScaleController : public engine::Component {
  public:
    float Scale = 1;

    void SetScale();

  private:
    bool hasSet = false;
};

}  // namespace game
