#pragma once

#include "platform/engine/component.h"

namespace game {

// How rich the areas of a server tile are, as a carpet of coloured squares.
class ResourceRichnessRenderer : public engine::Component {
  public:
    void Init() {}  // for scripts, which call it first
    void Draw(int map_id);
};

}  // namespace game
