#pragma once

#include "core/scene/reward.h"
#include "platform/engine/component.h"

namespace game {

// The reward that a widget stands for. A click on the widget opens the reward dialog in place of the widget's
// own action.
class RewardForm : public engine::Component {
  public:
    Reward m_reward;
};

}  // namespace game
