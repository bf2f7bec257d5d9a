/*
 * Runs the start and end sequences that the top of the client hands in, and holds the helper
 * object and the controller names for the session. HandedIn must be filled before a start, since
 * an empty list runs nothing. The full and the reduced sequences share one flag, so after either
 * start the other is refused until an end has run.
 */
#include "core/bus/manager.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/bus/plugin.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/scripts/lua_manager.h"
#include "platform/engine/scene.h"
#include "platform/system/guard.h"

namespace game {
namespace {

struct State {
    engine::Ref<engine::SceneObject> manager_helper;
    // A vector rather than a map, because PluginRegister passes the names on in this order.
    std::vector<std::pair<std::string, int32_t>> plugin_hash;  // in the order of first entry
    bool has_started = false;
};
SessionPart<State> s_state;

// The ends of some managers call controllers, scripts among them: one that fails leaves no other running.
void RunAll(const std::vector<Manager::Entry>& entries) {
    for (const Manager::Entry& entry : entries)
        engine::Guarded(entry.name, entry.run);
}

// A second start beside the first would leave two of each, of which one hears nothing and ends never.
void Start(const std::vector<Manager::Entry>& entries) {
    // The flag is set before the entries run, so an entry that calls for a start itself is refused
    // too.
    if (std::exchange(s_state->has_started, true))
        return Debuger::LogError("the client's managers have started already");
    RunAll(entries);
}

void End(const std::vector<Manager::Entry>& entries) {
    // The flag is not checked here: the entries run even if no start came before.
    s_state->has_started = false;
    RunAll(entries);
}

}  // namespace

Manager::FromAbove& Manager::HandedIn() {
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

void Manager::Init() {
    Start(HandedIn().init);
}
void Manager::UnInit() {
    End(HandedIn().uninit);
}
void Manager::ManagerInit() {
    Start(HandedIn().reduced_init);
}
void Manager::ManagerUnInit() {
    End(HandedIn().reduced_uninit);
}

engine::SceneObject* Manager::GetManagerObj() {
    return s_state->manager_helper.Get();
}

engine::SceneObject& Manager::Helper() {
    engine::SceneObject* helper = GetManagerObj();
    if (!helper) throw engine::NotSupportedError("the client's managers have not started");
    return *helper;
}

void Manager::CreateManagerObj() {
    // A second call keeps the object that is already there, along with what the managers put on
    // it.
    if (!s_state->manager_helper) s_state->manager_helper = engine::SceneObject::Create("ManagerHelper");
}

void Manager::DestroyManagerObj() {
    engine::Scene::DestroyNow(s_state->manager_helper.Get());
}

engine::ScriptState* Manager::GameLua() {
    return LuaManager::GameLua();
}

void Manager::RegistPlugin(std::string_view name, int32_t type) {
    auto& names = s_state->plugin_hash;
    auto known =
        std::find_if(names.begin(), names.end(), [&](const auto& entry) { return entry.first == name; });
    if (known == names.end()) {
        names.emplace_back(name, type);
        return;
    }
    Debuger::LogError("[plugin: " + std::string(name) + " is exist!!");
    // A repeated name is logged, yet the new type wins; its place in the order stays.
    known->second = type;
}

void Manager::PluginRegister() {
    // Works on a copy, so that a name added during registration cannot invalidate the loop.
    auto names = s_state->plugin_hash;
    for (const auto& [name, type] : names)
        PluginManager::RegistPlugin(name, type);
}

void Manager::ClearPluginHash() {
    s_state->plugin_hash.clear();
}

}  // namespace game
