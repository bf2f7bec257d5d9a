#pragma once

#include <functional>
#include <string>

#include "platform/engine/bundle.h"
#include "platform/engine/function.h"
#include "platform/engine/scene_object.h"

namespace game {

// The loader of windows, music and a few fixed parts of the screen. It keeps what it loads until it is told
// otherwise. An asset comes from the content package "ui" or, when that does not list it, from the built-in
// ones. Paths count as they are written.
class ResourceManager {
  public:
    using ObjectHandler = engine::Function<void(engine::Object*)>;

    static void Init();
    static void UnInit();

    // The handler gets the result, also none, but only once a missing bundle has been fetched.
    static engine::Object* Load(const std::string& path, const ObjectHandler& handler = {});
    static engine::SceneObject* LoadInstantiate(const std::string& path);
    static engine::Bundle* LoadAssetBundleFormLocal(const std::string& package, const std::string& file);

    static void UnLoad(const std::string& path);
    static bool CheckCanUnload(const engine::Object* object);  // by itself, without its bundle

    static void ProcessAssetAltas(engine::SceneObject* object);
    static bool LoadIcon(engine::Transform* transform, const std::string& icon,
                         const std::string& default_icon, bool is_default);
    // Places an effect in a parent, in front of all else.
    static bool LoadAnimation(engine::Transform* parent, const std::string& path,
                              const engine::Function<void()>& callback);
    static void PlayMusic() {}

    // What higher layers hand in at start-up.
    struct FromAbove {
        // Shows an icon out of the cache of icons.
        std::function<bool(engine::Transform*, const std::string& icon, bool is_default)> load_icon =
            [](auto&&...) { return false; };
    };
    static FromAbove& HandedIn();
};

// Carries all loads on whose files had to be fetched first, those of the pools too.
class DynamicLoadPrefabHelp : public engine::Component {
  public:
    void Update() override;
};

}  // namespace game
