#pragma once

#include <functional>

namespace engine {

// Work from other threads that has to run on the main thread, at the start of the next frame.
class Dispatcher {
  public:
    static void Post(std::function<void()> work);

    // Runs what was posted before the call. What that work posts waits for the next call.
    static void RunPosted();

    static bool OnMainThread();
    // The calling thread is the main thread from now on.
    static void ClaimMainThread();
};

}  // namespace engine
