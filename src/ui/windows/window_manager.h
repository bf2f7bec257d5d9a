#pragma once

#include <string>
#include <string_view>

#include "platform/engine/scene_object.h"
#include "ui/windows/window_names.h"

namespace game {

// The windows, each named after its plugin. A closed window stays in a small pool; idle ones go when a new
// one needs the room.
class WindowManager {
  public:
    static constexpr int MAX_WINDOW_NUM = 7;

    static void Init();
    static void UnInit();

    // The plugin's window, made when it isn't there and force is set. Its controller then gets "action_init".
    static engine::Transform* GetPluginTrans(const std::string& plugin_name, bool force,
                                             const std::string& obj_name = {});
    // The receiver of the bus's actions: the window's controller or, without one, its view.
    static engine::Component* GetController(const std::string& plugin_name, bool force);
    static void RemoveWindow(const std::string& name);
    // The plugin whose window the transform lies in.
    static std::string GetWindowName(const engine::Transform* trans);

    static engine::Transform* Root();

  private:
    static engine::Transform* Make(const std::string& key);
    static void WindowPreAddCallback();
    static bool WindowCanRemove(const std::string& name, const engine::Ref<engine::Transform>& trans);
    static bool IsWhiteListWindow(std::string_view name) { return name == "Chat_uiwindow"; }
    static void WindowRemove(const std::string& name, const engine::Ref<engine::Transform>& trans);
};

}  // namespace game
