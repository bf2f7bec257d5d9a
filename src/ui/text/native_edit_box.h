#pragma once

#include <array>
#include <string>

#include "platform/engine/math.h"
#include "platform/toolkit/ui_input.h"
#include "ui/text/plugin_msg_handler.h"

namespace engine {
class UILabel;
class UIWidget;
}  // namespace engine

namespace game {

// Lets the player edit the text input of its object in a text field of the device. During the edit the field
// lies over the input and looks like its label.
class NativeEditBox : public PluginMsgReceiver, public engine::UIInputEditor {
  public:
    enum class RETURNKEY_TYPE {
        UIReturnKeyDefault,
        UIReturnKeyGo,
        UIReturnKeyGoogle,
        UIReturnKeyJoin,
        UIReturnKeyNext,
        UIReturnKeyRoute,
        UIReturnKeySearch,
        UIReturnKeySend,
        UIReturnKeyYahoo,
        UIReturnKeyDone,
    };

    bool bInvalidChange = false;  // the next edit ends without changing the input
    bool withClearButton = false;
    RETURNKEY_TYPE returnKeyType = RETURNKEY_TYPE::UIReturnKeyDefault;
    engine::Ref<engine::Transform> widget_trans;  // covered by the field; none: the label

    NativeEditBox() { m_lower = 0.003f / 750; }  // in units of the design

    // The object whose input is being edited.
    static engine::SceneObject* Edited() { return s_edited ? &s_edited->Owner() : nullptr; }
    static bool IsHandling() { return static_cast<bool>(s_opening); }
    // Whether an input at or below the object is being edited, or about to be.
    static bool IsEditing(const engine::SceneObject& tree);

    void StartNative() override;
    void SetTextNative(const std::string& text) override;
    bool IsBusy() const override { return IsHandling(); }
    // Moves the field over the widget of that object.
    void SetRectNative(engine::Transform* rect_trans);
    // The corners in the world that the field covers. It is at least one line high: a label that grows with
    // its text has no height without one.
    static std::array<engine::Vector3, 4> FieldCorners(const engine::UIWidget& widget);
    float GetKeyBoardHeight() const;

    // Called when the player presses the keyboard's done key.
    void SetClickDoneEvent(engine::Function<void()> callback) { eventDelegate.Set(std::move(callback)); }
    bool IsKeyBoardChanged() const { return bKeyBoardChanged; }

    void OnPluginMsgDirect(const PluginMessage& message) override;
    void SwitchedOn() override;
    void SwitchedOff() override;
    void Paused(bool paused) override;
    void Destroyed() override;

  private:
    PluginMessage PrepareNativeEdit();
    engine::Step Open(PluginMessage look);
    engine::Step EchoText();
    engine::Step Finish();
    void ShowInput(bool shown);
    void onTextChange(const std::string& text);
    void onTextEditEnd(const std::string& text);
    void EndOpening();
    void EndEdit();

    static inline engine::Ref<NativeEditBox> s_opening;
    static inline engine::Ref<NativeEditBox> s_edited;

    engine::Ref<engine::UIInput> objInput;
    engine::Ref<engine::UILabel> objText;
    engine::Event<> eventDelegate;
    bool bKeyBoardChanged = false;
    bool m_is_finishing = false;
};

}  // namespace game
