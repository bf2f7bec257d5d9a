#include "battle/control/battle_scene_mgr.h"

#include "audio_fx/sound_manager.h"
#include "battle/control/battle_units.h"
#include "battle/control/command.h"
#include "battle/control/rts_battle_scene_manager.h"
#include "battle/data/rts_battle_config.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/field/astar_map.h"
#include "battle/field/attack_point.h"
#include "battle/field/battle_util.h"
#include "battle/show/blood_bar.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/show/rts_transport.h"
#include "battle/skills/boost_skills.h"
#include "battle/skills/control_skills.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_tweener.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Scene;
using engine::SceneObject;
using engine::Table;

namespace {

// Everything that comes and goes with a battle lies below these.
constexpr const char* kRoots[] = {"battle_root/ai_root",       "battle_root/tombstone_root",
                                  "battle_root/damage_root",   "battle_root/skill_root",
                                  "battle_root/effect_root",   "battle_root/bullet_root",
                                  "battle_root/transport_root"};
constexpr const char* kShakeCurves[] = {"RTSBattle/curve_shake_vector", "RTSBattle/curve_shake_uspeed"};
constexpr int kCameraDefaultSize = 140;
constexpr int kCameraMinSize = 68;

}  // namespace

const std::pair<const char*, void (BattleSceneMgr::*)(const Table&)> BattleSceneMgr::kCommands[] = {
    {"RTSBattle:action_on_scene_loaded", &BattleSceneMgr::OnSceneLoaded},
    {"RTSBattle:action_click", &BattleSceneMgr::OnSceneClicked},
    {"RTSBattle:action_enter_detect", &BattleSceneMgr::action_enter_detect},
    {"RTSBattle:action_enter_attack", &BattleSceneMgr::action_enter_attack},
    {"RTSBattle:action_troop_clicked", &BattleSceneMgr::action_troop_clicked},
    {"RTSBattle:action_skill_clicked", &BattleSceneMgr::action_skill_clicked},
    {"RTSBattle:action_quit", &BattleSceneMgr::action_quit},
    {"RTSBattle:action_battle_start_countdown_end", &BattleSceneMgr::action_battle_start_countdown_end},
    {"RTSBattle:action_battle_end_countdown_end", &BattleSceneMgr::action_battle_end_countdown_end},
    {"RTSBattle:action_add_command_num", &BattleSceneMgr::action_add_command_num},
    {"RTSBattle:on_scale_start", &BattleSceneMgr::on_scale_start},
    {"RTSBattle:on_drag_start", &BattleSceneMgr::on_drag_start},
    {"RTSBattle:action_investigate_close", &BattleSceneMgr::action_investigate_close},
    {"RTSBattle:action_pause_game", &BattleSceneMgr::action_pause_game},
    {"RTSBattle:action_resume_game", &BattleSceneMgr::action_resume_game},
    {"RTSBattle:action_guide_circle_clicked", &BattleSceneMgr::action_guide_circle_effect},
    {"RTSBattle:action_click_send_troop_area_circle_effect",
     &BattleSceneMgr::action_click_send_troop_area_circle_effect},
    {"RTSBattle:action_destroy_send_troop_area_circle_effect",
     &BattleSceneMgr::action_destroy_send_troop_area_circle_effect},
    {"RTSBattle:action_init_troop_pos", &BattleSceneMgr::action_init_troop_pos},
    {"RTSBattle:action_send_troop_btn", &BattleSceneMgr::action_send_troop_btn},
    {"RTSBattle:action_quit_scene", &BattleSceneMgr::action_quit_scene},
    {"RTSBattle:action_parse_commander_info", &BattleSceneMgr::action_parse_commander_info},
    {"RTSBattle:action_create_commander", &BattleSceneMgr::action_create_commander},
    {"RTSBattle:action_battle_begin", &BattleSceneMgr::action_battle_begin},
    {"RTSBattle:action_remove_preview_effect", &BattleSceneMgr::action_remove_preview_effect},
    {"RTSBattle:action_delete_commander", &BattleSceneMgr::action_delete_commander},
    {"RTSBattle:action_change_commander_pos_index", &BattleSceneMgr::action_change_commander_pos_index},
    {"RTSBattle:action_set_test", &BattleSceneMgr::action_set_test},
};

void BattleSceneMgr::Created() {
    if (!ResMgr::m_has_init) ResMgr::StaticInit();
    for (const auto& [key, handler] : kCommands)
        MsgManager::AddListener(key, Messenger::TableCallback(this, handler));
    Instance = this;
    BattleConfig = RTSBattleConfig::NewRTSBattleConfig();
    if (IsSimulator) CallLater("TestStart", 0.1, [this] { TestStart(); });

    const auto object_named = [this](const char* name) {
        engine::Transform* found = ZRUI::FindTrans(&GetTransform(), name, true);
        return found ? &found->Owner() : nullptr;
    };
    m_effect_root = object_named("effect_root");
    m_battle_bullet_effect = object_named("bullet_root");
    m_scene_mgr = Owner().Get<RTSBattleSceneManager>();
    if (engine::Transform* camera = GetTransform().Find("UICamera"))
        m_camera = camera->Owner().Get<engine::Camera>();
    if (!m_camera) engine::Log::Error("the battle scene has no UICamera");
}

void BattleSceneMgr::Destroyed() {
    if (Manager::GetManagerObj())  // without it the bus is gone, and its listeners with it
        for (const auto& [key, handler] : kCommands)
            MsgManager::RemoveListener(key, Messenger::TableCallback(this, handler));
    if (m_solider_astar_map) Uninit();
    if (Instance == this) Instance = nullptr;
}

void BattleSceneMgr::Init() {
    if (!m_commander_info_list) MsgManager::BroadcastToLua("RTSBattle:action_get_commander_info");
    if (IsSimulator) {
        if (!Manager::GetManagerObj()) Manager::CreateManagerObj();
        SoundManager::Init();
    }
    RTSBattleSoundMgr::Init();
    ResMgr::SetEffectCanRemove(false);
    m_change_to_walkable_grid_list.clear();
    m_solider_astar_map = std::make_shared<AStarMap>();
    m_tomb_data.assign(AStarMap::Width * AStarMap::Height, false);
    for (const char* effect : kShakeCurves)
        ResMgr::SetWhiteList("Effect", effect, true);
    LoadShakeCurve(kShakeCurves[0], &BattleSceneMgr::m_tree_shake_vector);
    LoadShakeCurve(kShakeCurves[1], &BattleSceneMgr::m_tree_shake_uspeed);
    ReadCameraSizes();
    AttackPointMgr::InitPool();
    m_ai_list_pool.clear();
    SetBattleState(EnumBattleState::NotStart);
}

// The effect carries the curve on a position tween. Only the curve is kept.
void BattleSceneMgr::LoadShakeCurve(const char* effect, engine::AnimationCurve BattleSceneMgr::*curve) {
    ResMgr::LoadEffect(
        effect,
        [mgr = engine::Ref<BattleSceneMgr>(this), curve](const engine::Value&, engine::Transform* loaded) {
            auto* tweener = loaded->Owner().Get<engine::UITweenPosition>();
            if (mgr && tweener) *mgr.*curve = tweener->curve;
            Scene::Destroy(&loaded->Owner());
        },
        {}, &Owner());
}

void BattleSceneMgr::ReadCameraSizes() {
    engine::ScriptState* scripts = IsSimulator ? nullptr : Manager::GameLua();
    const auto size = [scripts](const char* name, int usual) {
        return scripts ? scripts->Global(std::string("SceneRTSBattle.") + name).Or(usual) : usual;
    };
    m_camera_default_size = size("m_camera_size_default_max", kCameraDefaultSize);
    m_camera_min_size = size("m_camera_size_default_min", kCameraMinSize);
}

void BattleSceneMgr::Uninit() {
    ++m_battle_number;
    if (m_paused) ResumeGame();
    StopAllSteps();
    CancelCalls();

    RemoveAStarMap();
    action_destroy_send_troop_area_circle_effect({});
    RTSBattleSoundMgr::UnInit();
    AttackPointMgr::UnInitPool();
    m_ai_list_pool.clear();

    m_defend_building_list.clear();
    m_attacker_troop_list.clear();
    m_defender_troop_list.clear();
    m_defender_tower_list.clear();
    m_defender_building_list.clear();
    m_defender_wall_list.clear();
    m_defender_landmine_list.clear();
    m_defender_oildrum_list.clear();
    m_defender_bush_list.clear();
    m_main_base_building = nullptr;
    m_change_to_walkable_grid_list.clear();
    m_solider_astar_map.reset();
    m_tomb_data.clear();
    m_current_signal = nullptr;
    m_select_skill_id = -1;
    m_troop_info_list.clear();
    m_skill_info_list.clear();

    m_battle_state = EnumBattleState::NotStart;
    m_scene_state = EnumSceneState::Detect;
    m_confirm_dungeon_rpg_enter = false;
    m_has_send_troop_or_skill = false;
    m_has_send_troop = false;
    m_selected_target_ai_type_set.clear();
    IsHellFireMissleGoing = false;

    for (size_t i = m_transport_list.size(); i-- > 0;)
        Scene::Destroy(m_transport_list[i].Get());
    m_transport_list.clear();
    BoostSkill::ForgetCurrent();
    m_has_notify_only_main_building_alive = false;

    for (const char* root : kRoots)
        if (engine::Transform* found = GetTransform().Find(root))
            BattleUtil::SetChildrenUnActiveAndDestroy(&found->Owner());

    m_self_places.clear();
    m_enemy_places.clear();
    m_enemy_id_list.clear();
    m_preview_effect_list.clear();
    m_self_pos_index_commander_dict.clear();
    m_occupying_atk_point_enemies.clear();
    m_delay_hide_effect_co_dic.clear();
    m_delay_hide_effect_co_index = 1;
    ++m_investigate_number;
    m_investigate_effect = nullptr;

    if (RTSEffectMgr* effects = RTSEffectMgr::Instance()) effects->ClearEffects();
    if (BloodBarMgr_) BloodBarMgr_->Clear();
    if (!ResMgr::m_has_init) return;  // the client is shutting down
    ResMgr::SetEffectCanRemove(true);
    ResMgr::ClearEffectObjList();
}

void BattleSceneMgr::SetSceneState(EnumSceneState scene_state) {
    if (scene_state != EnumSceneState::Detect) NotifyWarehouseStopDrop();
    if (scene_state == EnumSceneState::SendTroop && m_scene_mgr) m_scene_mgr->SetDispatchAreaState(true);
    m_scene_state = scene_state;
}

void BattleSceneMgr::TestStart() {
    JSONObject level(JSONObject::Type::OBJECT);
    level.AddField("level", BattleConfig->simulator_level_id);
    level.AddField("mode", 0);
    MsgManager::Broadcast("RTSBattle:action_load_scene", Table{{"str", level.ToString()}});
    SetBattleState(EnumBattleState::Start);
}

void BattleSceneMgr::action_quit_scene(const Table&) {
    Uninit();
}

void BattleSceneMgr::action_set_test(const Table& message) {
    Obey("action_set_test", message, [&](const JSONObject& json) {
        const int self_hp = json["self_hp"].AsInt();
        const int enemy_hp = json["enemy_hp"].AsInt();
        const auto set = [](const UnitList<AICharacterTroop>& troops, int hp) {
            for (const auto& troop : troops) {
                if (!troop) continue;
                troop->SetMaxHP(hp);
                troop->TestSetCurHP(hp);
            }
        };
        set(m_attacker_troop_list, self_hp);
        set(m_defender_troop_list, enemy_hp);
    });
}

}  // namespace game
