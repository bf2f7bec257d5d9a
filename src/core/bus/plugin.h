#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace game {

// A controller that the message bus can address by its name.
class Plugin {
  public:
    enum EnumPluginType : int32_t {
        UI = 0,      // a window's controller component
        SYSTEM = 1,  // an instance of the class named like the controller
        LUA = 2,     // a global table of the scripts
        SCENE = 3,
    };
    static constexpr int32_t kNoClass = -1;
    static constexpr const char* CONTROLLER_END = "Ctl";

    // Looks up the controller's class and runs its static Init.
    Plugin(std::string_view name, int32_t type);

    const std::string& GetPluginName() const { return m_plugin_name; }
    int32_t GetPluginType() const { return m_plugin_type; }
    // The receiver of the routed actions. For a window with force it is created when it is not there.
    engine::Value GetController(bool force);

    static std::string TypeName(int32_t type);

  private:
    std::string m_plugin_name;
    int32_t m_plugin_type = kNoClass;
    engine::Value m_plugin_obj;
    std::string m_init_func_name = "Init";
};

// The registered controllers: for each name at most one of a type, the highest type first.
class PluginManager {
  public:
    static void Init();
    static void UnInit();
    static void RegistPlugin(std::string_view name, int32_t type);
    static void UnregisterPlugin(std::string_view name, int32_t type);
    // The plugin of that name with the highest type. Shared, because a routed action may take the whole
    // registry down.
    static std::shared_ptr<Plugin> GetPlugin(std::string_view name);

    // What the window framework hands in.
    struct FromAbove {
        // The controller component of a window, or its view when it has none.
        std::function<engine::Component*(const std::string& plugin, bool force)> find_window = [](auto&&...) {
            return nullptr;
        };
    };
    static FromAbove& HandedIn();
};

}  // namespace game
