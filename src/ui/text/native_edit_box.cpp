/*
 * Edits a text input through a text field of the device, with plugin messages in both directions.
 * StartNative takes a new receiver id, gathers the look of the label and runs Open, which opens
 * the keyboard, lays the field over the label and hides the input. Typed text comes back through
 * OnPluginMsgDirect; the message that ends the edit runs Finish, which removes the field and shows
 * the input again. Two static references name the box being opened and the box being edited, and
 * EndOpening and EndEdit clear them only for their own box.
 */
#include "ui/text/native_edit_box.h"

#include <algorithm>
#include <limits>

#include "core/logs/debuger.h"
#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_root.h"
#include "ui/layout/render_container.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

using engine::Screen;
using engine::Transform;
using engine::UIInput;
using engine::UILabel;

constexpr double kOpeningSeconds = 0.1;  // for the keyboard to open, and then for the field

// PrepareNativeEdit indexes this by returnKeyType, so the order must stay that of RETURNKEY_TYPE.
constexpr const char* kReturnKeys[] = {
    "UIReturnKeyDefault", "UIReturnKeyGo",     "UIReturnKeyGoogle", "UIReturnKeyJoin",  "UIReturnKeyNext",
    "UIReturnKeyRoute",   "UIReturnKeySearch", "UIReturnKeySend",   "UIReturnKeyYahoo", "UIReturnKeyDone"};

// The password test comes first, so a password input stays one whatever its keyboard type.
const char* ContentType(const UIInput& input) {
    if (input.inputType == UIInput::InputType::Password) return "Password";
    switch (input.keyboardType) {
        case UIInput::KeyboardType::NumbersAndPunctuation:
        case UIInput::KeyboardType::NumberPad:
            return "IntegerNumber";
        case UIInput::KeyboardType::PhonePad:
            return "Phone";
        case UIInput::KeyboardType::EmailAddress:
            return "EmailAddress";
        default:
            return "default";
    }
}

const char* Alignment(const UILabel& label) {
    switch (label.alignment) {
        case UILabel::Alignment::Center:
            return "MiddleCenter";
        case UILabel::Alignment::Right:
            return "MiddleRight";
        default:
            return "UpperLeft";
    }
}

// Pixels from the upper left corner of the screen.
engine::Rectangle GetScreenRectFromRectTransform(Transform* trans) {
    auto* widget = trans ? trans->Owner().Get<engine::UIWidget>() : nullptr;
    const auto* node = trans ? trans->Owner().Get<RenderContainer>() : nullptr;
    // An object with only a RenderContainer gets a widget of the same pivot and size. It stays
    // there, so the next call finds it.
    if (!widget && node) {
        widget = trans->Owner().Add<engine::UIWidget>();
        widget->pivot = node->m_pivot;
        widget->SetSize(static_cast<int>(node->m_size.x), static_cast<int>(node->m_size.y));
    }
    if (!widget) {
        Debuger::LogError("GetScreenRectFromRectTransform no widget no RenderContainer");
        return {};
    }
    const engine::Camera* camera = UICameraManeger::GetInstance().GetUICameraByTrans(trans);
    if (!camera) return {};
    engine::Bounds bounds;
    for (const engine::Vector3 corner : NativeEditBox::FieldCorners(*widget))
        bounds.Add(camera->WorldToScreen(corner));
    // The camera counts y from the bottom, the field from the top: with a screen height of 1000, a
    // centre at 700 and a size of 100, the upper edge is 1000 - 750 = 250.
    const engine::Vector3 size = bounds.Size(), center = bounds.Center();
    return {center.x - size.x / 2, static_cast<float>(Screen::Height()) - (center.y + size.y / 2), size.x,
            size.y};
}

// A limit below 1 means no limit and becomes the largest int.
int LimitOf(int limit) {
    return limit < 1 ? std::numeric_limits<int>::max() : limit;
}

}  // namespace

std::array<engine::Vector3, 4> NativeEditBox::FieldCorners(const engine::UIWidget& widget) {
    std::array<engine::Vector3, 4> corners = widget.LocalCorners();
    const auto* label = dynamic_cast<const UILabel*>(&widget);
    if (label && label->Height() == 0) {
        // Pivots run in rows of three, so pivot 4 is in row 1. With a font size of 30 the top then
        // rises by 15 and the bottom falls by 15; in row 0 only the bottom moves, in row 2 only
        // the top.
        const int row = std::clamp(static_cast<int>(label->pivot), 0, 8) / 3;  // of the pivot, from the top
        const auto line = static_cast<float>(label->FontSize());
        const float above = line * static_cast<float>(row) / 2;
        corners[1].y = corners[2].y += above;
        corners[0].y = corners[3].y -= line - above;
    }
    for (engine::Vector3& corner : corners)
        corner = widget.GetTransform().PointToWorld(corner);
    return corners;
}

// ---- Opening

void NativeEditBox::StartNative() {
    // s_opening is shared, so an opening in another box also stops this one.
    if (IsHandling()) return;
    // An edit that is still open would leave its field behind.
    if (bNativeEditCreated) RemoveNative();
    // Comes after the removal, which must still go out under the old id.
    Register();
    // This throws before Open has set s_opening, so a failed start does not block later ones.
    PluginMessage look = PrepareNativeEdit();
    Run(Open(std::move(look)));
}

PluginMessage NativeEditBox::PrepareNativeEdit() {
    objInput = Owner().Get<UIInput>();
    objText = objInput ? objInput->label : nullptr;
    if (!objText) {
        Debuger::LogError("No InputField found " + Name() + " NativeEditBox Error");
        throw engine::NotSupportedError("NativeEditBox: no text input with a label on " + Name());
    }
    const UILabel& label = *objText;
    const auto* root = Owner().GetAbove<engine::UIRoot>();
    const auto design_width = static_cast<float>(root && root->manualWidth > 0 ? root->manualWidth : 750);
    const std::string font = label.trueTypeFont ? label.trueTypeFont->name : "";
    // The font size grows with the screen and by another tenth: a size of 30 in a design width of
    // 750 becomes 1500 / 750 * 30 * 1.1 = 66 on a screen 1500 wide. A returnKeyType out of range
    // takes the last name.
    PluginMessage look = PluginMessage::NewTable({
        {"font", font.empty() ? "HelveticaNeueLTPro-Md" : font},
        {"maxChar", LimitOf(objInput->characterLimit)},
        {"maxLine", LimitOf(label.MaxLineCount())},
        {"fontSize", Screen::Size().x / design_width * static_cast<float>(label.FontSize()) * 1.1f},
        {"contentType", ContentType(*objInput)},
        {"align", Alignment(label)},
        {"withDoneButton", withDoneButton},
        {"withClearButton", withClearButton},
        {"returnKeyType",
         kReturnKeys[std::clamp<size_t>(static_cast<size_t>(returnKeyType), 0, std::size(kReturnKeys) - 1)]},
        {"placeHolder", " "},
        {"multiline", label.IsMultiLine()},
        {"canTapDone", true},
    });
    AddColor(look, "textColor", label.color);
    AddColor(look, "backColor", {1, 1, 1, 0});
    return look;
}

engine::Step NativeEditBox::Open(PluginMessage look) {
    s_opening = this;
    // The input takes no further touches through this collider while the field opens;
    // ShowInput(true) switches it on again.
    if (auto* collider = Owner().Get<engine::BoxCollider>()) collider->SetEnabled(false);
    const PluginMessage request =
        PluginMessage::NewTable({{"msg", "OpenKeyBoard"}, {"contentType", look.Get("contentType")}});
    const bool is_open = CheckErrorJsonRet(SendPluginMsg(request));
    co_await engine::RealSeconds{kOpeningSeconds};
    // The input or its label may have gone during the wait. A refused keyboard also ends here,
    // with the input usable again.
    if (!is_open || !objInput || !objText) {
        ShowInput(true);
        EndOpening();
        co_return;
    }
    if (auto* handler = PluginMsgHandler::getInst()) handler->SetKeyboardState(true);
    s_edited = this;
    CreateNative(GetScreenRectFromRectTransform(widget_trans ? widget_trans.Get() : &objText->GetTransform()),
                 look);
    // Hidden only after the field has been requested, so that the text is not drawn twice.
    objText->SetEnabled(false);
    objInput->SetEnabled(false);

    co_await engine::EndOfFrame{};
    if (objInput) SetTextNative(objInput->Value());
    co_await engine::RealSeconds{kOpeningSeconds};
    SetFocusNative(true);
    // Ends before onTouch, so that a handler no longer finds IsHandling true.
    EndOpening();
    if (objInput) objInput->onTouch.Guarded("onTouch");
}

// Both references count, because s_edited is set only after the first wait of Open.
bool NativeEditBox::IsEditing(const engine::SceneObject& tree) {
    const auto is_in = [&](const auto& box) {
        return box && box->GetTransform().IsChildOf(tree.GetTransform());
    };
    return is_in(s_opening) || is_in(s_edited);
}

// Any box may call this when it is switched on or off, so it must leave the opening of another box
// alone.
void NativeEditBox::EndOpening() {
    if (s_opening == this) s_opening = nullptr;
}

void NativeEditBox::ShowInput(bool shown) {
    if (objText) objText->SetEnabled(shown);
    if (!objInput) return;
    objInput->SetEnabled(shown);
    if (auto* collider = objInput->Owner().Get<engine::BoxCollider>()) collider->SetEnabled(shown);
}

// ---- While the player types

void NativeEditBox::OnPluginMsgDirect(const PluginMessage& message) {
    const std::string name = TextIn(message, "msg");
    if (name == "TextChange")
        onTextChange(TextIn(message, "text"));
    else if (name == "TextEndEdit")
        onTextEditEnd(TextIn(message, "text"));
    else if (name == "KeyBoardHeightChange")
        bKeyBoardChanged = true;
    else if (name == "KeyBoardClickDone")
        eventDelegate.Guarded(name);
}

// The input may alter the text: if "abc" is stored as "ab", EchoText sends "ab" back to the field.
// objInput is tested again after each call that could have removed it.
void NativeEditBox::onTextChange(const std::string& text) {
    if (!objInput) return;
    objInput->SetValue(text);
    if (objInput) objInput->onChange.Guarded("onChange");
    // The field must show what the input has made of the text.
    if (objInput && objInput->Value() != text) Run(EchoText());
}

// Reads the value at the end of the frame, so later changes in the same frame are included.
engine::Step NativeEditBox::EchoText() {
    co_await engine::EndOfFrame{};
    if (objInput) SetTextNative(objInput->Value());
}

void NativeEditBox::onTextEditEnd(const std::string& text) {
    // The exchange resets bInvalidChange, so it discards the text of one edit only.
    if (!std::exchange(bInvalidChange, false) && objInput) objInput->SetValue(text);
    EndEdit();
    // If the box is switched off before Finish gets to run, SwitchedOff sees this flag and removes
    // the field itself.
    m_is_finishing = true;
    Run(Finish());
}

engine::Step NativeEditBox::Finish() {
    co_await engine::EndOfFrame{};
    m_is_finishing = false;
    RemoveNative();
    if (objInput) objInput->onSubmit.Guarded("onSubmit");
    ShowInput(true);
}

// A second call does nothing, so the end of the text, switching off and destruction can each call
// it.
void NativeEditBox::EndEdit() {
    if (s_edited != this) return;  // the player is in another field already
    s_edited = nullptr;
    if (auto* handler = PluginMsgHandler::getInst()) handler->SetKeyboardState(false);
}

// ---- Messages

void NativeEditBox::SetTextNative(const std::string& text) {
    SendText(text);
}

// Without a widget or a camera the rectangle is empty, and it is sent all the same.
void NativeEditBox::SetRectNative(Transform* rect_trans) {
    SendRect(GetScreenRectFromRectTransform(rect_trans));
}

float NativeEditBox::GetKeyBoardHeight() const {
    const PluginMessage reply = SendPluginMsg(PluginMessage::NewTable({{"msg", "GetKeyBoardHeight"}}));
    return CheckErrorJsonRet(reply) ? static_cast<float>(NumberIn(reply, "height")) : 0;
}

// ---- Life

void NativeEditBox::SwitchedOn() {
    EndOpening();
    ShowInput(true);
    if (bNativeEditCreated) SetVisible(true);
}

void NativeEditBox::SwitchedOff() {
    // An opening that never reached its end would otherwise keep s_opening set and block
    // StartNative in the other boxes.
    EndOpening();
    if (!bNativeEditCreated) return;
    EndEdit();  // the keyboard goes with the field
    // Otherwise the field would float over the next screen.
    if (std::exchange(m_is_finishing, false))
        RemoveNative();
    else
        SetVisible(false);
}

void NativeEditBox::Paused(bool paused) {
    if (paused && bNativeEditCreated) SetFocusNative(false);
}

void NativeEditBox::Destroyed() {
    if (bNativeEditCreated) {
        SetFocusNative(false);
        RemoveNative();
    }
    // Needed even without a field, since Open sets s_edited before it knows whether the field
    // could be created.
    EndEdit();
    PluginMsgReceiver::Destroyed();
}

}  // namespace game
