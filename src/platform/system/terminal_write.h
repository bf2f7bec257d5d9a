#pragma once

#include <atomic>
#include <cstdint>

#include "platform/system/dispatcher.h"

namespace engine {

// Brackets what the main thread writes to the terminal. Whoever reads there may pause, as a pager does, and a
// write that waits for them is no time of the scripts.
class TerminalWrite {
  public:
    TerminalWrite() : m_counts(Dispatcher::OnMainThread() && s_count % 2 == 0) {
        if (m_counts) ++s_count;
    }
    ~TerminalWrite() {
        if (m_counts) ++s_count;
    }
    TerminalWrite(const TerminalWrite&) = delete;
    TerminalWrite& operator=(const TerminalWrite&) = delete;

    // Odd while the main thread writes, and another number for each write.
    static uint64_t Count() { return s_count; }

  private:
    static inline std::atomic<uint64_t> s_count{0};
    bool m_counts;  // it is the main thread's, and not inside another one
};

}  // namespace engine
