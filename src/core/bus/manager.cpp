#include "core/bus/manager.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/bus/plugin.h"
#include "core/scripts/lua_manager.h"
#include "platform/engine/scene.h"
#include "platform/system/guard.h"
#include "platform/system/log.h"

namespace game {
namespace {

struct State {
    Manager::Sequences sequences;
    engine::Ref<engine::SceneObject> manager_helper;
    std::vector<std::pair<std::string, int32_t>> plugin_hash;  // in the order of first entry
};

State& S() {
    static State* state = new State;
    return *state;
}

// The ends of some managers call controllers, scripts among them: one that fails leaves no other running.
void RunAll(const std::vector<Manager::Entry>& entries) {
    for (const Manager::Entry& entry : entries)
        engine::Guarded(entry.name, entry.run);
}

}  // namespace

void Manager::SetSequences(Sequences sequences) {
    S().sequences = std::move(sequences);
}

void Manager::Init() {
    RunAll(S().sequences.init);
}
void Manager::UnInit() {
    RunAll(S().sequences.uninit);
}
void Manager::ManagerInit() {
    RunAll(S().sequences.reduced_init);
}
void Manager::ManagerUnInit() {
    RunAll(S().sequences.reduced_uninit);
}

engine::SceneObject* Manager::GetManagerObj() {
    return S().manager_helper.Get();
}

engine::SceneObject& Manager::Helper() {
    engine::SceneObject* helper = GetManagerObj();
    if (!helper) throw engine::NotSupportedError("the client's managers have not started");
    return *helper;
}

void Manager::CreateManagerObj() {
    if (!S().manager_helper) S().manager_helper = engine::SceneObject::Create("ManagerHelper");
}

void Manager::DestroyManagerObj() {
    engine::Scene::DestroyNow(S().manager_helper.Get());
}

engine::ScriptState* Manager::GameLua() {
    return LuaManager::GameLua();
}

void Manager::RegistPlugin(std::string_view name, int32_t type) {
    auto& names = S().plugin_hash;
    auto known =
        std::find_if(names.begin(), names.end(), [&](const auto& entry) { return entry.first == name; });
    if (known == names.end()) {
        names.emplace_back(name, type);
        return;
    }
    engine::Log::Error("[plugin: " + std::string(name) + " is exist!!");
    known->second = type;
}

void Manager::PluginRegister() {
    auto names = S().plugin_hash;
    for (const auto& [name, type] : names)
        PluginManager::RegistPlugin(name, type);
}

void Manager::ClearPluginHash() {
    S().plugin_hash.clear();
}

}  // namespace game
