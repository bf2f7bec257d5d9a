/*
 * Gathers touches and typed text between frames and shows them as a picture renewed once per
 * frame. Press, Move, Release and Cancel queue reports, and Type appends to the text for the next
 * frame; BeginFrame, called by the frame loop, then applies both. Everything sits in one shared
 * State. A report that would hide the beginning or end of a touch stays queued for a later frame.
 */
#include "platform/engine/input.h"

#include <algorithm>
#include <utility>

#include "platform/engine/keyboard.h"
#include "platform/engine/mouse.h"
#include "platform/system/clock.h"

namespace engine {
namespace {

constexpr double kTapPause = 0.3;   // seconds between taps that count together
constexpr float kTapDistance = 40;  // pixels

struct Report {
    int id;
    Touch::Phase phase;
    Vector2 position;
};

struct State {
    std::vector<Touch> touches;
    std::vector<Report> reports;
    std::string typed;
    std::string typed_next;
    Touch last_tap;
    double last_tap_time = -kTapPause;
};

State& TheInput() {
    static State* state = new State;
    return *state;
}

// Queued reports count too: two presses before the same frame would otherwise both get id 0.
bool IsUsed(int id) {
    return std::ranges::any_of(TheInput().touches, [&](const Touch& touch) { return touch.id == id; }) ||
           std::ranges::any_of(TheInput().reports, [&](const Report& report) { return report.id == id; });
}

// Measures from the end of the last touch that was released, not cancelled. If a first tap ended
// at 2.0 s, a touch 30 pixels away taken at 2.25 s gives 2, and one taken at 2.4 s gives 1.
int TapCount(Vector2 position) {
    const State& state = TheInput();
    bool again = Time::UnscaledNow() - state.last_tap_time <= kTapPause &&
                 (state.last_tap.position - position).Length() <= kTapDistance;
    return again ? state.last_tap.tapCount + 1 : 1;
}

// False when the report has to wait for the next frame.
bool Take(const Report& report) {
    State& state = TheInput();
    auto touch = std::ranges::find(state.touches, report.id, &Touch::id);
    // Unless it begins a touch, a report with an unknown id counts as taken and is thereby
    // dropped.
    if (touch == state.touches.end()) {
        if (report.phase == Touch::Phase::Began)
            state.touches.push_back(
                {report.id, report.phase, report.position, {}, TapCount(report.position)});
        return true;
    }
    // Press, Move and Release queued together give Began in one frame and Ended in the next, which
    // also carries the delta of the move.
    if (touch->phase == Touch::Phase::Began || touch->IsOver()) return false;
    // Release and Cancel queue an empty position, so the touch keeps its last one.
    if (report.phase == Touch::Phase::Moved) {
        touch->delta = touch->delta + (report.position - touch->position);
        touch->position = report.position;
    }
    touch->phase = report.phase;
    if (report.phase == Touch::Phase::Ended) {
        state.last_tap = *touch;
        state.last_tap_time = Time::UnscaledNow();
    }
    return true;
}

}  // namespace

const std::vector<Touch>& Input::Touches() {
    return TheInput().touches;
}

int Input::Press(Vector2 position) {
    int id = 0;
    while (IsUsed(id))
        ++id;
    TheInput().reports.push_back({id, Touch::Phase::Began, position});
    return id;
}

void Input::Move(int id, Vector2 position) {
    TheInput().reports.push_back({id, Touch::Phase::Moved, position});
}

void Input::Release(int id) {
    TheInput().reports.push_back({id, Touch::Phase::Ended, {}});
}

void Input::Cancel(int id) {
    TheInput().reports.push_back({id, Touch::Phase::Cancelled, {}});
}

const std::string& Input::TypedText() {
    return TheInput().typed;
}

void Input::Type(std::string_view text) {
    TheInput().typed_next += text;
}

void Input::Clear() {
    TheInput() = {};
    Mouse::Clear();
    Keyboard::Clear();
}

void Input::BeginFrame() {
    Mouse::BeginFrame();
    Keyboard::BeginFrame();
    State& state = TheInput();
    state.typed = std::exchange(state.typed_next, {});
    // Goes before the reset below, which would turn ended touches into Stationary ones.
    std::erase_if(state.touches, [](const Touch& touch) { return touch.IsOver(); });
    for (Touch& touch : state.touches) {
        touch.phase = Touch::Phase::Stationary;
        touch.delta = {};
    }
    std::vector<Report> waiting;
    for (const Report& report : std::exchange(state.reports, {})) {
        bool behind =
            std::ranges::any_of(waiting, [&](const Report& other) { return other.id == report.id; });
        if (behind || !Take(report)) waiting.push_back(report);
    }
    state.reports = std::move(waiting);
}

}  // namespace engine
