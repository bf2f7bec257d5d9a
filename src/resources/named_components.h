#pragma once

#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/engine/value.h"

namespace game {

// Components of classes that a higher layer brings, known by their names alone.

inline engine::Component* NamedOn(const engine::SceneObject& object, std::string_view class_name) {
    const engine::ClassInfo* type = engine::ClassInfo::Find(class_name);
    return type ? object.Get(*type) : nullptr;
}

// Those of an object and of all below it, inactive ones included.
inline std::vector<engine::Component*> NamedBelow(const engine::SceneObject& object,
                                                  std::string_view class_name) {
    const engine::ClassInfo* type = engine::ClassInfo::Find(class_name);
    if (!type) return {};
    std::vector<engine::Component*> found = object.GetAllBelow<engine::Component>(true);
    std::erase_if(found, [&](const engine::Component* one) { return !one->Class().IsA(*type); });
    return found;
}

inline engine::Value GetNamed(const engine::Component& component, std::string_view field) {
    const engine::Property* property = component.Class().FindProperty(field);
    return property ? property->get(*property, &component) : engine::Value();
}

inline void SetNamed(engine::Component& component, std::string_view field, const engine::Value& value) {
    const engine::Property* property = component.Class().FindProperty(field);
    if (property && property->set) property->set(*property, &component, value);
}

}  // namespace game
