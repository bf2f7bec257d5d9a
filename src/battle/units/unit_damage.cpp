// What hits and heals do to a unit: see AICharacterBase.

#include <algorithm>
#include <cmath>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/reserve/ai_character_tower.h"
#include "battle/show/blood_bar.h"
#include "battle/show/command_num.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/units/ai_character_base.h"
#include "battle/units/attacker_places.h"
#include "battle/units/points.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"
#include "platform/tween/tween.h"

namespace game {

// Damage of one blow: attack times the counter coefficient, rounded down. An attack of 150 with an
// entry of 12500 gives 187.5, so 187. The target's defence plays no part. Without a target, or in
// a simulator whose units may not die, it is 0.
int AICharacterBase::DamageCalculation(const AICharacterBase* target) const {
    if (!target || (BattleSceneMgr::IsSimulator && Config().simulator_not_die)) return 0;
    return AddPoints(0, static_cast<int64_t>(
                            std::floor(GetCounterCoefficient(target) * static_cast<float>(values.attack))));
}

// Troops look into troop_counter, towers into building_counter. Kinds without a case, such as
// Rider or Wall, get 1. The target must not be null.
float AICharacterBase::GetCounterCoefficient(const AICharacterBase* target) const {
    // A list without that entry makes no difference.
    const auto entry = [](const std::vector<int>& counter, size_t index) {
        // Entries are ten-thousandths: 8000 becomes 0.8.
        return index < counter.size() ? static_cast<float>(counter[index]) / 10000 : 1.0f;
    };
    switch (target->m_character_type) {
        case EnumAICharacterType::Solider:
            return entry(values.troop_counter, 0);
        case EnumAICharacterType::Tank:
        case EnumAICharacterType::ArmoredVehicle:
            return entry(values.troop_counter, 1);
        case EnumAICharacterType::Plane:
            return entry(values.troop_counter, 2);
        case EnumAICharacterType::Rocket:
            return entry(values.troop_counter, 3);
        case EnumAICharacterType::Tower:
            break;
        default:
            return 1;
    }
    // A Tower that is no AICharacterTower gets the type 0, which matches no case, and so shares
    // the last entry with the general towers.
    const auto* tower = dynamic_cast<const AICharacterTower*>(target);
    switch (tower ? tower->GetTowerType() : EnumAIBuildingType{}) {
        case EnumAIBuildingType::SoliderTower:
            return entry(values.building_counter, 0);
        case EnumAIBuildingType::TankTower:
            return entry(values.building_counter, 1);
        case EnumAIBuildingType::PlaneTower:
            return entry(values.building_counter, 2);
        default:
            return entry(values.building_counter, 3);
    }
}

AICharacterBase::UnitList AICharacterBase::GetRangeTargetList(AICharacterBase* target, int range,
                                                              Vector3 origin) const {
    Battle* battle = GetBattle();
    return battle && target ? battle->targets.FindRangeTargetList(*target, range, origin) : UnitList();
}

// Takes the damage off, shows the hit and checks for death. An invincible unit skips all of it,
// the bar and the effect included. A damage of 0 still shows both.
void AICharacterBase::OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                                 Vector3 local_pos, AICharacterBase* attacker) {
    if (IsInvincible) return;
    // Widened before the sign is turned, so that the lowest int doesn't overflow. Hit points stop
    // at 0.
    m_current_hp = std::max(0, AddPoints(m_current_hp, -int64_t{damage}));
    // Effects would pile up on a foot soldier.
    const bool shows_one = BattleUtil::IsHuman(*this) && FindHasOnAttackedEffect();
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    if (attack_type != EnumAttackType::None && !shows_one && hitted_point && effects)
        effects->GetEffect(GetOnattackedEffectName(attack_type), &hitted_point->Owner(), true,
                           [local_pos](Transform* effect) { effect->SetLocalPosition(local_pos); });
    ShowBloodBar();
    // Comes after ShowBloodBar, because a death frees the bar; the other way round it would be
    // shown for a dead unit.
    CheckDie(attacker);
}

// OnAttacked hangs its effects under the hit points, so a child there counts as an effect still
// showing. Any other child would count as well.
bool AICharacterBase::FindHasOnAttackedEffect() const {
    return std::any_of(m_hitted_point.begin(), m_hitted_point.end(),
                       [](const Ref<Transform>& point) { return point && point->ChildCount() > 0; });
}

std::string AICharacterBase::GetOnattackedEffectName(EnumAttackType attack_type) const {
    // Indexed by EnumAttackType, so a new attack type needs its name here at the same place.
    // Cannon on Soil gives "onattacked_cannon_2".
    static constexpr const char* kNames[] = {"none", "bullet", "cannon", "laser"};
    return std::string("onattacked_") + kNames[static_cast<int>(attack_type)] + "_" +
           std::to_string(static_cast<int>(values.onattack_type));
}

engine::Transform* AICharacterBase::FindNearestHittedPoint(const Transform* attacker) const {
    return FindNearest(m_hitted_point, attacker);
}

// Empty points are skipped, and of equally near ones the first wins. The result is null when there
// is no usable point or no place.
engine::Transform* AICharacterBase::FindNearest(const std::vector<Ref<Transform>>& points,
                                                const Transform* place) {
    Transform* nearest = nullptr;
    float least = 0;
    for (const Ref<Transform>& point : points) {
        if (!point || !place) continue;
        const float distance = BattleUtil::GetSqrDistance(point->Position(), place->Position());
        if (nearest && distance >= least) continue;
        nearest = point.Get();
        least = distance;
    }
    return nearest;
}

// Falls back to the target's own transform, so callers needn't check for null.
engine::Transform* AICharacterBase::AimPointOf(const AICharacterBase& target) const {
    Transform* point = target.FindNearestHittedPoint(&GetTransform());
    return point ? point : &target.GetTransform();
}

// An offset in the hit point's own space, not a place in the world: OnAttacked sets it as the
// effect's local position.
engine::Vector3 AICharacterBase::GetRandomHittedPointPosition(int entry) const {
    const float limit = Config().GetHittedPointOffset(entry);
    const float x = engine::Random::Range(-limit, limit);
    const float y = engine::Random::Range(-limit, limit);
    return {x, y, 0};
}

// Heals up to max_hp and shows the effect only now and then. With onheal_times at 2 and the
// counter at 0, the first heal shows it, the next two only count down, and the fourth may show it
// again.
void AICharacterBase::OnHeal(int value) {
    const bool hurt = m_current_hp < values.max_hp;
    m_current_hp = std::min(AddPoints(m_current_hp, value), values.max_hp);
    if (hurt) {
        // Stays set over the heals that only count down, so the next one that may show the effect
        // does so even if the unit is whole by then.
        need_show_healed_eff = true;
        ShowBloodBar();
    }
    if (m_onheal_times != 0) {
        --m_onheal_times;
        return;
    }
    if (std::exchange(need_show_healed_eff, false))
        if (RTSEffectMgr* effects = RTSEffectMgr::Instance()) effects->GetEffect("onheal", &Owner(), true);
    m_onheal_times = Config().onheal_times;
}

void AICharacterBase::CheckDie(AICharacterBase* attacker) {
    // A unit already dead goes no further, so later hits don't pay the bonus or run PreDie a
    // second time.
    if (m_current_hp >= 1 || IsDead()) return;
    // Held as a Ref over the steps below, which reach into other units, and read again only for
    // PreDie.
    const Ref<AICharacterBase> killer = attacker;
    PreForceChangeState();
    SetCurState(State::Die);
    EndTaunt();
    SetAttackTarget(nullptr);
    if (m_attacker_places) m_attacker_places->ReleaseAll();
    PreDie(killer.Get());
}

// Settles the death with the battle and the field, then hides the unit. The killer isn't used at
// this level.
void AICharacterBase::PreDie(AICharacterBase*) {
    Battle* battle = GetBattle();
    if (battle && m_is_attacker) battle->spawning.UpdateAttackerAliveNum(*this);
    if (battle && values.bonus > 0) {
        const BattleSceneMgr& scene = battle->Scene();
        scene.AddCommandPoint(values.bonus, Owner());
        // The points are already credited, so without a manager or a free number only the display
        // is left out.
        if (CommandNum* number = scene.CommandNumMgr_ ? scene.CommandNumMgr_->GetCommandNum() : nullptr) {
            const RTSBattleConfig& config = Config();
            number->Init(values.bonus, &GetTransform());
            number->DoMotion(config.command_num_move_distance, config.command_num_move_duration,
                             config.command_num_fade_delay);
        }
    }
    FreeBloodBar();
    // The cells of a building stay blocked until the delay is over. Which cells they are is worked
    // out when the call runs, not now.
    CallLater("UpdateAStarMap", DelayUpdateAStarMap, [this] { UpdateAStarMap(); });
    // Gives back the place this unit held around its own target, so that another attacker can have
    // it.
    FreeAttackPoint();
    Die();
    if (BattleUtil::IsBuildingType(m_character_type)) RTSBattleSoundMgr::PlayBuildingDieSound(GameBuildingId);
}

// The reference is dropped even when there is no battle or bar manager to return the bar to.
void AICharacterBase::FreeBloodBar() {
    Battle* battle = GetBattle();
    if (battle && battle->Scene().BloodBarMgr_) battle->Scene().BloodBarMgr_->FreeBloodBar(m_blood_bar.Get());
    m_blood_bar = nullptr;
}

// Only switches the bar off. Unlike FreeBloodBar, it keeps the reference, and the bar is not given
// back.
void AICharacterBase::HideBloodBar() {
    if (m_blood_bar) m_blood_bar->Owner().SetActive(false);
}

void AICharacterBase::UpdateAStarMap() {
    Battle* battle = GetBattle();
    if (battle && BattleUtil::IsBuildingType(m_character_type))
        battle->SetSoliderAStarMapWalkable(GetOccupiedGridList());
}

// Switches off the children only; the unit's own object is left as it is, with the map update from
// PreDie still to come.
void AICharacterBase::Die() {
    BattleUtil::SetChildrenActive(false, &GetTransform());
}

// --- Projectiles ---

static engine::Material* TailOf(engine::Transform* bullet) {
    // The path must match the bullet's child objects. Where the child, its renderer or its
    // material is missing, the result is null and the tail functions do without.
    engine::Transform* tail = bullet ? bullet->Find("bullet/Particle System") : nullptr;
    engine::Renderer* renderer = tail ? tail->Owner().Get<engine::Renderer>() : nullptr;
    return renderer ? renderer->GetMaterial() : nullptr;
}
static constexpr const char* kTailColor = "_TintColor";

engine::Color AICharacterBase::GetBulletTailColor(Transform* bullet) const {
    const engine::Material* tail = TailOf(bullet);
    return tail ? tail->Get<engine::Color>(kTailColor) : engine::Color::White();
}

void AICharacterBase::ResetBulletTailColor(Transform* bullet, engine::Color color) const {
    engine::Material* tail = TailOf(bullet);
    if (!tail) return;
    engine::Tween::Kill(tail);  // or the end of its fading would hide the next bullet's tail
    tail->Set(kTailColor, color);
}

void AICharacterBase::TweenAlphaBulletTail(Transform* bullet, float alpha, float time, float delay) const {
    engine::Material* tail = TailOf(bullet);
    if (!tail) return;
    engine::Color end = tail->Get<engine::Color>(kTailColor);
    end.a = alpha;
    // Only alpha changes, as the end colour starts from the present one. The tail is set as the
    // tween's target so that ResetBulletTailColor can find the tween and stop it.
    engine::Tween::To<engine::Color>([=] { return tail->Get<engine::Color>(kTailColor); },
                                     [=](engine::Color color) { tail->Set(kTailColor, color); }, end, time)
        .SetDelay(delay)
        .SetTarget(tail);
}

// Fades the tail at once and gives the bullet to the effect manager for delayed removal. The
// tail's colour is read before the fading starts; read later, it would be a half-faded one that
// the callback then restores.
void AICharacterBase::RetireBullet(Transform* bullet) const {
    const RTSBattleConfig& config = Config();
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    if (!bullet || !effects) return;
    effects->DestoryEffect(&bullet->Owner(), config.bullet_destory_delay_time,
                           [self = Ref<const AICharacterBase>(this), bullet = Ref<Transform>(bullet),
                            color = GetBulletTailColor(bullet)] {
                               if (self) self->ResetBulletTailColor(bullet.Get(), color);
                           });
    TweenAlphaBulletTail(bullet, 0, config.bullet_tail_dismiss_time, 0);
}

// Deals one impact, to the target alone or to all that GetRangeTargetList finds around
// impact.place. Without a target nothing happens, not even for damage over an area. The damage
// comes from this unit's values, while attacker is only passed on as the one who did it.
void AICharacterBase::StrikeAt(const Impact& impact, AICharacterBase* attacker,
                               const std::function<void(AICharacterBase&, bool)>& struck) {
    const auto strike = [&](const Ref<AICharacterBase>& unit, Transform* hit_point, Vector3 offset) {
        // Noted before the blow, so that struck hears of a kill only from the hit that caused it,
        // not from later hits on the same dead unit.
        const bool was_dead = unit->IsDead();
        unit->OnAttacked(DamageCalculation(unit.Get()), impact.attack_type, hit_point, offset, attacker);
        // Checked again, since the blow may have cost the unit its existence.
        if (unit) struck(*unit, unit->IsDead() && !was_dead);
    };
    if (!impact.target) return;
    if (values.damage_type != EnumDamageType::Range)
        return strike(impact.target, impact.hit_point.Get(), impact.offset);
    // impact.hit_point and impact.offset belong to the single target. Here each unit gets its own
    // nearest hit point and an offset from its own range entry.
    for (const auto& unit : GetRangeTargetList(impact.target.Get(), values.scope_damage_range, impact.place))
        if (unit)
            strike(unit, unit->FindNearestHittedPoint(&GetTransform()),
                   GetRandomHittedPointPosition(unit->values.hitted_point_range));
}

}  // namespace game
