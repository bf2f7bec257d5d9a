#pragma once

#include <string>

#include "platform/engine/asset.h"
#include "platform/engine/transform.h"

namespace game {

// The icons that windows show in the background and that downloads bring: a cache of textures that knows who
// shows each. One that can still be seen never leaves it.
class IconCtrl {
  public:
    static void Init() { UnInit(); }
    static void UnInit();

    // Shows the icon on the target's texture widget, which is added when there is none. An icon that has to
    // be fetched first shows by itself when it is there; until then, the answer is no.
    static bool LoadIcon(engine::Transform* target, const std::string& name, bool is_default);
    static engine::Texture* LoadTexture(const std::string& name);  // that comes with the application
    static std::string GetDynTextureName(const std::string& name);

    // What the cache asks before a texture leaves. Who is hidden, or gone, is no reason to stay.
    static bool CanRemoveIconTexture(const std::string& key, engine::Texture* texture);
    static void RemoveIconTexture(const std::string& key, engine::Texture* texture);
};

}  // namespace game
