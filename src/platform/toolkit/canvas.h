#pragma once

#include <string>
#include <string_view>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"
#include "platform/toolkit/ui_label.h"

namespace engine {

// A second, smaller family of widgets, for pictures that stand in the scene.
class Canvas : public Component {
  public:
    int sortingOrder = 0;
};

// The room that a graphic has.
class CanvasRectangle : public Component {
  public:
    Vector2 sizeDelta{100, 100};
};

class CanvasGraphic : public Component {
  public:
    Color color = Color::White();

    // Shows it more or less without a change of its colour, in real time.
    void CrossFadeAlpha(float alpha, float duration);
    float RenderedAlpha() const;

  private:
    float m_fade_from = 1;
    float m_fade_to = 1;
    float m_fade_duration = 0;
    double m_fade_start = 0;
};

class CanvasText : public CanvasGraphic {
  public:
    std::string text;
    Ref<Font> font;
    int fontSize = 14;
    UILabel::FontStyle fontStyle = UILabel::FontStyle::Normal;
    UIWidget::Pivot alignment = UIWidget::Pivot::TopLeft;

    // The size of the text in as many lines as it has itself.
    Vector2 PreferredSize() const;
    // How much of a text there is room for, in UTF-16 units.
    size_t CountVisible(std::string_view value) const;
};

// Draws a text's outline.
class CanvasOutline : public Component {};

class CanvasSlider : public Component {
  public:
    float value = 0;  // from 0 to 1
};

class CanvasInput : public Component {
  public:
    enum class ContentType { Standard, IntegerNumber, EmailAddress, Password };

    Ref<CanvasText> textComponent, placeholder;
    std::string text;
    ContentType contentType = ContentType::Standard;
    bool multiLine = false;
    Event<std::string> onValueChanged, onEndEdit;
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
