#pragma once

#include <vector>

#include "platform/engine/component.h"

namespace engine {

struct SceneLists {
    // Whom the frame loop visits, in the order of adding.
    std::vector<Component*> update;
    std::vector<Component*> late_update;
    std::vector<Component*> fixed_update;
    std::vector<Ref<Component>> to_start;
    bool has_dead = false;

    // The top objects of the scene, and those of the trees outside it.
    std::vector<Transform*> roots;
    std::vector<Transform*> templates;
};

SceneLists& Lists();

}  // namespace engine
