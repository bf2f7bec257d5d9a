#pragma once

#include <string>

#include "platform/engine/transform.h"

namespace game {

// Slots of server maps: each shows one model. A model that leaves its slot is kept for the next one that asks
// for it.
class ZRSvrMapUtil {
  public:
    static void InitPrefabRoot(engine::Transform* root);
    static void SetPrefab(engine::Transform* root_trans, const std::string& path, const std::string& name);
};

}  // namespace game
