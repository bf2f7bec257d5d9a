#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>

#include "platform/engine/scene.h"
#include "resources/asset_update_manager.h"
#include "resources/res_mgr.h"

namespace game {

inline bool IsOnDevice(std::string path) {
    std::replace(path.begin(), path.end(), '/', '%');
    return AssetUpdateManager::IsAssetDownloaded("ui", LowerCase(path + ".assetbundle"), false, 10);
}

// A copy of a model that is on the device, or none. One that has to be fetched first is there the next time.
inline engine::Transform* CopyNow(std::string_view pool, std::string_view path, engine::SceneObject* parent,
                                  std::string_view name = {}) {
    struct Arrival {
        bool too_late = false;
        engine::Ref<engine::Transform> copy;
    };
    const auto arrival = std::make_shared<Arrival>();
    const auto take = [arrival](const engine::Value&, engine::Transform* copy) {
        if (arrival->too_late)
            engine::Scene::Destroy(&copy->Owner());
        else
            arrival->copy = copy;
    };
    ResMgr::LoadAsset(pool, path, take, {}, parent, name);
    arrival->too_late = true;
    return arrival->copy.Get();
}

}  // namespace game
