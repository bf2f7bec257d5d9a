#include "core/game_clock.h"

#include "platform/engine/clock.h"

namespace game {
namespace {

int64_t s_server_time = 0;  // milliseconds
double s_set_at = 0;

// Single precision rounds away what a long sum of frame times is off by, which would else show as a second
// that comes late.
float Since(double real_time, int64_t milliseconds = 0) {
    return static_cast<float>(real_time - s_set_at + static_cast<double>(milliseconds) * 0.001);
}

}  // namespace

void GameClock::Set(int64_t server_milliseconds) {
    s_server_time = server_milliseconds;
    s_set_at = engine::Time::RealSinceStart();
}

int64_t GameClock::Milliseconds() {
    return s_server_time + static_cast<int64_t>(SinceSet() * 1000);
}

int64_t GameClock::Seconds() {
    return SecondsAt(engine::Time::RealSinceStart());
}

int64_t GameClock::SecondsAt(double real_time) {
    return s_server_time / 1000 + static_cast<int64_t>(Since(real_time, s_server_time % 1000));
}

float GameClock::SinceSet() {
    return Since(engine::Time::RealSinceStart());
}

}  // namespace game
