#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {

class UILabel;

// Lets the player type into an input in place of the toolkit, such as a text field of the device's own. A
// component implements it, too.
class UIInputEditor {
  public:
    virtual ~UIInputEditor() = default;
    virtual void StartNative() = 0;
    virtual void SetTextNative(const std::string& text) = 0;
    // An edit is being opened, here or elsewhere, and no other one can begin.
    virtual bool IsBusy() const = 0;
};

// A field that the player types into. Its label shows the value, and is up to date when onChange is
// called.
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
    bool selectAllTextOnFocus = true;  // the first thing typed replaces the value; Enter doesn't
    bool userHideInput = false;        // the keyboard comes without its own line of text
    Ref<Component> edit_box;           // the UIInputEditor, where it isn't the toolkit
    Event<> onChange, onSubmit, onTouch, onSelect;
    Event<> onCancel;  // left without a submit

    const std::string& Value() const { return m_value; }
    // Takes what the validation and the limit leave of the text.
    void SetValue(std::string_view value);
    // Shown while the value is empty; the label's own text stays empty.
    const std::string& DefaultText() const { return m_default_text; }
    void SetDefaultText(std::string text);

    bool IsSelected() const;
    void SetSelected(bool selected);
    // Whether a field at or below the object is selected, or tells its listeners what was submitted.
    static bool IsTypedInto(const SceneObject& tree);

    // What is typed goes behind the present value, also with selectAllTextOnFocus.
    void KeepValue() { m_replaces = false; }
    // As if typed: '\b' takes a character back, '\n' submits.
    void Type(std::string_view text);
    void Submit();

    // Changes the text where it is edited, when that is elsewhere.
    void SetNativeInputText(const std::string& text) const;

    void OnClick();
    void OnSelect(bool selected);
    void Update() override;
    void SwitchedOn() override { Show(); }
    void SwitchedOff() override { SetSelected(false); }  // a hidden field loses the focus

  private:
    UIInputEditor* Editor() const { return dynamic_cast<UIInputEditor*>(edit_box.Get()); }
    Step EditNative();
    std::u16string Validate(std::u16string_view text) const;
    void Show();

    static inline Ref<UIInput> s_submits;  // whose listeners are called
    std::string m_value;
    std::string m_default_text;
    bool m_replaces = false;
    bool m_is_submitted = false;
    int m_selected_frame = -1;  // in which it was selected last
};

}  // namespace engine
