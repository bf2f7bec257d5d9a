/*
 * Puts a native edit field in the place of a canvas input. Started collects the look, creates the
 * field over the same part of the screen, sends it the present text and then disables the canvas
 * widgets. From then on OnPluginMsgDirect carries what the player types back to the input and its
 * listeners, and switching the component shows or hides the native field.
 */
#include "ui/text/my_native_edit_box.h"

#include <algorithm>

#include "core/logs/debuger.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/canvas.h"

namespace game {
namespace {

// Indexed by the value of the enum, so both tables must keep its order.
constexpr const char* kAnchors[] = {"UpperLeft",   "UpperCenter", "UpperRight",  "MiddleLeft", "MiddleCenter",
                                    "MiddleRight", "LowerLeft",   "LowerCenter", "LowerRight"};
constexpr const char* kContentTypes[] = {"Standard", "IntegerNumber", "EmailAddress", "Password"};

template <class Enum, size_t N>
const char* NameOf(const char* const (&names)[N], Enum value) {
    // A value past the end gives the last name.
    return names[std::min(static_cast<size_t>(value), N - 1)];
}

// The positions of these widgets are pixels of the screen.
engine::Rectangle ScreenRect(const engine::CanvasText& text) {
    const auto* room = text.Owner().Get<engine::CanvasRectangle>();
    const engine::Vector2 size = room ? room->sizeDelta : text.PreferredSize();
    const engine::Vector3 scale = text.GetTransform().WorldScale(), middle = text.GetTransform().Position();
    const float width = size.x * scale.x, height = size.y * scale.y;
    // Turns a middle measured from the bottom into a top edge measured from the top: on a screen
    // 1080 high, a middle at 700 and a height of 40 give 360.
    return {middle.x - width / 2, engine::Screen::Size().y - (middle.y + height / 2), width, height};
}

}  // namespace

// Fills objInput and objText, which Started uses right after. The exception ends Started before a
// native field is created.
PluginMessage MyNativeEditBox::PrepareNativeEdit() {
    objInput = Owner().Get<engine::CanvasInput>();
    objText = objInput ? objInput->textComponent : nullptr;
    if (!objText) {
        Debuger::LogError("No InputField found " + Name() + " NativeEditBox Error");
        throw engine::NotSupportedError("MyNativeEditBox: no input with a text on " + Name());
    }
    const std::string font = objText->font ? objText->font->name : "";
    PluginMessage look = PluginMessage::NewTable({
        {"font", font.empty() ? "Arial" : font},
        {"fontSize", static_cast<float>(objText->fontSize) * objText->GetTransform().WorldScale().y},
        {"contentType", NameOf(kContentTypes, objInput->contentType)},
        {"align", NameOf(kAnchors, objText->alignment)},
        {"withDoneButton", withDoneButton},
        {"placeHolder", objInput->placeholder ? objInput->placeholder->text : ""},
        {"multiline", objInput->multiLine},
    });
    AddColor(look, "textColor", objText->color);
    AddColor(look, "backColor", {1, 1, 1, 0});
    return look;
}

void MyNativeEditBox::Started() {
    Register();
    const PluginMessage look = PrepareNativeEdit();
    CreateNative(ScreenRect(*objText), look);
    SendText(objText->text);
    if (objInput->placeholder) objInput->placeholder->SetEnabled(false);
    objText->SetEnabled(false);
    objInput->SetEnabled(false);
}

// Other messages, and those that come before the input is known, are ignored. The text is stored
// first, so that listeners find it in the input.
void MyNativeEditBox::OnPluginMsgDirect(const PluginMessage& message) {
    const std::string name = TextIn(message, "msg");
    const bool is_over = name == "TextEndEdit";
    if (!objInput || (!is_over && name != "TextChange")) return;
    const std::string text = TextIn(message, "text");
    objInput->text = text;
    (is_over ? objInput->onEndEdit : objInput->onValueChanged).Guarded(name, text);
}

void MyNativeEditBox::Update() {
    if (bNativeEditCreated) UpdateForceKeyeventForAndroid();
}

// Does nothing until the native field has been created.
void MyNativeEditBox::SwitchedOn() {
    if (bNativeEditCreated) SetVisible(true);
}

void MyNativeEditBox::SwitchedOff() {
    if (bNativeEditCreated) SetVisible(false);
}

}  // namespace game
