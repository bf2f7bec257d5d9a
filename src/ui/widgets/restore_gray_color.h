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
    // Where it was grey when it was hidden, and nobody has said anything since.
    void SetGrayAgain() {
        if (m_was_gray) SetGray();
    }

    void SwitchedOn() override { TryInit(); }
    void SwitchedOff() override;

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
    bool m_is_gray = false;
    bool m_was_gray = false;
};

}  // namespace game
