#include "core/logs/debug_timer.h"

#include "core/logs/debuger.h"
#include "platform/system/clock.h"

namespace game::Util {
namespace {

double s_last_time = 0;
int s_number = 0;

}  // namespace

float ShowDeltaTime(int index, bool init) {
    if (index != 0) s_number = index;
    if (init) {
        s_last_time = 0;
        s_number = 0;
    }
    const double now = engine::Time::RealSinceStart();
    const auto passed = static_cast<float>(now - s_last_time);
    Debuger::Log(std::to_string(s_number++) + " === " + std::to_string(passed));
    s_last_time = now;
    return passed;
}

void ShowDebugInfo(const engine::List& values) {
    std::string text = "debug ===> ";
    for (const engine::Value& value : values)
        text += value.Describe() + ", ";
    Debuger::Log(text);
}

}  // namespace game::Util
