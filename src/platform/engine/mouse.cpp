/*
 * Gathers reports about the pointer, its buttons and its wheel, and lets them take effect at the
 * next BeginFrame. MoveTo, Press, Release and Turn write only the pending half of one shared
 * state, while the questions read only the current half, so a report never changes an answer in
 * the middle of a frame.
 */
#include "platform/engine/mouse.h"

#include <array>
#include <deque>
#include <utility>

namespace engine {
namespace {

struct Button {
    bool down = false;
    bool changed = false;     // in this frame
    std::deque<bool> coming;  // one report a frame
};

struct State {
    Vector2 position, next_position;
    float wheel = 0, next_wheel = 0;
    std::array<Button, Mouse::kButtons> buttons;
};

State& TheMouse() {
    static State* state = new State;
    return *state;
}

Button* Find(int button) {
    // A number out of range finds none: its reports are dropped and questions about it answer
    // false.
    return button >= 0 && button < Mouse::kButtons ? &TheMouse().buttons[static_cast<size_t>(button)]
                                                   : nullptr;
}

void Report(int button, bool down) {
    if (Button* found = Find(button)) found->coming.push_back(down);
}

}  // namespace

Vector2 Mouse::Position() {
    return TheMouse().position;
}

bool Mouse::IsDown(int button) {
    const Button* found = Find(button);
    return found && found->down;
}

bool Mouse::WentDown(int button) {
    const Button* found = Find(button);
    return found && found->down && found->changed;
}

bool Mouse::WentUp(int button) {
    const Button* found = Find(button);
    return found && !found->down && found->changed;
}

float Mouse::Wheel() {
    return TheMouse().wheel;
}

void Mouse::MoveTo(Vector2 position) {
    TheMouse().next_position = position;
}

void Mouse::Press(int button) {
    Report(button, true);
}

void Mouse::Release(int button) {
    Report(button, false);
}

void Mouse::Turn(float wheel) {
    TheMouse().next_wheel += wheel;
}

void Mouse::Clear() {
    // Waiting reports go too, and a held button reads as up without a WentUp.
    TheMouse() = {};
}

void Mouse::BeginFrame() {
    State& state = TheMouse();
    state.position = state.next_position;
    state.wheel = std::exchange(state.next_wheel, 0.0f);
    for (Button& button : state.buttons) {
        button.changed = false;
        // Stops at the first report that changes the button, so repeats cost no frame. Press and
        // Release before one frame queue true, false: this frame reads down, the next one up.
        while (!button.coming.empty() && !button.changed) {
            button.changed = button.down != button.coming.front();
            button.down = button.coming.front();
            button.coming.pop_front();
        }
    }
}

}  // namespace engine
