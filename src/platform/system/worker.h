#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace engine {

// A thread that does one piece of work after the other, in the order in which they came. It begins with the
// first piece. When the worker ends, what has begun is finished and the rest is dropped: hold it as the last
// member of whatever the work uses.
class Worker {
  public:
    Worker() = default;
    ~Worker();
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    void Post(std::function<void()> work);
    // For work that makes earlier work of its kind useless: what still waits of that kind is dropped.
    void PostLatest(int kind, std::function<void()> work);

    // Until all work is done.
    void Wait();
    // For the owner, once a frame: where time is stepped, all work is done here, so that it neither comes in
    // another frame each time nor sees what changed since it was posted at another point.
    void KeepUp();

  private:
    struct Piece {
        int kind;
        std::function<void()> work;
    };
    void Run();

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<Piece> m_pieces;
    bool m_working = false;
    bool m_held = false;  // until the owner waits
    bool m_ending = false;
    std::thread m_thread;
};

}  // namespace engine
