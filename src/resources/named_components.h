#pragma once

#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// Components of a class that a higher layer brings, known by its name alone: those of an object and of all
// below it, inactive ones included.
inline std::vector<engine::Component*> NamedBelow(const engine::SceneObject& object,
                                                  std::string_view class_name) {
    const engine::ClassInfo* type = engine::ClassInfo::Find(class_name);
    if (!type) return {};
    std::vector<engine::Component*> found = object.GetAllBelow<engine::Component>(true);
    std::erase_if(found, [&](const engine::Component* one) { return !one->Class().IsA(*type); });
    return found;
}

}  // namespace game
