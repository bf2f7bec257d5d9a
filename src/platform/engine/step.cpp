/*
 * Runs coroutines on behalf of components and resumes them when their wait is over. Begin enters a
 * step in the shared list and runs it at once up to its first wait. An await leaves a Wait in the
 * promise, which ResumePass checks through IsDue; a wait for another step is not polled, but ended
 * by that step's Finish. A coroutine is destroyed only while it rests, so stopping one that is
 * running just sets a flag that takes effect at its next wait.
 */
#include "platform/engine/step.h"

#include <algorithm>
#include <vector>

#include "platform/engine/component.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace engine {

// Shared by the list of runs, the component, handles and waiting steps. It outlives its coroutine,
// so that the end and the error can still be read.
struct StepRun : std::enable_shared_from_this<StepRun> {
    Step::Coroutine coroutine;
    Component* owner = nullptr;  // valid while the step has not ended: components stop their steps first
    std::string name;
    std::vector<std::shared_ptr<StepRun>> waiters;
    std::exception_ptr error;
    int frame = 0;  // when the wait began
    bool part = false;
    bool running = false;
    bool stopped = false;
    bool ended = false;
};

namespace {

std::vector<std::shared_ptr<StepRun>>& Runs() {
    static auto* runs = new std::vector<std::shared_ptr<StepRun>>;
    return *runs;
}

bool IsDue(const StepRun& run, bool end_of_frame) {
    const Step::Wait& wait = run.coroutine.promise().wait;
    if (end_of_frame) return wait.kind == Step::Wait::Kind::EndOfFrame;
    // A wait is not over in the frame it began in, not even one of zero seconds. Otherwise a step
    // could go on twice in a frame.
    if (run.frame == Time::FrameCount()) return false;
    switch (wait.kind) {
        case Step::Wait::Kind::NextFrame:
            return true;
        case Step::Wait::Kind::GameTime:
            return !(Time::Now() < wait.due);  // no number: at once
        case Step::Wait::Kind::RealTime:
            return !(Time::RealSinceStart() < wait.due);
        case Step::Wait::Kind::Condition:
            return wait.condition();
        default:
            // Waits for the end of the frame belong to the other pass, those for a step to Finish.
            return false;
    }
}

}  // namespace

bool StepHandle::IsRunning() const {
    return m_run && !m_run->ended && !m_run->stopped;
}

void StepHandle::Stop() {
    if (IsRunning()) Steps::Stop(m_run);
}

bool Step::Awaiter::await_ready() const noexcept {
    // One that was stopped while it ran ends here, even if it would not have to wait.
    if (promise.run->stopped) return false;
    // With nothing left to wait for, the step goes on without coming to rest.
    return promise.wait.kind == Wait::Kind::OtherStep && (!promise.wait.other || promise.wait.other->ended);
}

// The wait is cleared before an error leaves here. Only a part hands its error on; a step awaited
// by its handle has had its own logged.
void Step::Awaiter::await_resume() const {
    Wait wait = std::move(promise.wait);
    promise.wait = {};
    if (wait.part && wait.other && wait.other->error) std::rethrow_exception(wait.other->error);
}

Step::Awaiter Step::promise_type::await_transform(NextFrame) {
    wait = {Wait::Kind::NextFrame};
    return {*this};
}
Step::Awaiter Step::promise_type::await_transform(EndOfFrame) {
    wait = {Wait::Kind::EndOfFrame};
    return {*this};
}
// The due time is fixed here: 2.5 seconds awaited at 10 are over in the first pass of a later
// frame that finds the clock at 12.5 or more.
Step::Awaiter Step::promise_type::await_transform(Seconds seconds) {
    wait = {Wait::Kind::GameTime, Time::Now() + seconds.count};
    return {*this};
}
Step::Awaiter Step::promise_type::await_transform(RealSeconds seconds) {
    wait = {Wait::Kind::RealTime, Time::RealSinceStart() + seconds.count};
    return {*this};
}
Step::Awaiter Step::promise_type::await_transform(Until until) {
    wait = {Wait::Kind::Condition, 0, std::move(until.condition)};
    return {*this};
}
// The part starts at once, for the same owner. If it ends without waiting, nobody is entered as a
// waiter and await_ready lets the step go on.
Step::Awaiter Step::promise_type::await_transform(Step&& part) {
    std::shared_ptr<StepRun> other = Steps::Begin(run->owner, std::move(part), {}, true);
    if (!other->ended) other->waiters.push_back(run->shared_from_this());
    wait = {Wait::Kind::OtherStep, 0, nullptr, std::move(other), true};
    return {*this};
}
Step::Awaiter Step::promise_type::await_transform(StepHandle handle) {
    if (handle.IsRunning()) handle.m_run->waiters.push_back(run->shared_from_this());
    wait = {Wait::Kind::OtherStep, 0, nullptr, handle.IsRunning() ? handle.m_run : nullptr};
    return {*this};
}

StepHandle Steps::Start(Component& owner, Step step, std::string name) {
    return StepHandle(Begin(&owner, std::move(step), std::move(name), false));
}

// Takes the coroutine out of the step, so that from here on the run alone destroys it.
std::shared_ptr<StepRun> Steps::Begin(Component* owner, Step step, std::string name, bool part) {
    auto run = std::make_shared<StepRun>();
    run->coroutine = std::exchange(step.m_coroutine, nullptr);
    run->owner = owner;
    run->name = std::move(name);
    run->part = part;
    // Must be set before the first resume, since the awaits reach their run through it.
    run->coroutine.promise().run = run.get();
    Runs().push_back(run);
    // The ended ones leave when room is needed. If each left by itself, thousands would cost the square.
    auto& steps = owner->m_steps;
    // A full list of 8 with none ended grows to 17. If 5 have ended, they make room and the
    // capacity stays.
    if (steps.size() == steps.capacity()) {
        std::erase_if(steps, [](const auto& other) { return other->ended; });
        steps.reserve(2 * steps.size() + 1);
    }
    steps.push_back(run);
    // A component that is gone or hidden can't end its steps later, so this one stops at its first wait.
    if (!owner->CanWait()) run->stopped = true;
    Resume(run);
    return run;
}

void Steps::Resume(const std::shared_ptr<StepRun>& run) {
    run->running = true;
    run->coroutine.resume();
    run->running = false;
    // Noted after the resume, as the new wait begins when the coroutine comes to rest.
    run->frame = Time::FrameCount();
    if (run->stopped || run->coroutine.done()) Finish(run);
}

// The error and the wait live in the coroutine's promise, so they are taken out before it is
// destroyed. The ended flag comes first, so that calls from the destructors return at once.
void Steps::Finish(const std::shared_ptr<StepRun>& run) {
    if (run->ended) return;
    run->ended = true;
    run->error = run->coroutine.promise().error;
    Step::Wait wait = std::move(run->coroutine.promise().wait);
    run->coroutine.destroy();
    // A stopped step takes the part it waits for with it. A step it awaited by handle goes on.
    if (wait.part && wait.other && !wait.other->ended) Stop(wait.other);
    // The error of a part is not logged here; the awaiting step gets it.
    if (run->error && !run->part) {
        try {
            std::rethrow_exception(run->error);
        } catch (...) {
            LogCurrentException("step");
        }
    }
    auto waiters = std::move(run->waiters);
    for (const auto& waiter : waiters) {
        // A waiter that has not come to rest yet sees the end by itself.
        if (!waiter->ended && !waiter->stopped && !waiter->running) Resume(waiter);
    }
}

void Steps::Stop(const std::shared_ptr<StepRun>& run) {
    if (run->ended || run->stopped) return;
    run->stopped = true;
    if (run->running) return;  // it ends at its next wait
    Finish(run);
}

// Marks all steps before ending one: if A waits for B, the end of B finds A stopped and does not
// resume it. A step that is running is marked but not counted as resting, so the loop also ends
// when called from within it.
void Steps::StopAll(const Component& owner) {
    // None of them may go on because another one has ended. Ending them can start new ones.
    std::vector<std::shared_ptr<StepRun>> resting;
    do {
        resting.clear();
        for (const auto& run : owner.m_steps) {
            if (run->stopped || run->ended) continue;
            run->stopped = true;
            if (!run->running) resting.push_back(run);
        }
        for (const auto& run : resting)
            Finish(run);
    } while (!resting.empty());
}

void Steps::StopNamed(const Component& owner, std::string_view name) {
    // A copy, because ending a step can start others and change the list.
    const auto steps = owner.m_steps;
    for (const auto& run : steps)
        if (run->name == name) Stop(run);
}

void Steps::ResumePass(bool end_of_frame) {
    auto& runs = Runs();
    // Steps begun during the pass lie beyond the count and wait for the next one. The list may
    // move as it grows, hence the index and the shared pointer.
    for (size_t i = 0, count = runs.size(); i < count; ++i) {
        std::shared_ptr<StepRun> run = runs[i];
        if (run->ended || run->stopped || run->running) continue;
        bool due = false;
        // A condition that ends its own step still needs what it holds.
        run->running = true;
        bool answered = Guarded("wait of a step", [&] { due = IsDue(*run, end_of_frame); });
        run->running = false;
        // The condition has stopped its own step; as that counted as running, just the flag was
        // set and the end follows here.
        if (run->stopped)
            Finish(run);
        else if (!answered)
            Stop(run);
        else if (due)
            Resume(run);
    }
    std::erase_if(runs, [](const auto& run) { return run->ended; });
}

void Steps::ResumeDue() {
    ResumePass(false);
}

void Steps::ResumeEndOfFrame() {
    ResumePass(true);
}

// Ended steps stay in the list until a pass removes them, so they are left out.
size_t Steps::Count() {
    return static_cast<size_t>(
        std::count_if(Runs().begin(), Runs().end(), [](const auto& run) { return !run->ended; }));
}

}  // namespace engine
