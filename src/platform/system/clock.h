#pragma once

#include <atomic>
#include <cstdint>

namespace engine {

// Where time comes from. The player runs on the system's clocks; tests step one of their own.
class ClockDriver {
  public:
    virtual ~ClockDriver() = default;
    virtual double RealSeconds() = 0;        // since any fixed moment, never runs back
    virtual int64_t UnixMicroseconds() = 0;  // wall clock, UTC
    // Lets real time pass up to the given moment of RealSeconds.
    virtual void WaitUntil(double real_seconds) = 0;
    // Time stands still between frames, so background work always gets done from one frame to the next.
    virtual bool IsStepped() const { return false; }
};

class ManualClock : public ClockDriver {
  public:
    ManualClock();
    ~ManualClock() override;
    double RealSeconds() override { return m_real; }
    int64_t UnixMicroseconds() override { return m_unix; }
    void WaitUntil(double real_seconds) override;
    bool IsStepped() const override { return true; }

    void Advance(double seconds);
    void SetUnixMicroseconds(int64_t value) { m_unix = value; }

  private:
    // Any thread may ask for the time.
    std::atomic<double> m_real{0};
    std::atomic<int64_t> m_unix{1'750'000'000'000'000};
};

class Time {
  public:
    // Game time: constant within a frame, follows the time scale.
    static double Now();
    static float Delta();
    static float UnscaledDelta();
    static double UnscaledNow();
    static float Scale();
    static void SetScale(float scale);
    static float FixedDelta();
    // Frames that are so many seconds long whatever time they take, with no waits between them: a game that
    // runs as fast as the machine can, and the same way each time. 0: frames last as long as they last. Real
    // time stays true.
    static double FrameStep();
    static void SetFrameStep(double seconds);
    // The same, with time and frames counted on from a mark that doesn't depend on how long the start took:
    // two such runs with the same seed are the same, frame for frame.
    static void StartReplay(double frame_step);

    // Read live at each call.
    static double RealSinceStart();
    static int64_t UnixMilliseconds();
    static int64_t UnixSeconds() { return UnixMilliseconds() / 1000; }

    static int FrameCount();  // 1 in the first frame

    // None puts the system's clocks back. Restarts every reading from 0.
    static void SetDriver(ClockDriver* driver);
    static ClockDriver& Driver();

  private:
    friend class Loop;
    static void BeginFrame();
};

}  // namespace engine
