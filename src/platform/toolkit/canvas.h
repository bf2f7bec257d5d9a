#pragma once

#include <string>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

// A second, smaller family of widgets, for pictures that stand in the scene.
class CanvasGraphic : public Component {
  public:
    Color color = Color::White();
};

class CanvasText : public CanvasGraphic {
  public:
    std::string text;
    Ref<Font> font;
    int fontSize = 14;
    UILabel::FontStyle fontStyle = UILabel::FontStyle::Normal;
};

class CanvasImage : public CanvasGraphic {
  public:
    Ref<Sprite> sprite;
};

class CanvasRawImage : public CanvasGraphic {
  public:
    Ref<Texture> texture;
};

}  // namespace engine
