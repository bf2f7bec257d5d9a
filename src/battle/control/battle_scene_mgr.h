#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "battle/control/battle_states.h"
#include "battle/control/unit_lists.h"
#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "platform/engine/value.h"

namespace engine {
class Camera;
}  // namespace engine

namespace game {

class AICharacterBase;
class AICharacterBuilding;
class AICharacterLandMine;
class AICharacterTower;
class AICharacterTroop;
class AICharacterWall;
class AISkillSignal;
class AStarMap;
class Battle;
class BloodBarMgr;
class CommandNumMgr;
class Grid;
class JSONObject;
class RTSBattleSceneManager;

struct BattleBrief;
struct RTSBattleBuilding;
struct RTSBattleConfig;
struct RTSSkillInfo;

// The scene of battles, one after the other: what scripts, messages and units know of them. The scripts
// command it over the message bus; the units ask it for targets and tell it what happens to them. It hands
// all this on to the battle that is on.
class BattleSceneMgr : public engine::Component {
  public:
    template <class Unit>
    using UnitList = game::UnitList<Unit>;
    using TypeSet = game::TypeSet;
    using UnitsByRange = game::UnitsByRange;
    using UnitsByType = game::UnitsByType;

    static constexpr int WallLayer = 13;
    static constexpr const char* Commander3DPath = "UI/Scene/RTSBattle/commander3d/";

    static inline engine::Ref<BattleSceneMgr> Instance;
    // On a test scene without the scripts' battle screens.
    static inline bool IsSimulator = false;

    BattleSceneMgr();
    ~BattleSceneMgr() override;

    // Set in the scene. The first four belong to the test panel.
    engine::Ref<engine::SceneObject> m_ui_root;
    engine::Ref<engine::Component> m_troop_drop_down;
    engine::Ref<engine::Component> m_skill_drop_down;
    engine::Ref<engine::Component> m_troop_num_input;
    engine::Ref<BloodBarMgr> BloodBarMgr_;
    engine::Ref<CommandNumMgr> CommandNumMgr_;
    std::shared_ptr<RTSBattleConfig> BattleConfig;  // the usual values until the scene is switched on

    // The battle that is on, or a new one that nothing has been said of yet.
    Battle& Current() const;
    BattleBrief& Brief() const { return *m_brief; }
    const std::shared_ptr<AStarMap>& NavigateMap() const;
    engine::SceneObject* EffectRoot() const { return m_effect_root.Get(); }
    engine::SceneObject* BattleBulletRoot() const { return m_battle_bullet_effect.Get(); }
    const engine::Camera* Camera() const;
    void ShowDispatchAreas(bool shown) const;

    // Life of a battle. Init begins the next one when there is one already.
    void Init();
    void Uninit();
    void InitScene(int map_id);
    EnumSceneState GetSceneState() const;
    void SetSceneState(EnumSceneState scene_state);
    EnumBattleState GetBattleState() const;
    void SetBattleState(EnumBattleState battle_state);
    bool IsRTSBattleStartAndNotWin() const { return GetBattleState() == EnumBattleState::Start; }
    // Frames since the battle began. Units time their periodic checks by it instead of the engine's frame
    // count, so that the same seed gives the same battle.
    int GetFrame() const;
    static void GameEnd(bool is_win);
    int GetCurFloorId() const;

    // Units come to the field. Gives the new unit's transform, or none when it can't be made.
    engine::Transform* SendTroops(engine::Vector3 pos, int troop_id, int troop_num, bool is_attacker,
                                  engine::Vector3 meeting_point, int pos_index);
    engine::Transform* GetCommanderTransByPosIndex(int pos_index) const;
    static int GetCommanderAiID(int pos_index, bool is_attacker);
    int GetAssignedID() { return m_ai_id++; }
    // For the loader of a level: InitBuildingAI for each structure, then DivideBuilding once.
    void InitBuildingAI(engine::SceneObject& go, int building_id, bool is_attacker,
                        const RTSBattleBuilding& building_info);
    void DivideBuilding();

    // Who is on the field.
    const UnitList<AICharacterTroop>& GetMyAttackerTroop() const;
    const UnitList<AICharacterTroop>& GetDefendTroop() const;
    const UnitList<AICharacterTower>& GetTowerList() const;
    const UnitList<AICharacterBuilding>& GetBuildingList() const;
    const UnitList<AICharacterWall>& GetWallList() const;
    const UnitList<AICharacterLandMine>& GetLandMine() const;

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
    Grid* FindNearestPlaceTombGrid(AICharacterBase& ai);
    engine::Vector3 FindNonTombstoneGrid(int a, int y0) const { return {}; }

    void UpdateAttackerAliveNum(AICharacterBase& ai);

    // The cells of a fallen structure: open from the end of this frame's updates.
    void SetSoliderAStarMapWalkable(const std::vector<Grid*>& grids);

    // Skills and their price.
    RTSSkillInfo* GetSkillInfo(int skill_id);
    void InitSkill(engine::SceneObject& go, int type, int skill_id);
    void AddCommandPoint(int command, engine::SceneObject& go) const;
    int GetCurCommandPoint() const;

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

    void CloseInvestigateEffect();
    void PlaySendTroopAnimation(engine::Vector3, int, int, bool) {}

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
    // The battle that it has begun; none when a script has left it meanwhile.
    Battle* Begin();
    static const std::pair<const char*, void (BattleSceneMgr::*)(const engine::Table&)> kCommands[28];
    // Leaves the battle and obeys no more: the scene ends, or another one has come.
    void StepDown();
    void TestStart();
    void ReadDifficulty(const JSONObject& entry);

    mutable engine::Ref<Battle> m_battle;  // made when first asked for
    std::unique_ptr<BattleBrief> m_brief;
    int m_ai_id = 100000;  // away from the commanders' numbers, which come from their places
    bool m_is_listening = false;

    engine::Ref<engine::Camera> m_camera;
    engine::Ref<RTSBattleSceneManager> m_scene_mgr;
    engine::Ref<engine::SceneObject> m_effect_root;
    engine::Ref<engine::SceneObject> m_battle_bullet_effect;
};

}  // namespace game
