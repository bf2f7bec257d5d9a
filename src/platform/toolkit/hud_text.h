#pragma once

#include <string>

#include "platform/toolkit/ui_label.h"

namespace engine {

// Texts that rise from its object and fade.
class HudText : public Component {
  public:
    Ref<Font> trueTypeFont;
    int fontSize = 20;
    UILabel::Effect effectStyle = UILabel::Effect::None;
    float height = 40;  // that a text rises
    float duration = 1;

    UILabel* Add(const std::string& text, Color color);
};

}  // namespace engine
