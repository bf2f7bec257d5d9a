/*
 * Turns events of the battle into messages for the Lua scripts. A function packs its arguments
 * into a JSON object with the Object helpers, and Tell broadcasts that as text under a key. Events
 * without data send an empty text or the key alone. No state is kept between calls and no answer
 * is awaited. FullPath sends nothing and only builds a name.
 */
#include "battle/show/battle_notices.h"

#include <string_view>
#include <utility>

#include "core/bus/msg_manager.h"
#include "core/json/json.h"
#include "ui/api/zrui.h"

namespace game::BattleUtil {

using engine::Vector3;

namespace {

// A value may be an object itself, which is how a position comes to lie inside a message.
JSONObject Object(std::initializer_list<std::pair<const char*, JSONObject>> fields) {
    JSONObject object(JSONObject::Type::OBJECT);
    for (const auto& [name, value] : fields)
        object.AddField(name, value);
    return object;
}

JSONObject Object(Vector3 v) {
    return Object({{"x", v.x}, {"y", v.y}, {"z", v.z}});
}

void Tell(const char* key, const JSONObject& message) {
    MsgManager::BroadcastToLua(key, message.ToString());
}

void Tell(const char* key) {
    MsgManager::BroadcastToLua(key, "");
}

}  // namespace

void NotifyAddCommandPoint(int points, Vector3 screen_pos, float fly_time) {
    Tell("RpgDispatchTroopsMain:action_add_command_point",
         Object({{"add_command_point", points}, {"screen_pos", Object(screen_pos)}, {"fly_time", fly_time}}));
}

void NotifyAliveTroopNum(int troop_id, int alive_num) {
    Tell("RpgDispatchTroopsMain:action_update_troop_alive_num",
         Object({{"troop_id", troop_id}, {"alive_num", alive_num}}));
}

void NotifyConfirmTroop(int troop_id) {
    Tell("RpgDispatchTroopsMain:action_confirm_troop", Object({{"troop_id", troop_id}}));
}

void NotifyConfirmSkill(int skill_id) {
    Tell("RpgDispatchTroopsMain:action_confirm_skill", Object({{"skill_id", skill_id}}));
}

void NotifyConfirmDungeonRpgEnter(int floor_id, const std::string& battle_key) {
    // The letter "a" goes in front of the key, so "12" is sent as "a12"; a script that needs the
    // key itself has to drop that letter.
    Tell("RTSBattle:action_confirm_dungeon_rpg_enter",
         Object({{"floor_id", floor_id}, {"battle_key", JSONObject::StringJson("a" + battle_key)}}));
}

void NotifyClickSendTroopArea() {
    Tell("RpgBattleMain:action_add_click_send_troop_area_tip");
}

void NotifyClickSendSkillArea() {
    Tell("RpgBattleMain:action_add_click_send_skill_area_tip");
}

void NotifyOnlyMainBuildingAlive() {
    Tell("RpgDispatchTroopsMain:action_destroy_all_building_except_main_building");
}

void ShakeCamera(Vector3 strength, int vibrato, float duration) {
    Tell("RTSBattle:action_shake_camera",
         Object({{"duration", duration}, {"vibrato", vibrato}, {"strength", Object(strength)}}));
}

void NotifyOpenInvestigatePopView(engine::Transform* target, int id, int level, int hp,
                                  const engine::Camera& camera, float attack) {
    const engine::Transform* place = ZRUI::FindTrans(target, "Blood_new", true);
    if (!place) return;
    // The position is worked out once, for this message. If the target or the camera moves later,
    // the scripts hear nothing of it from here.
    const Vector3 screen = camera.WorldToScreen(place->Position());
    JSONObject message = Object({{"x", screen.x}, {"y", screen.y}, {"id", id}, {"lv", level}, {"hp", hp}});
    // An attack of 0 leaves the field out, so the receiver must treat "atk" as optional.
    if (attack != 0) message.AddField("atk", attack);
    Tell("RpgInvestigateTipsPop:action_open", message);
}

void NotifyCloseInvestigatePopView() {
    MsgManager::BroadcastToLua("RpgInvestigateTipsPop:action_close");
}

std::string FullPath(const engine::SceneObject& object) {
    // Climbs from the object and puts the parents' names in front. The loop ends at a parent that
    // has no parent itself: Gun below Base below Root gives "Base/Gun". The top object, or one
    // directly below it, gives just its own name.
    std::string path = object.name;
    const engine::Transform* parent = object.GetTransform().Parent();
    while (parent && parent->Parent()) {
        path = parent->Owner().name + "/" + path;
        parent = parent->Parent();
    }
    return path;
}

}  // namespace game::BattleUtil
