#pragma once

#include "platform/engine/component.h"

namespace game {

// Gives its object and all that is below it a place in the order of drawing, once.
class RenderQueue : public engine::Component {
  public:
    int num = 15;

    void Started() override;
};

}  // namespace game
