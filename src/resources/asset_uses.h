#pragma once

#include <cstdint>
#include <functional>

#include "platform/engine/scene_object.h"

namespace game {

// Which assets the living scene uses, also by way of other assets and of templates, and also where it is
// hidden at the moment. The scene is looked through once a frame at most, and only when somebody asks.
class AssetUses {
  public:
    using Counts = std::function<bool(const engine::SceneObject& user)>;

    // Whether anybody uses the asset, or something of the template, of those who count.
    static bool IsUsed(const engine::Object& asset, const Counts& counts);

    // How often the scene was looked through. What was handed out since then may be used without being known.
    static int64_t Looks();
    static bool IsFresh();  // the last look is one of this frame
    // Makes sure that the last look is one of this frame; or a new one, when asked.
    static void Look(bool again = false);
};

}  // namespace game
