#pragma once

#include "platform/engine/value.h"

namespace game {

// What a script listener tells the bus.
struct LuaReturn {
    bool m_is_handled = false;  // later listeners of the key are skipped
    bool m_is_cut = false;      // typed listeners and the default route are skipped
    engine::Value m_ret;

    LuaReturn() = default;
    LuaReturn(bool is_handled, bool is_cut) : m_is_handled(is_handled), m_is_cut(is_cut) {}
};

}  // namespace game
