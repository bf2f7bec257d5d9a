#pragma once

#include <map>
#include <vector>

#include "battle/control/battle_entries.h"
#include "battle/control/unit_lists.h"
#include "platform/engine/curve.h"
#include "platform/engine/math.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace game {

class AICharacterBase;
class Battle;
struct RTSBattleBuilding;

// Where commanders come to the field. Entry 0 of each list stands for no place.
struct SpawnPlaces {
    struct Place {
        engine::Vector3 position;
        engine::Quaternion rotation;
    };
    std::vector<Place> enemies;
    std::vector<Place> own;
    std::vector<int> enemy_ids;  // who comes to each of the enemies' places

    void Append(const SpawnPlaces& more);
};

// Brings structures and commanders to the field, and moves the player's commanders there before the fight.
class BattleSpawning {
  public:
    using Transform = engine::Transform;

    explicit BattleSpawning(Battle& battle) : m_battle(battle) {}

    // With a marker at each of the player's places. What is said when the field is there already is for the
    // next battle, too.
    void AddPlaces(const SpawnPlaces& places);
    const SpawnPlaces& PlacesOfNext() const { return m_said_since.own.empty() ? m_places : m_said_since; }
    void HideMarkers() const;

    void SendEnemies();
    Transform* SendTroops(engine::Vector3 pos, int troop_id, bool is_attacker, engine::Vector3 meeting_point,
                          int pos_index);
    Transform* GetCommanderTransByPosIndex(int pos_index) const;
    // These raise an error for what can't be done.
    void CreateCommander(int commander_id, int pos_index);
    void DeleteCommander(int pos_index);
    void ChangeCommanderPosIndex(int from, int to);
    void SendTestTroop();  // commander 1, beside the first enemy

    // What the player brought.
    std::vector<RTSTroopInfo> m_troop_info_list;
    RTSTroopInfo* GetTroopInfo(int troop_id);
    bool HasNotSentTroop() const;
    void UpdateAttackerAliveNum(const AICharacterBase& ai);

    void LoadShakeCurves();
    void InitBuildingAI(engine::SceneObject& go, int building_id, const RTSBattleBuilding& building_info);
    void DivideBuilding() const;

    // Rows of troops, one behind the other. Sparse is the number of cells from one to the next.
    static std::vector<engine::Vector3> GetSendTroopPosList(engine::Vector3 click_pos, engine::Vector3 dir,
                                                            int troop_num, int sparse, int column);
    static engine::Vector3 GetLandingPoint(engine::Vector3 meeting_point, EnumAICharacterType type);

  private:
    void InitTroopAI(engine::SceneObject& go, int troop_id, bool is_attacker, engine::Vector3 initial,
                     engine::Vector3 meeting_point, int pos_index);
    void PlaceCommander(int pos_index, engine::Ref<Transform> model);
    AICharacterBase* AddStructure(engine::SceneObject& go, EnumAICharacterType type, int building_id,
                                  bool is_main_base, bool shoots_in_curves) const;
    void LoadShakeCurve(const char* effect, engine::AnimationCurve BattleSpawning::*curve);

    Battle& m_battle;
    SpawnPlaces m_places;
    SpawnPlaces m_said_since;
    std::vector<engine::Ref<Transform>> m_preview_effect_list;
    std::map<int, engine::Ref<Transform>> m_self_pos_index_commander_dict;
    engine::AnimationCurve m_tree_shake_vector;
    engine::AnimationCurve m_tree_shake_uspeed;
};

}  // namespace game
