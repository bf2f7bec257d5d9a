/*
 * Counts and logs faults in content, and passes each distinct text on to a listener once.
 */
#include "platform/engine/content_fault.h"

#include <atomic>
#include <mutex>
#include <set>

#include "platform/system/log.h"

namespace engine {
namespace {

std::atomic<int> s_count{0};

}  // namespace

void ContentFault::Report(const std::string& text) {
    ++s_count;
    Log::Error(text);
    if (!Told) return;
    static std::mutex s_lock;
    static auto* s_told = new std::set<std::string>;
    const std::lock_guard hold(s_lock);
    // Told runs while the lock is held, so it must not report a fault itself.
    if (s_told->insert(text).second) Told(text.c_str());
}

int ContentFault::Count() {
    return s_count;
}

}  // namespace engine
