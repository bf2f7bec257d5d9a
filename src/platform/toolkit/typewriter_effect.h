#pragma once

#include <optional>
#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/toolkit/running_text.h"

namespace engine {

// Shows the text of its object's label letter by letter. A text that the label gets meanwhile stays as it is.
class TypewriterEffect : public Component {
  public:
    int charsPerSecond = 20;
    Event<> onFinished;

    void ResetToBeginning();  // takes the text that the label has now
    void Finish();            // shows all of it

    void Started() override;
    void Update() override;

  private:
    void Show();
    bool IsReplaced();

    std::u16string m_text;
    std::string m_part;                    // what the label was given last
    std::optional<RunningText> m_running;  // while it types
    float m_shown = 0;                     // letters
};

}  // namespace engine
