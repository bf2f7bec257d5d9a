#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {
class UIProgressBar;
}

namespace game {

// Fills a bar at a given speed, for several rounds if needed.
class ProgressAnimation : public engine::Component {
  public:
    engine::Ref<engine::UIProgressBar> m_slider;
    engine::Function<void()> onProgressAnimationChange, onProgressAnimationFinish;

    void SetSpeed(int speed) { m_speed = static_cast<float>(speed); }
    // Adds full rounds and sets the value that the bar ends at.
    void AddProgressAnimation(int end_slider, int exceed_count);
    void ProgressGrowUp();
    bool IsDone() const { return m_grow_done; }

  private:
    int m_exceed_count = 0, m_cur_exceed_count = 0;
    float m_end_slider = 1;
    float m_speed = 1;  // bars a second
    bool m_grow_done = true;
};

}  // namespace game
