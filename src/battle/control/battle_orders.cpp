#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/skills/control_skills.h"

// What the signal flare orders, and what structures hear of the battle.
namespace game {

using State = EnumAICharacterState;

namespace {

void GoIdle(AICharacterBase& troop) {
    troop.PreForceChangeState();
    troop.SetCurState(State::Idle);
    troop.PreIdle();
    troop.SetMoveToPos(AICharacterBase::InvalidPos);
}

// The list by value: a unit may leave it in any call.
template <class Unit, class Work>
void ForEach(std::vector<engine::Ref<Unit>> units, Work work) {
    for (const auto& unit : units)
        if (unit) work(*unit);
}

}  // namespace

AISkillSignal* BattleSceneMgr::GetCurrentSignal() const {
    return m_current_signal.Get();
}

void BattleSceneMgr::SetCurrentSignal(AISkillSignal* signal) {
    m_current_signal = signal;
}

void BattleSceneMgr::NotifySignalToGround(const Grid& target, int range) {
    ForEach(m_attacker_troop_list,
            [&](AICharacterTroop& troop) { NotifySignalToGroundSingle(target, troop, range); });
}

void BattleSceneMgr::NotifySignalToGroundSingle(const Grid& target, AICharacterBase& troop, int range) {
    if (!troop.TakesOrders()) return;
    troop.PreForceChangeState();
    troop.SetCurState(State::Move);
    troop.SetMoveToPos(target.Pos);
    troop.SetMoveDistance(static_cast<float>(range));
    troop.SetAttackTarget(nullptr);
    troop.PreMove();
    troop.IsInSignal = true;
}

void BattleSceneMgr::NotifySignalToBuilding(AICharacterBase& target) {
    ForEach(m_attacker_troop_list,
            [&](AICharacterTroop& troop) { NotifySignalToBuildingSingle(target, troop); });
}

void BattleSceneMgr::NotifySignalToBuildingSingle(AICharacterBase& target, AICharacterBase& troop) {
    if (!troop.TakesOrders()) return;
    GoIdle(troop);
    troop.SetMoveDistance(0);
    troop.SetAttackTarget(&target);
    troop.IsInSignal = true;
}

void BattleSceneMgr::NotifySignalEnd() {
    ForEach(m_attacker_troop_list, [](AICharacterTroop& troop) {
        if (!troop.TakesOrders()) return;
        if (!troop.GetAttackTarget()) {
            GoIdle(troop);
            troop.SetAttackTarget(nullptr);
        }
        troop.IsInSignal = false;
    });
}

void BattleSceneMgr::NotifyWarehouseStopDrop() {
    ForEach(m_defender_building_list, [](AICharacterBuilding& building) {
        if (building.BuildingType == EnumAIBuildingType::Warehouse) building.WarehhouseStopDrop();
    });
}

void BattleSceneMgr::NotifyTreeShake(engine::Vector3 location, float duration) {
    ForEach(m_defender_bush_list, [&](AICharacterBush& bush) { bush.ExplodeShake(location, duration); });
}

void BattleSceneMgr::NotifyGeneralTower3Open() {
    const float speed = BattleConfig->general_tower3_attack_open_close_speed;
    ForEach(m_defender_tower_list, [&](AICharacterTower& tower) { tower.GeneralTower3Open(speed); });
}

void BattleSceneMgr::NotifyGeneralTower3Close() {
    ForEach(m_defender_tower_list, [](AICharacterTower& tower) { tower.GeneralTower3Close(1); });
}

}  // namespace game
