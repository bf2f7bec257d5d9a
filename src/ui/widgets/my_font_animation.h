#pragma once

#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {
class UILabel;
}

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
    void SwitchedOff() override { Reset(); }

  private:
    engine::Step Animate();
    void Reset();
    void CallOver();
};

}  // namespace game
