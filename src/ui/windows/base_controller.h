#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/engine/component.h"

namespace game {

// Controls a window. Every action of the message bus that names the window's plugin arrives at
// action_execute, which runs the method of the action's name between two announcements:
//
//   Shop_uiwindow:action_open:begin  →  action_open(map)  →  Shop_uiwindow:action_open:end
//
// A listener that cuts the first one keeps the action from running. The action passes values to the view with
// AddParam. RenderView then runs view_open on all components of the window, again between two announcements.
class BaseController : public engine::Component {
  public:
    static constexpr const char* ACTION_SYSTEM = "controller_current_action";

    virtual engine::Step action_init(engine::Table map) = 0;
    virtual engine::Step action_uninit(engine::Table map) = 0;
    virtual engine::Step action_open(engine::Table map) = 0;
    virtual engine::Step action_close(engine::Table map) = 0;

    engine::Step action_execute(engine::Table map);

    void RenderView(const engine::Table& param) { Render(param, "view", "RenderView"); }
    void PreRenderView(const engine::Table& param) { Render(param, "preview", "PreRenderView"); }
    void RenderBase(const std::string& cur_action, const std::string& view);

    // The parameters for the views of an action. They are emptied each time the action starts.
    void AddParam(const engine::Table& param, std::string_view key, engine::Value val);
    void AddParam(const std::string& action, std::string_view key, engine::Value val);
    void SetParam(const engine::Table& param);
    void ClearParam(const engine::Table& param);

  private:
    void Render(const engine::Table& param, std::string_view view, const char* operation);
    // The action that the table belongs to; none is logged and gives an empty name.
    std::string ActionOf(const engine::Table& param, const char* operation) const;

    std::map<std::string, engine::Table, std::less<>> m_action_params;
};

}  // namespace game
