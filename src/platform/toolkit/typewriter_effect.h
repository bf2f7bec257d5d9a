#pragma once

#include <optional>
#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/last_asked.h"
#include "platform/engine/motion.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

// Shows the text of its object's label letter by letter. A text that the label gets meanwhile stays as it is.
class TypewriterEffect : public Component {
  public:
    int charsPerSecond = 20;
    Event<> onFinished;

    void ResetToBeginning();  // takes the text that the label has now
    void Finish();            // shows all of it

    void Started() override {
        if (m_text.empty()) ResetToBeginning();  // unless a script has begun already
    }
    void Update() override;

  private:
    void Show();
    bool IsReplaced() const;

    std::u16string m_text;
    std::optional<MotionOf<UILabel, std::string>> m_way;  // to the whole text, which a copy begins with
    LastAsked::Ticket m_is_last;                          // or a number has begun to run there
    int m_times_written = 0;                              // when the label was given its last part
    float m_shown = 0;                                    // letters
    bool m_runs = false;
};

}  // namespace engine
