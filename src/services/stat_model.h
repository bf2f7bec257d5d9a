#pragma once

#include <cstdint>

namespace game {

// How long loading took, for whoever reports it; the client's own log lines don't. Times in seconds since the
// start of the application.
class StatModel {
  public:
    static void SetLoadBeginTime(float time) { m_begin_time = time; }
    static void SetLoadEndTime(float time) { m_end_time = time; }
    static void SetValidLoad(bool valid) { m_is_valid_load = valid; }
    // In ms. Of a valid load that has not ended, the time so far; of one that doesn't count, below 0.
    static int32_t GetLoadTotalTime();

  private:
    static inline float m_begin_time = 0;
    static inline float m_end_time = 0;
    static inline bool m_is_valid_load = false;
};

}  // namespace game
