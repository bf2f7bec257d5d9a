/*
 * Carries a unit through its battle: it finds its parts, moves it and runs the state machine that
 * subclasses extend. In ActByState() a Judge method tests for a change and sets the new state
 * through Change(); then Post hooks clean up the old state and Pre hooks start the new one.
 * Movement uses a tween for gathering and the path follower otherwise, and by default both end in
 * TargetReachedCallback(). Delayed calls are known by name and must be cancelled when the state
 * that started them is left early.
 */
#include "battle/units/ai_character_troop.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/ai_lerp_custom.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/skills/troop_shield.h"
#include "platform/engine/animator.h"
#include "platform/engine/collider.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene.h"
#include "platform/paths/paths.h"
#include "platform/system/random.h"
#include "platform/tween/tween.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;
using engine::Random;
using engine::Tween;

AICharacterTroop::AICharacterTroop() = default;
AICharacterTroop::~AICharacterTroop() = default;

void AICharacterTroop::Init() {
    constexpr int kLayer = 11;
    AICharacterBase::Init();
    // Without speed there is neither seeker nor follower, so a null m_ai_path_custom marks a unit
    // that stays put, and users of the pointer must test it.
    if (values.move_speed > 0) InitPathFollower();
    Transform& own = GetTransform();
    ZRUI::SetLayer(kLayer, &own);

    // When the part found is the unit's own transform, there is no separate model to show or
    // animate.
    if (Transform* skin = FindPart("skin", false); skin != &own) {
        m_normal_model = &skin->Owner();
        m_normal_model->SetActive(true);
        m_animator_ctl = m_normal_model->Get<engine::Animator>();
    }
    if (Transform* die = ZRUI::FindTrans(&own, "die")) {
        m_die_model = &die->Owner();
        m_die_model->SetActive(false);
    }
    InitMoveStartAndStopTime();
    m_stomach_trans = FindPart("chest");
    m_attack_clip_length = GetAnimatorClipLength("attack");
    InitPhysics();
    m_attack_effect_point = FindPart("attack", false);
    m_attack_hit_effect_point = FindPart("hit", false);
    LoadEffect("attack_", &AICharacterTroop::m_attack_effect);
    LoadEffect("hit_", &AICharacterTroop::m_attack_hit_effect);
}

void AICharacterTroop::InitPathFollower() {
    m_seeker = Owner().GetOrAdd<engine::Seeker>();  // the follower looks for it when it is added
    AILerpCustom* follower = Owner().Add<AILerpCustom>();
    m_ai_path_custom = follower;

    const RTSBattleConfig& config = Config();
    follower->accelerateTime = config.GetMoveAccelerationTime(m_character_type);
    // It makes no searches of its own: a new destination needs a call to SearchPath().
    follower->canSearch = false;
    follower->targetReachedCallback = Action(this, &AICharacterTroop::TargetReachedCallback);
    follower->accelerateStartCallback = Action(this, &AICharacterTroop::OnAccelerateStart);
    // Sets the same distance again, because only now is there a follower to pass it to.
    SetMoveDistance(m_move_to_dis);
    // It stands until PathCompleteCallback() lets it go, as it may have to turn first.
    follower->SetCanMove(false);
    follower->maxSpeed = follower->speed = values.move_speed * AStarMap::GridUnit;
    follower->rotationSpeed = config.GetMoveRotateSpeed(m_character_type);
    follower->rotateWhileMove = true;
    follower->maxSlowdownDistance = config.GetMaxSlowDownDistance(m_character_type);
    follower->slowdownPercentDistance = config.GetSlowDownPercentDistance(m_character_type);

    constexpr int kGround = 1 << AStarMap::WalkableTag;
    // Each tag is one bit: with tags 1 and 3, a tank would get 2 | 8 = 10. A Plane keeps the mask
    // the seeker came with.
    if (BattleUtil::IsTank(m_character_type))
        m_seeker->traversableTags = kGround | 1 << AStarMap::OilDrumTag;
    else if (m_character_type != EnumAICharacterType::Plane)
        m_seeker->traversableTags = kGround;
    Owner().GetOrAdd<engine::PathStraightener>();
}

// Fills the given member when the asset arrives, so the effect may be null for a while, or for
// good without an effect root. Kind "hit_" and troop 12 give a path ending in hit_12.
void AICharacterTroop::LoadEffect(std::string_view kind, ShownEffect AICharacterTroop::*effect) {
    Battle* battle = GetBattle();
    SceneObject* root = battle ? battle->Scene().EffectRoot() : nullptr;
    if (!root) return;
    const std::string path = "UI/Scene/RTSBattle/effects/" + std::string(kind) + std::to_string(m_troop_id);
    ResMgr::LoadAsset(
        "RTSBattleEffect", path,
        [self = Ref<AICharacterTroop>(this), effect](engine::Value, Transform* loaded) {
            if (!self) return engine::Scene::Destroy(&loaded->Owner());  // its battle is over
            loaded->Owner().SetActive(false);
            (self.Get()->*effect).effect = loaded;
        },
        {}, root);
}

void AICharacterTroop::StartUpdate() {
    constexpr float kLongestWait = 0.5f;
    // Units started together draw different waits of up to half a second, which spreads their
    // first decisions over several frames.
    CallLater("StartUpdate", Random::Range(0.0f, kLongestWait), [this] { m_can_update = true; });
}

float AICharacterTroop::RandomShare() {
    return Random::Range(0.0f, 1.0f);
}

float AICharacterTroop::RandomTime() const {
    return Random::Range(Config().troop_start_floor_limit, Config().troop_start_upper_limit);
}

void AICharacterTroop::SetAttackTarget(AICharacterBase* target) {
    AICharacterBase::SetAttackTarget(target);
    if (target && BattleUtil::IsTroopType(m_character_type)) target->AddWillAttackMeAI(*this);
}

void AICharacterTroop::Rotate(Vector3 target) {
    Transform& own = GetTransform();
    const Quaternion wanted =
        Quaternion::LookRotation(BattleUtil::IgnoreY(target - own.Position()), own.Up());
    // Turns by a share of what is left at each call: with 0.1, an angle of 90 degrees shrinks to
    // about 81, then 73. Height is ignored, so a target above or below does not tilt the unit.
    own.SetRotation(Quaternion::Lerp(own.Rotation(), wanted, Config().GetTroopRotateSpeed(m_character_type)));
}

// --- Ways ---

void AICharacterTroop::HeadFor(Vector3 place) {
    m_move_to_pos = place;
    SetMoveDistance(0);
}

// A unit under way turns to its new destination at once.
void AICharacterTroop::SetMoveToPos(Vector3 place) {
    HeadFor(place);
    if (m_cur_state == State::Move && HasForceMoveTarget())
        Move(Action(this, &AICharacterTroop::DefaultMoveEndCallback));
}

void AICharacterTroop::SetMoveDistance(float distance) {
    constexpr float kShortest = 0.2f;
    // Zero becomes 0.2 and 15 stays 15, so arrival does not need an exact hit.
    m_move_to_dis = std::max(distance, kShortest);
    if (m_ai_path_custom) m_ai_path_custom->endReachedDistance = m_move_to_dis;
}

void AICharacterTroop::TargetReachedCallback() {
    if (FinishRetreat()) return;
    // Copied first, since the callback may call Move(), which replaces mMoveEndCallback while it
    // is still running.
    const Action callback = mMoveEndCallback;
    callback();
}

// A true result means the unit has been switched off, so the caller must stop there.
bool AICharacterTroop::FinishRetreat() {
    if (m_cur_state != State::Retreat) return false;
    RetreatSuccess = true;
    Retreat();
    return true;
}

Grid* AICharacterTroop::GetNextPartolGrid() {
    if (m_partol_points.empty()) return nullptr;
    // Steps before it reads: with three points the index goes 0, 1, 2, 0. The test above keeps the
    // divisor from being zero.
    m_cur_partol_point = (m_cur_partol_point + 1) % static_cast<int>(m_partol_points.size());
    return m_partol_points[static_cast<size_t>(m_cur_partol_point)];
}

Grid* AICharacterTroop::GetNextMoveGrid() {
    if (m_move_path.empty()) return nullptr;
    Grid* next = m_move_path.front();
    m_move_path.pop();
    return next;
}

bool AICharacterTroop::IsWalkable(const Grid* cell) const {
    if (!m_seeker) return cell != nullptr;  // it never moves
    return m_astar_map && m_astar_map->IsWalkable(cell, m_seeker->traversableTags);
}

int32_t AICharacterTroop::GetTagMask() const {
    return m_seeker ? m_seeker->traversableTags : 0;
}

void AICharacterTroop::Move(Action end_callback) {
    mMoveEndCallback = std::move(end_callback);
    m_cur_move_mode = m_cur_state == State::Gather ? EnumMoveMode::Straight : EnumMoveMode::Curve;
    if (m_cur_move_mode == EnumMoveMode::Straight) {
        MoveStraight();
        return;
    }
    // A turn left over from the last path must not run on under the new one.
    CancelTurn();
    if (!m_ai_path_custom) return;  // without speed it stays where it is
    m_ai_path_custom->destination = m_move_to_pos;
    // Set before the search, so that a path found at once is not missed. The Ref covers a unit
    // that is gone by then.
    m_ai_path_custom->pathCompleteCallback = [self = Ref<AICharacterTroop>(this)](const auto& path) {
        if (self) self->PathCompleteCallback(path);
    };
    m_ai_path_custom->SearchPath();
}

// Turns first, then goes.
void AICharacterTroop::MoveStraight() {
    constexpr float kTurnFactor = 40;
    if (values.move_speed <= 0) {
        m_reached_gather_point = true;  // it gathers where it stands
        return;
    }
    Transform& own = GetTransform();
    const Vector3 way = m_move_to_pos - own.Position();
    const float speed = Config().GetMoveRotateSpeed(m_character_type) * kTurnFactor;
    Tween::Rotate(&own, Quaternion::LookRotation(way), TurnTime(Vector3::Angle(own.Forward(), way), speed))
        .SetEase(engine::Ease::Linear)
        .OnComplete([self = Ref<AICharacterTroop>(this), length = way.Length()] {
            if (self) self->MoveStraightOn(length);
        });
}

void AICharacterTroop::MoveStraightOn(float length) {
    OnAccelerateStart();
    // Time is length over speed: 20 long at 5 grid units a second, with a grid unit of 2, takes 2
    // s.
    Tween::Move(&GetTransform(), m_move_to_pos, length / (values.move_speed * AStarMap::GridUnit))
        .SetEase(engine::Ease::Linear)
        .OnUpdate(Action(this, &AICharacterTroop::CheckStraightArrival));
}

void AICharacterTroop::CheckStraightArrival() {
    const float left = BattleUtil::GetSqrDistance(m_move_to_pos, GetTransform().Position());
    // Compares squares: with an arrival distance of 15 the unit stops at 225 or less.
    if (left > m_move_to_dis * m_move_to_dis) return;
    // Killed first, or further updates of the tween would report the arrival again.
    Tween::Kill(&GetTransform());
    if (m_cur_state == State::Gather) m_reached_gather_point = true;
    TargetReachedCallback();
}

void AICharacterTroop::PathCompleteCallback(const std::vector<Vector3>& path) {
    // Two points are needed to tell the first direction; with fewer the unit is not set going.
    if (path.size() < 2 || !m_ai_path_custom) return;
    const Vector3 way = path[1] - GetTransform().Position();
    if (!TurnsFirst(way)) m_ai_path_custom->SetCanMove(true);
}

bool AICharacterTroop::MayStandOn(Vector3 place) const {
    const Grid* cell = m_astar_map ? m_astar_map->GetGridByPosition(place) : nullptr;
    // A place without a cell, or a unit without a map, passes; only a known cell can refuse.
    return !cell || IsWalkable(cell);
}

bool AICharacterTroop::IsPathValid(const std::vector<Vector3>& points) const {
    return std::all_of(points.begin(), points.end(), [this](Vector3 point) { return MayStandOn(point); });
}

bool AICharacterTroop::CanMoveStraight(Vector3 start, Vector3 dest) const {
    const Vector3 way = dest - start;
    // Rounds down: a way of 3.5 grid units is tested at 0, 1, 2 and 3.
    const int steps = static_cast<int>(way.Length() / AStarMap::GridUnit);
    for (int i = 0; i <= steps; ++i)
        if (!MayStandOn(start + way.Normalized() * (static_cast<float>(i) * AStarMap::GridUnit)))
            return false;
    return true;
}

EnumMoveMode AICharacterTroop::CalculateMoveMode(Vector3 start, Vector3 dest) const {
    return CanMoveStraight(start, dest) ? EnumMoveMode::Straight : EnumMoveMode::Curve;
}

void AICharacterTroop::StopMove() {
    // Ends the kind of motion that Move() chose last, so the mode must not change between the two
    // calls.
    if (m_cur_move_mode == EnumMoveMode::Straight) {
        Tween::Kill(&GetTransform());
    } else {
        if (m_ai_path_custom) {
            m_ai_path_custom->SetCanMove(false);
            m_ai_path_custom->destination = AILerpCustom::kNoDestination;
            m_ai_path_custom->pathCompleteCallback = nullptr;  // a path that is still to come starts nothing
        }
        CancelTurn();
    }
    // Otherwise a waiting run animation would start on a standing unit.
    CancelCalls("PlayMoveAnimation");
    PlayStopAnimation();
}

void AICharacterTroop::OnAccelerateStart() {
    PlayStartAnimation();
    PlayMoveAnimationLater(m_start_time);
}

void AICharacterTroop::PlayMoveAnimationLater(float delay) {
    // The name is the key for CancelCalls(); the virtual call plays the subclass's own version.
    CallLater("PlayMoveAnimation", delay, [this] { PlayMoveAnimation(); });
}

void AICharacterTroop::GoToMeetingPoint(float near_enough) {
    SetMoveToPos(MeetingPoint);
    // Must follow SetMoveToPos(), which resets the distance to its minimum.
    SetMoveDistance(near_enough);
    Move(Action(this, &AICharacterTroop::DefaultMoveEndCallback));
}

void AICharacterTroop::PostGather() {
    StopMove();
}

// --- States ---

void AICharacterTroop::ActByState() {
    switch (m_cur_state) {
        case State::Idle:
            // The order is the priority: a known target is approached or attacked before a patrol
            // or a new search is considered.
            if (JudgeIdleToMove()) return PreMove();
            if (JudgeIdleToAttack()) return PreAttack();
            if (JudgeIdleToPatrol()) return BeforePatrolDelay();
            return SearchTarget();
        case State::Gather:
            if (!JudgeGatherToIdle()) return;
            PostGather();
            return PreIdle();
        case State::Patrol:
            if (JudgePartolToIdle()) LeavePatrol();
            return;
        case State::Move:
            return ActInMove();
        case State::Attack:
            if (!JudgeAttackToIdle()) return AttackTarget();
            PostAttack();
            return AfterAttackDelay();
        case State::Retreat:
            return Retreat();
        case State::Win:
        // Stop waits for a delayed PreIdle() or PrePatrol() to bring the unit back.
        case State::Stop:
        case State::Die:
            return;
    }
}

bool AICharacterTroop::JudgeIdleToMove() {
    // Being in range is not enough: on a cell where it may not stand, the unit still moves on.
    return Change(
        HasAttackTarget() && !(TargetInRange() && IsWalkable(GetCenterGrid())) && HasForceMoveTarget(),
        State::Move);
}

bool AICharacterTroop::JudgeIdleToPatrol() {
    if (m_is_attacker || HasAttackTarget() || m_partol_points.empty()) return false;
    m_cur_partol_point = 0;
    HeadFor(m_partol_points.front()->Pos);
    return Change(true, State::Patrol);
}

bool AICharacterTroop::JudgeMoveToIdle() {
    // This first test has effects: it may drop the target and set the flag that PreIdle() reads.
    return Change(IsHaveMoreNearTargetInMoveState() ||
                      (!(HasAttackTarget() && TargetInRange()) && !HasForceMoveTarget()),
                  State::Idle);
}

bool AICharacterTroop::JudgeMoveToAttack() {
    return Change(HasAttackTarget() && TargetInRange() && IsWalkable(GetCenterGrid()), State::Attack);
}

bool AICharacterTroop::JudgePartolToIdle() {
    SearchTarget();
    return Change(HasAttackTarget(), State::Idle);
}

bool AICharacterTroop::IsHaveMoreNearTargetInMoveState() {
    if (m_cur_state != State::Move || IsInSignal || m_is_taunted) return false;
    // The frame test comes first, so the search for a nearer target runs only at intervals.
    if (!IsNthFrame(Config().search_target_frame_interval) || !DropTargetForNearerOne()) return false;
    m_not_play_idle_action_trigger = true;
    return true;
}

void AICharacterTroop::ActInMove() {
    // Attack is judged first: a unit in reach strikes rather than looking for somebody nearer.
    if (JudgeMoveToAttack())
        LeaveMove(true);
    else if (JudgeMoveToIdle())
        LeaveMove(false);
}

void AICharacterTroop::LeaveMove(bool to_attack) {
    PostMove();
    to_attack ? PreAttack() : PreIdle();
}

void AICharacterTroop::LeavePatrol() {
    StopMove();
    PreIdle();
}

void AICharacterTroop::PreIdle() {
    SetCurState(State::Idle);
    // Skips the idle animation once, as the exchange also clears the flag.
    if (!std::exchange(m_not_play_idle_action_trigger, false)) SetAnimationState("idle", 0);
}

void AICharacterTroop::PreMove() {
    SetWholeBodyKinematic(true);
    Move(Action(this, &AICharacterTroop::DefaultMoveEndCallback));
}

void AICharacterTroop::PostMove() {
    SetWholeBodyKinematic(false);
    StopMove();
    // The invalid place keeps SetMoveToPos() from starting a new path even while the state is
    // still Move, as in a forced change.
    SetMoveToPos(InvalidPos);
}

void AICharacterTroop::PrePatrol() {
    SetCurState(State::Patrol);
    Move(Action(this, &AICharacterTroop::DefaultMoveEndCallback));
}

void AICharacterTroop::PreRetreat() {
    Move(Action(this, &AICharacterTroop::DefaultMoveEndCallback));
}

void AICharacterTroop::Retreat() {
    // Called again and again on the way, it does nothing until FinishRetreat() has set the flag.
    if (!RetreatSuccess) return;
    // Nobody would move its arrow on.
    CancelCalls("Shoot");
    m_flying.clear();
    if (m_attack_effect.effect) m_attack_effect.effect->Owner().SetActive(false);
    Owner().SetActive(false);
}

void AICharacterTroop::BeforePatrolDelay() {
    // Stop keeps ActByState() from deciding anew during the wait; PrePatrol() sets Patrol again.
    SetCurState(State::Stop);
    CallLater("PrePatrol", RandomShare(), [this] { PrePatrol(); });
}

void AICharacterTroop::AfterAttackDelay() {
    SetCurState(State::Stop);
    PlayAttackIdleAnimation();
    CallLater("PreIdle", RandomTime(), [this] { PreIdle(); });
}

void AICharacterTroop::PostAttackerStop() {
    // A call still waiting would throw the unit out of the state forced on it.
    CancelCalls("PreIdle");
    CancelCalls("PrePatrol");
}

bool AICharacterTroop::JudgeGatherToIdle() {
    return Change(m_reached_gather_point, State::Idle);
}

// Must run before the state is replaced, as it cleans up by the old one.
void AICharacterTroop::PreForceChangeState() {
    switch (m_cur_state) {
        case State::Gather:
            return PostGather();
        case State::Patrol:
        case State::Retreat:
            return StopMove();
        case State::Move:
            return PostMove();
        case State::Attack:
            return PostAttack();
        case State::Stop:
            return PostAttackerStop();
        case State::Idle:
        case State::Win:
        case State::Die:
            return;
    }
}

std::string AICharacterTroop::ChooseAttackState(float squat_share) const {
    if (!m_attack_target || m_attack_target->GetCharacterType() != EnumAICharacterType::Tower) return "stand";
    // With a share of 0.3, about three in ten squat before a tower and the others go down.
    return RandomShare() < squat_share ? "squat" : "down";
}

void AICharacterTroop::PlayMoveAnimation() {
    if (m_animator_ctl) SetAnimationState("run", RandomShare());
}

// Hiding resets the animator, so its state is played again. The dead resume at the last frame.
void AICharacterTroop::SwitchedOn() {
    // The copy keeps the view from pointing into m_animation, which SetAnimationState() assigns.
    if (!m_animation.empty()) SetAnimationState(std::string(m_animation), IsDead() ? 1.0f : 0.0f);
}

void AICharacterTroop::SetAnimationState(std::string_view state, float normalized_time) {
    // Noted even without an animator, so that SwitchedOn() knows what to play.
    m_animation = state;
    if (m_animator_ctl) m_animator_ctl->Play(state, 0, normalized_time);
}

}  // namespace game
