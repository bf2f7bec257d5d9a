#pragma once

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
          m_times_written(label ? label->TimesWritten() : 0),
          m_is_written_here(is_written_here) {}

    // Calls `write` while the label is still its own.
    template <class Write>
    void Change(const Write& write) {
        if (!IsOwn()) return;
        const int before = m_label->TimesWritten();
        write();
        if (!m_label) return;
        m_is_written_here |= m_label->TimesWritten() != before;
        m_times_written = m_label->TimesWritten();
    }

    bool IsOwn() {
        m_is_lost |=
            !m_label || !m_ticket || (m_is_written_here && m_label->TimesWritten() != m_times_written);
        return !m_is_lost;
    }

  private:
    engine::Ref<engine::UILabel> m_label;
    engine::LastAsked::Ticket m_ticket;
    int m_times_written;
    bool m_is_written_here, m_is_lost = false;
};

}  // namespace game
