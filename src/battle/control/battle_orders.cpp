/*
 * Passes orders and events of the battle on to the units they concern. A signal gives the
 * attackers a place or a building as their goal, but only those whose TakesOrders holds; it ends
 * their present state and raises IsInSignal, which NotifySignalEnd lowers again. Buildings, bushes
 * and towers are told of events through the same ForEach.
 */
#include "battle/control/battle_orders.h"

#include "battle/control/battle.h"
#include "battle/control/battle_units.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"

namespace game {

using State = EnumAICharacterState;

namespace {

void GoIdle(AICharacterBase& troop) {
    troop.PreForceChangeState();
    troop.SetCurState(State::Idle);
    troop.PreIdle();
    // Replaces the destination of an earlier order, which would otherwise outlast the change to
    // Idle.
    troop.SetMoveToPos(AICharacterBase::InvalidPos);
}

// The list by value: a unit may leave it in any call.
template <class Unit, class Work>
void ForEach(std::vector<engine::Ref<Unit>> units, Work work) {
    for (const auto& unit : units)
        if (unit) work(*unit);
}

}  // namespace

void BattleOrders::NotifySignalToGround(const Grid& target, int range) const {
    ForEach(m_battle.targets.m_attacker_troop_list,
            [&](AICharacterTroop& troop) { NotifySignalToGroundSingle(target, troop, range); });
}

void BattleOrders::NotifySignalToGroundSingle(const Grid& target, AICharacterBase& troop, int range) {
    if (!troop.TakesOrders()) return;
    troop.PreForceChangeState();
    troop.SetCurState(State::Move);
    // Place, distance and target are complete before PreMove runs the entry step of the new state.
    troop.SetMoveToPos(target.Pos);
    troop.SetMoveDistance(static_cast<float>(range));
    // Having no target is also what lets NotifySignalEnd send the troop back to Idle, unless it
    // has found one by then.
    troop.SetAttackTarget(nullptr);
    troop.PreMove();
    troop.IsInSignal = true;
}

void BattleOrders::NotifySignalToBuilding(AICharacterBase& target) const {
    ForEach(m_battle.targets.m_attacker_troop_list,
            [&](AICharacterTroop& troop) { NotifySignalToBuildingSingle(target, troop); });
}

void BattleOrders::NotifySignalToBuildingSingle(AICharacterBase& target, AICharacterBase& troop) {
    if (!troop.TakesOrders()) return;
    GoIdle(troop);
    troop.SetMoveDistance(0);
    // Set after GoIdle, so that leaving the old state can't undo it. The troop is left in Idle
    // with a target, not in Move.
    troop.SetAttackTarget(&target);
    troop.IsInSignal = true;
}

void BattleOrders::NotifySignalEnd() const {
    ForEach(m_battle.targets.m_attacker_troop_list, [](AICharacterTroop& troop) {
        if (!troop.TakesOrders()) return;
        // A troop with a target keeps its state and destination, so the end of the signal doesn't
        // break off its attack.
        if (!troop.GetAttackTarget()) {
            GoIdle(troop);
            troop.SetAttackTarget(nullptr);
        }
        troop.IsInSignal = false;
    });
}

void BattleOrders::NotifyWarehouseStopDrop() const {
    ForEach(m_battle.targets.m_defender_building_list, [](AICharacterBuilding& building) {
        if (building.BuildingType == EnumAIBuildingType::Warehouse) building.WarehhouseStopDrop();
    });
}

void BattleOrders::NotifyTreeShake(engine::Vector3 location, float duration) const {
    ForEach(m_battle.targets.m_defender_bush_list,
            [&](AICharacterBush& bush) { bush.ExplodeShake(location, duration); });
}

// Towers open at the speed from the configuration, but close at a fixed speed of 1.
void BattleOrders::NotifyGeneralTower3Open() const {
    const float speed = m_battle.Config().general_tower3_attack_open_close_speed;
    ForEach(m_battle.targets.m_defender_tower_list,
            [&](AICharacterTower& tower) { tower.GeneralTower3Open(speed); });
}

void BattleOrders::NotifyGeneralTower3Close() const {
    ForEach(m_battle.targets.m_defender_tower_list,
            [](AICharacterTower& tower) { tower.GeneralTower3Close(1); });
}

}  // namespace game
