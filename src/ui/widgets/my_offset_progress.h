#pragma once

#include <cstdint>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/transform.h"
#include "ui/lists/obj_instantian.h"

namespace engine {
class UIProgressBar;
}

namespace game {

// Like MyProgress, with room at both ends of the bar. The marks are the objects below it.
class MyOffsetProgress : public engine::Component {
  public:
    float offset = 0;  // at each end, as a part of the width

    void InitProgress(const std::vector<int>& values, int64_t cur_value);
    void SetSliderValue(int value);

  private:
    void PlaceMarks();
    float CalculateProgressValueRate(int64_t value) const;
    void Show(float rate);

    ObjInstantian m_progress_obj_list;
    bool m_has_init = false;
    engine::Ref<engine::UIProgressBar> m_slider;
    std::vector<int> m_values;
    float m_border_offset = 0;  // the foreground's left border, as a part of its width
};

}  // namespace game
