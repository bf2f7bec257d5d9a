#pragma once

#include <vector>

#include "platform/engine/component.h"

namespace engine {

// Whom the frame loop visits, in the order of adding.
struct SceneLists {
    std::vector<Component*> update;
    std::vector<Component*> late_update;
    std::vector<Component*> fixed_update;
    std::vector<Ref<Component>> to_start;
    bool has_dead = false;
};

SceneLists& Lists();

}  // namespace engine
