#pragma once

#include <functional>
#include <string>

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_picture.h"

namespace game {

// The sprites of windows are made with atlases called NAME_ref, which hold no pictures. This gives all
// sprites below an object the real ones, as far as they can be found by name.
inline void ReplaceAtlases(const engine::SceneObject& object,
                           const std::function<engine::UIAtlas*(const std::string& name)>& find) {
    constexpr std::string_view kMark = "_ref";
    for (engine::UISprite* sprite : object.GetAllBelow<engine::UISprite>(true)) {
        if (!sprite->atlas || !sprite->atlas->Name().ends_with(kMark)) continue;
        std::string name = sprite->atlas->Name();
        for (size_t at; (at = name.find(kMark)) != std::string::npos;)
            name.erase(at, kMark.size());
        if (engine::UIAtlas* atlas = find(name)) sprite->atlas = atlas;
    }
}

}  // namespace game
