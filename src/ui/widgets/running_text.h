#pragma once

#include <string>

#include "platform/engine/last_asked.h"
#include "platform/toolkit/ui_label.h"

namespace game {

// A label's text that goes on changing by itself, until somebody else writes there: a row of a list is filled
// anew, or a newer number begins to run.
class RunningText {
  public:
    // Callbacks of scripts may show the value elsewhere: then it is known only once they have written here.
    explicit RunningText(engine::UILabel* label, bool is_written_here = true)
        : m_label(label),
          m_ticket(engine::LastAsked::For(label, "running text")),
          m_shown(label ? label->Text() : ""),
          m_is_written_here(is_written_here) {}

    // Calls `write` while the label is still its own.
    template <class Write>
    void Change(const Write& write) {
        if (!IsOwn()) return;
        const std::string before = m_label->Text();
        write();
        if (!m_label) return;
        m_is_written_here |= m_label->Text() != before;
        m_shown = m_label->Text();
    }

    bool IsOwn() {
        m_is_lost |= !m_label || !m_ticket || (m_is_written_here && m_label->Text() != m_shown);
        return !m_is_lost;
    }

  private:
    engine::Ref<engine::UILabel> m_label;
    engine::LastAsked::Ticket m_ticket;
    std::string m_shown;
    bool m_is_written_here, m_is_lost = false;
};

}  // namespace game
