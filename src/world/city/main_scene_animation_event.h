#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// Called by the clips of cut-scenes; tells the scripts what has happened.
class MainSceneAnimationEvent : public engine::Component {
  public:
    void TriggerEvent(const std::string& event_id);
};

}  // namespace game
