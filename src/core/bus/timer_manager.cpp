#include "core/bus/timer_manager.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "core/bus/session.h"
#include "platform/engine/scene_object.h"
#include "platform/system/bounded.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

struct State {
    std::vector<TimerManager::Timer> timers;
    // When the timers are checked next. In real time, so that they also fire in a pause.
    std::optional<double> next_look;
    float pause = 1;
};
SessionPart<State> s_state;
float s_interval = 1;

// The server's clock survives a reload.
int64_t s_server_time = 0;  // milliseconds
double s_set_at = 0;
double s_frame_time = 0;

// Single precision rounds away what a long sum of frame times is off by, which would else show as a second
// that comes late.
float Since(double real_time, int64_t milliseconds = 0) {
    return static_cast<float>(real_time - s_set_at + static_cast<double>(milliseconds) * 0.001);
}

int64_t SecondsAt(double real_time) {
    return s_server_time / 1000 + static_cast<int64_t>(Since(real_time, s_server_time % 1000));
}

void RemoveType(int64_t type) {
    std::erase_if(s_state->timers,
                  [type](const TimerManager::Timer& timer) { return timer->m_type == type; });
}

}  // namespace

void TimerManager::Init(engine::SceneObject& helper) {
    s_state->timers.clear();
    helper.Add<TimerManager>();
    StartTimer();
}

void TimerManager::UnInit() {
    StopTimer();
    s_state->timers.clear();
}

void TimerManager::StartTimer() {
    s_state->next_look = engine::Time::RealSinceStart();
    s_state->pause = s_interval;
}

void TimerManager::StopTimer() {
    s_state->next_look.reset();
}

float TimerManager::Interval() {
    return s_interval;
}

void TimerManager::SetInterval(float seconds) {
    s_interval = seconds;
}

void TimerManager::AddTimer(const Timer& timer) {
    if (!timer) return;
    if (timer->m_type != -1) RemoveType(timer->m_type);
    s_state->timers.push_back(timer);
}

TimerManager::Timer TimerManager::GetTimer(int32_t type) {
    for (const Timer& timer : s_state->timers) {
        if (timer->m_type == type) return timer;
    }
    return nullptr;
}

void TimerManager::RemoveTimer(int32_t type) {
    RemoveType(type);
}

void TimerManager::CheckTimer() {
    const std::vector<Timer> timers = s_state->timers;  // a copy: callbacks add and remove timers
    for (auto at = timers.rbegin(); at != timers.rend(); ++at) {
        const Timer& timer = *at;
        if (timer->m_run_time > GameTime()) continue;
        // The owner of a timer that was removed meanwhile may be gone, and its predicate must not run.
        if (std::ranges::find(s_state->timers, timer) == s_state->timers.end()) continue;
        // One that fails must not hold up those behind it, look after look.
        engine::Guarded("TimerManager.CheckTimer", [&timer] {
            if (timer->m_check_can_request && !timer->m_check_can_request(*timer)) return;
            if (std::erase(s_state->timers, timer) != 0 && timer->m_call_back)
                timer->m_call_back(timer->m_param);
        });
    }
}

void TimerManager::SetGameTime(int64_t server_milliseconds) {
    s_server_time = server_milliseconds;
    s_set_at = engine::Time::RealSinceStart();
}

int64_t TimerManager::GameTime() {
    return SecondsAt(engine::Time::RealSinceStart());
}

int64_t TimerManager::FrameGameTime() {
    return SecondsAt(s_frame_time);
}

int64_t TimerManager::GameTimeMs() {
    return engine::BoundedSum(s_server_time, static_cast<int64_t>(DeltaTime() * 1000));
}

float TimerManager::DeltaTime() {
    return Since(engine::Time::RealSinceStart());
}

int64_t TimerManager::UnixTime() {
    return engine::Time::UnixSeconds();
}

int64_t TimerManager::AccUnixTime() {
    return engine::Time::UnixMilliseconds();
}

void TimerManager::Update() {
    s_frame_time = engine::Time::RealSinceStart();
    std::optional<double>& next_look = s_state->next_look;
    if (!next_look || s_frame_time < *next_look) return;
    next_look = std::max(s_frame_time, *next_look + s_state->pause);
    CheckTimer();
}

}  // namespace game
