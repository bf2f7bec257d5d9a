#pragma once

#include <utility>
#include <vector>

#include "platform/engine/collider.h"
#include "platform/toolkit/ui_widget.h"

namespace game {

// Turns everything at and below its object grey and unclickable, and back to the colours that it had at
// first. Hiding it restores it.
class RestoreGrayColor : public engine::Component {
  public:
    void TryInit();  // remembers the colours, once
    void SetGray();
    void Reset();
    bool IsGray() const { return m_is_gray; }

    // The recorded colours while it is grey, else none. A copy takes them over, or it would record grey as
    // its own.
    std::vector<engine::Color> OwnColors() const;
    void SetOwnColors(std::vector<engine::Color> colors) { m_copied_colors = std::move(colors); }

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
    std::vector<engine::Color> m_copied_colors;
    engine::Ref<engine::BoxCollider> m_box;
    bool mInit = false;
    bool m_is_gray = false;
};

}  // namespace game
