/*
 * Runs posted pieces one by one on a thread that the first post starts. One lock guards the queue
 * and the flags, and one condition serves both sides: Run waits for work or the end, Wait for an
 * empty queue with nothing running. In stepped time a post holds the queue back until Wait
 * releases it. Posting belongs to one thread, since m_thread is tested outside the lock.
 */
#include "platform/system/worker.h"

#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace engine {

constexpr int kNoKind = -1;

Worker::~Worker() {
    {
        std::lock_guard hold(m_lock);
        m_ending = true;
    }
    m_changed.notify_all();
    if (m_thread.joinable()) m_thread.join();
}

void Worker::Post(std::function<void()> work) {
    PostLatest(kNoKind, std::move(work));
}

void Worker::PostLatest(int kind, std::function<void()> work) {
    {
        std::lock_guard hold(m_lock);
        // A piece that already runs has left the queue and is not dropped.
        if (kind != kNoKind) std::erase_if(m_pieces, [=](const Piece& piece) { return piece.kind == kind; });
        m_pieces.push_back({kind, std::move(work)});
        m_held = Time::IsStepped();
    }
    if (!m_thread.joinable()) m_thread = std::thread([this] { Run(); });
    m_changed.notify_all();
}

void Worker::Wait() {
    std::unique_lock hold(m_lock);
    m_held = false;
    m_changed.notify_all();
    m_changed.wait(hold, [this] { return m_pieces.empty() && !m_working; });
}

void Worker::KeepUp() {
    if (m_held || Time::IsStepped()) Wait();
}

void Worker::Run() {
    std::unique_lock hold(m_lock);
    while (true) {
        m_changed.wait(hold, [this] { return m_ending || (!m_pieces.empty() && !m_held); });
        if (m_ending) return;
        std::function<void()> work = std::move(m_pieces.front().work);
        m_pieces.pop_front();
        m_working = true;
        hold.unlock();
        Guarded("Worker", work);
        // Destroys what the piece captured outside the lock, and before Wait can return.
        work = nullptr;
        hold.lock();
        m_working = false;
        m_changed.notify_all();
    }
}

}  // namespace engine
