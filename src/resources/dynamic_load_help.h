#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// Carries the loads that the pools have begun on, frame by frame.
class DynamicLoadHelp : public engine::Component {
  public:
    static void AddUnloadIcon(const std::string& icon);

    void Update() override;
};

}  // namespace game
