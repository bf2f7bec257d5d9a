#pragma once

#include <string>

#include "platform/engine/last_asked.h"
#include "platform/toolkit/ui_label.h"

namespace game {

// A label's text that goes on changing by itself, until somebody else writes there: a row of a list is filled
// anew, or a newer number begins to run.
class RunningText {
  public:
    explicit RunningText(engine::UILabel* label)
        : m_label(label), m_ticket(engine::LastAsked::For(label, "running text")) {}

    // Calls `write` while the label is still its own.
    template <class Write>
    void Change(const Write& write) {
        if (!IsOwn()) return;
        const std::string before = m_label->Text();
        write();
        if (!m_label) return;
        // Callbacks of scripts may show the value elsewhere.
        m_has_written |= m_label->Text() != before;
        m_shown = m_label->Text();
    }

    bool IsOwn() {
        m_is_lost |= !m_label || !m_ticket || (m_has_written && m_label->Text() != m_shown);
        return !m_is_lost;
    }

  private:
    engine::Ref<engine::UILabel> m_label;
    engine::LastAsked::Ticket m_ticket;
    std::string m_shown;
    bool m_has_written = false, m_is_lost = false;
};

}  // namespace game
