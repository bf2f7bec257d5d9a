#pragma once

#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// The components on an object and below it that are active whenever the object is. Unlike a search for active
// ones, this also works in Created, when the children haven't been switched on yet.
template <class T>
std::vector<engine::Ref<T>> ShownBelow(const engine::SceneObject& root) {
    std::vector<engine::Ref<T>> shown;
    for (T* found : root.GetAllBelow<T>(true)) {
        const engine::Transform* at = &found->GetTransform();
        while (at != &root.GetTransform() && at->Owner().IsActiveSelf())
            at = at->Parent();
        if (at == &root.GetTransform()) shown.emplace_back(found);
    }
    return shown;
}

}  // namespace game
