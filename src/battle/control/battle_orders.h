/*
 * Declares what sends orders and events to the units of one battle. It keeps no unit lists of its
 * own but reads them from the Battle at each call, so that battle must outlive it.
 */
#pragma once

#include "platform/engine/math.h"
#include "platform/engine/reference.h"

namespace game {

class AICharacterBase;
class AISkillSignal;
class Battle;
class Grid;

// What the signal flare orders, and what structures hear of the battle.
class BattleOrders {
  public:
    explicit BattleOrders(const Battle& battle) : m_battle(battle) {}

    engine::Ref<AISkillSignal> m_current_signal;

    void NotifySignalToGround(const Grid& target, int range) const;
    // Static, since it needs nothing from the battle: a single troop can be given the order by
    // itself.
    static void NotifySignalToGroundSingle(const Grid& target, AICharacterBase& troop, int range);
    void NotifySignalToBuilding(AICharacterBase& target) const;
    static void NotifySignalToBuildingSingle(AICharacterBase& target, AICharacterBase& troop);
    void NotifySignalEnd() const;

    void NotifyWarehouseStopDrop() const;
    void NotifyTreeShake(engine::Vector3 location, float duration) const;
    void NotifyGeneralTower3Open() const;
    void NotifyGeneralTower3Close() const;

  private:
    const Battle& m_battle;
};

}  // namespace game
