#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "battle/control/battle_orders.h"
#include "battle/control/battle_skills.h"
#include "battle/control/battle_spawning.h"
#include "battle/control/battle_states.h"
#include "battle/control/battle_taps.h"
#include "battle/control/battle_targets.h"
#include "battle/reserve/battle_structures.h"
#include "platform/engine/component.h"

namespace game {

class AStarMap;
class BattleSceneMgr;
struct BattleBrief;
struct RTSBattleConfig;

// What the scripts' messages have said of a battle. A message acts on the battle as always and is noted here;
// when the scene is set up a second time, the new battle starts from this record.
struct BattlePlan {
    SpawnPlaces places;  // said since the set-up
    // These three are used up when a fight starts.
    std::vector<RTSTroopInfo> troops;
    std::vector<RTSSkillInfo> skills;
    std::map<int, int> commanders;  // by the number of their place
    EnumSceneState scene_state = EnumSceneState::Detect;
};

// One battle, from the first thing that the scripts say of it until it is left. What waits or loads for it
// holds a reference to it, or is one of its calls and steps, and so ends with it.
//
// A script may leave the battle on any message that it receives: whoever goes on after telling one something
// asks IsOver first.
class Battle : public engine::Component {
  public:
    BattleTargets targets{*this};
    BattleSpawning spawning{*this};
    BattleOrders orders{*this};
    BattleSkills skills{*this};
    BattleTaps taps{*this};
    BattleStructures structures{*this};
    BattlePlan plan;

    // Kinds of attacking units whose first target has been pointed out to the player.
    TypeSet m_selected_target_ai_type_set;
    // A missile is being aimed: taps on the scene mean nothing else.
    bool IsHellFireMissleGoing = false;

    void SetScene(BattleSceneMgr& scene);
    BattleSceneMgr& Scene() const;
    BattleBrief& Brief() const;
    RTSBattleConfig& Config() const;
    bool IsOver() const { return m_is_over; }

    // The field, and what the battle needs to be seen and heard.
    void SetUp();
    bool IsSetUp() const { return m_solider_astar_map != nullptr; }
    // Builds the map, then spawns the enemies and the plan's commanders.
    void EnterField(int map_id);
    void EnterAttack(const std::vector<RTSTroopInfo>& troops, const std::vector<RTSSkillInfo>& skills);
    // What the next battle starts from, when the scene is set up again.
    BattlePlan NextPlan() const;
    void TakeOver(const BattlePlan& taken);
    const std::shared_ptr<AStarMap>& NavigateMap() const { return m_solider_astar_map; }
    // The cells of a fallen structure: open from the end of this frame's updates.
    void SetSoliderAStarMapWalkable(const std::vector<Grid*>& grids);

    EnumSceneState GetSceneState() const { return m_scene_state; }
    void SetSceneState(EnumSceneState scene_state);
    EnumBattleState GetBattleState() const { return m_battle_state; }
    void SetBattleState(EnumBattleState battle_state);
    bool IsDecided() const { return m_battle_state > EnumBattleState::Start; }
    void Start();           // ignored once the battle is decided
    void StartBySending();  // only the first troops or skill start the battle
    void BeginFight();      // starts the battle and its units, also after a result
    void ConfirmEnter();    // tells the scripts once that it was entered
    void Quit();            // loses, unless it is decided

    int GetFrame() const { return m_frame; }
    void PauseGame();
    void ResumeGame();

    int DelayHideEffect(engine::Transform& trans, float delay_time);
    bool StopHideEffectCo(int index);

    // By its scene, in each frame.
    void UpdateBattle();
    void LateUpdateBattle();

    void Destroyed() override;

  private:
    void InitAStarMap(int map_id);
    void OpenWays();  // ties the map to its graph, which exists only while the scene is shown
    void RemoveAStarMap();
    void ReadCameraSizes();

    void ScaleBars();
    void HideDueEffects();
    void Decide();
    void NotifyLastBuilding();

    void GameWin();
    void GameLose();
    static void ShowSimulatorResult(const char* text);
    void SendAttackersBack();
    void TellRetreat(int frame);
    void TellResult(double delay);

    // A raw pointer: the scene is a component of the same object, so it stays valid as long as this does,
    // also in a call during which a script has destroyed both.
    BattleSceneMgr* m_scene = nullptr;
    bool m_is_over = false;

    std::shared_ptr<AStarMap> m_solider_astar_map;
    std::string m_astar_asset_path;
    engine::Ref<engine::SceneObject> m_astar_go;
    bool m_is_field_without_ways = false;
    std::vector<Grid*> m_change_to_walkable_grid_list;

    EnumSceneState m_scene_state = EnumSceneState::Detect;
    EnumBattleState m_battle_state = EnumBattleState::NotStart;
    int m_frame = 0;
    bool m_confirm_dungeon_rpg_enter = false;
    bool m_has_send_troop_or_skill = false;
    bool m_has_notify_only_main_building_alive = false;

    // Game time stands still while there is one.
    struct Pause {
        Pause();
        ~Pause();
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;
    };
    std::optional<Pause> m_pause;

    int m_camera_default_size = 0;
    int m_camera_min_size = 0;
    float m_camera_last_size = 0;

    // Effects that are shown for a while. Every blow shows some, so they are many.
    struct PendingHide {
        int ticket;
        double due;  // game time
        engine::Ref<engine::Transform> shown;
    };
    std::vector<PendingHide> m_delay_hide_effect_co_dic;  // by rising ticket
    int m_delay_hide_effect_co_index = 1;
};

}  // namespace game
