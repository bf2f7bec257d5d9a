#include "battle/units/ai_character_base.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/ai_lerp_custom.h"
#include "battle/field/astar_map.h"
#include "battle/field/attack_point.h"
#include "battle/field/battle_util.h"
#include "battle/show/blood_bar.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/animator.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene_object.h"
#include "platform/paths/paths.h"
#include "platform/system/clock.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;

AICharacterBase::AICharacterBase() = default;
AICharacterBase::~AICharacterBase() = default;

BattleSceneMgr* AICharacterBase::GetBattleSceneMgr() const {
    return m_battle_scene_mgr.Get();
}
void AICharacterBase::SetBattleSceneMgr(BattleSceneMgr* mgr) {
    m_battle_scene_mgr = mgr;
}

const RTSBattleConfig& AICharacterBase::Config() const {
    static const RTSBattleConfig defaults;
    const BattleSceneMgr* mgr = GetBattleSceneMgr();
    return mgr && mgr->BattleConfig ? *mgr->BattleConfig : defaults;
}

bool AICharacterBase::MayAct() const {
    const BattleSceneMgr* mgr = GetBattleSceneMgr();
    return !m_paused && mgr && mgr->IsRTSBattleStartAndNotWin();
}

bool AICharacterBase::IsNthFrame(int n) const {
    const BattleSceneMgr* mgr = GetBattleSceneMgr();
    return mgr && mgr->GetFrame() % std::max(1, n) == 0;
}

// A fallen structure opens each of its cells, so their number must stay sensible.
static int CellsOnField(int cells, int most) {
    if (cells >= 0 && cells <= most) return cells;
    engine::Log::Error("a unit can't be " + std::to_string(cells) + " cells long");
    return std::clamp(cells, 0, most);
}

void AICharacterBase::SetWidth(int cells) {
    m_width = CellsOnField(cells, AStarMap::Width);
}
void AICharacterBase::SetHeight(int cells) {
    m_height = CellsOnField(cells, AStarMap::Height);
}

void AICharacterBase::Init() {
    m_current_hp = m_max_hp;
    m_attack_point_mgr = std::make_unique<AttackPointMgr>();
    m_attack_point_mgr->BattleMgr = GetBattleSceneMgr();
    m_attack_point_mgr->SetAttachedAI(this);
    m_cur_partol_point = 0;
    if (m_move_speed > 0) InitPathFollower();
    if (m_max_hp > 0) m_blood_mount_point = ZRUI::FindTrans(&GetTransform(), "Blood_new");
    InitGunMuzzle();
    InitHittedPoint();
    InitSignalPoint();
    m_shadow_trans = FindPart("Shadow");
    m_hand_trans = FindPart("hand");
}

void AICharacterBase::InitPathFollower() {
    m_seeker = Owner().GetOrAdd<engine::Seeker>();  // the follower looks for it when it is added
    AILerpCustom* follower = Owner().Add<AILerpCustom>();
    m_ai_path_custom = follower;

    const RTSBattleConfig& config = Config();
    follower->accelerateTime = config.GetMoveAccelerationTime(m_character_type);
    follower->canSearch = false;
    follower->targetReachedCallback = Action(this, &AICharacterBase::TargetReachedCallback);
    follower->accelerateStartCallback = Action(this, &AICharacterBase::OnAccelerateStart);
    SetMoveDistance(m_move_to_dis);
    follower->SetCanMove(false);
    follower->maxSpeed = follower->speed = m_move_speed * AStarMap::GridUnit;
    follower->rotationSpeed = config.GetMoveRotateSpeed(m_character_type);
    follower->rotateWhileMove = true;
    follower->maxSlowdownDistance = config.GetMaxSlowDownDistance(m_character_type);
    follower->slowdownPercentDistance = config.GetSlowDownPercentDistance(m_character_type);

    constexpr int kGround = 1 << AStarMap::WalkableTag;
    if (BattleUtil::IsTank(m_character_type))
        m_seeker->traversableTags = kGround | 1 << AStarMap::OilDrumTag;
    else if (m_character_type != EnumAICharacterType::Plane)
        m_seeker->traversableTags = kGround;
    Owner().GetOrAdd<engine::PathStraightener>();
}

engine::Transform* AICharacterBase::FindPart(std::string_view name, bool inactive) const {
    Transform* found = ZRUI::FindTrans(&GetTransform(), name, inactive);
    return found ? found : &GetTransform();
}

std::vector<engine::Ref<engine::Transform>> AICharacterBase::FindParts(std::string_view name) const {
    std::vector<Ref<Transform>> parts;
    for (Transform* part : ZRUI::GetAllTrans(&GetTransform(), name))
        parts.push_back(part);
    if (parts.empty()) parts.push_back(&GetTransform());
    return parts;
}

void AICharacterBase::InitGunMuzzle() {
    m_gun_muzzle = FindParts("Gun_muzzle");
}
void AICharacterBase::InitHittedPoint() {
    m_hitted_point = FindParts("Hitted_point");
}
void AICharacterBase::InitSignalPoint() {
    m_signal_point = FindPart("Signal_point", false);
}

float AICharacterBase::GetAnimatorClipLength(std::string_view clip_name) const {
    float length = 0;
    const engine::AnimatorController* controller = m_animator_ctl ? m_animator_ctl->Controller() : nullptr;
    if (!controller) return length;
    for (const engine::AnimationClip* clip : controller->Clips())
        if (clip->name == clip_name) length = clip->length;
    return length;
}

void AICharacterBase::UnInit() {
    m_attack_point_mgr.reset();
}

void AICharacterBase::Destroyed() {
    // Its place at its target is free again, and the places around itself are gone.
    AICharacterBase::SetAttackTarget(nullptr);
    FreeAttackPoint();
    AICharacterBase::UnInit();
}

// --- States ---

void AICharacterBase::SetCurState(State state) {
    if (IsDead()) return;
    if (m_cur_state == State::Idle && state != State::Idle) m_search_target_repeat_count = 0;
    m_cur_state = state;
}

bool AICharacterBase::PriorityHigherThanCur(State state) const {
    return state >= State::Retreat && m_cur_state < State::Retreat;
}

bool AICharacterBase::TakesOrders() const {
    const BattleSceneMgr* mgr = GetBattleSceneMgr();
    const bool is_decided = mgr && mgr->GetBattleState() > EnumBattleState::Start;
    return !is_decided && !IsDead() && m_cur_state != State::Retreat && m_cur_state != State::Win;
}

bool AICharacterBase::Change(bool condition, State state) {
    if (condition) SetCurState(state);
    return condition;
}

bool AICharacterBase::JudgeIdleToMove() {
    return Change(
        HasAttackTarget() && !(TargetInRange() && IsWalkable(GetCenterGrid())) && HasForceMoveTarget(),
        State::Move);
}

bool AICharacterBase::JudgeIdleToAttack() {
    return Change(HasAttackTarget() && TargetInRange(), State::Attack);
}

bool AICharacterBase::JudgeIdleToPatrol() {
    if (m_is_attacker || HasAttackTarget() || m_partol_points.empty()) return false;
    m_cur_partol_point = 0;
    HeadFor(m_partol_points.front()->Pos);
    return Change(true, State::Patrol);
}

bool AICharacterBase::JudgeMoveToIdle() {
    return Change(IsHaveMoreNearTargetInMoveState() ||
                      (!(HasAttackTarget() && TargetInRange()) && !HasForceMoveTarget()),
                  State::Idle);
}

bool AICharacterBase::JudgeMoveToAttack() {
    return Change(HasAttackTarget() && TargetInRange() && IsWalkable(GetCenterGrid()), State::Attack);
}

bool AICharacterBase::JudgeAttackToIdle() {
    const bool goes_on = (!IsHaveMoreNearTargetInAttackState() && HasAttackTarget() && TargetInRange()) ||
                         m_is_during_attack_anim;
    if (goes_on && IsWalkable(GetCenterGrid())) return false;
    if (goes_on) SetAttackTarget(nullptr);
    return Change(true, State::Idle);
}

bool AICharacterBase::JudgePartolToIdle() {
    SearchTarget();
    return Change(HasAttackTarget(), State::Idle);
}

bool AICharacterBase::IsEnterAttackLargeInterval() const {
    return m_cur_state == State::Attack && m_enter_attack_big_interval;
}

void AICharacterBase::StartAnew() {
    PreForceChangeState();
    SetCurState(State::Idle);
    PreIdle();
    SetMoveToPos(InvalidPos);
}

// --- Targets ---

void AICharacterBase::SetAttackTarget(AICharacterBase* target) {
    if (m_attack_target != target) FreeAttackPoint();
    SetAttackTargetInternal(target);
}

void AICharacterBase::SetAttackTargetInternal(AICharacterBase* target) {
    AICharacterBase* last = GetAttackTarget();
    if (last && last != target) {
        if (last->m_attack_point_mgr) last->m_attack_point_mgr->ReleaseAttackPoint(m_attack_range);
        last->RemoveWillAttackMeAI(this);
    }
    m_attack_target = target;
}

void AICharacterBase::CheckTargetDie() {
    if (!m_attack_target || !m_attack_target->IsDead()) return;
    SetAttackTargetInternal(nullptr);
    SetMoveToPos(InvalidPos);
}

bool AICharacterBase::HasAttackTarget() {
    CheckTargetDie();
    return static_cast<bool>(m_attack_target);
}

bool AICharacterBase::TargetInRange() const {
    const AICharacterBase* target = GetAttackTarget();
    return target && BattleUtil::IsTargetInRange(*this, *target,
                                                 static_cast<float>(m_attack_range) + AttackRangeOffset);
}

AICharacterBase* AICharacterBase::FindTarget() {
    BattleSceneMgr* mgr = GetBattleSceneMgr();
    return mgr ? mgr->FindTarget(*this) : nullptr;
}

void AICharacterBase::SearchTarget() {
    constexpr int kMostRepeats = 5;
    if (m_attack_target) {
        // It has a target and yet stands idle, so it can't get there.
        if (++m_search_target_repeat_count < kMostRepeats) return;
        SetAttackTarget(nullptr);
        m_search_target_repeat_count = 0;
        return;
    }
    AICharacterBase* found = FindTarget();
    SetAttackTarget(found);
    BattleSceneMgr* mgr = GetBattleSceneMgr();
    if (found && m_is_attacker && mgr)
        mgr->Current().m_selected_target_ai_type_set.insert(m_character_type == EnumAICharacterType::Rocket
                                                                ? EnumAICharacterType::Solider
                                                                : m_character_type);
}

// Drops the target when another one is better now. The next search finds it.
bool AICharacterBase::DropTargetForNearerOne() {
    const AICharacterBase* found = FindTarget();
    if (!found || !m_attack_target || found->m_id == m_attack_target->m_id) return false;
    SetAttackTarget(nullptr);
    return true;
}

bool AICharacterBase::IsHaveMoreNearTargetInMoveState() {
    if (m_cur_state != State::Move || IsInSignal || m_is_taunted) return false;
    if (!IsNthFrame(Config().search_target_frame_interval) || !DropTargetForNearerOne()) return false;
    m_not_play_idle_action_trigger = true;
    return true;
}

bool AICharacterBase::IsHaveMoreNearTargetInAttackState() {
    if (!IsEnterAttackLargeInterval() || IsInSignal || m_is_taunted) return false;
    EndAttackLargeInterval();  // one look in each pause
    return DropTargetForNearerOne();
}

void AICharacterBase::Taunted(AICharacterBase* taunter) {
    if (!taunter || !TakesOrders()) return;
    if (BattleUtil::IsTroopType(m_character_type) && m_stomach_trans)
        m_taunted_effect.Begin("taunted_effect", m_stomach_trans->Owner());
    m_is_taunted = true;
    m_taunted_id = taunter->m_id;
    StartAnew();
    SetAttackTarget(taunter);
}

void AICharacterBase::CancelTaunted(AICharacterBase* taunter) {
    if (!m_is_taunted || !taunter || taunter->m_id != m_taunted_id) return;
    EndTaunt();
    if (!TakesOrders()) return;
    StartAnew();
    SetAttackTarget(nullptr);
}

void AICharacterBase::EndTaunt() {
    m_is_taunted = false;
    m_taunted_id = -1;
    m_taunted_effect.End();
}

// --- Ways ---

void AICharacterBase::HeadFor(Vector3 place) {
    m_move_to_pos = place;
    SetMoveDistance(0);
}

// A unit under way turns to its new destination at once.
void AICharacterBase::SetMoveToPos(Vector3 place) {
    HeadFor(place);
    if (m_cur_state == State::Move && HasForceMoveTarget())
        Move(Action(this, &AICharacterBase::DefaultMoveEndCallback));
}

void AICharacterBase::SetMoveDistance(float distance) {
    constexpr float kShortest = 0.2f;
    m_move_to_dis = std::max(distance, kShortest);
    if (m_ai_path_custom) m_ai_path_custom->endReachedDistance = m_move_to_dis;
}

void AICharacterBase::TargetReachedCallback() {
    if (FinishRetreat()) return;
    const Action callback = mMoveEndCallback;
    callback();
}

bool AICharacterBase::FinishRetreat() {
    if (m_cur_state != State::Retreat) return false;
    RetreatSuccess = true;
    Retreat();
    return true;
}

void AICharacterBase::PrePatrol() {
    SetCurState(State::Patrol);
    Move(Action(this, &AICharacterBase::DefaultMoveEndCallback));
}

Grid* AICharacterBase::GetNextPartolGrid() {
    if (m_partol_points.empty()) return nullptr;
    m_cur_partol_point = (m_cur_partol_point + 1) % static_cast<int>(m_partol_points.size());
    return m_partol_points[static_cast<size_t>(m_cur_partol_point)];
}

Grid* AICharacterBase::GetNextMoveGrid() {
    if (m_move_path.empty()) return nullptr;
    Grid* next = m_move_path.front();
    m_move_path.pop();
    return next;
}

engine::Transform* AICharacterBase::IsWallBlockedInMiddle(const Transform& attack_point,
                                                          const Transform& defence_point) {
    constexpr int kLevelsToWall = 3;  // from the collider up
    const Vector3 start = BattleUtil::IgnoreY(attack_point.Position()) + Vector3::Up();
    const Vector3 way = BattleUtil::IgnoreY(defence_point.Position() - attack_point.Position());
    const engine::RayHit hit =
        engine::Physics::RayCast({start, way.Normalized()}, way.Length(), 1 << BattleSceneMgr::WallLayer);
    Transform* wall = hit.GetTransform();
    for (int level = 0; wall && level < kLevelsToWall; ++level)
        wall = wall->Parent();
    return wall;
}

void AICharacterBase::PreRetreat() {
    Move(Action(this, &AICharacterBase::DefaultMoveEndCallback));
}

void AICharacterBase::Retreat() {
    if (RetreatSuccess) Owner().SetActive(false);
}

bool AICharacterBase::IsWalkable(const Grid* cell) const {
    if (!m_seeker) return cell != nullptr;  // it never moves
    return m_astar_map && m_astar_map->IsWalkable(cell, m_seeker->traversableTags);
}

int32_t AICharacterBase::GetTagMask() const {
    return m_seeker ? m_seeker->traversableTags : 0;
}

void AICharacterBase::Rotate(Vector3 target) {
    constexpr float kPart = 0.2f;
    Transform& own = GetTransform();
    const Quaternion wanted =
        Quaternion::LookRotation(BattleUtil::IgnoreY(target - own.Position()), own.Up());
    own.SetRotation(Quaternion::Lerp(own.Rotation(), wanted, kPart));
}

}  // namespace game
