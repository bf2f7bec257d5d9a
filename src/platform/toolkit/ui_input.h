#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {

class UILabel;

// A field that the player types into. Its label shows the value, and is up to date when somebody hears of a
// change.
class UIInput : public Component {
  public:
    enum class Validation { None, Integer, Float, Alphanumeric, Username, Name };
    enum class InputType { Standard, AutoCorrect, Password };
    enum class KeyboardType {
        Default,
        ASCIICapable,
        NumbersAndPunctuation,
        URL,
        NumberPad,
        PhonePad,
        NamePhonePad,
        EmailAddress,
    };

    Ref<UILabel> label;
    Validation validation = Validation::None;
    InputType inputType = InputType::Standard;
    KeyboardType keyboardType = KeyboardType::Default;
    int characterLimit = 0;            // UTF-16 units; 0: none
    bool selectAllTextOnFocus = true;  // the first thing typed replaces the value
    bool userHideInput = false;        // the keyboard comes without its own line of text
    Event<> onChange, onSubmit, onCancel, onTouch, onSelect;

    const std::string& Value() const { return m_value; }
    // Takes what the validation and the limit leave of the text.
    void SetValue(std::string_view value);
    // Shown while the value is empty; the label's own text stays empty.
    const std::string& DefaultText() const { return m_default_text; }
    void SetDefaultText(std::string text);

    bool IsSelected() const;
    void SetSelected(bool selected);

    // As if typed: '\b' takes a character back, '\n' submits.
    void Type(std::string_view text);
    void Submit();

    void OnClick() { SetSelected(true); }
    void OnSelect(bool selected);
    void Update() override;
    void SwitchedOn() override { Show(); }

  private:
    std::u16string Validate(std::u16string_view text) const;
    void Show();

    std::string m_value;
    std::string m_default_text;
    bool m_replaces = false;
};

}  // namespace engine
