/*
 * Passes a click on a button to the handlers of its event.
 */
#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {

class CanvasButton : public Component {
  public:
    Event<> onClick;

    void OnClick() { onClick.Guarded("onClick"); }
};

}  // namespace engine
