#pragma once

#include <string>

#include "platform/engine/function.h"
#include "platform/engine/scene_object.h"
#include "resources/object_pool.h"

namespace game {

// Places copies of the templates of the package "asset_bundle", now or once they have been fetched.
// For screens that hold their models by path; scripts load theirs through ResMgr.
class PrefabCtrl {
  public:
    using Handler = engine::Function<void(engine::SceneObject*)>;

    // Whether the copy has been placed. If not, it may still come.
    static bool LoadPrefab(engine::Transform* parent, const std::string& path, const Handler& handler);
    static void StopLoadPrefab(engine::Transform* parent);
    // Hands the template itself to each handler that waits for it. A path that exists nowhere is ignored from
    // then on.
    static void DownloadPrefab(const std::string& path, const Handler& handler);

    // For the pool of templates.
    static void RemovePrefab(const std::string& path, const engine::Ref<engine::SceneObject>& original);
    static bool CanRemovePrefab(const std::string& path, const engine::Ref<engine::SceneObject>& original);

  private:
    static void Deliver(const std::string& path);
};

// Waits on an object for a template that is being fetched.
class DynamicLoadPrefab : public engine::Component {
  public:
    void SetPrefab(const std::string& path, const PrefabCtrl::Handler& handler);
    void LoadResource(const std::string& path, const engine::Function<void(engine::Object*)>& handler);
    void StopSetPrefab() { CancelCalls(); }

  private:
    void WaitFor(const std::string& path, std::function<void()> then);
};

}  // namespace game
