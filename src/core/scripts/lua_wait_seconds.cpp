/*
 * Holds the waits of scripts in s_waits and ends those that are due. AddWaitSeconds fills a slot
 * and returns its number; CheckWait frees each due slot and calls the script function with it. The
 * helper component runs CheckWait on every fifth frame, and at the end of the frame for a wait of
 * zero. Init has to come first, as it finds both the helper and the function.
 */
#include "core/scripts/lua_wait_seconds.h"

#include <algorithm>

#include "core/bus/manager.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "platform/script/script_state.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

constexpr float INVALID_INTERVAL = -1;
constexpr const char* m_call_func_name = "CheckCoroutine";

struct WaitSecondPair {
    double m_add_time = 0;
    float m_interval = INVALID_INTERVAL;
};

struct Waits {
    engine::Ref<LuaWaitSecondsHelper> helper;
    engine::Value function;
    std::vector<WaitSecondPair> list;
};

SessionPart<Waits> s_waits;

}  // namespace

void LuaWaitSeconds::Init(engine::ScriptState& state) {
    Waits& waits = *s_waits;
    waits.helper = Manager::Helper().GetOrAdd<LuaWaitSecondsHelper>();
    waits.list.clear();
    waits.function = state.Global(m_call_func_name);
    if (waits.function.IsNone()) Debuger::LogWarning(std::string("no script function ") + m_call_func_name);
}

int LuaWaitSeconds::AddWaitSeconds(float interval) {
    // The negated test also turns NaN into 0. A negative interval of -1 would otherwise mark the
    // slot as free.
    if (!(interval > 0)) interval = 0;
    Waits& waits = *s_waits;
    auto free = std::find_if(waits.list.begin(), waits.list.end(),
                             [](const WaitSecondPair& wait) { return wait.m_interval == INVALID_INTERVAL; });
    // The first free slot is used again, else the list grows: with 0 and 2 taken and 1 free, the
    // new wait gets 1.
    if (free == waits.list.end()) free = waits.list.insert(free, WaitSecondPair());
    *free = {engine::Time::RealSinceStart(), interval};
    int slot = static_cast<int>(free - waits.list.begin());
    if (interval == 0 && waits.helper) waits.helper->Run(waits.helper->CheckForEndOfFrame());
    return slot;
}

void LuaWaitSeconds::RemoveWait(int slot) {
    Waits& waits = *s_waits;
    if (slot >= 0 && slot < static_cast<int>(waits.list.size())) waits.list[static_cast<size_t>(slot)] = {};
}

void LuaWaitSeconds::CheckWait() {
    Waits& waits = *s_waits;
    // This shared pointer keeps the function alive even if a script called below runs Init, which
    // replaces waits.function.
    const std::shared_ptr<engine::ScriptValue> function = waits.function.ScriptShared();
    if (!function || !function->IsOpen()) return;
    for (size_t i = 0; i < waits.list.size(); ++i) {
        WaitSecondPair& wait = waits.list[i];
        if (wait.m_interval == INVALID_INTERVAL) continue;
        // A wait for nothing ends even when no time has passed that the clock could tell.
        if (wait.m_interval > 0 && !(wait.m_interval < engine::Time::RealSinceStart() - wait.m_add_time))
            continue;
        // Freed before the call, because the script may add a new wait from within it. That may
        // take this slot or make the list grow, after which the reference is no longer valid.
        wait = {};
        engine::Value slot(static_cast<int>(i));
        engine::Guarded(m_call_func_name, [&] { function->Call(&slot, 1); });
    }
}

void LuaWaitSecondsHelper::Update() {
    if (engine::Time::FrameCount() % 5 == 0) LuaWaitSeconds::CheckWait();
}

engine::Step LuaWaitSecondsHelper::CheckForEndOfFrame() {
    co_await engine::EndOfFrame{};
    LuaWaitSeconds::CheckWait();
}

}  // namespace game
