/*
 * Keeps the registry of named controllers and finds the object that acts for each. Constructing a
 * Plugin resolves its class, and GetController later picks the receiver by type: a window through
 * the handed-in find_window, otherwise the stored instance or a global script table. Registration
 * keeps each name's list sorted so that GetPlugin can simply take the front. Until find_window is
 * handed in, its default finds no window.
 */
#include "core/bus/plugin.h"

#include <algorithm>

#include "core/bus/manager.h"
#include "core/logs/debuger.h"
#include "core/text/text_map.h"
#include "platform/engine/class.h"
#include "platform/script/script_state.h"

namespace game {
namespace {

using PluginList = std::vector<std::shared_ptr<Plugin>>;

TextMap<PluginList>& PluginTable() {
    static auto* table = new TextMap<PluginList>;
    return *table;
}

}  // namespace

// Indexed by the enum, whose values must therefore stay contiguous from 0; kNoClass comes out as
// "-1".
std::string Plugin::TypeName(int32_t type) {
    static constexpr const char* kNames[] = {"UI", "SYSTEM", "LUA", "SCENE"};
    return type >= UI && type <= SCENE ? kNames[type] : std::to_string(type);
}

Plugin::Plugin(std::string_view name, int32_t type) : m_plugin_name(name), m_plugin_type(type) {
    if (type != UI && type != SCENE && type != SYSTEM) return;
    const engine::ClassInfo* info = engine::ClassInfo::Find(m_plugin_name + CONTROLLER_END);
    if (!info) {
        Debuger::LogError("[Plugin System not exist.]: " + m_plugin_name);
        // The demoted plugin sorts behind the real types, and GetController then looks for a
        // script table of its name. UI and SCENE keep their type without a class.
        if (type == SYSTEM) m_plugin_type = kNoClass;
        return;
    }
    if (type == SYSTEM) {
        if (const engine::MethodSet* make = info->FindMethod("new"))
            m_plugin_obj = engine::ClassInfo::Invoke(*make, nullptr, nullptr, 0).result;
    }
    // Runs after the instance has been made, and only if the first overload is static, since no
    // object is passed.
    const engine::MethodSet* init = info->FindMethod(m_init_func_name);
    if (init && init->overloads.front()->is_static) engine::ClassInfo::Invoke(*init, nullptr, nullptr, 0);
}

engine::Value Plugin::GetController(bool force) {
    if (m_plugin_type == SCENE) return {};
    if (m_plugin_type == UI) return PluginManager::HandedIn().find_window(m_plugin_name, force);
    engine::ScriptState* state = Manager::GameLua();
    const engine::ScriptValue* table = m_plugin_obj.RawScript();
    // A script table is cached until it is no longer open, then looked up in the current state. An
    // instance that is not a script value is returned as it is.
    if (state && (m_plugin_obj.IsNone() || (table && !table->IsOpen()))) {
        // A missing table is looked for again at the next action.
        engine::Value found = state->Global(m_plugin_name);
        if (found.RawScript() && found.RawScript()->IsTable())
            m_plugin_obj = found;
        else
            Debuger::LogWarning("no script table " + m_plugin_name);
    }
    return m_plugin_obj;
}

PluginManager::FromAbove& PluginManager::HandedIn() {
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

void PluginManager::Init() {
    PluginTable().clear();
}

void PluginManager::UnInit() {
    PluginTable().clear();
}

void PluginManager::RegistPlugin(std::string_view name, int32_t type) {
    auto known = PluginTable().find(name);
    if (known != PluginTable().end()) {
        // Checked before construction, so a refused duplicate does not run the class's Init again.
        for (const auto& plugin : known->second) {
            if (plugin->GetPluginType() != type) continue;
            Debuger::LogError("[RegistPlugin]: plugin of this type has exist. " + std::string(name) + " , " +
                              Plugin::TypeName(type));
            return;
        }
    }
    // The class's Init may register controllers itself: the list is looked up afterwards.
    auto plugin = std::make_shared<Plugin>(name, type);
    PluginList& list = PluginTable()[std::string(name)];
    list.push_back(std::move(plugin));
    std::stable_sort(list.begin(), list.end(),
                     [](const auto& a, const auto& b) { return a->GetPluginType() > b->GetPluginType(); });
}

void PluginManager::UnregisterPlugin(std::string_view name, int32_t type) {
    auto known = PluginTable().find(name);
    if (known == PluginTable().end()) return;
    // Here kNoClass means the whole name with all its types, not just a demoted entry.
    if (type == Plugin::kNoClass) {
        PluginTable().erase(known);
        return;
    }
    PluginList& list = known->second;
    auto plugin = std::find_if(list.begin(), list.end(),
                               [&](const auto& item) { return item->GetPluginType() == type; });
    if (plugin != list.end()) list.erase(plugin);
}

// Removing the last plugin by type leaves an empty list behind, which counts as not registered.
std::shared_ptr<Plugin> PluginManager::GetPlugin(std::string_view name) {
    auto known = PluginTable().find(name);
    return known == PluginTable().end() || known->second.empty() ? nullptr : known->second.front();
}

}  // namespace game
