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

State& S() {
    static State* state = new State;
    return *state;
}

}  // namespace

bool Keyboard::IsDown(std::string_view key) {
    return S().down.contains(key);
}

bool Keyboard::WentDown(std::string_view key) {
    return S().pressed.contains(key);
}

void Keyboard::Press(std::string_view key) {
    S().coming[std::string(key)] = true;
}

void Keyboard::Release(std::string_view key) {
    S().coming[std::string(key)] = false;
}

void Keyboard::Clear() {
    S() = {};
}

void Keyboard::BeginFrame() {
    S().pressed.clear();
    for (const auto& [key, is_down] : std::exchange(S().coming, {})) {
        if (!is_down)
            S().down.erase(key);
        else if (S().down.insert(key).second)
            S().pressed.insert(key);
    }
}

}  // namespace engine
