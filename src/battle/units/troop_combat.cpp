// How troops fight and fall: see AICharacterTroop.

#include <algorithm>
#include <cctype>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/show/blood_bar.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/skills/troop_shield.h"
#include "battle/units/ai_character_troop.h"
#include "battle/units/points.h"
#include "platform/engine/animator.h"
#include "platform/engine/collider.h"
#include "platform/engine/loop.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"
#include "platform/tween/tween.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;
using engine::Time;
using engine::Tween;

// Also asked for the type of a unit that strikes back, so each type needs an answer; those not
// listed count as Bullet.
EnumAttackType AICharacterTroop::GetTroopAttackType(EnumAICharacterType type) {
    switch (type) {
        case EnumAICharacterType::Tank:
        case EnumAICharacterType::Plane:
        case EnumAICharacterType::Rocket:
        case EnumAICharacterType::ArmoredVehicle:
            return EnumAttackType::Cannon;
        default:
            return EnumAttackType::Bullet;
    }
}

// --- Attack ---

void AICharacterTroop::PreAttack() {
    m_enter_attack_big_interval = false;
    const AICharacterBase* target = GetAttackTarget();
    if (!target) return;
    m_wait_attack_target_hitted_point = AimPointOf(*target);
    PlayAttackIdleAnimation();
    TinyAdjustPosition(Action(this, &AICharacterTroop::TurnToTarget));
}

void AICharacterTroop::TurnToTarget() {
    // An override of TinyAdjustPosition may run this callback later, and by then the aim point can
    // be gone. Then there is no turn and no permission to attack.
    if (!m_wait_attack_target_hitted_point) return;
    Transform& own = GetTransform();
    const Vector3 way = BattleUtil::IgnoreY(m_wait_attack_target_hitted_point->Position() - own.Position());
    const float angle = Vector3::Angle(BattleUtil::IgnoreY(own.Forward()), way);
    Tween::Rotate(&own, Quaternion::LookRotation(way, own.Up()),
                  TurnTime(angle, Config().GetTroopRotateSpeed(m_character_type)))
        .OnComplete(Action(this, &AICharacterTroop::AfterTurn));
}

void AICharacterTroop::AfterTurn() {
    m_can_attack = true;
    PlayAttackAnimation();
}

void AICharacterTroop::AttackTarget() {
    CheckAttackRotate();
    if (!m_can_attack || Time::Now() < m_attack_next_time || !m_attack_target) return;

    ++m_cur_attack_times;
    // The interval counts from the start of the blow, not from its landing, so a long flight
    // doesn't slow the attacks down.
    m_attack_next_time = Time::Now() + static_cast<double>(TotalAttackInterval());
    m_enter_attack_big_interval = true;
    // The strike is fixed here and copied into the delayed call. If the unit chooses another
    // target before the delay is over, this blow still goes to the old one.
    const Strike strike = NewStrike(m_wait_attack_target_hitted_point.Get());
    PlayAttackAnimation();
    m_is_during_attack_anim = true;
    CallLater("EndOfBlow", m_attack_clip_length, [this] { m_is_during_attack_anim = false; });
    // A Ranger's attack effect is its projectile, which Shoot places and shows when the delay is
    // over.
    if (m_commander_type != EnumCommanderType::Ranger) ShowEffect(m_attack_effect, &GetTransform());
    CallLater("Shoot", values.attack_delay_time, [this, strike] { Shoot(strike); });
}

// Corrects the facing about once a second.
void AICharacterTroop::CheckAttackRotate() {
    if (!m_attack_target || !IsNthFrame(engine::Loop::TargetFrameRate())) return;
    Transform& own = GetTransform();
    const Vector3 way = BattleUtil::IgnoreY(m_attack_target->GetTransform().Position() - own.Position());
    // When both stand on the same spot there is no direction to look in, and the old facing stays.
    if (way.SquaredLength() > 0) own.SetRotation(Quaternion::LookRotation(way));
}

// Needs a present target, since it is dereferenced without a check; AttackTarget returns early
// when there is none.
AICharacterTroop::Strike AICharacterTroop::NewStrike(Transform* hit_point) const {
    return {hit_point, m_attack_target,
            GetRandomHittedPointPosition(m_attack_target->values.hitted_point_range)};
}

void AICharacterTroop::Shoot(const Strike& strike) {
    RTSBattleSoundMgr::PlayTroopAttackSound(m_troop_id, m_is_attacker, m_id,
                                            EnumRTSBattleAttackSoundType::Shot);
    // Only a Ranger with a loaded effect has something to fly. All others land the strike at once,
    // within this call.
    if (!m_attack_effect.effect || m_commander_type != EnumCommanderType::Ranger) {
        Land(strike, GetTroopAttackType(m_character_type));
        return;
    }
    Transform& projectile = *m_attack_effect.effect;
    projectile.SetPosition(m_attack_effect_point ? m_attack_effect_point->Position()
                                                 : GetTransform().Position());
    projectile.Owner().SetActive(true);
    if (strike.target && strike.target->GetAttackHitEffectPoint())
        projectile.LookAt(strike.target->GetAttackHitEffectPoint()->Position());
    // From here on LateUpdate moves the projectile each frame and lands the strike on arrival.
    m_flying.push_back(strike);
}

// Moves the projectile on. True when it is there, or has nowhere to go any more.
bool AICharacterTroop::HasArrived(const Strike& strike) const {
    constexpr float kFlySpeed = 20 * AStarMap::GridUnit;
    constexpr float kReach = 0.5f * AStarMap::GridUnit;
    const Transform* goal = strike.target ? strike.target->GetAttackHitEffectPoint() : nullptr;
    if (!m_attack_effect.effect || !goal) return true;
    Transform& projectile = *m_attack_effect.effect;
    // A long frame must not carry it past its goal, or it would fly to and fro.
    projectile.SetPosition(
        Vector3::MoveTowards(projectile.Position(), goal->Position(), kFlySpeed * Time::Delta()));
    return BattleUtil::GetSqrDistance(projectile.Position(), goal->Position()) < kReach * kReach;
}

void AICharacterTroop::LateUpdate() {
    AICharacterBase::LateUpdate();
    if (m_flying.empty()) return;
    // Landing runs the target's code and the strike back, so it waits until erase_if has finished
    // with m_flying. A change to the vector from inside the predicate would break the traversal.
    std::vector<Strike> arrived;
    std::erase_if(m_flying, [&](const Strike& strike) {
        if (!HasArrived(strike)) return false;
        arrived.push_back(strike);
        return true;
    });
    for (const Strike& strike : arrived) {
        if (m_attack_effect.effect) m_attack_effect.effect->Owner().SetActive(false);
        Land(strike, GetTroopAttackType(m_character_type));
    }
}

void AICharacterTroop::Land(const Strike& strike, EnumAttackType attack_type) {
    if (!strike.target) return;
    AICharacterBase& target = *strike.target;
    // Without a hit point of its own, or when that has been destroyed since the shot, the strike
    // hits the target's own transform.
    Transform* hit_point = strike.hit_point ? strike.hit_point.Get() : &target.GetTransform();
    target.OnAttacked(DamageCalculation(&target), attack_type, hit_point, strike.offset, this);
    // The hit may have destroyed the target, and the plain reference above wouldn't show it. The
    // strike's own reference is asked again before the target is used for the effect and the
    // strike back.
    if (!strike.target) return;
    ShowEffect(m_attack_hit_effect, target.GetAttackHitEffectPoint());
    BeCounterAttack(&target);
}

void AICharacterTroop::ShowEffect(ShownEffect& shown, Transform* parent) {
    constexpr float kShownTime = 2;
    Battle* battle = GetBattle();
    if (!shown.effect || !parent || !battle) return;
    Transform& effect = *shown.effect;
    // Still shown from the last time: it begins anew.
    if (battle->StopHideEffectCo(shown.hide_ticket)) effect.Owner().SetActive(false);
    effect.SetParent(parent);
    // Local values refer to the parent, so they are reset after SetParent; before it, they would
    // be relative to the previous one.
    effect.SetLocalPosition({});
    effect.SetLocalRotation({});
    effect.Owner().SetActive(true);
    shown.hide_ticket = battle->DelayHideEffect(effect, kShownTime);
}

void AICharacterTroop::BulletFlyFinish(Transform* hitted_point, AICharacterBase* target, int order,
                                       SceneObject* bullet, Vector3 local_pos, Vector3 to_position) {
    if (order == 0)
        RTSBattleSoundMgr::PlayTroopAttackSound(m_troop_id, m_is_attacker, m_id,
                                                EnumRTSBattleAttackSoundType::Hit);
    RetireBullet(bullet ? &bullet->GetTransform() : nullptr);
    // This path goes through StrikeAt rather than Land. The callback learns whether the target was
    // destroyed, and sounds only for units of the attacking side.
    StrikeAt({target, hitted_point, local_pos, to_position, GetTroopAttackType(m_character_type)}, this,
             [this](AICharacterBase&, bool destroyed) {
                 if (destroyed && m_is_attacker)
                     RTSBattleSoundMgr::PlayDestroyBuildingSound(m_character_type);
             });
}

// The next attack has to pass through PreAttack again. Killing the tween ends a turn still under
// way, whose AfterTurn would otherwise allow blows after the state was left. The delayed "Shoot"
// is not cancelled, so a blow already begun still lands.
void AICharacterTroop::PostAttack() {
    RTSBattleSoundMgr::TroopStopAttack(m_character_type, m_is_attacker, m_id);
    m_can_attack = false;
    CancelCalls("PlayAttackIdleAnimation");
    Tween::Kill(&GetTransform());
}

// --- Damage ---

void AICharacterTroop::BeCounterAttack(AICharacterBase* counter_attacker) {
    if (!counter_attacker) return;
    OnCounterAttack(counter_attacker->DamageCalculation(this),
                    GetTroopAttackType(counter_attacker->GetCharacterType()));
}

// The shield isn't asked here, so a strike back goes straight to the hit points, and PreDie isn't
// called from here.
void AICharacterTroop::OnCounterAttack(int damage, EnumAttackType) {
    if (IsInvincible) return;
    // With 30 points and a damage of 50 the sum is -20 and the result 0. Widening before the
    // negation keeps even the smallest int from overflowing.
    m_current_hp = std::max(0, AddPoints(m_current_hp, -int64_t{damage}));
    if (m_current_hp < 1) values.attack = 0;  // it lives on, without strength, until the next hit
    ShowBloodBar();
}

void AICharacterTroop::OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                                  Vector3 local_pos, AICharacterBase* attacker) {
    // The local copy keeps the shield alive while RemoveShield clears the member. What the shield
    // returns replaces the damage, and a shield with less than one point left is removed before
    // the base class handles the hit.
    if (const Shield shield = m_cur_shield) {
        damage = shield->OnAttacked(damage);
        if (shield->RemainingValue() < 1) RemoveShield(shield);
    }
    if (m_is_attacker) RTSBattleSoundMgr::PlayTroopAttackedSound(m_character_type);
    AICharacterBase::OnAttacked(damage, attack_type, hitted_point, local_pos, attacker);
}

void AICharacterTroop::AddShield(Shield shield) {
    // A new shield takes the place of the old one; their values aren't added. A later RemoveShield
    // with the old one then has no effect.
    m_cur_shield = std::move(shield);
    m_shield_effect.Begin("onshield", Owner());
    UpdateShieldBar();
}

void AICharacterTroop::RemoveShield(const Shield& shield) {
    if (!shield || shield != m_cur_shield) return;
    m_cur_shield = nullptr;
    m_shield_effect.End();
    UpdateShieldBar();
}

void AICharacterTroop::UpdateShieldBar() {
    // The check of max_hp keeps the division below from dividing by zero.
    if (!m_blood_bar || values.max_hp <= 0) return;
    // The bar gets hit points and shield together: 60 points with a shield of 30 and a maximum of
    // 100 give 0.9, while no shield gives 0. At full health the share exceeds 1.
    const int points = m_cur_shield ? AddPoints(m_current_hp, m_cur_shield->RemainingValue()) : 0;
    m_blood_bar->SetShieldValue(static_cast<float>(points) / static_cast<float>(values.max_hp));
}

void AICharacterTroop::ShowBloodBar() {
    if (!IsDead()) UpdateShieldBar();
}

// --- Death ---

void AICharacterTroop::PreDie(AICharacterBase* attacker) {
    // Kept for Die, which runs only after the clip and needs to know from which side the push
    // comes.
    m_killed_by_ai = attacker;
    // RemoveShield takes a reference and clears m_cur_shield. Passing a copy keeps its argument
    // from turning null halfway through.
    RemoveShield(Shield(m_cur_shield));
    Battle* battle = GetBattle();
    if (battle && m_is_attacker) battle->spawning.UpdateAttackerAliveNum(*this);
    if (battle && values.bonus > 0) battle->Scene().AddCommandPoint(values.bonus, Owner());
    FreeBloodBar();
    if (battle && m_is_attacker)
        if (const auto grid = battle->targets.FindNearestPlaceTombGrid(*this)) PlayTombAnimation(grid->Pos);
    FreeAttackPoint();
    // Ends a turn or move still under way, so that the dying unit doesn't go on gliding.
    Tween::Kill(&GetTransform());
    if (m_die_model) {
        if (m_normal_model) m_normal_model->SetActive(false);
        m_die_model->SetActive(true);
        // The animator is exchanged along with the model, before the "Die" state is played and the
        // length of its clip is asked for.
        m_animator_ctl = m_die_model->Get<engine::Animator>();
    }
    SetAnimationState("Die", 0);
    // The body starts to fall by physics only when the clip has run out.
    CallLater("Die", GetAnimatorClipLength("Die"), [this] { Die(); });
    RTSBattleSoundMgr::PlayTroopDieSound(m_character_type);
}

void AICharacterTroop::PlayTombAnimation(Vector3 position) {
    const Battle* battle = GetBattle();
    Transform* root = battle ? ZRUI::FindTrans(&battle->GetTransform(), "tombstone_root") : nullptr;
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    // The position is captured by value, so the callback stays valid even if the effect is handed
    // over after this method has returned. Without the root or the effect manager there is simply
    // no tombstone.
    if (root && effects)
        effects->GetEffect("tombstone", &root->Owner(), false,
                           [position](Transform* effect) { effect->SetPosition(position); });
}

void AICharacterTroop::Die() {
    constexpr float kRiderFactor = 1.8f;
    SetPhysicsEnable(true);
    // Physics is already on at this point, so without a pelvis or a killer the body still falls,
    // just without a push.
    if (!m_pelvis_rig || !m_killed_by_ai) return;
    const Vector3 away = (GetTransform().Position() - m_killed_by_ai->GetTransform().Position()).Normalized();
    const auto push = [] { return static_cast<float>(engine::Random::Range(1800, 2000)); };
    const float aside = push();
    const float up = push();
    // The push leads away from the killer and upwards, with a strength drawn separately for each.
    // For a direction of x 0.6, z 0.8, with 1900 aside and 1850 up, it is (1140, 1850, 1520); a
    // Rider gets (2052, 3330, 2736).
    const Vector3 force(away.x * aside, up, away.z * aside);
    m_pelvis_rig->AddForce(m_character_type == EnumAICharacterType::Rider ? force * kRiderFactor : force,
                           engine::RigidBody::ForceMode::Acceleration);
}

void AICharacterTroop::DieMove() {
    constexpr float kDepth = 10;
    constexpr float kTime = 10;
    // Sinks one unit per second. The callback holds its own reference to the model instead of the
    // troop, so it doesn't depend on the troop still being there.
    Tween::Move(&GetTransform(), GetTransform().Position() - Vector3::Up() * kDepth, kTime)
        .OnComplete([model = m_die_model] {
            if (model) model->SetActive(false);
        });
}

static bool IsPelvis(std::string name) {
    // Works on its own copy of the name. The unsigned char matters because tolower is undefined
    // for negative values. Any prefix is accepted: "Bip Pelvis" matches, "Pelvis_L" doesn't.
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    return name.ends_with("pelvis");
}

void AICharacterTroop::InitPhysics() {
    constexpr float kMass = 10;
    constexpr float kAngularDrag = 10;
    constexpr int kUpright = 16 | 64;  // turns about y only
    constexpr float kEasierToTap = 3.5f;
    auto* whole = Owner().GetOrAdd<engine::RigidBody>();
    m_whole_rig = whole;
    whole->mass = kMass;
    whole->angularDrag = kAngularDrag;
    whole->constraints = kUpright;

    Transform& own = GetTransform();
    if (Transform* skin = own.Find("skin")) {
        const Transform* bones = skin->GetChild(0);
        // Looks only at the direct children of the skin's first child. If none matches or the
        // match has no rigid body, m_pelvis_rig stays empty and Die gives no push.
        for (Transform* bone : bones ? bones->Children() : std::vector<Transform*>())
            if (IsPelvis(bone->Owner().name)) m_pelvis_rig = bone->Owner().Get<engine::RigidBody>();
        for (engine::RigidBody* body : skin->Owner().GetAllBelow<engine::RigidBody>(true))
            m_physical_rigs.push_back(body);
        for (engine::Collider* collider : skin->Owner().GetAllBelow<engine::Collider>(true))
            m_physical_colliders.push_back(collider);
    }
    if (Transform* click = own.Find("commander3d_collider")) {
        m_click_collider = click->Owner().Get<engine::Collider>();
        // The scale is stored before it is stretched, since ResetClickColliderScale goes back to
        // it. A stored scale of (1, 1, 1) becomes (3.5, 1, 1) for attackers.
        m_click_collider_init_scale = click->LocalScale();
        if (m_is_attacker)
            click->SetLocalScale(Vector3::Scale(m_click_collider_init_scale, {kEasierToTap, 1, 1}));
    }
    // Has to come last, as it works through the bodies and colliders gathered above. The unit
    // starts as an animated figure.
    SetPhysicsEnable(false);
}

void AICharacterTroop::SetWholeBodyKinematic(bool kinematic) {
    if (m_whole_rig) m_whole_rig->isKinematic = kinematic;
}

// Switches between two opposite states. When enabled, the bones move by physics with their
// colliders on, while the whole body turns kinematic and the animator, the tap collider and the
// shadow go off. An animator left on would compete with physics for the same bones.
void AICharacterTroop::SetPhysicsEnable(bool enable) {
    constexpr int kFallenLayer = 10;
    SetWholeBodyKinematic(enable);
    for (const auto& body : m_physical_rigs) {
        // The lists are filled once in InitPhysics, and a body may have been destroyed since.
        if (!body) continue;
        body->isKinematic = !enable;
        if (enable) body->Owner().layer = kFallenLayer;
    }
    for (const auto& collider : m_physical_colliders)
        if (collider) collider->SetEnabled(enable);
    if (m_click_collider) m_click_collider->SetEnabled(!enable);
    if (m_animator_ctl) m_animator_ctl->SetEnabled(!enable);
    if (Transform* shadow = GetTransform().Find("character_shadow")) shadow->Owner().SetActive(!enable);
}

void AICharacterTroop::ResetClickColliderScale() {
    if (m_click_collider) m_click_collider->GetTransform().SetLocalScale(m_click_collider_init_scale);
}

}  // namespace game
