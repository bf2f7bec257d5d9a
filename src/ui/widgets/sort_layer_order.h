#pragma once

#include <string>
#include <vector>

#include "platform/engine/component.h"

namespace engine {
class Renderer;
class UIWidget;
}  // namespace engine

namespace game {

// Keeps the renderer of its object at a place in the order of drawing, whoever else changes it.
class SortLayerOrder : public engine::Component {
  public:
    std::string layer;
    int order = 0;

    void SwitchedOn() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::Renderer> render;
};

// Values that scripts keep with an object.
class SortLayerOrderSetting : public engine::Component {
  public:
    bool IsAbsolute = false;
    int Layer = 0;
    int Order = 0;
};

// Widgets that lie above each other in the order of the list.
class WidgetOffsetOrder : public engine::Component {
  public:
    int offset = 0;
    std::vector<engine::Ref<engine::UIWidget>> widgets;

    void UpdateOffset();
};

}  // namespace game
