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
        Note();
    }
    explicit RunningText(UILabel* label) : m_motion(label, kText) { m_motion.Lead(); }

    bool MayWrite() { return m_motion.TryToLead(); }
    void Show(std::string text) {
        if (!MayWrite()) return;
        m_motion.Target()->SetText(std::move(text));
        Note();
    }

    void End() { m_motion.End(); }

    static bool IsWriting(const UILabel& label) {
        const auto* text = Known(label);
        return text && text->leader != 0;
    }

    // The text at the end of the running effect, or the label's own if somebody else has set it since.
    static std::string LastText(UILabel& label) {
        const auto* text = Known(label);
        return text && text->shown != label.Text() ? label.Text() : AtRest(label, kText);
    }
    // For a row that is filled anew in place. Motion::Settle on the whole row includes this. Where the row
    // stays with its entry, what can't jump to a last text runs on.
    static void EndBelow(SceneObject& row, bool is_same_entry = false) {
        for (UILabel* label : row.GetAllBelow<UILabel>(true)) {
            const auto text = Motion::Find(label->GetHandle(), kText.name);
            if (text && (!is_same_entry || text->leader == text->goal_of)) Motion::Settle(*label, kText.name);
        }
    }

  private:
    static constexpr Member<UILabel, std::string> kText{
        "text", [](UILabel& label) { return label.Text(); },
        [](UILabel& label, std::string text) { label.SetText(std::move(text)); }};

    static Motion::ValueRecord<std::string>* Known(const UILabel& label) {
        return dynamic_cast<Motion::ValueRecord<std::string>*>(
            Motion::Find(label.GetHandle(), kText.name).get());
    }
    void Note() {
        const UILabel* label = m_motion.Target();
        if (auto* text = label ? Known(*label) : nullptr) text->shown = label->Text();
    }

    MotionOf<UILabel, std::string> m_motion;
};

}  // namespace engine
