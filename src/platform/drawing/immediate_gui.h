#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

struct GuiStyle {
    int font_size = 13;
    Color color = Color::White();
};

// Texts and buttons over everything else, drawn anew in every frame by the components that have them. Places
// are in pixels from the upper left corner of the screen. Only inside GuiComponent::DrawGui.
class Gui {
  public:
    enum class Kind { Label, Button, TextField, Mark };
    struct Element {
        Kind kind;
        Rectangle place;
        std::string text;
        GuiStyle style;
    };

    static void Label(Rectangle place, std::string_view text, GuiStyle style = {});
    // Below the last one that was placed this way.
    static void Label(std::string_view text);
    static bool Button(Rectangle place, std::string_view text);  // pressed: in one frame for each press
    // One line. Gives the text as edited: what is typed goes to the field that was touched last.
    static std::string TextField(Rectangle place, const std::string& text);
    static bool IsTyping();
    // Names something in the scene that can be touched there, for who has no pointer. It draws nothing.
    static void Mark(Vector2 screen_point, std::string_view text);

    // What the last frame drew.
    static const std::vector<Element>& Drawn();
    static bool Shows(std::string_view text);
    // Whether a button or field lies at a place on the screen, counted from its lower left corner as touches
    // are.
    static bool Covers(Vector2 screen_point);

  private:
    friend class GuiComponent;
    static void Draw();
};

class GuiComponent : public Component {
  public:
    virtual void DrawGui() = 0;

    void SwitchedOn() override;
    void SwitchedOff() override;
};

}  // namespace engine
