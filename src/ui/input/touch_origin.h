#pragma once

#include <string>

#include "platform/engine/transform.h"
#include "platform/engine/value.h"

namespace game {

// The window or scene that a touched widget lies in, and the payload of the message about the touch.
struct TouchOrigin {
    engine::Transform* window = nullptr;  // none outside of all windows, which is logged
    std::string plugin;
    std::string path;  // from the window down to the widget
    engine::Table payload;

    // Climbs from the widget to the window. The payload gets the values of every form on the way; a value of
    // an outer form replaces one of the same name, which is logged when logs_replaced is set.
    static TouchOrigin Of(engine::Transform& widget, engine::Table payload, bool logs_replaced);

    bool IsScriptWindow() const;
    // Writes the click to the behaviour log, once the start-up is over.
    void Log() const;
};

}  // namespace game
