#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "platform/engine/object.h"

namespace engine {

class Component;
struct StepRun;

// What a step can wait for. Timed waits end at the first frame where the time has passed, the next one
// at the earliest.
struct NextFrame {};
struct EndOfFrame {};
struct Seconds {  // of game time
    double count;
};
struct RealSeconds {
    double count;
};
struct Until {  // asked once a frame
    std::function<bool()> condition;
};

// A started step. Safe to keep after the step has ended.
class StepHandle {
  public:
    StepHandle() = default;
    bool IsRunning() const;
    void Stop();
    explicit operator bool() const { return IsRunning(); }

  private:
    friend class Steps;
    friend class Step;
    explicit StepHandle(std::shared_ptr<StepRun> run) : m_run(std::move(run)) {}
    std::shared_ptr<StepRun> m_run;
};

// Work that spans frames: a coroutine that belongs to a component.
//
//     Step Loading::Fade(float seconds) {      // take parameters by value
//         ...                                  // runs inside the call that starts it
//         co_await Seconds{seconds};
//         co_await Close();                    // another step, as a part of this one
//     }
//     component.Run(Fade(0.5f));
//
// It ends with its component, when its object is switched off, or when it is stopped; a step that does
// that to itself goes on to its next wait.
class [[nodiscard]] Step {
  public:
    struct promise_type;
    using Coroutine = std::coroutine_handle<promise_type>;

    Step(Step&& other) noexcept : m_coroutine(std::exchange(other.m_coroutine, nullptr)) {}
    Step& operator=(Step&&) = delete;
    ~Step() {
        if (m_coroutine) m_coroutine.destroy();
    }

    // What a wait writes down before the step is suspended.
    struct Wait {
        enum class Kind {
            None,
            NextFrame,
            EndOfFrame,
            GameTime,
            RealTime,
            Condition,
            OtherStep
        } kind = Kind::None;
        double due = 0;
        std::function<bool()> condition;
        std::shared_ptr<StepRun> other;
        bool part = false;  // the other step ends with this one, and its error is this one's
    };

    struct Awaiter {
        promise_type& promise;
        bool await_ready() const noexcept;
        void await_suspend(std::coroutine_handle<>) const noexcept {}
        void await_resume() const;
    };

    struct promise_type {
        Step get_return_object() { return Step(Coroutine::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        Awaiter await_transform(NextFrame);
        Awaiter await_transform(EndOfFrame);
        Awaiter await_transform(Seconds wait);
        Awaiter await_transform(RealSeconds wait);
        Awaiter await_transform(Until wait);
        Awaiter await_transform(Step&& part);
        Awaiter await_transform(StepHandle other);

        Wait wait;
        StepRun* run = nullptr;
        std::exception_ptr error;
    };

  private:
    friend class Steps;
    explicit Step(Coroutine coroutine) : m_coroutine(coroutine) {}
    Coroutine m_coroutine;
};

// All running steps.
class Steps {
  public:
    // Runs the step up to its first wait.
    static StepHandle Start(Component& owner, Step step, std::string name = {});
    static void StopAll(const Component& owner);
    static void StopNamed(const Component& owner, std::string_view name);

    // Called by the frame loop.
    static void ResumeDue();
    static void ResumeEndOfFrame();
    static size_t Count();

  private:
    friend class StepHandle;
    friend class Step;
    static std::shared_ptr<StepRun> Begin(Component* owner, Step step, std::string name, bool part);
    static void Resume(const std::shared_ptr<StepRun>& run);
    static void Finish(const std::shared_ptr<StepRun>& run);
    static void Stop(const std::shared_ptr<StepRun>& run);
    static void ResumePass(bool end_of_frame);
};

}  // namespace engine
