#pragma once

#include "platform/toolkit/ui_slider.h"

namespace engine {

// Shows which part of something long is in view.
class UIScrollBar : public UIProgressBar {
  public:
    // How much is in view, from 0 to 1.
    float BarSize() const { return m_bar_size; }
    void SetBarSize(float size) { m_bar_size = Clamp01(size); }
    // Sets both from what lies hidden before and after the view.
    void Show(float before, float after, float content, float view);

  private:
    float m_bar_size = 1;
};

}  // namespace engine
