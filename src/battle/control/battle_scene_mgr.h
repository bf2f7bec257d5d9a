#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "battle/control/battle_entries.h"
#include "platform/engine/component.h"
#include "platform/engine/curve.h"
#include "platform/engine/math.h"
#include "platform/engine/value.h"

namespace engine {
class Camera;
}  // namespace engine

namespace game {

class AICharacterBase;
class AICharacterBuilding;
class AICharacterBush;
class AICharacterLandMine;
class AICharacterOilDrum;
class AICharacterTower;
class AICharacterTroop;
class AICharacterWall;
class AISkillSignal;
class AStarMap;
class BloodBarMgr;
class CommandNumMgr;
class Grid;
class RTSBattleSceneManager;
class RTSTransport;

struct RTSBattleBuilding;
struct RTSBattleCommanderInfo;
struct RTSBattleConfig;
struct RTSBattleTroop;
struct RTSPatrolRoutine;

enum class EnumAICharacterType : int32_t;

// What the player is doing.
enum class EnumSceneState : int {
    Detect = 0,     // looks at the defences
    SendTroop = 1,  // places troops
    Normal = 2,     // has a skill in hand
};

enum class EnumBattleState : int { NotStart = 0, Start = 1, Win = 2, Lose = 3, Retreat = 4 };

// A battle: its units, its field, who wins. The scripts command it over the message bus; the units ask it
// for targets and tell it what happens to them.
//
// Units may die, leave their list or be destroyed in any call that reaches them: a loop that calls units
// walks a copy of their list.
class BattleSceneMgr : public engine::Component {
  public:
    template <class Unit>
    using UnitList = std::vector<engine::Ref<Unit>>;
    using TypeSet = std::set<EnumAICharacterType>;
    // By attack range.
    using UnitsByRange = std::map<int, UnitList<AICharacterBase>>;
    using UnitsByType = std::map<EnumAICharacterType, UnitList<AICharacterBase>>;

    static constexpr int WallLayer = 13;
    static constexpr const char* Commander3DPath = "UI/Scene/RTSBattle/commander3d/";

    static inline engine::Ref<BattleSceneMgr> Instance;
    // On a test scene without the scripts' battle screens.
    static inline bool IsSimulator = false;

    // Set in the scene. The first four belong to the test panel.
    engine::Ref<engine::SceneObject> m_ui_root;
    engine::Ref<engine::Component> m_troop_drop_down;
    engine::Ref<engine::Component> m_skill_drop_down;
    engine::Ref<engine::Component> m_troop_num_input;
    engine::Ref<BloodBarMgr> BloodBarMgr_;
    engine::Ref<CommandNumMgr> CommandNumMgr_;
    std::shared_ptr<RTSBattleConfig> BattleConfig;
    // Kinds of attacking units whose first target has been pointed out to the player.
    TypeSet m_selected_target_ai_type_set;
    // A missile is being aimed: taps on the scene mean nothing else.
    bool IsHellFireMissleGoing = false;

    const std::shared_ptr<AStarMap>& NavigateMap() const { return m_solider_astar_map; }
    engine::SceneObject* EffectRoot() const { return m_effect_root.Get(); }
    engine::SceneObject* BattleBulletRoot() const { return m_battle_bullet_effect.Get(); }

    // Life of a battle.
    void Init();
    void Uninit();
    void InitScene(int map_id);
    EnumSceneState GetSceneState() const { return m_scene_state; }
    void SetSceneState(EnumSceneState scene_state);
    EnumBattleState GetBattleState() const { return m_battle_state; }
    void SetBattleState(EnumBattleState battle_state);
    bool IsRTSBattleStartAndNotWin() const { return m_battle_state == EnumBattleState::Start; }
    // Frames since the battle began. Units time their periodic checks by it instead of the engine's frame
    // count, so that the same seed gives the same battle.
    int GetFrame() const { return m_frame; }
    void GameEnd(bool is_win);
    void PauseGame();
    void ResumeGame();
    bool IsPaused() const { return m_paused; }
    void DelayTime(float time, std::function<void()> callback);
    int GetCurFloorId() const { return m_floor_id; }

    // Units come to the field. Gives the new unit's transform, or none when it can't be made.
    engine::Transform* SendTroops(engine::Vector3 pos, int troop_id, int troop_num, bool is_attacker,
                                  engine::Vector3 meeting_point, int pos_index);
    engine::Transform* GetCommanderTransByPosIndex(int pos_index) const;
    static int GetCommanderAiID(int pos_index, bool is_attacker);
    int GetAssignedID() { return m_ai_id++; }
    void InitBuildingAI(engine::SceneObject& go, int building_id, bool is_attacker,
                        const RTSBattleBuilding& building_info);
    void DivideBuilding();
    engine::Vector3 GetLandingPoint(engine::Vector3 meeting_point, EnumAICharacterType type) const;
    std::vector<Grid*> TransfromPatrolRoutineToGridList(const RTSPatrolRoutine&) const { return {}; }

    // Who is on the field.
    const UnitList<AICharacterTroop>& GetMyAttackerTroop() const { return m_attacker_troop_list; }
    const UnitList<AICharacterTroop>& GetDefendTroop() const { return m_defender_troop_list; }
    const UnitList<AICharacterTower>& GetTowerList() const { return m_defender_tower_list; }
    const UnitList<AICharacterBuilding>& GetBuildingList() const { return m_defender_building_list; }
    const UnitList<AICharacterWall>& GetWallList() const { return m_defender_wall_list; }
    const UnitList<AICharacterLandMine>& GetLandMine() const { return m_defender_landmine_list; }

    // The nearest living opponent with a free attack point for this unit.
    AICharacterBase* FindTarget(AICharacterBase& attacker, const TypeSet& excluded = {});
    // Improves the caller's best candidate with the attacking troops in range.
    void BuildingFindNearestTarget(AICharacterBase& attacker, int attack_range, float& min_distance_sqr,
                                   AICharacterBase*& min_distance_ai, const TypeSet& excluded = {});
    // A tank inside the bush.
    AICharacterBase* FindBushTarget(AICharacterBase& bush);
    AICharacterBase* FindEnemyBuilding(const Grid& centre, int range);
    // Those of the target's side and height that splash damage reaches.
    UnitList<AICharacterBase> FindRangeTargetList(AICharacterBase& target, int range, engine::Vector3 origin);
    UnitList<AICharacterBase> FindRangeTargetListLandMine(AICharacterBase& mine, int range);
    UnitsByType FindMovingAttackMeEnemies(AICharacterBase& me);
    // Those that aim at this unit from one of its attack points. Valid until the next call.
    UnitsByRange& FindOccupyingMyAtkPointEnemies(AICharacterBase& me);
    void RecycleOccupyingAtkPointEnemyList();

    // Tombstones. A cell that is given out is taken from then on.
    bool IsGridCanPlaceTomb(const Grid& grid) const;
    Grid* FindNearestPlaceTombGrid(AICharacterBase& ai);
    engine::Vector3 FindNonTombstoneGrid(int a, int y0) const { return {}; }

    // What the player brought.
    RTSTroopInfo* GetTroopInfo(int troop_id);
    RTSSkillInfo* GetSkillInfo(int skill_id);
    bool HasNotSentTroop() const;
    void UpdateAttackerAliveNum(AICharacterBase& ai);

    // The cells of a fallen structure: open from the end of this frame's updates.
    void SetSoliderAStarMapWalkable(const std::vector<Grid*>& grids);

    // Skills and their price.
    void InitSkill(engine::SceneObject& go, int type, int skill_id);
    void AddCommandPoint(int command, engine::SceneObject& go);
    int GetCurCommandPoint() const { return m_command_point; }

    // Orders of the signal flare.
    AISkillSignal* GetCurrentSignal() const;
    void SetCurrentSignal(AISkillSignal* signal);
    void NotifySignalToGround(const Grid& target, int range);
    void NotifySignalToGroundSingle(const Grid& target, AICharacterBase& troop, int range);
    void NotifySignalToBuilding(AICharacterBase& target);
    void NotifySignalToBuildingSingle(AICharacterBase& target, AICharacterBase& troop);
    void NotifySignalEnd();

    // Messages to the structures.
    void NotifyWarehouseStopDrop();
    void NotifyTreeShake(engine::Vector3 location, float duration);
    void NotifyGeneralTower3Open();
    void NotifyGeneralTower3Close();

    // Hides an object after some game time. StopHideEffectCo takes the ticket back; false when it is too
    // late.
    int DelayHideEffect(engine::Transform& trans, float delay_time);
    bool StopHideEffectCo(int index);

    // Rows of troops, one behind the other. Sparse is the number of cells from one to the next.
    static std::vector<engine::Vector3> GetSendTroopPosList(engine::Vector3 click_pos, engine::Vector3 dir,
                                                            int troop_num, int sparse, int column);
    void PreloadAssets() const;

    void CloseInvestigateEffect();
    void PlaySendTroopAnimation(engine::Vector3, int, int, bool, const RTSPatrolRoutine*,
                                const RTSBattleTroop*) {}

    // Commands of the scripts. Each payload holds its JSON text in "str".
    void OnSceneLoaded(const engine::Table& message);
    void OnSceneClicked(const engine::Table& message);
    void action_enter_detect(const engine::Table& message);
    void action_enter_attack(const engine::Table& message);
    void action_troop_clicked(const engine::Table& message);
    void action_skill_clicked(const engine::Table& message);
    void action_quit(const engine::Table& message);
    void action_battle_start_countdown_end(const engine::Table& message);
    void action_battle_end_countdown_end(const engine::Table& message);
    void action_add_command_num(const engine::Table& message);
    void on_scale_start(const engine::Table& message);
    void on_drag_start(const engine::Table& message);
    void action_investigate_close(const engine::Table& message);
    void action_pause_game(const engine::Table& message);
    void action_resume_game(const engine::Table& message);
    void action_guide_circle_effect(const engine::Table& message);
    void action_click_send_troop_area_circle_effect(const engine::Table& message);
    void action_destroy_send_troop_area_circle_effect(const engine::Table& message);
    void action_init_troop_pos(const engine::Table& message);
    void action_send_troop_btn(const engine::Table& message);
    void action_quit_scene(const engine::Table& message);
    void action_parse_commander_info(const engine::Table& message);
    void action_create_commander(const engine::Table& message);
    void action_battle_begin(const engine::Table& message);
    void action_remove_preview_effect(const engine::Table& message);
    void action_delete_commander(const engine::Table& message);
    void action_change_commander_pos_index(const engine::Table& message);
    void action_set_test(const engine::Table& message);

    void Created() override;
    void Update() override;
    void LateUpdate() override;
    void Destroyed() override;

  private:
    // Where a commander comes to the field. Entry 0 of each list stands for no place.
    struct Place {
        engine::Vector3 position;
        engine::Quaternion rotation;
    };
    static std::vector<Place> ReadPlaces(const JSONObject& list);

    // Set-up.
    void LoadShakeCurve(const char* effect, engine::AnimationCurve BattleSceneMgr::*curve);
    void ReadCameraSizes();
    void InitAStarMap(int map_id);
    void RemoveAStarMap();
    void TestStart();
    void ReadDifficulty(const JSONObject& entry);
    // False when the battle of that number has been left: a script may do so on any message it receives.
    bool StillIn(int battle) const { return battle == m_battle_number; }

    // Units.
    engine::Transform* LoadTroop(const Place& place, int troop_id, bool is_attacker,
                                 engine::Vector3 meeting_point, int pos_index);
    void InitTroopAI(engine::SceneObject& go, int troop_id, bool is_attacker, engine::Vector3 initial,
                     engine::Vector3 meeting_point, int pos_index);
    const RTSBattleCommanderInfo* GetCommanderInfo(int troop_id) const;
    void PlaceCommander(int pos_index, engine::Ref<engine::Transform> model);
    template <class Work>
    void ForAllUnits(Work work) const;
    AICharacterBase* AddStructure(engine::SceneObject& go, EnumAICharacterType type, int building_id,
                                  bool is_main_base, bool shoots_in_curves);
    const UnitList<AICharacterTroop>& OpponentsOf(const AICharacterBase& unit) const;

    // Each frame.
    void ScaleBars();
    void HideDueEffects();
    void Decide();
    void NotifyLastBuilding();

    // The end.
    void GameWin();
    void GameLose();
    engine::Step Retreat();
    void SendAttackersBack();
    bool AreCarriersDone() const;
    void ShowSimulatorResult(const char* text);

    // Taps.
    void DropTroops(engine::Vector3 point);
    void RejectTap(engine::Vector3 point);
    void Investigate(engine::Transform* collider);
    void ShowClickCircle(const char* effect, engine::Vector3 point);
    void ReplayCircleEffect();
    void ReleaseSkill(engine::Vector3 click_position);
    void StartBySending();  // the first troops or skill begin the battle
    void ConfirmEnter();    // tells the scripts once that it was entered

    static const std::pair<const char*, void (BattleSceneMgr::*)(const engine::Table&)> kCommands[28];

    UnitList<AICharacterBase> m_defend_building_list;
    UnitList<AICharacterTroop> m_attacker_troop_list;
    UnitList<AICharacterTroop> m_defender_troop_list;
    UnitList<AICharacterTower> m_defender_tower_list;
    UnitList<AICharacterBuilding> m_defender_building_list;
    UnitList<AICharacterWall> m_defender_wall_list;
    UnitList<AICharacterLandMine> m_defender_landmine_list;
    UnitList<AICharacterOilDrum> m_defender_oildrum_list;
    UnitList<AICharacterBush> m_defender_bush_list;
    engine::Ref<AICharacterBase> m_main_base_building;
    UnitList<RTSTransport> m_transport_list;

    std::shared_ptr<AStarMap> m_solider_astar_map;
    std::string m_astar_asset_path;
    engine::Ref<engine::SceneObject> m_astar_go;
    std::vector<bool> m_tomb_data;  // by cell: carries a tombstone
    std::vector<Grid*> m_change_to_walkable_grid_list;

    EnumSceneState m_scene_state = EnumSceneState::Detect;
    EnumBattleState m_battle_state = EnumBattleState::NotStart;
    int m_battle_number = 0;  // counts the battles that were left
    int m_frame = 0;
    bool m_paused = false;
    int m_select_troop_id = -1;
    int m_select_skill_id = -1;
    int m_command_point = 0;
    int m_ai_id = 100000;  // away from the commanders' numbers, which come from their places
    int m_floor_id = 0;
    std::string m_battle_key;
    bool m_confirm_dungeon_rpg_enter = false;
    bool m_has_send_troop_or_skill = false;
    bool m_has_send_troop = false;
    bool m_has_notify_only_main_building_alive = false;
    bool m_is_sea_island_floor = false;
    int m_sea_island_building_lv = 0;  // the level of all structures there
    int m_field_id = 0;
    engine::Ref<AISkillSignal> m_current_signal;
    std::vector<RTSTroopInfo> m_troop_info_list;
    std::vector<RTSSkillInfo> m_skill_info_list;

    std::vector<Place> m_self_places;
    std::vector<Place> m_enemy_places;
    std::vector<int> m_enemy_id_list;
    // Entry i belongs to commander i + 1. Kept from battle to battle.
    std::optional<std::vector<RTSBattleCommanderInfo>> m_commander_info_list;
    std::vector<engine::Ref<engine::Transform>> m_preview_effect_list;
    std::map<int, engine::Ref<engine::Transform>> m_self_pos_index_commander_dict;

    UnitsByRange m_occupying_atk_point_enemies;
    std::vector<UnitList<AICharacterBase>> m_ai_list_pool;

    engine::Ref<engine::Camera> m_camera;
    int m_camera_default_size = 0;
    int m_camera_min_size = 0;
    float m_camera_last_size = 0;
    engine::Ref<RTSBattleSceneManager> m_scene_mgr;
    engine::Ref<engine::SceneObject> m_effect_root;
    engine::Ref<engine::SceneObject> m_battle_bullet_effect;
    engine::Ref<engine::SceneObject> m_investigate_effect;
    engine::Ref<engine::SceneObject> m_circle_effect;
    int m_circle_number = 0;       // of the last one asked for or removed
    int m_investigate_number = 0;  // the same
    engine::AnimationCurve m_tree_shake_vector;
    engine::AnimationCurve m_tree_shake_uspeed;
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
