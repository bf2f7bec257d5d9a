#pragma once

#include <string>

#include "platform/engine/asset.h"
#include "platform/engine/transform.h"

namespace game {

// Shows window backgrounds and downloaded icons. It caches their textures and keeps for each a list of the
// widgets that show it; a texture that is still in use never leaves the cache.
class IconCtrl {
  public:
    static void Init() { UnInit(); }
    static void UnInit();

    // Shows the icon on the target's texture widget, which is added when there is none. An icon that has to
    // be downloaded first appears by itself once it is there; the result is false then.
    static bool LoadIcon(engine::Transform* target, const std::string& name, bool is_default);
    static engine::Texture* LoadTexture(const std::string& name);  // that comes with the application
    static std::string GetDynTextureName(const std::string& name);

    // Whether a texture may leave the cache: no widget has it any more, be it seen or hidden.
    static bool CanRemoveIconTexture(const std::string& key, engine::Texture* texture);
    static void RemoveIconTexture(const std::string& key, engine::Texture* texture);
};

}  // namespace game
