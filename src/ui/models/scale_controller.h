#pragma once

#include "platform/engine/component.h"

namespace game {

// Makes its object larger each time it is told to, and the effects below it the first time.
class ScaleController : public engine::Component {
  public:
    float Scale = 1;

    void SetScale();

  private:
    bool hasSet = false;
};

}  // namespace game
