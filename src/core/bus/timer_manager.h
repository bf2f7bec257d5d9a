#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace game {

// Runs once, at or after a moment of the game clock.
struct TimerInfo {
    using Callback = std::function<void(const engine::Table&)>;
    // While it answers false, a due timer waits for the next look.
    using Predicate = std::function<bool(const TimerInfo&)>;

    TimerInfo(int64_t run_time, Callback callback, int64_t type = -1, Predicate predicate = {})
        : m_run_time(run_time),
          m_type(type),
          m_call_back(std::move(callback)),
          m_check_can_request(std::move(predicate)) {}
    void AddParam(std::string_view key, engine::Value value) { m_param.Set(key, std::move(value)); }

    int64_t m_run_time;  // seconds
    int64_t m_type;      // -1: any number of them; of other types the latest replaces the earlier ones
    Callback m_call_back;
    Predicate m_check_can_request;
    engine::Table m_param;
};

// The clocks of the client and its timers. The game clock is the server's time, carried on by the device's
// real-time clock between two synchronisations; before the first it counts from the start of the application.
class TimerManager : public engine::Component {
  public:
    using Timer = std::shared_ptr<TimerInfo>;

    // The helper object carries the regular look at the timers.
    static void Init(engine::SceneObject& helper);
    static void UnInit();  // the clock goes on

    static void StartTimer();
    static void StopTimer();
    static float Interval();
    static void SetInterval(float seconds);  // from the next StartTimer

    static void AddTimer(const Timer& timer);
    static Timer GetTimer(int32_t type);
    static void RemoveTimer(int32_t type);
    // Latest timers first. What a callback adds waits for the next look.
    static void CheckTimer();

    static void SetGameTime(int64_t server_milliseconds);
    static int64_t GameTime();
    static int64_t FrameGameTime();  // GameTime as of this frame's start
    static int64_t GameTimeMs();
    static float DeltaTime();  // seconds since SetGameTime

    // The device's clock.
    static int64_t UnixTime();
    static int64_t AccUnixTime();  // milliseconds

    void Update() override;
};

}  // namespace game
