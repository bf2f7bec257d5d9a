/*
 * Edits the value of a text field from typed characters, or leaves the editing to a UIInputEditor.
 * Without such an editor, Update passes what was typed to Type, which applies it to a copy of the
 * value; SetValue then validates the whole text, stores it, updates the label and calls onChange.
 * The selection itself is kept by UICamera, and the field learns of it through OnSelect. A submit
 * gives up the selection before its listeners run, so a flag tells OnSelect that this was no
 * cancel.
 */
#include "platform/toolkit/ui_input.h"

#include "platform/engine/input.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_label.h"

namespace engine {
namespace {

bool IsDigit(char16_t c) {
    return c >= '0' && c <= '9';
}
bool IsLower(char16_t c) {
    return c >= 'a' && c <= 'z';
}
bool IsUpper(char16_t c) {
    return c >= 'A' && c <= 'Z';
}

// The character as it may follow the text, or 0.
char16_t Accept(UIInput::Validation validation, std::u16string_view text, char16_t c) {
    bool letter = IsLower(c) || IsUpper(c);
    switch (validation) {
        case UIInput::Validation::None:
            return c;
        case UIInput::Validation::Integer:
            return IsDigit(c) || (c == '-' && text.empty()) ? c : 0;
        case UIInput::Validation::Float:
            // One point at most, and it may come first, so "-.5" passes.
            if (c == '.') return text.find(u'.') == std::u16string_view::npos ? c : 0;
            return IsDigit(c) || (c == '-' && text.empty()) ? c : 0;
        case UIInput::Validation::Alphanumeric:
            return letter || IsDigit(c) ? c : 0;
        case UIInput::Validation::Username:
            // Small and capital ASCII letters lie 32 apart.
            if (IsUpper(c)) return static_cast<char16_t>(c + 32);
            return letter || IsDigit(c) ? c : 0;
        case UIInput::Validation::Name: {
            // An empty text counts as ending in a blank, so the first letter becomes a capital and
            // a leading blank is dropped. "o'NEIL" turns into "O'Neil": the letter after the
            // apostrophe begins anew, the others are made small.
            char16_t last = text.empty() ? u' ' : text.back();
            if (c == ' ' || c == '\'') return last != ' ' && last != '\'' ? c : 0;
            if (!letter) return 0;
            bool begins = last == ' ' || last == '\'';
            if (begins && IsLower(c)) return static_cast<char16_t>(c - 32);
            return !begins && IsUpper(c) ? static_cast<char16_t>(c + 32) : c;
        }
    }
    return c;
}

}  // namespace

// Each character is judged by what was accepted before it, not by the raw text. As a Float,
// "1a.5.2" leaves "1.52".
std::u16string UIInput::Validate(std::u16string_view text) const {
    std::u16string result;
    for (char16_t c : text)
        if (char16_t accepted = Accept(validation, result, c)) result += accepted;
    // A cut never goes through a surrogate pair. With a limit of 3 and two pairs, unit 3 is the
    // second half of a pair, so only 2 units stay.
    auto limit = static_cast<size_t>(characterLimit);
    if (characterLimit > 0 && result.size() > limit)
        result.resize(IsLowSurrogate(result[limit]) ? limit - 1 : limit);
    return result;
}

void UIInput::SetValue(std::string_view value) {
    std::string accepted = ToUtf8(Validate(ToUtf16(value)));
    // Compared after validation, so typing a character that isn't accepted calls no listener.
    if (accepted == m_value) return;
    m_value = std::move(accepted);
    if (Owner().IsTemplate()) return;
    Show();
    onChange.Guarded("onChange");
}

void UIInput::SetDefaultText(std::string text) {
    m_default_text = std::move(text);
    if (!Owner().IsTemplate()) Show();
}

void UIInput::Show() {
    if (!label) return;
    label->placeholder = m_default_text;
    bool hidden = inputType == InputType::Password;
    // One star for each UTF-16 unit, so a character made of a surrogate pair shows two.
    label->SetText(hidden ? std::string(ToUtf16(m_value).size(), '*') : m_value);
}

bool UIInput::IsSelected() const {
    return UICamera::SelectedObject() == &Owner();
}

// Only the selected field can clear the selection. A field that is hidden doesn't take the focus
// from another one.
void UIInput::SetSelected(bool selected) {
    if (selected)
        UICamera::Select(&Owner());
    else if (IsSelected())
        UICamera::Select(nullptr);
}

bool UIInput::IsTypedInto(const SceneObject& tree) {
    const SceneObject* selected = UICamera::SelectedObject();
    const auto is_below = [&tree](const UIInput* input) {
        return input && input->IsRunning() && input->GetTransform().IsChildOf(tree.GetTransform());
    };
    // Submit has already given up the selection when its listeners run, so the submitting field is
    // asked for as well.
    return is_below(selected ? selected->Get<UIInput>() : nullptr) || is_below(s_submits.Get());
}

void UIInput::OnClick() {
    if (Editor())
        Run(EditNative());
    else
        SetSelected(true);
}

Step UIInput::EditNative() {
    co_await EndOfFrame{};
    // The editor is fetched again after the wait and after the listeners, as either may have
    // changed edit_box.
    if (Editor() && !Editor()->IsBusy()) onSelect.Guarded("onSelect");
    if (Editor()) Editor()->StartNative();
    SetSelected(false);
}

void UIInput::SetNativeInputText(const std::string& text) const {
    if (UIInputEditor* editor = Editor()) editor->SetTextNative(text);
}

void UIInput::OnSelect(bool selected) {
    if (Editor()) return;
    m_replaces = selected && selectAllTextOnFocus;
    if (selected) m_selected_frame = Time::FrameCount();
    const bool was_submitted = std::exchange(m_is_submitted, false);
    if (selected)
        onSelect.Guarded("onSelect");
    else if (!was_submitted)
        onCancel.Guarded("onCancel");
}

void UIInput::Submit() {
    // Set only if a deselection follows to take it back. Otherwise it would stay and swallow the
    // onCancel of a later one.
    m_is_submitted = IsSelected();
    SetSelected(false);  // first: a callback may select it again for the next line
    // A listener may submit another field. The outer one is put back afterwards, so IsTypedInto
    // still finds it.
    const Ref<UIInput> outer = std::exchange(s_submits, this);
    onSubmit.Guarded("onSubmit");
    s_submits = outer;
}

void UIInput::Type(std::string_view text) {
    std::u16string value = ToUtf16(m_value);
    bool submits = false;
    for (char16_t c : ToUtf16(text)) {
        // Enter ends the loop before m_replaces is looked at, so the value stays. What follows it
        // is dropped: "ab\ncd" types "ab" and submits.
        if ((submits = c == '\n')) break;
        // A backspace counts as the first thing typed, too, and clears the whole value.
        if (std::exchange(m_replaces, false)) value.clear();
        if (c != '\b') {
            value += c;
        } else if (!value.empty()) {
            if (IsLowSurrogate(value.back()) && value.size() > 1) value.pop_back();
            value.pop_back();
        }
    }
    SetValue(ToUtf8(value));
    if (submits) Submit();
}

void UIInput::Update() {
    // The Enter that submits one field may select the next, and must not submit that one, too.
    if (m_selected_frame == Time::FrameCount()) return;
    if (!Input::TypedText().empty() && IsSelected() && !Editor()) Type(Input::TypedText());
}

}  // namespace engine
