#pragma once

#include <vector>

#include "battle/field/attack_point.h"

namespace game {

class AICharacterBase;

// The places around a unit from which others attack it. Who chooses it as a target gets one at its next late
// update. When it has moved on, all get new ones.
class AttackerPlaces {
  public:
    explicit AttackerPlaces(AICharacterBase& unit);

    void Add(AICharacterBase& attacker);
    void Remove(AICharacterBase& attacker);
    bool HasPlaceFor(AICharacterBase& attacker);
    bool IsLeftBehind(int attack_range) const;  // or was never laid out
    void ReleaseAll() { m_rings.ClearAllAttackPoint(); }
    void Update();

  private:
    using Units = std::vector<engine::Ref<AICharacterBase>>;
    // Attackers that chose the unit since its last late update, by their attack range.
    struct Comers {
        int attack_range;
        Units units;
    };

    void RenewLeftBehind();
    void HandOutToComers();
    void HandOut(const Units& attackers);

    AICharacterBase& m_unit;
    AttackPointMgr m_rings;
    std::vector<Comers> m_comers;
    double m_last_check_time = 0;
};

}  // namespace game
