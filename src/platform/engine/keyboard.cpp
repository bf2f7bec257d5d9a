/*
 * Keeps which keys are down and which went down in the current frame. Press and Release note the
 * latest state per key in a map, and BeginFrame, called through Input, applies that map to both
 * sets.
 */
#include "platform/engine/keyboard.h"

#include <map>
#include <set>
#include <string>
#include <utility>

namespace engine {
namespace {

using Names = std::set<std::string, std::less<>>;

struct State {
    Names down, pressed;
    std::map<std::string, bool> coming;
};

State& TheKeys() {
    static State* state = new State;
    return *state;
}

}  // namespace

bool Keyboard::IsDown(std::string_view key) {
    return TheKeys().down.contains(key);
}

bool Keyboard::WentDown(std::string_view key) {
    return TheKeys().pressed.contains(key);
}

void Keyboard::Press(std::string_view key) {
    TheKeys().coming[std::string(key)] = true;
}

void Keyboard::Release(std::string_view key) {
    TheKeys().coming[std::string(key)] = false;
}

void Keyboard::Clear() {
    TheKeys() = {};
}

void Keyboard::BeginFrame() {
    TheKeys().pressed.clear();
    for (const auto& [key, is_down] : std::exchange(TheKeys().coming, {})) {
        if (!is_down)
            TheKeys().down.erase(key);
        else if (TheKeys().down.insert(key).second)
            TheKeys().pressed.insert(key);
    }
}

}  // namespace engine
