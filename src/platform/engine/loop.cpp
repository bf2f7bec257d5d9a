/*
 * Drives the program frame by frame on the main thread. Run repeats RunFrame until Quit and waits
 * between frames to hold the target rate; RunFrame takes the input, components, physics, delayed
 * work and drawing through a fixed order. Other parts hook in through At, whose work runs at its
 * stage in each frame. The queue of turns, the leftover fixed time and the quit state live in one
 * shared State.
 */
#include "platform/engine/loop.h"

#include <algorithm>
#include <cassert>
#include <deque>
#include <utility>
#include <vector>

#include "platform/engine/calls.h"
#include "platform/engine/input.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene.h"
#include "platform/engine/scene_lists.h"
#include "platform/system/clock.h"
#include "platform/system/dispatcher.h"
#include "platform/system/frame_gap.h"
#include "platform/system/guard.h"

namespace engine {
namespace {

struct State {
    std::deque<std::pair<Loop::Stage, std::function<void()>>> turns;  // one may add others while it runs
    double fixed_time = 0;
    int frame_rate = 30;
    int status = 0;
    bool quitting = false;
    bool in_frame = false;
};

State& TheLoop() {
    static State* state = new State;
    return *state;
}

void TakeTurns(Loop::Stage stage) {
    // The size is read anew each round, so work added for this stage during the pass still runs in
    // it. A deque keeps the running function in place when others are appended.
    for (size_t i = 0; i < TheLoop().turns.size(); ++i)
        if (TheLoop().turns[i].first == stage) Guarded("frame", TheLoop().turns[i].second);
}

// A component that another one's callback destroys is left out.
template <class Tell>
void TellAll(bool inactive, Tell tell) {
    std::vector<Ref<Component>> components;
    for (Component* component : Scene::All<Component>(inactive))
        components.emplace_back(component);
    for (const auto& component : components)
        if (component) Guarded(component->Class().Name(), [&] { tell(*component); });
}

}  // namespace

void Loop::At(Stage stage, std::function<void()> work) {
    TheLoop().turns.emplace_back(stage, std::move(work));
}

void Loop::StartNew() {
    auto& to_start = Lists().to_start;
    // Started may append to this list, so it is walked by index and those new components are
    // started in the same pass.
    for (size_t i = 0; i < to_start.size(); ++i) {
        Component* component = to_start[i].Get();
        if (!component || !component->m_running || component->m_started) continue;
        // Set before the call, so that a second entry for the same component is skipped.
        component->m_started = true;
        Guarded(component->Class().Name(), [&] { component->Started(); });
    }
    to_start.clear();
}

void Loop::RunFrame() {
    assert(Dispatcher::OnMainThread() && !TheLoop().in_frame);
    TheLoop().in_frame = true;
    Time::BeginFrame();
    Dispatcher::RunPosted();
    Input::BeginFrame();
    TakeTurns(Stage::Input);

    StartNew();

    // A component that is added on the way has its first turn in the next frame.
    auto visit = [](std::vector<Component*>& list, auto take_turn) {
        // The count is taken once, so the list may grow during a visit but must not shrink. An
        // exception ends the turn of one component, and the others still get theirs.
        for (size_t i = 0, count = list.size(); i < count; ++i) {
            Component* component = list[i];
            if (!component->m_running || !component->m_started) continue;
            try {
                take_turn(*component);
            } catch (...) {
                LogCurrentException(component->Class().Name());
            }
        }
    };
    visit(Lists().update, [](Component& c) { c.Update(); });

    // Time too short for a step carries over: with steps of 0.02 s, 0.015 left and a frame of
    // 0.033 make 0.048, so two steps run and 0.008 stays. The cap of ten steps keeps a long stall
    // from causing a flood of them.
    TheLoop().fixed_time = std::min(TheLoop().fixed_time + Time::Delta(), 10.0 * Time::FixedDelta());
    for (; TheLoop().fixed_time >= Time::FixedDelta(); TheLoop().fixed_time -= Time::FixedDelta()) {
        visit(Lists().fixed_update, [](Component& c) { c.FixedUpdate(); });
        Physics::Advance(Time::FixedDelta());
    }
    Physics::TellTriggers();

    RunDelayedCalls();
    Steps::ResumeDue();
    TakeTurns(Stage::Tweens);
    TakeTurns(Stage::Animation);
    // What was made since the updates is drawn in this frame, so it has to be in place.
    StartNew();
    visit(Lists().late_update, [](Component& c) { c.LateUpdate(); });
    Scene::DestroyDue();
    TakeTurns(Stage::Draw);
    Steps::ResumeEndOfFrame();
    Scene::FreeDead();
    TheLoop().in_frame = false;
}

int Loop::Run() {
    double next = Time::RealSinceStart();
    while (!TheLoop().quitting) {
        RunFrame();
        // With a set frame step, frames follow each other without waiting.
        if (Time::FrameStep() > 0) continue;
        // After a slow frame the next one follows at once; lost time is not made up for.
        next = std::max(next + 1.0 / std::max(TheLoop().frame_rate, 1), Time::RealSinceStart());
        ClockDriver& clock = Time::Driver();
        clock.WaitUntil(clock.RealSeconds() + (next - Time::RealSinceStart()));
    }
    TellAll(true, [](Component& component) {
        if (component.m_created) component.Quitting();
    });
    return TheLoop().status;
}

// The frame under way still finishes, and the first call decides the status.
void Loop::Quit(int status) {
    if (TheLoop().quitting) return;
    TheLoop().quitting = true;
    TheLoop().status = status;
}

bool Loop::IsQuitting() {
    return TheLoop().quitting;
}

void Loop::SetTargetFrameRate(int rate) {
    TheLoop().frame_rate = rate;
}

int Loop::TargetFrameRate() {
    return TheLoop().frame_rate;
}

void Loop::Pause(bool paused) {
    if (!paused) SkipFrameGap();
    TellAll(false, [paused](Component& component) { component.Paused(paused); });
}

}  // namespace engine
