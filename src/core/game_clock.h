#pragma once

#include <cstdint>

namespace game {

// The server's time, carried on by the device's real-time clock between two synchronisations. Before the
// first it counts from the start of the application. Main thread.
class GameClock {
  public:
    static void Set(int64_t server_milliseconds);

    static int64_t Milliseconds();
    static int64_t Seconds();
    // For a reading of the real-time clock taken earlier.
    static int64_t SecondsAt(double real_time);
    static float SinceSet();  // seconds
};

}  // namespace game
