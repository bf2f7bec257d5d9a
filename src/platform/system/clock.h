#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

namespace engine {

// Where time comes from. The player runs on the system's clocks; tests step one of their own.
class ClockDriver {
  public:
    virtual ~ClockDriver() = default;
    virtual double RealSeconds() = 0;        // since any fixed moment, never runs back
    virtual int64_t UnixMicroseconds() = 0;  // wall clock, UTC
    // Lets real time pass up to the given moment of RealSeconds.
    virtual void WaitUntil(double real_seconds) = 0;
    // Only the one who advances the clock makes time pass.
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
    // runs as fast as the machine can. Real time and the wall clock step with them. 0: frames last as long as
    // they last, real time goes on from where it is, and the wall clock tells the true time again.
    static double FrameStep();
    static void SetFrameStep(double seconds);
    // Sets the frame step, and has all clocks and frames counted on from marks that don't depend on when the
    // client started and how long that took: two such runs with the same seed are the same, frame for frame.
    static void StartReplay(double frame_step);
    struct FromAbove {
        // A replay has begun. To reach its mark, real time leapt over so many seconds that never passed.
        std::function<void(double leapt)> replay_started;
    };
    static FromAbove& HandedIn();
    // Whether time stands still between frames. Who has work done in the background then waits for it once a
    // frame, so that it is ready at a fixed one.
    static bool IsStepped();

    // Read live at each call. They stand still within a frame that has a fixed length.
    static double RealSinceStart();
    static int64_t UnixMilliseconds();
    static int64_t UnixSeconds() { return UnixMilliseconds() / 1000; }

    // Real time since the start that runs on whatever the game's clocks do: for time-outs and pauses towards
    // servers, which know nothing of frames.
    static double OutsideSeconds();

    static int FrameCount();  // 1 in the first frame

    // None puts the system's clocks back. Restarts every reading from 0.
    static void SetDriver(ClockDriver* driver);
    static ClockDriver& Driver();

  private:
    friend class Loop;
    static void BeginFrame();
};

}  // namespace engine
