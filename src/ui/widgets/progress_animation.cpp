/*
 * Moves a bar on by speed and frame time with each ProgressGrowUp call, starting again from 0 for
 * each round still due and then stopping at the end value.
 */
#include "ui/widgets/progress_animation.h"

#include "platform/system/clock.h"
#include "platform/toolkit/ui_slider.h"

namespace game {

// Rounds add up while the end value is replaced: calls with 2 and 1 rounds before any growth make
// 3.
void ProgressAnimation::AddProgressAnimation(int end_slider, int exceed_count) {
    m_exceed_count += exceed_count;
    m_end_slider = static_cast<float>(end_slider);
    m_grow_done = false;
}

void ProgressAnimation::ProgressGrowUp() {
    if (!m_slider) return;
    float value = m_slider->Value() + m_speed * engine::Time::Delta();
    bool is_over = false;
    if (m_cur_exceed_count < m_exceed_count) {
        if (value >= 1) {
            ++m_cur_exceed_count;
            value = 0;
        }
    } else if (value >= m_end_slider) {
        value = m_end_slider;
        m_exceed_count = m_cur_exceed_count = 0;
        is_over = m_grow_done = true;
    }
    m_slider->SetValue(value);
    // The state is reset before this call, so the callback can add a new animation.
    if (is_over) onProgressAnimationFinish();
    onProgressAnimationChange();
}

}  // namespace game
