#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/tween/tween.h"

namespace engine {
class Animator;
class Renderer;
class UIPanel;
}  // namespace engine

namespace game {

class PathFinder;

// A person who strolls through the main city: appears at a door, walks, rests and waves as chance has it, and
// after some of that looks for an open door to go in. The city lies in the x-y plane; a person further down
// is drawn in front.
class MainCityPeopleCtl : public engine::Component {
  public:
    using EndListener = engine::Function<void(int scene, MainCityPeopleCtl*)>;

    // The person's habits. Times are seconds.
    struct Habits {
        float walk_time = 10;
        float stay_time = 4;
        int round = 4;              // states before it goes home
        int sign_action_count = 1;  // gestures in a row
    };

    int scene_id = 0;
    float m_speed = 1;
    std::string sound_name;  // when it is tapped
    std::shared_ptr<PathFinder> pathFinder;

    // The figure to move.
    void SetModel(engine::Transform* model);
    // Called when it has gone into a building and can be seen no more.
    void SetEndListener(EndListener listener) { m_callback = std::move(listener); }

    // Comes out at a point of the city.
    void Appear(int point, const Habits& habits);
    // A tap: it greets, and goes on with what it did.
    void ClickAction();

    void Update() override;
    void Destroyed() override;

  private:
    enum class WalkState { Walk = 1, Idle = 2, SignAction = 3, ClickAction = 4 };

    bool HasPath() const { return m_nav_point_list.size() >= 2; }
    void UpdateState();
    void UpdateWalk(double elapsed);
    void BeginState(WalkState state);
    WalkState RandomGetNextState() const;
    void StartWalk();
    void SetState(WalkState state, double limit);
    bool IsStillGreeting() const;
    void Terminate();
    void BeginTerminate();

    void Move();
    void MoveToNextPoint();
    void FindTarget();
    void CheckNewPath();
    void SetSortOrder();

    void PlayState(const std::string& state);
    bool IsStillIn(const char* state) const;
    void CheckDirection(engine::Vector3 target);
    void SetAnimation();

    engine::Ref<engine::Transform> m_model_trans;
    engine::Ref<engine::Animator> m_model_animator;
    std::vector<engine::Ref<engine::Renderer>> m_renderers;
    std::vector<engine::Ref<engine::UIPanel>> m_panels;
    EndListener m_callback;
    Habits m_habits;
    float m_sign_action_time_limit = 0;
    float m_click_action_time_limit = 0;

    WalkState m_state = WalkState::Idle;
    double current_state_start_time = 0;
    double current_state_limit_time = 0;
    int current_round_count = 0;  // states begun
    int current_sign_action_count = 0;
    bool m_has_over_round = false;  // heads for a building
    bool m_has_in_real_walk = false;
    bool is_showing = false;
    bool is_disappearing = false;

    std::vector<engine::Vector3> m_nav_point_list;
    size_t m_from_nav_point_index = 0;
    engine::Vector3 m_to_nav_point;
    int path_end_point_idx = 0;
    int last_path_start_point_idx = 0;
    bool find_build_path = false;  // the path ends in a building
    engine::Tween m_moving_tweener;
    int m_tran_direction = 0;  // 1 to 8, clockwise from above
};

}  // namespace game
