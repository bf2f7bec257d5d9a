#include "battle/skills/strike_skills.h"

#include <algorithm>

#include "audio_fx/motion/scale_particles.h"
#include "battle/control/battle.h"
#include "battle/control/battle_units.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/battle_util.h"
#include "battle/show/battle_notices.h"
#include "battle/show/rts_effect_mgr.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/json/json.h"

namespace game {

using Type = EnumAICharacterType;

namespace {

constexpr int kShakes = 20;
constexpr float kShakeTime = 1;

enum Coefficient { kAgainstSolider, kAgainstTank, kAgainstPlane, kAgainstRocket, kAgainstStructure, kNone };

// Riders have no coefficient: strikes don't hurt them.
Coefficient CoefficientFor(Type type) {
    switch (type) {
        case Type::Solider:
            return kAgainstSolider;
        case Type::Tank:
        case Type::ArmoredVehicle:
            return kAgainstTank;
        case Type::Plane:
            return kAgainstPlane;
        case Type::Rocket:
            return kAgainstRocket;
        case Type::Tower:
        case Type::Building:
        case Type::Wall:
            return kAgainstStructure;
        default:
            return kNone;
    }
}

}  // namespace

int StrikeSkill::CalDamage(Type type, const AICharacterBase& ai) const {
    const size_t kind = CoefficientFor(type);
    if (kind >= m_values.coefficients.size()) return 0;
    float damage = m_values.coefficients[kind] * static_cast<float>(m_values.value);
    if (kind == kAgainstStructure) damage = std::max(0.0f, damage * (1 - ai.values.skill_damage_reduction));
    constexpr float kMost = 2e9f;
    return static_cast<int>(std::clamp(damage, -kMost, kMost));
}

void StrikeSkill::Hit(AICharacterBase& unit, Type type) {
    unit.OnAttacked(CalDamage(type, unit), EnumAttackType::None, unit.FindNearestHittedPoint(&GetTransform()),
                    {}, nullptr);
}

void StrikeSkill::ShakeCamera() {
    BattleUtil::ShakeCamera(BattleUtil::CameraShakeDefaultStrength, kShakes, kShakeTime);
}

void StrikeSkill::Strike(engine::Vector3 center) {
    if (!IsAtWork()) return;
    m_battle->orders.NotifyTreeShake(center, m_battle->Config().tree_shake_time);
    // Lists by value: units leave them when they die.
    const auto each = [&](const auto units, const auto& work) {
        for (const auto& unit : units)
            if (unit && IsAtWork() && BattleUtil::IsCircleIntersectRect(center, m_values.range, *unit))
                work(*unit);
    };
    const BattleTargets& targets = m_battle->targets;
    each(targets.m_defender_tower_list, [&](AICharacterBase& tower) { Hit(tower, Type::Tower); });
    each(targets.m_defender_troop_list, [&](AICharacterBase& troop) {
        const Type type = troop.GetCharacterType();
        Hit(troop, type);
        if (engine::Transform* shadow = troop.GetShadowTrans())
            RTSEffectMgr::GetEffect("bomb_decrease_troop_damage_" + std::to_string(static_cast<int>(type)),
                                    &shadow->Owner(), true);
    });
    each(targets.m_defender_wall_list, [&](AICharacterBase& wall) { Hit(wall, Type::Wall); });
    each(targets.m_defender_building_list, [&](AICharacterBase& building) { Hit(building, Type::Building); });
    each(targets.m_defender_landmine_list, [&](AICharacterBase& mine) {
        if (mine.IsDead()) return;
        mine.SetCurState(EnumAICharacterState::Die);
        mine.PreDie(nullptr);
    });
}

void AISkillCannon::StartEffect() {
    ShowOwnEffect();
    if (m_effect) {
        ScaleParticles::AddScaleParticleComp(m_effect.Get());
        ScaleParticles::Scale(m_effect.Get(), m_values.scale);
    }
    m_values.duration = RTSEffectMgr::GetEffectDuration(m_effect_name);
    ActLater("DoDamage", RTSEffectMgr::GetEffectDelay(m_effect_name), &AISkillCannon::DoDamage);
}

void AISkillCannon::DoDamage() {
    ShakeCamera();
    Strike(Center());
}

void AISkillMissle::Begin() {
    m_battle->IsHellFireMissleGoing = true;
    StartEffect();
}

void AISkillMissle::StartEffect() {
    m_is_listening = true;
    MsgManager::AddListener("RTSBattle:action_hellfire_missile_fire",
                            Messenger::TableCallback(this, &AISkillMissle::DoDamage));
    const engine::Vector3 place = GetTransform().Position();
    JSONObject message(JSONObject::Type::OBJECT);
    message.AddField("x", place.x);
    message.AddField("y", place.y);
    message.AddField("z", place.z);
    MsgManager::BroadcastToLua("MissileControlMain:action_open", message.ToString());
}

void AISkillMissle::DoDamage(const engine::Table& message) {
    const engine::Value& target = message["target_position"];
    if (!IsAtWork() || target.IsNone() || !target.Is<engine::Vector3>()) return;
    const auto place = target.As<engine::Vector3>();
    StopListening();  // it strikes once
    ShakeCamera();
    if (!IsAtWork()) return;  // a script that heard of it has left the battle
    ShowOwnEffect();
    if (m_effect) m_effect->GetTransform().SetPosition(place);
    Strike(place);
    ActLater("EndSkill", RTSEffectMgr::GetEffectDuration(m_effect_name), &AISkillMissle::EndSkill);
}

void AISkillMissle::StopListening() {
    if (!std::exchange(m_is_listening, false) || !Manager::GetManagerObj()) return;
    MsgManager::RemoveListener("RTSBattle:action_hellfire_missile_fire",
                               Messenger::TableCallback(this, &AISkillMissle::DoDamage));
}

void AISkillMissle::OnEndSkill() {
    m_battle->IsHellFireMissleGoing = false;
    StopListening();
}

void AISkillMissle::Destroyed() {
    AISkillBase::Destroyed();
    StopListening();
}

}  // namespace game
