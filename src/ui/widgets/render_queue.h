#pragma once

#include "platform/engine/component.h"

namespace game {

// Sets the render queue of its object and of everything below it, once.
class RenderQueue : public engine::Component {
  public:
    int num = 15;

    void Started() override;
};

}  // namespace game
