#pragma once

#include "platform/engine/component.h"

namespace game {

// Two bars over each other: the present value, and the value after a gain.
class ZRProgress : public engine::Component {
  public:
    void UpdateView(int cur_val, int max_val, int gain_val);
};

}  // namespace game
