#pragma once

#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// The components on an object and below it that are shown with it. A component that is created looks around
// while its object is being switched on, which the objects below it will be only after it.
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
