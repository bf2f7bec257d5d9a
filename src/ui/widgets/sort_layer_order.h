#pragma once

#include <string>

#include "platform/engine/component.h"

namespace engine {
class Renderer;
}

namespace game {

// Sets the sorting layer and order of its object's renderer anew each frame.
class SortLayerOrder : public engine::Component {
  public:
    std::string layer;
    int order = 0;

    void SwitchedOn() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::Renderer> render;
};

// Sorting values that scripts store on an object. The client does not read them.
class SortLayerOrderSetting : public engine::Component {
  public:
    bool IsAbsolute = false;
    int Layer = 0;
    int Order = 0;
};

}  // namespace game
