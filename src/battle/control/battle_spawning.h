#pragma once

#include <map>
#include <vector>

#include "battle/control/battle_entries.h"
#include "battle/control/unit_lists.h"
#include "platform/engine/math.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace game {

class AICharacterBase;
class Battle;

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

    void AddPlaces(const SpawnPlaces& places);  // with a marker at each of the player's
    const SpawnPlaces& Places() const { return m_places; }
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

  private:
    void InitTroopAI(engine::SceneObject& go, int troop_id, bool is_attacker, engine::Vector3 initial,
                     engine::Vector3 meeting_point, int pos_index);
    void PlaceCommander(int pos_index, engine::Ref<Transform> model);

    Battle& m_battle;
    SpawnPlaces m_places;
    std::vector<engine::Ref<Transform>> m_preview_effect_list;
    std::map<int, engine::Ref<Transform>> m_self_pos_index_commander_dict;
};

}  // namespace game
