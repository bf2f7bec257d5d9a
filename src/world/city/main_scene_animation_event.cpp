/*
 * Passes the id given by a clip on to the Lua scripts, wrapped in a small JSON object under one
 * fixed message name.
 */
#include "world/city/main_scene_animation_event.h"

#include "core/bus/msg_manager.h"
#include "core/json/json.h"

namespace game {

void MainSceneAnimationEvent::TriggerEvent(const std::string& event_id) {
    JSONObject event(JSONObject::Type::OBJECT);
    event.AddField("event_id", event_id);
    event.AddField("event_name", "cg_animation");
    MsgManager::BroadcastToLua("MainCity:action_anim_event", event.print());
}

}  // namespace game
