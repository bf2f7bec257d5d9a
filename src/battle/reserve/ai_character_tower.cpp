/*
 * Runs a defence tower from idle turning to the hit of its shots. PreAttack starts a chain of
 * tweens that turns the base, tilts the gun and ends in StartFiring, and AttackTarget holds its
 * fire until that chain has set m_can_attack. A shot then travels as a copied Shot through the
 * effect callback, Launch and its flight to BulletFlyFinish, which deals the damage. PostAttack
 * has to close an attack, because it clears the flag and stops the tweens that would set it again.
 */
#include "battle/reserve/ai_character_tower.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/reserve/curve_movers.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/drawing/particle_system.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;
using engine::Random;
using engine::Time;
using engine::Tween;

// The tower type alone decides here. AttackTarget settles the one case that also depends on the
// target: a SoliderTower firing at a plane uses Cannon.
EnumAttackType AICharacterTower::GetTowerAttackType(EnumAIBuildingType type) {
    if (type == EnumAIBuildingType::TankTower) return EnumAttackType::Cannon;
    if (type == EnumAIBuildingType::PlaneTower) return EnumAttackType::Laser;
    return EnumAttackType::Bullet;
}

void AICharacterTower::Init() {
    RuinableStructure::Init();
    m_animator_ctl = Owner().GetBelow<engine::Animator>();
    // Later code tests m_gun_base and m_gun rather than the type, so the parts looked up here
    // decide whether a tower turns and tilts. GeneralTower3 gets a base but no gun.
    const bool tilts =
        m_tower_type == EnumAIBuildingType::SoliderTower || m_tower_type == EnumAIBuildingType::TankTower;
    const bool opens = m_tower_type == EnumAIBuildingType::GeneralTower3;
    if (tilts || opens) m_gun_base = ZRUI::FindTrans(&GetTransform(), "gun_base", false);
    if (tilts) m_gun = ZRUI::FindTrans(&GetTransform(), "gun", false);

    const RTSBattleConfig& config = Config();
    constexpr auto kWholeField = static_cast<float>(AStarMap::Width + AStarMap::Height);
    // Clamped as a float before the cast, so a huge product can't overflow the int. A range of 10
    // and a factor of 1.5 give 15, if the field's two sides add up to at least that.
    m_tower_rotate_search_range = static_cast<int>(std::clamp(
        static_cast<float>(values.attack_range) * config.tower_rotate_search_factor, 0.0f, kWholeField));
    // The random delay spreads the first movement, so towers set up together don't all turn or
    // open in the same frame.
    m_detect_next_time = Time::Now() + static_cast<double>(Random::Range(
                                           0.0f, opens ? config.general_tower3_detect_open_close_start_delay
                                                       : config.tower_detect_rotate_start_delay));
}

void AICharacterTower::InitGunMuzzle() {
    // A SoliderTower has two sets of muzzles, one against planes and one against the ground. It
    // doesn't run the base lookup, so both lists must be filled here.
    if (m_tower_type != EnumAIBuildingType::SoliderTower) return RuinableStructure::InitGunMuzzle();
    m_gun_muzzle_sky = FindParts("Gun_muzzle_S");
    m_gun_muzzle = FindParts("Gun_muzzle_G");
}

void AICharacterTower::Update() {
    if (m_paused) return;
    if (m_cur_state == State::Attack) {
        // The attack is closed before idling starts, so no tween or delayed animation of it runs
        // on into Idle.
        if (!JudgeAttackToIdle()) return AttackTarget();
        PostAttack();
        PreIdle();
    } else if (m_cur_state == State::Idle) {
        const Battle* battle = GetBattle();
        // An attack goes before everything else in Idle. In the Detect state the tower just looks
        // around and neither searches nor aims.
        if (JudgeIdleToAttack()) return PreAttack();
        if (battle && battle->GetSceneState() == EnumSceneState::Detect) return LookAround();
        SearchTarget();
        TowerIdleRotate();
    }
}

void AICharacterTower::PreForceChangeState() {
    // A change of state forced from outside doesn't pass through Update, so the attack is closed
    // here as well.
    if (m_cur_state == State::Attack) PostAttack();
}

// --- Aim ---

// While the player surveys the defences, towers turn or open now and then.
void AICharacterTower::LookAround() {
    const RTSBattleConfig& config = Config();
    if (Time::Now() < m_detect_next_time) return;
    // Tested before the gun base, because this tower has one too but is meant to open and close
    // here, not to turn.
    if (m_tower_type == EnumAIBuildingType::GeneralTower3) {
        PlayOpenClose(!m_general_tower3_open, config.general_tower3_detect_open_close_speed);
        m_detect_next_time =
            Time::Now() + static_cast<double>(config.general_tower3_detect_open_close_interval);
    } else if (m_gun_base) {
        RotateGunbase(Random::Range(-360.0f, 360.0f));
        m_detect_next_time = Time::Now() + static_cast<double>(config.tower_detect_rotate_interval);
    }
}

void AICharacterTower::TowerIdleRotate() {
    Battle* battle = GetBattle();
    if (!m_gun_base || !battle) return;
    // Starts at the largest value, so that the first candidate found can count as nearer.
    float distance = std::numeric_limits<float>::max();
    AICharacterBase* nearest = nullptr;
    battle->targets.BuildingFindNearestTarget(*this, m_tower_rotate_search_range, distance, nearest, {});
    // A search without a result keeps the earlier target, so the gun base goes on following it for
    // as long as its Ref holds.
    if (nearest) m_tower_rotate_search_target = nearest;
    if (!m_tower_rotate_search_target) return;
    Tween::Kill(m_gun_base.Get());  // it no longer looks around
    LerpRotateGunbase(WayFromGunbase(m_tower_rotate_search_target->GetTransform()));
}

engine::Vector3 AICharacterTower::WayFromGunbase(const Transform& target) const {
    return BattleUtil::IgnoreY(target.Position() - m_gun_base->Position());
}

// Returns the tween so that PreAttack can hang the next step on its end. An earlier tween on the
// base is stopped first, as two would pull it to different goals.
engine::Tween AICharacterTower::RotateGunbase(const Transform& target) {
    const Vector3 way = WayFromGunbase(target);
    const float angle = Vector3::Angle(BattleUtil::IgnoreY(m_gun_base->Forward()), way);
    Tween::Kill(m_gun_base.Get());
    return Tween::Rotate(m_gun_base.Get(), Quaternion::LookRotation(way, GetTransform().Up()),
                         TurnTime(angle, Config().tower_rotate_speed));
}

void AICharacterTower::RotateGunbase(float angle) {
    Tween::Kill(m_gun_base.Get());
    // The angle counts from the tower's own heading, not from where the gun base points now, so
    // random turns don't add up. With an own y of 30 and an angle of -90 the goal is -60. The time
    // needs the size of the angle without its sign.
    const Vector3 own = GetTransform().LocalAngles();
    Tween::Rotate(m_gun_base.Get(), Quaternion::Euler(own.x, own.y + angle, own.z),
                  TurnTime(std::fabs(angle), Config().tower_detect_rotate_speed));
}

void AICharacterTower::LerpRotateGunbase(Vector3 way) {
    constexpr float kAimed = 1;
    const float angle = Vector3::Angle(BattleUtil::IgnoreY(m_gun_base->Forward()), way);
    // Within one degree the base stays as it is, which also keeps the division below away from
    // zero. At a speed of 120, a frame of 0.025 seconds and 12 degrees to go, the share is 3 / 12
    // = 0.25.
    if (angle <= kAimed) return;
    m_gun_base->SetRotation(
        Quaternion::Lerp(m_gun_base->Rotation(), Quaternion::LookRotation(way, GetTransform().Up()),
                         std::min(1.0f, Config().tower_rotate_speed * Time::Delta() / angle)));
}

bool AICharacterTower::IsAgainstPlane() const {
    return m_attack_target && m_attack_target->GetCharacterType() == EnumAICharacterType::Plane;
}

void AICharacterTower::PreAttack() {
    m_enter_attack_big_interval = false;
    if (!m_attack_target) return;
    // Chosen here and then used for turning, for the flash and for the shots, so that all of them
    // agree on one point.
    m_wait_attack_target_hitted_point = AimPointOf(*m_attack_target);
    if (m_gun_base)
        RotateGunbase(*m_wait_attack_target_hitted_point)
            .OnComplete(Action(this, &AICharacterTower::RotateGun));
    else
        RotateGun();
}

void AICharacterTower::RotateGun() {
    // Without a gun to tilt the chain goes straight on to firing.
    if (!m_gun) return StartFiring();
    const RTSBattleConfig& config = Config();
    const float pitch = IsAgainstPlane() ? config.GetTowerDegreeForSky(m_tower_type)
                                         : config.GetTowerDegreeForGround(m_tower_type);
    // Only the pitch changes; the gun keeps its other two angles.
    const Vector3 now = m_gun->LocalAngles();
    Tween::RotateLocal(m_gun.Get(), Quaternion::Euler(pitch, now.y, now.z),
                       config.GetTowerGunRotateTime(m_tower_type))
        .OnComplete(Action(this, &AICharacterTower::StartFiring));
}

void AICharacterTower::StartFiring() {
    m_can_attack = true;
    PlayAttackAnimation();
    // General towers sound once as their firing starts, until PostAttack reports the stop. The
    // others sound with each volley in AttackTarget.
    if (BattleUtil::IsGeneralTower(m_tower_type))
        RTSBattleSoundMgr::PlayTowerAttackSound(m_tower_type, m_id, EnumRTSBattleAttackSoundType::Shot);
}

// --- Fire ---

void AICharacterTower::AttackTarget() {
    if (!m_can_attack || !m_attack_target || !m_wait_attack_target_hitted_point) return;
    // Comes before the tests for palsy and waiting time, so a tower that can't fire yet still
    // follows its target.
    if (m_gun_base) LerpRotateGunbase(WayFromGunbase(*m_wait_attack_target_hitted_point));
    if (m_in_palsy != 0 || Time::Now() < m_attack_next_time) return;

    // Assumes the short pause inside a burst. With attack_continue_times at 3, the first two
    // volleys keep it, and the third sets the count back to 0 and takes the long pause instead.
    // With 1, each volley is followed by the long pause.
    float wait = TotalAttackContinueInterval();
    if (++m_cur_attack_times == values.attack_continue_times) {
        m_cur_attack_times = 0;
        wait = TotalAttackInterval();
        m_enter_attack_big_interval = true;
    }
    m_attack_next_time = Time::Now() + static_cast<double>(wait);

    PlayAttackAnimation();
    // Queued under a name so that PostAttack can cancel it; otherwise the idle animation could
    // start after the attack has ended.
    CallLater("PlayAttackIdleAnimation", GetAnimatorClipLength(AttackStateName()),
              [this] { PlayAttackIdleAnimation(); });
    if (!BattleUtil::IsGeneralTower(m_tower_type))
        RTSBattleSoundMgr::PlayTowerAttackSound(m_tower_type, m_id, EnumRTSBattleAttackSoundType::Shot);
    const bool cannon = m_tower_type == EnumAIBuildingType::SoliderTower && IsAgainstPlane();
    const EnumAttackType attack_type = cannon ? EnumAttackType::Cannon : GetTowerAttackType(m_tower_type);
    // Counts only muzzles that exist, so some shot gets order 0 even if the first muzzle is empty.
    // That matters because BulletFlyFinish deals damage for order 0 alone.
    int order = 0;
    for (const Ref<Transform>& muzzle : Muzzles())
        if (muzzle) Fire(*muzzle, attack_type, order++);
}

std::vector<engine::Ref<engine::Transform>> AICharacterTower::Muzzles() const {
    switch (m_tower_type) {
        case EnumAIBuildingType::SoliderTower:
            return IsAgainstPlane() ? m_gun_muzzle_sky : m_gun_muzzle;
        case EnumAIBuildingType::GeneralTower1:
        case EnumAIBuildingType::GeneralTower2:
            // One shot from the muzzle closest to the target. The target is dereferenced without a
            // test, which AttackTarget has made before.
            return {FindNearest(m_gun_muzzle, &m_attack_target->GetTransform())};
        default:
            return m_gun_muzzle;
    }
}

std::string AICharacterTower::EffectSuffix() const {
    // Effect names end in the number of the type: type 3 would ask for "bullet_tower_3", and a
    // SoliderTower adds "_S" against planes or "_G" against the ground.
    const std::string kind = std::to_string(static_cast<int>(m_tower_type));
    if (m_tower_type != EnumAIBuildingType::SoliderTower) return kind;
    return kind + (IsAgainstPlane() ? "_S" : "_G");
}

std::string AICharacterTower::AttackStateName() const {
    if (m_tower_type != EnumAIBuildingType::SoliderTower) return "Attack";
    return IsAgainstPlane() ? "Attack_S" : "Attack_G";
}

// Copied into the callbacks, so a shot in flight keeps its own target and hit point even if the
// tower picks another target meanwhile.
struct AICharacterTower::Shot : Impact {
    Ref<Transform> projectile;
    int order = 0;  // of its muzzle in the volley
};

void AICharacterTower::Fire(Transform& muzzle, EnumAttackType attack_type, int order) {
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    const Battle* battle = GetBattle();
    if (!effects || !battle || !m_attack_target || !m_wait_attack_target_hitted_point) return;
    ShowFlash(muzzle);
    // Offset and place stay empty until the projectile arrives, since the callback works them out.
    Shot shot{{m_attack_target, m_wait_attack_target_hitted_point, {}, {}, attack_type}, {}, order};
    effects->GetEffect("bullet_tower_" + EffectSuffix(), battle->Scene().BattleBulletRoot(), false,
                       [self = Ref<AICharacterTower>(this), from = Ref<Transform>(&muzzle),
                        shot](Transform* projectile) mutable {
                           shot.projectile = projectile;
                           // The callback holds Refs, so tower, muzzle and target are tested again
                           // when the effect is delivered.
                           if (!self || !from || !shot.target || !shot.hit_point) return;
                           projectile->SetPosition(from->Position());
                           projectile->LookAt(shot.hit_point->Position());
                           // The offset is relative to the hit point and scatters the shots around
                           // it. The place is the same spot in the world, fixed now: bullets fly
                           // there, while a laser works it out anew from the offset.
                           shot.offset =
                               self->GetRandomHittedPointPosition(shot.target->values.hitted_point_range);
                           shot.place = shot.hit_point->PointToWorld(shot.offset);
                           self->Launch(shot);
                       });
}

void AICharacterTower::ShowFlash(Transform& muzzle) {
    // These two towers have their flash pushed from the muzzle towards the aim, level with the
    // ground; the others leave it where it appears. The effect manager is used here untested, as
    // Fire has tested it.
    const bool moved = m_tower_type == EnumAIBuildingType::GeneralTower1 ||
                       m_tower_type == EnumAIBuildingType::GeneralTower2;
    const float offset = moved ? Config().GetTowerAttackEffectOffset(m_tower_type) : 0;
    RTSEffectMgr::Instance()->GetEffect(
        "attack_tower_" + EffectSuffix(), &muzzle.Owner(), true,
        [moved, offset, aim = m_wait_attack_target_hitted_point](Transform* flash) {
            if (!moved || !aim) return;
            const Vector3 way = BattleUtil::IgnoreY(aim->Position() - flash->Position()).Normalized();
            flash->SetPosition(flash->Position() + way * offset);
            flash->LookAt(aim->Position());
        });
}

void AICharacterTower::Launch(const Shot& shot) {
    constexpr int kPrecision = 8;
    Transform& projectile = *shot.projectile;
    Tween::Kill(&projectile);  // of its last flight
    // Gives the particles the same lifetime as the flight.
    if (Transform* bullet = ZRUI::FindTrans(&projectile, "bullet"))
        if (auto* particles = bullet->Owner().Get<engine::ParticleSystem>())
            particles->startLifetime = values.attack_fly_time;
    // Holds a Ref to the tower, not a bare pointer, because the flight may outlast it. If the
    // tower is gone, the landing does nothing.
    const Action land = [self = Ref<AICharacterTower>(this), shot] {
        if (self) self->BulletFlyFinish(shot);
    };
    // A laser hits at once instead of after its flight time. Its tween ends where it starts and
    // serves as a timer that calls UpdateLaserBullet.
    if (m_tower_type == EnumAIBuildingType::PlaneTower) {
        UpdateLaserBullet(shot);
        land();
        // The beam lasts a while and follows who is hit.
        Tween::Move(&projectile, projectile.Position(), values.attack_fly_time).OnUpdate([shot] {
            UpdateLaserBullet(shot);
        });
    } else if (BulletNeedCurve) {
        const Vector3 from = projectile.Position();
        // The component may still be there from an earlier flight, so both its path and its
        // FinishAction are set anew for each shot.
        auto* curve = projectile.Owner().GetOrAdd<RTSBattleCurveMgr>();
        curve->Init(from, shot.place,
                    BattleUtil::ParabolaPointForTwoPoint(from, shot.hit_point->Position(), projectile.Right(),
                                                         Config().GetTowerBulletFlyCurveRadio(m_tower_type)),
                    values.attack_fly_time, kPrecision);
        curve->FinishAction = land;
    } else {
        Tween::Move(&projectile, shot.place, values.attack_fly_time)
            .SetEase(engine::Ease::Linear)
            .OnComplete(land);
    }
}

// Static and fed from the Shot alone, so the beam can go on without the tower.
void AICharacterTower::UpdateLaserBullet(const Shot& shot) {
    if (!shot.projectile || !shot.hit_point) return;
    Transform& beam = *shot.projectile;
    beam.LookAt(shot.hit_point->Position());
    // Measured to where the offset lies now, so the beam grows and shrinks as its target moves.
    // The y scale counts grid units: a beam five units long gets a scale of 5.
    const float length = Vector3::Distance(beam.Position(), shot.hit_point->PointToWorld(shot.offset));
    for (engine::ParticleSystem* particles : beam.Owner().GetAllBelow<engine::ParticleSystem>()) {
        Transform& place = particles->GetTransform();
        place.SetLocalScale({place.LocalScale().x, length / AStarMap::GridUnit, place.LocalScale().z});
    }
}

void AICharacterTower::BulletFlyFinish(const Shot& shot) {
    // Done before the test of the order, so the bullets that deal no damage are retired too.
    RetireBullet(shot.projectile.Get());
    if (shot.order != 0) return;  // a volley hits once
    if (!BattleUtil::IsGeneralTower(m_tower_type))
        RTSBattleSoundMgr::PlayTowerAttackSound(m_tower_type, m_id, EnumRTSBattleAttackSoundType::Hit);
    // Becomes true as soon as one of the units struck is human. It then switches the fog's blood
    // part on or off, so the setting from an earlier use of the effect doesn't matter.
    bool human_hit = false;
    StrikeAt(shot, nullptr, [&](AICharacterBase& unit, bool) { human_hit |= BattleUtil::IsHuman(unit); });
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    const Battle* battle = GetBattle();
    if (m_tower_type != EnumAIBuildingType::TankTower || !battle || !effects) return;
    effects->GetEffect("tank_tower_fog", battle->Scene().EffectRoot(), true,
                       [place = shot.place, human_hit](Transform* fog) {
                           fog->SetPosition(place);
                           if (Transform* blood = ZRUI::FindTrans(fog, "blood"))
                               blood->Owner().SetActive(human_hit);
                       });
}

void AICharacterTower::PostAttack() {
    RTSBattleSoundMgr::TowerStopAttack(m_tower_type, m_id);
    // Cleared together with stopping the tweens below; a base or gun still turning would otherwise
    // reach StartFiring and allow fire after the attack is over.
    m_can_attack = false;
    CancelCalls("PlayAttackIdleAnimation");
    for (const Ref<Transform>& part : {Ref<Transform>(&GetTransform()), m_gun_base, m_gun})
        if (part) Tween::Kill(part.Get());
}

// --- Look ---

void AICharacterTower::AddInPalsy() {
    // A count, not a flag, since several skills can overlap. Two of them raise it to 2 but show
    // the effect once, and it ends when the second one is lifted.
    if (m_in_palsy++ == 0) m_palsy_effect.Begin("onpalsy", Owner());
}

void AICharacterTower::ReduceInPalsy() {
    // A surplus call leaves the count at 0. Below zero it would still block firing, as
    // AttackTarget tests for anything other than 0.
    if (m_in_palsy > 0 && --m_in_palsy == 0) m_palsy_effect.End();
}

void AICharacterTower::PlayOpenClose(bool open, float speed) {
    if (m_tower_type != EnumAIBuildingType::GeneralTower3 || !m_animator_ctl) return;
    m_animator_ctl->Play(open ? "start" : "close");
    // Recorded only when an animation really starts, because LookAround takes the opposite of it
    // for its next move.
    m_general_tower3_open = open;
    // Set on the animator as a whole, so it also holds for the attack and idle animations, which
    // set no speed of their own.
    m_animator_ctl->speed = speed;
}

void AICharacterTower::PlayAttackAnimation() {
    if (m_animator_ctl) m_animator_ctl->Play(AttackStateName());
}

void AICharacterTower::PlayAttackIdleAnimation() {
    if (m_animator_ctl) m_animator_ctl->Play("Idle");
}

}  // namespace game
