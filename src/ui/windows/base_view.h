#pragma once

#include <string_view>

#include "platform/engine/component.h"

namespace game {

// The view of a window that is written in the client. Its steps are named after the actions of the controller
// on the same object.
class BaseView : public engine::Component {
  public:
    virtual void view_init(const engine::Table& map) = 0;
    virtual void view_uninit(const engine::Table& map) = 0;
    virtual engine::Step view_open(engine::Table map) = 0;
    virtual engine::Step view_close(engine::Table map) = 0;

    void AddParam(std::string_view key, engine::Value val) { m_param.Set(key, std::move(val)); }
    void ClearParam() { m_param.Clear(); }
    void SetParam(engine::Table param) { m_param = std::move(param); }

  protected:
    engine::Table m_param;
};

}  // namespace game
