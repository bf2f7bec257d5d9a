#pragma once

#include <vector>

#include "platform/engine/collider.h"
#include "platform/toolkit/ui_widget.h"

namespace game {

// Turns everything at and below its object grey and unclickable, and back to the colours that it had at
// first.
class RestoreGrayColor : public engine::Component {
  public:
    void TryInit();  // remembers the colours, once
    void SetGray();
    void Reset();

    void SwitchedOn() override { TryInit(); }
    void SwitchedOff() override { Reset(); }

  private:
    struct WidgetColor {
        engine::Ref<engine::UIWidget> widget;
        engine::Color color;
        engine::Color gray;
    };
    void Show(bool gray);

    std::vector<WidgetColor> m_widgets;
    engine::Ref<engine::BoxCollider> m_box;
    bool mInit = false;
};

}  // namespace game
