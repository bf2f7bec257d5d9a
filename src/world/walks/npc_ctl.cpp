/*
 * Moves a figure along its path cell by cell, with one linear tween for each step and a clip that
 * fits its direction. Update waits until the current step is over and starts the next. After the
 * last cell the figure either broadcasts a request, which is answered through Restart, or fades
 * out and is destroyed. The same end time serves for steps and for the pause between requests.
 */
#include "world/walks/npc_ctl.h"

#include <array>
#include <cmath>

#include "core/bus/msg_manager.h"
#include "core/scene/scene_graph.h"
#include "platform/drawing/renderer.h"
#include "platform/system/clock.h"
#include "ui/widgets/zr_sprite_animation.h"
#include "world/walks/heading.h"

namespace game {
namespace {

constexpr float kFadeTime = 0.5f;
constexpr double kPauseBeforeAskingAgain = 1;
// Indexed by the value of Heading, so both orders must agree. Left gives -2: clip 2, turned by 180
// degrees, which makes it the mirror of Up.
constexpr std::array kDirections{2, 3, 4, 5, -4, -3, -2, 1};  // by heading

}  // namespace

void NpcCtl::WalkToTarget(Path path, float speed, bool restart, bool ignore_diagonal) {
    // Without a speed it would stand still for ever.
    if (speed > 0 && std::isfinite(speed)) m_speed = speed;
    m_need_restart = restart;
    m_ignore_diagonal = ignore_diagonal;
    m_vain_restarts = 0;
    // A figure sent off again while it fades becomes opaque again.
    StopFading();
    Follow(std::move(path));
}

void NpcCtl::Follow(Path path) {
    m_path = std::move(path);
    m_next = 0;
    m_state = WalkState::Walk;
    // Zero keeps the new path from waiting for the end of an earlier step or pause.
    m_walk_move_end_time = 0;
}

void NpcCtl::Restart(Path path) {
    // A path of one cell counts as vain too, because it ends where it starts. The size must be
    // read before the path is moved away.
    m_vain_restarts = path.size() > 1 ? 0 : m_vain_restarts + 1;
    if (!path.empty()) Follow(std::move(path));
}

void NpcCtl::PutAt(const PathBlockNode& cell) {
    // A tween still running would pull the figure away from its new cell.
    m_moving_tweener.Kill();
    GetTransform().SetLocalPosition(cell.Pos);
    m_last_grid = cell;
}

void NpcCtl::Started() {
    m_model_animator = Util::GetOneWidget<ZRSpriteAnimation>(&GetTransform());
    if (m_model_animator) m_model_animator->SetSpeed(1.8f);
    pos_root = Util::GetTrans(&GetTransform(), "position_root");
}

void NpcCtl::Update() {
    // Without a restart, an idle figure is passed over here, so its fade is started only once.
    const bool is_on_its_way = m_state == WalkState::Walk || (m_need_restart && m_last_grid);
    if (is_on_its_way && engine::Time::Now() > m_walk_move_end_time) MoveToNext();
}

void NpcCtl::MoveToNext() {
    if (m_next < m_path.size()) return MoveTo(m_path[m_next++]);
    m_state = WalkState::Idle;
    if (m_need_restart && m_last_grid)
        AskForPath();
    else
        FadeOut();
}

void NpcCtl::MoveTo(const PathBlockNode& cell) {
    // One unit at a speed of 0.5 takes 2 seconds.
    const float duration = engine::Vector3::Distance(cell.Pos, GetTransform().LocalPosition()) / m_speed;
    CheckDirection(cell.Pos);
    m_moving_tweener.Kill();
    m_moving_tweener =
        engine::Tween::MoveLocal(&GetTransform(), cell.Pos, duration).SetEase(engine::Ease::Linear);
    // Set when the step begins, so it names the cell being walked to and not the one being left.
    m_last_grid = cell;
    m_walk_move_end_time = engine::Time::Now() + duration;
}

void NpcCtl::AskForPath() {
    // No manager may be listening, and there may be no path just now: the figure asks again after a pause.
    m_walk_move_end_time = engine::Time::Now() + kPauseBeforeAskingAgain;
    // The answer may come within the broadcast and set the state to Walk with an end time of zero.
    // The pause is therefore stored before, and the state is tested again after.
    const engine::Ref<NpcCtl> self = this;
    MsgManager::Broadcast("MainCityNpc:action_npc_restart",
                          engine::Table{{"x", m_last_grid->x},
                                        {"y", m_last_grid->y},
                                        {"trans", &GetTransform()},
                                        {"ignore_diagonal", m_ignore_diagonal}});
    if (self && m_state == WalkState::Idle) SetAnimation();
}

void NpcCtl::FadeOut() {
    const engine::Ref<engine::SceneObject> figure = &Owner();
    m_fading_tweener = engine::Tween::FromTo<float>(1, 0, {this, &NpcCtl::SetOpacity}, kFadeTime)
                           .SetTarget(this)
                           .OnComplete([figure] { engine::Scene::Destroy(figure.Get()); });
}

void NpcCtl::StopFading() {
    if (!m_fading_tweener.IsPlaying()) return;
    m_fading_tweener.Kill();
    SetOpacity(1);
}

void NpcCtl::SetOpacity(float opacity) {
    auto* renderer = Owner().GetBelow<engine::Renderer>(true);
    if (!renderer) return;
    renderer->SetOverride("_Opacity", opacity);
}

void NpcCtl::CheckDirection(engine::Vector3 target) {
    const engine::Vector3 way = target - GetTransform().LocalPosition();
    // The ground lies in x and z, so z takes the part of up on the screen.
    m_tran_direction = kDirections[static_cast<size_t>(HeadingOf(way.x, way.z))];
    SetAnimation();
    if (pos_root) pos_root->SetLocalAngles({0, m_tran_direction < 1 ? 180.0f : 0.0f, 0});
}

void NpcCtl::SetAnimation() {
    if (!m_model_animator) return;
    const std::string name = GetAnimationPrefix();
    // Playing only a changed clip lets a straight walk run on without starting over at each cell.
    if (m_model_animator->GetPlayingAnimation() != name) m_model_animator->Play(name, 0);
    m_model_animator->SetEnabled(true);
}

std::string NpcCtl::GetAnimationPrefix() const {
    const std::string number = std::to_string(std::abs(m_tran_direction));
    if (m_state == WalkState::Walk) return "walk_" + number;
    return m_state == WalkState::Idle ? "idle_" + number : "idle_0";
}

}  // namespace game
