#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/toolkit/running_text.h"
#include "platform/toolkit/ui_label.h"

namespace game {

// Makes a label grow, run through texts and shrink again. Then it restores the label and removes itself.
class MyFontAnimation : public engine::Component {
  public:
    engine::Ref<engine::UILabel> m_label;
    int m_from_font = 16, m_to_font = 48;
    float m_font_duration = 1;  // of growing and of shrinking
    std::vector<std::string> m_text_list;
    float m_text_duration = 1;               // of all texts
    engine::Function<void()> animationOver;  // called once

    void Init(engine::UILabel* label, int from_font, int to_font, float font_duration,
              std::vector<std::string> text_list, float text_duration);
    void UnInit();
    void Play();

    void SwitchedOn() override { Reset(); }
    void SwitchedOff() override;

  private:
    engine::Step Animate();
    void Show(const std::string& text);
    void Restore();
    void Reset();
    void CallOver();

    // The label's settings before the animation.
    struct Look {
        engine::Ref<engine::UILabel> label;
        int width, height, font_size;
        engine::UILabel::Overflow overflow;
        engine::UIWidget::Pivot pivot;
        engine::Vector3 scale, position;
    };
    std::optional<Look> m_before;
    std::optional<engine::RunningText> m_running;
};

}  // namespace game
