/*
 * Broadcasts a key to the Lua scripts with a fixed text as its value, and destroys the owner's
 * Animator on request.
 */
#include "world/city/main_city_animator_ctl.h"

#include "core/bus/msg_manager.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene.h"

namespace game {

void MainCityAnimatorCtl::Tell(const char* key) {
    MsgManager::BroadcastToLua(key, "nothing");
}

void MainCityAnimatorCtl::DestroyAnimator() {
    engine::Scene::Destroy(Owner().Get<engine::Animator>());
}

}  // namespace game
