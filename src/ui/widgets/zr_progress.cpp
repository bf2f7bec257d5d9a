/*
 * Sets two bars to shares of max_val, the second one empty unless something is gained.
 */
#include "ui/widgets/zr_progress.h"

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_slider.h"

namespace game {

void ZRProgress::UpdateView(int cur_val, int max_val, int gain_val) {
    const auto set = [&](const char* name, double value) {
        const engine::Transform* bar = GetTransform().Find(name);
        auto* slider = bar ? bar->Owner().Get<engine::UIProgressBar>() : nullptr;
        // A maximum of 0 or less empties the bar instead of dividing by it.
        if (slider) slider->SetValue(static_cast<float>(max_val > 0 ? value / max_val : 0));
    };
    set("progress_before", cur_val);
    set("progress_after", gain_val >= 1 ? static_cast<double>(cur_val) + gain_val : 0);
}

}  // namespace game
