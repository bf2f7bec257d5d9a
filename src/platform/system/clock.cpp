/*
 * Keeps game time and real time in one shared state. BeginFrame moves the frame's readings on, and
 * they hold until the next frame. Live readings ask the driver at each call, but with a frame step
 * set, real time and the wall clock come from stepped values that BeginFrame advances. A new
 * driver sets the counts back to 0, while SetFrameStep carries real time over without a jump.
 */
#include "platform/system/clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <thread>

#include "platform/system/frame_gap.h"

namespace engine {
namespace {

class SystemClock : public ClockDriver {
  public:
    double RealSeconds() override {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }
    int64_t UnixMicroseconds() override {
        return std::chrono::duration_cast<std::chrono::microseconds>(
                   std::chrono::system_clock::now().time_since_epoch())
            .count();
    }
    void WaitUntil(double real_seconds) override {
        double left = real_seconds - RealSeconds();
        if (left > 0) std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
};

SystemClock s_system_clock;

struct State {
    std::atomic<ClockDriver*> driver{&s_system_clock};
    // Start is moved when stepping ends, so that real time goes on smoothly. This one stays until
    // the driver changes, which is why OutsideSeconds counts from it.
    std::atomic<double> first{s_system_clock.RealSeconds()};
    std::atomic<double> start{first.load()};  // where real time counts from
    // What the live clocks tell while frames have a fixed length. Any thread may ask.
    std::atomic<double> frame_step{0};
    std::atomic<double> stepped_real{0};
    std::atomic<int64_t> stepped_unix{0};
    double frame_start = 0;  // real seconds since start when the frame began
    double unscaled_now = 0;
    double now = 0;
    float delta = 0;
    float unscaled_delta = 0;
    float scale = 1;
    int frame_count = 0;
};

State& TheClocks() {
    static State* state = new State;
    return *state;
}

}  // namespace

ManualClock::ManualClock() {
    Time::SetDriver(this);
}

ManualClock::~ManualClock() {
    Time::SetDriver(nullptr);
}

void ManualClock::Advance(double seconds) {
    m_real += seconds;
    // The half rounds to the nearest microsecond: 0.0166667 s adds 16667, where plain truncation
    // would add 16666.
    m_unix += static_cast<int64_t>(seconds * 1e6 + 0.5);
}

void ManualClock::WaitUntil(double real_seconds) {
    // A moment already past changes nothing, so the clock doesn't run back.
    if (real_seconds > m_real) Advance(real_seconds - m_real);
}

double Time::Now() {
    return TheClocks().now;
}
float Time::Delta() {
    return TheClocks().delta;
}
float Time::UnscaledDelta() {
    return TheClocks().unscaled_delta;
}
double Time::UnscaledNow() {
    return TheClocks().unscaled_now;
}
float Time::Scale() {
    return TheClocks().scale;
}
// With an infinite scale, game time would jump past every due moment.
void Time::SetScale(float scale) {
    // Time can't run back, and what is no scale must not stop the game.
    if (scale >= 0) TheClocks().scale = std::min(scale, 100.0f);
}
float Time::FixedDelta() {
    return 0.02f;
}
double Time::FrameStep() {
    return TheClocks().frame_step;
}
void Time::SetFrameStep(double seconds) {
    State& state = TheClocks();
    const bool was_stepped = state.frame_step > 0;
    const bool is_stepped = seconds > 0;
    // The live values are taken over while frame_step is still 0; afterwards RealSinceStart would
    // return the stepped value itself. Going from one step length to another enters neither
    // branch, and the stepped clocks go on.
    if (is_stepped && !was_stepped) {
        state.stepped_real = RealSinceStart();
        state.stepped_unix = Driver().UnixMicroseconds();
    } else if (was_stepped && !is_stepped) {
        // Shifts the origin to continue from the stepped time: with the driver at 500 and 120
        // stepped seconds, start becomes 380 and RealSinceStart still gives 120.
        state.start = Driver().RealSeconds() - state.stepped_real;
        state.frame_start = state.stepped_real;
    }
    state.frame_step = is_stepped ? std::min(seconds, 1.0) : 0;
}
void Time::StartReplay(double frame_step) {
    constexpr double kSeconds = 4096;
    constexpr int kFrames = 1'000'000;
    // Long ago: what was saved on an earlier day can't have grown old meanwhile.
    constexpr int64_t kUnixMicroseconds = 1'750'000'000'000'000;
    SetFrameStep(frame_step);
    State& state = TheClocks();
    const double real = RealSinceStart();
    // The next multiple of 4096 above both clocks: game time 10 and real time 12 lead to 4096, and
    // so does any start that took less than that. Exactly 4096 leads to 8192.
    state.now = (std::floor(std::max(state.now, real) / kSeconds) + 1) * kSeconds;
    state.unscaled_now = state.now;
    // Frame 37 becomes 1,000,000, and the next BeginFrame counts 1,000,001.
    state.frame_count = (state.frame_count / kFrames + 1) * kFrames;
    if (state.frame_step <= 0) return;
    state.stepped_real = state.now;
    state.stepped_unix = kUnixMicroseconds;
    if (HandedIn().replay_started) HandedIn().replay_started(state.now - real);
}
Time::FromAbove& Time::HandedIn() {
    static auto* handed_in = new FromAbove;
    return *handed_in;
}
bool Time::IsStepped() {
    return TheClocks().frame_step > 0 || Driver().IsStepped();
}
double Time::RealSinceStart() {
    const State& state = TheClocks();
    return state.frame_step > 0 ? state.stepped_real.load() : Driver().RealSeconds() - state.start;
}
int64_t Time::UnixMilliseconds() {
    const State& state = TheClocks();
    return (state.frame_step > 0 ? state.stepped_unix.load() : Driver().UnixMicroseconds()) / 1000;
}
double Time::OutsideSeconds() {
    return Driver().RealSeconds() - TheClocks().first;
}
int Time::FrameCount() {
    return TheClocks().frame_count;
}

ClockDriver& Time::Driver() {
    return *TheClocks().driver.load();
}

void Time::SetDriver(ClockDriver* driver) {
    State& state = TheClocks();
    state.driver = driver ? driver : &s_system_clock;
    // The driver's present reading becomes the new zero, so a driver may count from any moment.
    state.start = state.first = state.driver.load()->RealSeconds();
    state.frame_start = state.unscaled_now = state.frame_step = state.now = 0;
    state.delta = state.unscaled_delta = 0;
    state.scale = 1;
    state.frame_count = 0;
}

void Time::BeginFrame() {
    State& state = TheClocks();
    ++state.frame_count;
    if (const double step = state.frame_step; step > 0) {
        // In single precision, as the game's time: sums of it have no rounding that depends on where they
        // began.
        state.stepped_real = state.stepped_real + static_cast<float>(step);
        state.stepped_unix += std::llround(step * 1e6);
    }
    const double real = RealSinceStart();
    // A fixed step is used as it is. The difference of two large real times would bring in
    // rounding that varies with their size.
    const double delta = state.frame_step > 0 ? state.frame_step.load() : real - state.frame_start;
    state.frame_start = real;
    state.unscaled_now += delta;
    state.unscaled_delta = static_cast<float>(delta);
    // The sum below adds this same float, so Now grows by exactly what the game reads as Delta, as
    // far as its double can hold it.
    state.delta = state.unscaled_delta * state.scale;
    state.now += state.delta;
}

void SkipFrameGap() {
    // Leaves the time since the last frame began out of the next delta. Real time itself isn't
    // touched.
    TheClocks().frame_start = Time::RealSinceStart();
}

}  // namespace engine
