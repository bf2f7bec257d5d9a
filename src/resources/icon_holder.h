#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// Knows which icon its widget is to show, so that an answer that comes too late can be told.
class IconHolder : public engine::Component {
  public:
    virtual const std::string& IconName() const = 0;
};

}  // namespace game
