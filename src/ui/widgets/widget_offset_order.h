#pragma once

#include <vector>

#include "platform/engine/component.h"

namespace engine {
class UIWidget;
}

namespace game {

// Widgets that lie above each other in the order of the list.
class WidgetOffsetOrder : public engine::Component {
  public:
    int offset = 0;
    std::vector<engine::Ref<engine::UIWidget>> widgets;

    void UpdateOffset();
};

}  // namespace game
