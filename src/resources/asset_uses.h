#pragma once

#include <cstdint>
#include <functional>

#include "platform/engine/scene_object.h"

namespace game {

// Finds which assets the scene uses, directly or through other assets and templates, hidden objects included.
// The scene is scanned on demand, at most once a frame.
class AssetUses {
  public:
    using Counts = std::function<bool(const engine::SceneObject& user)>;

    // Whether the asset, or a part of the template, has a user that `counts` accepts.
    static bool IsUsed(const engine::Object& asset, const Counts& counts);

    // The number of scans so far. Assets handed out since the last one may be in use without being known.
    static int64_t Looks();
    static bool IsFresh();  // the last scan was in this frame
    // Scans unless that was done in this frame; with `again` in any case.
    static void Look(bool again = false);
};

}  // namespace game
