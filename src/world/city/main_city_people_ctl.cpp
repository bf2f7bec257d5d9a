/*
 * Runs one person's outing as a small state machine that Update drives. Appear fetches a route and
 * plays "Show"; then walks, rests and gestures alternate by chance until enough states have begun,
 * after which the person only walks until a route leads home. A tween moves the figure from point
 * to point, and each point reached picks the next target or asks the path finder for a new route.
 * Terminate starts the disappearing, and BeginTerminate resets the state, switches the component
 * off and calls the listener, which may send the person out again through Appear.
 */
#include "world/city/main_city_people_ctl.h"

#include <cmath>

#include "audio_fx/sound_manager.h"
#include "core/scene/scene_graph.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"
#include "platform/toolkit/ui_panel.h"
#include "world/city/path_finder.h"
#include "world/walks/heading.h"

namespace game {
namespace {

constexpr float CHANGE_NAV_POINT_THRESHOLD = 1;  // near enough to a point
constexpr float kUnitsPerSecond = 50;            // at speed 1
// Some 68 years in seconds: the last walk doesn't end by time but at a door.
constexpr double kUntilHome = 2147483648;
// A share of the clip's length. Show and Disappear count as over at 95 percent.
constexpr float kEndOfClip = 0.95f;
constexpr float kUsualGestureTime = 2;
const engine::Vector3 kOutOfSight{0, -50000, 0};

// If several clips contain the text, the last one with it counts. Without an animator, a
// controller or a match, or with a length of 0, the result is 2 seconds.
float LengthOfClip(const engine::Animator* animator, std::string_view part_of_name) {
    float length = 0;
    if (animator && animator->Controller())
        for (const engine::AnimationClip* clip : animator->Controller()->Clips())
            if (clip->name.find(part_of_name) != std::string::npos) length = clip->length;
    return length > 0 ? length : kUsualGestureTime;
}

template <class T>
void CollectBelow(const engine::Transform* model, std::vector<engine::Ref<T>>& found) {
    const std::vector<T*> all = model->Owner().GetAllBelow<T>(true);
    found.assign(all.begin(), all.end());
}

}  // namespace

void MainCityPeopleCtl::SetModel(engine::Transform* model) {
    m_model_trans = model;
    m_model_animator = Util::GetOneWidget<engine::Animator>(model);
    m_sign_action_time_limit = LengthOfClip(m_model_animator.Get(), "Sign");
    m_click_action_time_limit = LengthOfClip(m_model_animator.Get(), "Feedback");
    CollectBelow(model, m_renderers);
    CollectBelow(model, m_panels);
}

void MainCityPeopleCtl::Appear(int point, const Habits& habits) {
    m_habits = habits;
    // The -1 stands where CheckNewPath passes the start of the previous path; a person just coming
    // out has none.
    PathFinder::Route route = pathFinder->GetPathList(InstanceId(), point, -1, false);
    // A route needs a start and a target. If the list has fewer than two points, Update ends the
    // outing through Terminate.
    if (route.points.size() >= 2) m_nav_point_list = std::move(route.points);
    path_end_point_idx = route.end_point;
    last_path_start_point_idx = point;
    m_from_nav_point_index = 0;
    if (m_model_trans && !m_nav_point_list.empty()) {
        m_model_trans->SetLocalPosition(m_nav_point_list.front());
        FindTarget();
    }
    is_showing = true;
    PlayState("Show");
    SetEnabled(true);
}

void MainCityPeopleCtl::Update() {
    if (!m_model_trans) return;
    if (!HasPath()) Terminate();
    if (is_showing) {
        // Until the clip is nearly over the person stands at its first point; the walk and its
        // tween begin only then.
        if (IsStillIn("Show")) return;
        is_showing = false;
        StartWalk();
        Move();
    }
    if (is_disappearing) {
        // A tap can still come while the person disappears. The greeting is then played to its end
        // and the disappearing starts again after it.
        if (m_state == WalkState::ClickAction) {
            if (IsStillGreeting()) return;
            m_state = WalkState::Idle;
            PlayState("Disappear");
        }
        if (IsStillIn("Disappear")) return;
        BeginTerminate();
    }
    if (m_model_animator && m_model_animator->IsInState("Empty")) SetAnimation();
    // The first walk isn't counted, since it starts without BeginState. With round = 4, the fourth
    // state begun after it sets the flag, still runs its time, and is followed by the walk home.
    if (current_round_count >= m_habits.round) m_has_over_round = true;
    UpdateState();
}

// Stops the tween now: the figure may be reused in this frame.
void MainCityPeopleCtl::Destroyed() {
    m_moving_tweener.Kill();
    if (pathFinder) pathFinder->RemoveObjOccupyPath(InstanceId());
}

bool MainCityPeopleCtl::IsStillGreeting() const {
    return engine::Time::Now() - current_state_start_time < current_state_limit_time;
}

void MainCityPeopleCtl::UpdateState() {
    const double elapsed = engine::Time::Now() - current_state_start_time;
    if (m_state == WalkState::Walk) return UpdateWalk(elapsed);
    // In any state but Walk the figure must stand still, so a tween left over from the walk is
    // stopped here.
    m_moving_tweener.Kill();
    if (elapsed < current_state_limit_time) return;
    if (m_state == WalkState::ClickAction) return BeginState(WalkState::Walk);
    if (m_state == WalkState::SignAction) {
        // With a count of 3, the first two gestures leave 1 and 2 and start another; the third
        // leaves 3 and goes on to a state by chance. Each repeat also counts as a state begun.
        if (++current_sign_action_count < m_habits.sign_action_count)
            return BeginState(WalkState::SignAction);
        current_sign_action_count = 0;
    }
    BeginState(RandomGetNextState());
}

void MainCityPeopleCtl::UpdateWalk(double elapsed) {
    if (elapsed >= current_state_limit_time) return BeginState(RandomGetNextState());
    // SetState clears the flag, so a new walk starts its tween once, here, towards the target it
    // had before the stop.
    if (!m_has_in_real_walk) Move();
    m_has_in_real_walk = true;
    if (engine::Vector3::Distance(m_model_trans->LocalPosition(), m_to_nav_point) >=
        CHANGE_NAV_POINT_THRESHOLD)
        return;
    // This may reach the end of the way home and call Terminate, hence the test below.
    MoveToNextPoint();
    // At its door a person stands still while it disappears.
    if (!is_disappearing) Move();
}

MainCityPeopleCtl::WalkState MainCityPeopleCtl::RandomGetNextState() const {
    if (m_has_over_round) return WalkState::Walk;
    constexpr WalkState kStates[] = {WalkState::Idle, WalkState::Walk, WalkState::SignAction};
    // The upper bound is excluded, so the index is 0, 1 or 2 with equal chance. The same state may
    // come twice running.
    return kStates[engine::Random::Range(0, 3)];
}

void MainCityPeopleCtl::BeginState(WalkState state) {
    ++current_round_count;
    if (state == WalkState::Walk)
        StartWalk();
    else
        SetState(state, state == WalkState::Idle ? m_habits.stay_time : m_sign_action_time_limit);
}

void MainCityPeopleCtl::StartWalk() {
    SetState(WalkState::Walk, m_has_over_round ? kUntilHome : m_habits.walk_time);
}

void MainCityPeopleCtl::SetState(WalkState state, double limit) {
    current_state_start_time = engine::Time::Now();
    current_state_limit_time = limit;
    m_has_in_real_walk = false;
    // Must be set before SetAnimation, which picks the clip by it.
    m_state = state;
    if (state == WalkState::ClickAction)
        PlayState("Feedback");
    else
        SetAnimation();
}

void MainCityPeopleCtl::ClickAction() {
    // A second tap during a greeting has no effect, nor does one between outings, when the
    // component is off.
    if (m_state == WalkState::ClickAction || !IsEnabled()) return;
    is_showing = false;  // it has come out
    if (!sound_name.empty()) SoundManager::Play(sound_name, true, false, 0);
    SetState(WalkState::ClickAction, m_click_action_time_limit);
}

void MainCityPeopleCtl::Terminate() {
    // Update calls this in every frame without a path; the test keeps the clip from starting over
    // each time.
    if (is_disappearing) return;
    is_showing = false;
    is_disappearing = true;
    m_moving_tweener.Kill();
    PlayState("Disappear");
}

void MainCityPeopleCtl::BeginTerminate() {
    m_moving_tweener.Kill();
    m_state = WalkState::Idle;
    // The component is used again for the next outing, so whatever Appear doesn't set has to be
    // put back here.
    m_has_over_round = is_disappearing = is_showing = find_build_path = false;
    current_state_start_time = current_state_limit_time = 0;
    current_round_count = current_sign_action_count = 0;
    pathFinder->RemoveObjOccupyPath(InstanceId());
    GetTransform().SetLocalPosition(kOutOfSight);
    SetEnabled(false);
    m_callback(scene_id, this);
}

void MainCityPeopleCtl::Move() {
    m_moving_tweener.Kill();
    const engine::Vector3 place = m_model_trans->LocalPosition();
    // Taking z from the figure itself makes this the distance in the plane. 100 units at speed 2
    // take 100 / 2 / 50 = 1 second. The speed must not be 0.
    const float distance = engine::Vector3::Distance(place, {m_to_nav_point.x, m_to_nav_point.y, place.z});
    m_moving_tweener =
        engine::Tween::MoveLocal(m_model_trans.Get(), m_to_nav_point, distance / m_speed / kUnitsPerSecond)
            .SetEase(engine::Ease::Linear)
            .OnUpdate({this, &MainCityPeopleCtl::SetSortOrder});
    CheckDirection(m_to_nav_point);
}

void MainCityPeopleCtl::SetSortOrder() {
    if (!m_model_trans) return;
    const float y = m_model_trans->LocalPosition().y;
    // A smaller y gives a higher order: 120.5 becomes -120 and -30 becomes 30, which is drawn in
    // front. The bound keeps the conversion to int in range; a y beyond it, or one that is no
    // number, gives 0.
    const int order = std::fabs(y) < 1e9f ? -static_cast<int>(std::floor(y)) : 0;
    for (const auto& renderer : m_renderers)
        if (renderer) renderer->sortingOrder = order;
    for (const auto& panel : m_panels)
        if (panel) panel->sortingOrder = order;
}

void MainCityPeopleCtl::MoveToNextPoint() {
    ++m_from_nav_point_index;
    FindTarget();
}

void MainCityPeopleCtl::FindTarget() {
    // With three points, index 1 leads to the last point. Index 2 has nothing after it, so a new
    // path is fetched and the index returns to 0. If none is found, the old target stays.
    if (m_from_nav_point_index + 1 >= m_nav_point_list.size()) CheckNewPath();
    if (m_from_nav_point_index + 1 < m_nav_point_list.size())
        m_to_nav_point = m_nav_point_list[m_from_nav_point_index + 1];
}

// At the end of a path.
void MainCityPeopleCtl::CheckNewPath() {
    m_from_nav_point_index = 0;
    // The path just finished was the one that led home.
    if (find_build_path) return Terminate();
    // Starts where the last path ended and also passes the point where that one began. The last
    // argument tells the finder that the rounds are over.
    PathFinder::Route route = pathFinder->GetPathList(InstanceId(), path_end_point_idx,
                                                      last_path_start_point_idx, m_has_over_round);
    m_nav_point_list = std::move(route.points);
    find_build_path = route.leads_home;
    last_path_start_point_idx = path_end_point_idx;
    path_end_point_idx = route.end_point;
    if (!HasPath()) Terminate();
}

void MainCityPeopleCtl::PlayState(const std::string& state) {
    if (!m_model_animator) return;
    m_model_animator->Play(state);
    m_model_animator->SetEnabled(true);
}

bool MainCityPeopleCtl::IsStillIn(const char* state) const {
    return m_model_animator && m_model_animator->IsInState(state) &&
           m_model_animator->NormalizedTime() < kEndOfClip;
}

void MainCityPeopleCtl::CheckDirection(engine::Vector3 target) {
    const engine::Vector3 way = target - m_model_trans->LocalPosition();
    // Numbered from 1, as 0 means that no direction has been set yet.
    m_tran_direction = static_cast<int>(HeadingOf(way.x, way.y)) + 1;
    SetAnimation();
}

void MainCityPeopleCtl::SetAnimation() {
    // Directions 1 to 5 have clips of their own. The others turn the figure half round and borrow
    // the opposite one: 6 shows clip 4, 7 shows 3 and 8 shows 2.
    const bool is_mirrored = m_tran_direction < 1 || m_tran_direction > 5;
    // There are clips for the right side only. Before its first step a person shows the second one.
    const int clip = !is_mirrored ? m_tran_direction : m_tran_direction > 5 ? 10 - m_tran_direction : 2;
    const char* prefix = m_state == WalkState::Walk         ? "Walk_"
                         : m_state == WalkState::Idle       ? "Idle_"
                         : m_state == WalkState::SignAction ? "Sign_"
                                                            : nullptr;
    m_model_trans->SetLocalAngles({0, is_mirrored ? 180.0f : 0.0f, 0});
    // Only a greeting has no prefix; it gets here if its animator falls into "Empty" before its
    // time is up.
    PlayState(prefix ? prefix + std::to_string(clip) : "Idle_0");
}

}  // namespace game
