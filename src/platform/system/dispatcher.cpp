/*
 * Closures from several threads gather in one locked list, which RunPosted empties on the thread
 * that calls it. The filled flag lets a call with nothing to do return without taking the lock.
 * RunPosted does not compare threads itself, so it has to be called from the main one.
 */
#include "platform/system/dispatcher.h"

#include <atomic>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "platform/system/guard.h"

namespace engine {
namespace {

struct Queue {
    std::mutex lock;
    std::vector<std::function<void()>> work;
    std::atomic<bool> filled{false};
    std::atomic<std::thread::id> main_thread{std::this_thread::get_id()};
};

Queue& TheQueue() {
    static Queue* queue = new Queue;
    return *queue;
}

// The first thread of the process is the main thread until another one claims that.
[[maybe_unused]] const bool s_queue_made = (TheQueue(), true);

}  // namespace

void Dispatcher::Post(std::function<void()> work) {
    Queue& queue = TheQueue();
    std::lock_guard hold(queue.lock);
    queue.work.push_back(std::move(work));
    queue.filled = true;
}

void Dispatcher::RunPosted() {
    Queue& queue = TheQueue();
    if (!queue.filled.load(std::memory_order_acquire)) return;
    std::vector<std::function<void()>> work;
    {
        std::lock_guard hold(queue.lock);
        // Taking the whole list out and running it after the lock is released lets an item call
        // Post without a deadlock.
        work.swap(queue.work);
        queue.filled = false;
    }
    for (auto& item : work)
        Guarded("posted work", item);
}

bool Dispatcher::OnMainThread() {
    return TheQueue().main_thread.load(std::memory_order_relaxed) == std::this_thread::get_id();
}

void Dispatcher::ClaimMainThread() {
    TheQueue().main_thread = std::this_thread::get_id();
}

}  // namespace engine
