#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/toolkit/running_text.h"

namespace game {

struct TweenParam {
    std::string text;
    float scale = 1;
    float showTime = 0;  // seconds
};

// Makes a label show one text after the other, each with a change of its size, or makes it count.
class ZRTweenLabel : public engine::Component {
  public:
    std::vector<TweenParam> tweenParams;
    engine::Event<> onFinished;  // after the last text; not after counting

    static void Begin(engine::SceneObject* object, const std::string& text, float scale, float showTime);
    // Counts up or down, shows the last number and removes the component.
    void TweenNum(engine::SceneObject* object, int from, int to, float scale, float showTime);
    // Ends a count that runs, at its last number.
    void Finish();
    void SetOnFinished(engine::Function<void()> callback) { onFinished.Set(std::move(callback)); }

    // The last number of the running count. A copy of a counting label shows it at once.
    std::optional<int> Goal() const { return m_goal; }
    void SetGoal(std::optional<int> goal) { m_copied_goal = goal; }

    void Created() override;
    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    engine::Step ShowTexts();
    engine::Step Count(int64_t from, int64_t to, float showTime);
    void Show(const std::string& text);
    void ShowNumber(int64_t number);
    void TweenScale(float scale, float seconds);

    engine::Ref<engine::UILabel> mLabel;
    float m_scale = 1;
    engine::StepHandle m_texts, m_count;
    std::optional<int> m_goal, m_copied_goal;
    std::optional<engine::RunningText> m_running;
};

}  // namespace game
