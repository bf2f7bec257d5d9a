#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/transform.h"

namespace game {

// Sends each drag of its widget to the window's controller: "shop:action_drag_card" for "card" in
// "shop_uiwindow". Then the drag callback of the scripts is called, in all windows.
class OnDragHandle : public engine::Component {
  public:
    using DragCallback =
        engine::Function<void(std::string key, engine::Transform* widget, engine::Vector2 delta)>;
    static void SetDragCallback(DragCallback callback);
    void OnDrag(engine::Vector2 delta);  // also while the component is switched off
};

}  // namespace game
