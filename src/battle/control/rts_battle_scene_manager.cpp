/*
 * Connects the battle scene to the messages that scripts send on the bus: aiming a missile,
 * checking a level, switching the mode and clearing up after a battle. Init registers the
 * listeners and UninitListener removes them, with isInit keeping the two in step. The parts of the
 * scene are found by name under this object whenever they are needed, and a part that isn't there
 * is passed over.
 */
#include "battle/control/rts_battle_scene_manager.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/command.h"
#include "battle/data/rts_battle_util.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/physics.h"
#include "platform/engine/screen.h"

namespace game {

using engine::Table;
using engine::Transform;

// A second call does nothing, which keeps the listeners from being added twice. The camera has to
// be found before the last step, because AimMissile returns at once without it.
void RTSBattleSceneManager::Init() {
    if (isInit) return;
    isInit = true;
    InitListener();
    if (Transform* camera = GetTransform().Find("UICamera"))
        BattleSceneCamera = camera->Owner().Get<engine::Camera>();
    AimMissile({});
}

void RTSBattleSceneManager::InitListener() {
    using Callback = Messenger::TableCallback;
    MsgManager::AddListener("RTSBattle:action_hellfire_missile_aim_end",
                            Callback(this, &RTSBattleSceneManager::AimMissile));
    MsgManager::AddListener("RTSBattle:action_load_scene",
                            Callback(this, &RTSBattleSceneManager::OnLoadScene));
    MsgManager::AddListener("RTSBattle:action_set_mode", Callback(this, &RTSBattleSceneManager::OnSetMode));
    MsgManager::AddListener("RTSBattle:action_end_battle",
                            Messenger::Callback(this, &RTSBattleSceneManager::EndBattle));
}

void RTSBattleSceneManager::UninitListener() {
    // The flag is cleared before the manager object is checked, so Init can register again even if
    // nothing was removed here. A call without a preceding Init ends here too.
    if (!std::exchange(isInit, false) || !Manager::GetManagerObj()) return;
    using Callback = Messenger::TableCallback;
    // The callbacks are built anew, so each one must name the same message, object and method as
    // in InitListener. A listener added there needs its counterpart here.
    MsgManager::RemoveListener("RTSBattle:action_hellfire_missile_aim_end",
                               Callback(this, &RTSBattleSceneManager::AimMissile));
    MsgManager::RemoveListener("RTSBattle:action_load_scene",
                               Callback(this, &RTSBattleSceneManager::OnLoadScene));
    MsgManager::RemoveListener("RTSBattle:action_set_mode",
                               Callback(this, &RTSBattleSceneManager::OnSetMode));
    MsgManager::RemoveListener("RTSBattle:action_end_battle",
                               Messenger::Callback(this, &RTSBattleSceneManager::EndBattle));
}

void RTSBattleSceneManager::AimMissile(const Table&) {
    // This object's own scene, not the instance: an older scene that still exists has no battle.
    const BattleSceneMgr* battle = Owner().Get<BattleSceneMgr>();
    // An object that carries no BattleSceneMgr passes this check; only one whose manager is not
    // the current instance is turned away.
    if (!BattleSceneCamera || (battle && BattleSceneMgr::Instance != battle)) return;
    // On a screen of 1920 by 1080 this is the point 960, 540.
    const engine::Vector3 middle(engine::Screen::Size() * 0.5f);
    // All hits are collected, since other colliders may stand between the camera and the ground.
    // Only the one named "base_collider" counts as ground, and if the ray misses it no missile is
    // fired.
    const std::vector<engine::RayHit> hits =
        engine::Physics::RayCastAll(BattleSceneCamera->ScreenRay(middle));
    const auto ground = std::find_if(hits.begin(), hits.end(), [](const engine::RayHit& hit) {
        return hit.collider && hit.collider->Name() == "base_collider";
    });
    if (ground == hits.end()) return;
    // The height of the hit is dropped: a hit at (3, 0.4, 7) is sent as (3, 0, 7).
    MsgManager::Broadcast("RTSBattle:action_hellfire_missile_fire",
                          Table{{"target_position", engine::Vector3(ground->point.x, 0, ground->point.z)}});
}

void RTSBattleSceneManager::OnLoadScene(const Table& message) {
    Obey("action_load_scene", message, [&](const JSONObject& json) {
        // The level is read only to see whether it exists. The error thrown for an unknown number
        // is caught and logged by Obey, so it does not reach the sender.
        const int level_id = json["level"].AsInt();
        // The message names no map; the battle is set up by "action_on_scene_loaded".
        if (!RTSBattleUtil::ReadBattleLevel(level_id))
            throw engine::ArgumentError("no level " + std::to_string(level_id));
    });
}

void RTSBattleSceneManager::OnSetMode(const Table& message) {
    Obey("action_set_mode", message, [&](const JSONObject& json) {
        // The mode is kept even when there are no blocks to pass it on to.
        SceneMode = static_cast<EnumRTSBattleSceneMode>(json["mode"].AsInt());
        if (const engine::SceneObject* blocks = Root(kBlocks))
            for (auto* block : blocks->GetAllBelow<RTSBattleSceneBuilding>(true))
                block->SetMode(SceneMode);
    });
}

// Only the children are destroyed, so the four roots remain for the next battle. The level
// configuration is released last.
void RTSBattleSceneManager::EndBattle() {
    for (const char* root : {kTerrain, kBlocks, kAtmosphere, kDispatchAreas})
        if (engine::SceneObject* found = Root(root)) RTSBattleUtil::DestroyAllChild(&found->GetTransform());
    RTSBattleUtil::UnInitBattleLevelConfig();
}

// The areas are hidden by shrinking them to nothing, not by switching them off, so their objects
// stay active.
void RTSBattleSceneManager::SetDispatchAreaState(bool enable) {
    if (engine::SceneObject* areas = Root(kDispatchAreas))
        areas->GetTransform().SetLocalScale(enable ? engine::Vector3::One() : engine::Vector3());
}

// Gives null if there is no child of that name, which every caller checks. Nothing is cached, so
// no pointer can outlive the object it was found for.
engine::SceneObject* RTSBattleSceneManager::Root(const char* name) const {
    Transform* found = GetTransform().Find(name);
    return found ? &found->Owner() : nullptr;
}

}  // namespace game
