#include "battle/units/ai_character_base.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/show/blood_bar.h"
#include "battle/units/attacker_places.h"
#include "core/logs/debuger.h"
#include "platform/engine/animator.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;

AICharacterBase::AICharacterBase() = default;
AICharacterBase::~AICharacterBase() = default;

Battle* AICharacterBase::GetBattle() const {
    return m_battle.Get();
}
void AICharacterBase::SetBattle(Battle* battle) {
    m_battle = battle;
}

const RTSBattleConfig& AICharacterBase::Config() const {
    static const RTSBattleConfig defaults;
    const Battle* battle = GetBattle();
    return battle ? battle->Config() : defaults;
}

bool AICharacterBase::MayAct() const {
    const Battle* battle = GetBattle();
    return !m_paused && battle && battle->GetBattleState() == EnumBattleState::Start;
}

bool AICharacterBase::IsNthFrame(int n) const {
    const Battle* battle = GetBattle();
    return battle && battle->GetFrame() % std::max(1, n) == 0;
}

// A fallen structure opens each of its cells, so their number must stay sensible.
static void LimitCells(int& cells, int most) {
    if (cells >= 0 && cells <= most) return;
    Debuger::LogError("a unit can't be " + std::to_string(cells) + " cells long");
    cells = std::clamp(cells, 0, most);
}

void AICharacterBase::Init() {
    MakeReady();  // so that Destroyed runs even if the battle stays hidden
    LimitCells(values.width, AStarMap::Width);
    LimitCells(values.height, AStarMap::Height);
    m_current_hp = values.max_hp;
    m_attacker_places = std::make_unique<AttackerPlaces>(*this);
    if (values.max_hp > 0) m_blood_mount_point = ZRUI::FindTrans(&GetTransform(), "Blood_new");
    InitGunMuzzle();
    m_hitted_point = FindParts("Hitted_point");
    m_signal_point = FindPart("Signal_point", false);
    m_shadow_trans = FindPart("Shadow");
    m_hand_trans = FindPart("hand");
}

void AICharacterBase::LateUpdate() {
    if (MayAct() && m_attacker_places) m_attacker_places->Update();
}

void AICharacterBase::Destroyed() {
    // Its place at its target is free again, and the places around itself are gone.
    AICharacterBase::SetAttackTarget(nullptr);
    FreeAttackPoint();
    m_attacker_places.reset();
}

engine::Transform* AICharacterBase::FindPart(std::string_view name, bool inactive) const {
    // A unit may come to the field while the battle is hidden.
    Transform* found = ZRUI::FindTrans(&GetTransform(), name, inactive || !Owner().IsActive());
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

float AICharacterBase::GetAnimatorClipLength(std::string_view clip_name) const {
    float length = 0;
    const engine::AnimatorController* controller = m_animator_ctl ? m_animator_ctl->Controller() : nullptr;
    if (!controller) return length;
    for (const engine::AnimationClip* clip : controller->Clips())
        if (clip->name == clip_name) length = clip->length;
    return length;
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
    const Battle* battle = GetBattle();
    return !(battle && battle->IsDecided()) && !IsDead() && m_cur_state != State::Retreat &&
           m_cur_state != State::Win;
}

bool AICharacterBase::Change(bool condition, State state) {
    if (condition) SetCurState(state);
    return condition;
}

bool AICharacterBase::JudgeIdleToAttack() {
    return Change(HasAttackTarget() && TargetInRange(), State::Attack);
}

bool AICharacterBase::JudgeAttackToIdle() {
    const bool goes_on = (!IsHaveMoreNearTargetInAttackState() && HasAttackTarget() && TargetInRange()) ||
                         m_is_during_attack_anim;
    if (goes_on && IsWalkable(GetCenterGrid())) return false;
    if (goes_on) SetAttackTarget(nullptr);
    return Change(true, State::Idle);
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
    if (last && last != target && last->m_attacker_places) last->m_attacker_places->Remove(*this);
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
                                                 static_cast<float>(values.attack_range) + AttackRangeOffset);
}

AICharacterBase* AICharacterBase::FindTarget() {
    Battle* battle = GetBattle();
    return battle ? battle->targets.FindTarget(*this, {}) : nullptr;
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
    Battle* battle = GetBattle();
    if (found && m_is_attacker && battle)
        battle->m_selected_target_ai_type_set.insert(m_character_type == EnumAICharacterType::Rocket
                                                         ? EnumAICharacterType::Solider
                                                         : m_character_type);
}

bool AICharacterBase::DropTargetForNearerOne() {
    const AICharacterBase* found = FindTarget();
    if (!found || !m_attack_target || found->m_id == m_attack_target->m_id) return false;
    SetAttackTarget(nullptr);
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

// --- Places ---

void AICharacterBase::Rotate(Vector3 target) {
    constexpr float kPart = 0.2f;
    Transform& own = GetTransform();
    const Quaternion wanted =
        Quaternion::LookRotation(BattleUtil::IgnoreY(target - own.Position()), own.Up());
    own.SetRotation(Quaternion::Lerp(own.Rotation(), wanted, kPart));
}

Grid* AICharacterBase::GetCenterGrid() const {
    return m_astar_map ? m_astar_map->GetGridByPosition(GetTransform().Position()) : nullptr;
}

std::vector<Grid*> AICharacterBase::SideGridList(const Grid* corner, int x_step, int y_step,
                                                 int count) const {
    std::vector<Grid*> cells;
    for (int i = 0; corner && i < count; ++i)
        cells.push_back(m_astar_map->GetGrid(corner->x + i * x_step, corner->y + i * y_step));
    return cells;
}

std::vector<Grid*> AICharacterBase::GetRightGridList() const {
    return SideGridList(GetTopRightGrid(), 0, 1, values.height);
}
std::vector<Grid*> AICharacterBase::GetTopGridList() const {
    return SideGridList(GetTopLeftGrid(), -1, 0, values.width);
}
std::vector<Grid*> AICharacterBase::GetBottomGridList() const {
    return SideGridList(GetBottomRightGrid(), 1, 0, values.width);
}
std::vector<Grid*> AICharacterBase::GetLeftGridList() const {
    return SideGridList(GetBottomLeftGrid(), 0, -1, values.height);
}

std::vector<Grid*> AICharacterBase::GetOccupiedGridList() const {
    std::vector<Grid*> cells;
    const Grid* corner = GetTopRightGrid();
    for (int y = 0; corner && y < values.height; ++y)
        for (int x = 0; x < values.width; ++x)
            cells.push_back(m_astar_map->GetGrid(corner->x + x, corner->y + y));
    return cells;
}

void AICharacterBase::AddWillAttackMeAI(AICharacterBase& attacker) {
    if (m_attacker_places) m_attacker_places->Add(attacker);
}

bool AICharacterBase::HasAttackPoint(AICharacterBase* attacker) {
    return attacker && m_attacker_places && m_attacker_places->HasPlaceFor(*attacker);
}

bool AICharacterBase::IsNeedReGenerateAttackPoint(int attack_range) const {
    return m_attacker_places && m_attacker_places->IsLeftBehind(attack_range);
}

void AICharacterBase::FreeAttackPoint() {
    if (!m_occupied_attack_point) return;
    AttackPoint* point = std::exchange(m_occupied_attack_point, nullptr);
    point->SetOccupied(nullptr);
    point->Mgr->ReleaseAttackPoint(values.attack_range);
}

void AICharacterBase::SetOccupiedAttackPoint(AttackPoint* point) {
    m_occupied_attack_point = point;
    if (point) SetMoveToPos(RandomAttackPointPosition(*point));
}

// A spot near the point, so that those who share one don't stand in each other.
engine::Vector3 AICharacterBase::RandomAttackPointPosition(const AttackPoint& point) const {
    constexpr float kHalf = AStarMap::GridUnit / 2;
    const float along = engine::Random::Range(-kHalf, kHalf);
    const float aside = engine::Random::Range(0.0f, kHalf);
    const Vector3 way = point.NormalizedDir;
    const Vector3 spot = point.Pos + way * along + Vector3(way.z, way.y, -way.x) * aside;
    return m_astar_map && IsWalkable(m_astar_map->GetGridByPosition(spot)) ? spot : point.Pos;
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

}  // namespace game
