#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "ui/lists/zr_item_pool.h"

namespace engine {
class UIProgressBar;
class UISprite;
}  // namespace engine

namespace game {

// Two bars over each other: what there is, and what there will be.
class ZRProgress : public engine::Component {
  public:
    void UpdateView(int cur_val, int max_val, int gain_val);
};

// How much of a bar of equal steps is filled, when each step ends at a value of its own.
template <class Number>
float FilledPart(const std::vector<Number>& steps, int64_t value) {
    const auto next = std::ranges::upper_bound(steps, value);
    if (next == steps.end()) return 1;
    // Differences first: large values lie closer together than a float can tell.
    const auto before = static_cast<double>(next == steps.begin() ? 0 : *(next - 1));
    const auto part =
        static_cast<float>((static_cast<double>(value) - before) / (static_cast<double>(*next) - before));
    const auto full = static_cast<float>(next - steps.begin());
    return std::clamp((part + full) / static_cast<float>(steps.size()), 0.0f, 1.0f);
}

// A bar of equal steps, each with its value at the end. Between two of them it fills evenly.
class ZRProgressStepBar : public engine::Component {
  public:
    // Without a list the steps stay.
    void UpdateView(int64_t slider_value, const std::optional<std::vector<int64_t>>& value_list);

  private:
    void SetValueList();

    ZRItemPool m_item_pool;
    engine::Ref<engine::UIProgressBar> m_slider;
    std::vector<int64_t> m_value_list{1, 2, 3};
};

// A bar that fills at a given speed, several times if need be.
class ProgressAnimation : public engine::Component {
  public:
    engine::Ref<engine::UIProgressBar> m_slider;
    engine::Function<void()> onProgressAnimationChange, onProgressAnimationFinish;

    void SetSpeed(int speed) { m_speed = static_cast<float>(speed); }
    // More full rounds, and where the last one ends.
    void AddProgressAnimation(int end_slider, int exceed_count);
    void ProgressGrowUp();
    bool IsDone() const { return m_grow_done; }

  private:
    int m_exceed_count = 0, m_cur_exceed_count = 0;
    float m_end_slider = 1;
    float m_speed = 1;  // bars a second
    bool m_grow_done = true;
};

// Lets an animation fill a sprite.
class AnimatedFillAmount : public engine::Component {
  public:
    float fillAmount = 1;

    void SwitchedOn() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::UISprite> mBasicSprite;
};

}  // namespace game
