#pragma once

#include <string>

#include "platform/engine/motion.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

// The ticket of an effect that keeps writing a label's text: a count, a typed line. It holds until a newer
// one is taken for the same label, or the label's row is filled anew. Other writes to the label don't end it.
class RunningText {
  public:
    // The last text is the one at rest: a copy of the label starts with it, and a refill ends on it.
    RunningText(UILabel* label, std::string last) : m_motion(label, kText, std::move(last)) {
        m_motion.Lead();
    }
    explicit RunningText(UILabel* label) : m_motion(label, kText) { m_motion.Lead(); }

    bool Holds() { return m_motion.IsLeading(); }
    void Show(std::string text) {
        if (Holds()) m_motion.Target()->SetText(std::move(text));
    }

    static std::string LastText(UILabel& label) { return AtRest(label, kText); }
    // For a row that is filled anew in place. Motion::Settle on the whole row includes this.
    static void EndBelow(SceneObject& row) {
        for (UILabel* label : row.GetAllBelow<UILabel>(true))
            Motion::Settle(*label, kText.name);
    }

  private:
    static constexpr Member<UILabel, std::string> kText{
        "text", [](UILabel& label) { return label.Text(); },
        [](UILabel& label, std::string text) { label.SetText(std::move(text)); }};

    MotionOf<UILabel, std::string> m_motion;
};

}  // namespace engine
