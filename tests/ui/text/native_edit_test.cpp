/*
 * Checks text inputs that leave the typing to a field of the device. A click opens the field after
 * a few frames, keys reach it through the engine's input, and its messages come back through
 * PluginMsgHandler to the box that owns it. The handler is part of the manager object, so that has
 * to exist before the inputs and outlive them. The string told records the callbacks in order,
 * which shows who opened and who finished first.
 */
#include "core/bus/manager.h"
#include "platform/engine/collider.h"
#include "platform/services/edit_plugin.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/lists/pressed_row.h"
#include "ui/text/my_native_edit_box.h"
#include "ui/text/native_edit_box.h"

namespace game {
namespace {

using engine::UIInput;

class NativeEditTest : public ToolkitTest {
  protected:
    NativeEditTest() {
        DescribeUi();
        Manager::CreateManagerObj();
        Manager::Helper().Add<PluginMsgHandler>();
        first = MakeInput("first");
        second = MakeInput("second");
    }
    // The edit boxes may still need the message handler as they go, so the inputs are destroyed at
    // once instead of being left to the base class.
    ~NativeEditTest() override {
        engine::Scene::DestroyNow(&root->Owner());  // windows go before the managers
        Manager::DestroyManagerObj();
    }

    UIInput* MakeInput(const char* name) {
        auto* input = Make<UIInput>(name, root);
        input->label = Make<engine::UILabel>("label", &input->GetTransform());
        input->Owner().Add<engine::BoxCollider>();
        input->edit_box = input->Owner().Add<NativeEditBox>();
        input->onSubmit.Add([this, name] { told += std::string(name) + " done "; });
        input->onTouch.Add([this] { told += "open "; });
        return input;
    }
    void Open(UIInput* input) {
        input->OnClick();
        // Opening isn't done within the click, so Edited and IsTyping are worth asking only after
        // some frames.
        Frames(6);
    }
    void Type(const char* keys) {
        engine::Input::Type(keys);
        // A refused letter travels to the input and back to the device's field, which takes more
        // than one frame.
        Frames(3);
    }
    UIInput *first, *second;
    std::string told;
};

TEST_F(NativeEditTest, TheDeviceEditsWhatTheInputAccepts) {
    first->validation = UIInput::Validation::Integer;
    first->SetValue("7");
    EXPECT_EQ(PluginMsgHandler::KeyboardHeight(), 0);
    Open(first);
    EXPECT_EQ(told, "open ");
    EXPECT_TRUE(engine::EditPlugin::Get().IsTyping());
    EXPECT_EQ(NativeEditBox::Edited(), &first->Owner());
    EXPECT_TRUE(IsHeld(root->Owner())) << "as a row of a list";
    EXPECT_FALSE(IsHeld(second->Owner()));
    // The device draws the text now; the label would show it twice.
    EXPECT_FALSE(first->label->IsEnabled());
    EXPECT_EQ(PluginMsgHandler::KeyboardHeight(), 533);  // 0.4 of the screen

    Type("1x2");  // the letter is refused, and goes from the device's field, too
    EXPECT_EQ(first->Value(), "712");
    EXPECT_EQ(first->Owner().Get<NativeEditBox>()->GetTextNative(), "712");
    // The backspace takes the 2 off "712", the 3 makes it "713", and the line break submits and
    // closes the field.
    Type("\b3\n");
    EXPECT_EQ(first->Value(), "713");
    EXPECT_EQ(told, "open first done ");
    EXPECT_TRUE(first->label->IsEnabled());
    EXPECT_TRUE(first->Owner().Get<engine::BoxCollider>()->IsEnabled());
    EXPECT_FALSE(engine::EditPlugin::Get().IsTyping());
    EXPECT_EQ(PluginMsgHandler::KeyboardHeight(), 0);
}

TEST_F(NativeEditTest, AnEmptyFieldThatGrowsHasRoomForALine) {
    first->label->SetOverflow(engine::UILabel::Overflow::ResizeHeight);
    first->label->SetFontSize(24);
    first->label->GetTransform().SetPosition({});
    // An empty label that fits its height is 0 high, so the field takes one line of the font size,
    // 24, instead. It spreads from the label's origin by the pivot: down to -24 from the top, 12
    // each way from the centre, up to 24 from the bottom.
    for (const auto& [pivot, top] : {std::pair(engine::UIWidget::Pivot::Top, 0.0f),
                                     {engine::UIWidget::Pivot::Center, 12.0f},
                                     {engine::UIWidget::Pivot::Bottom, 24.0f}}) {
        first->label->pivot = pivot;
        const auto corners = NativeEditBox::FieldCorners(*first->label);
        const float unit = first->label->GetTransform().WorldScale().y;
        // Corner 1 is at the top and corner 0 at the bottom, both in world units, hence the scale.
        EXPECT_FLOAT_EQ(corners[1].y, top * unit);
        EXPECT_FLOAT_EQ(corners[0].y, (top - 24) * unit);
    }
    EXPECT_EQ(first->label->Height(), 0) << "as layouts expect";
}

TEST_F(NativeEditTest, OneEditOpensAtATimeAndTheNextTakesOver) {
    first->OnClick();
    Frames(1, 0.01);
    // This click has no effect at all: told has no "open " for it in the end.
    second->OnClick();  // the first is still on its way
    Frames(6);
    EXPECT_EQ(NativeEditBox::Edited(), &first->Owner());
    Open(second);
    EXPECT_EQ(NativeEditBox::Edited(), &second->Owner());
    Type("hi");
    EXPECT_EQ(first->Value(), "");
    EXPECT_EQ(second->Value(), "hi");
    // The first input is submitted only after the second was touched, and the keyboard stays up in
    // between.
    EXPECT_EQ(told, "open open first done ");
    EXPECT_GT(PluginMsgHandler::KeyboardHeight(), 0);
}

TEST_F(NativeEditTest, AnEditSurvivesItsWindowBeingHiddenAndGoesWithIt) {
    Open(first);
    first->Owner().SetActive(false);
    Frames(1);
    Type("lost");  // the field is hidden
    first->Owner().SetActive(true);
    Frames(1);
    Type("ok");
    EXPECT_EQ(first->Value(), "ok");
    // The input destroys itself from within its own change callback, while the box is still
    // passing on what was typed. The edit, the record of who is edited and the keyboard height
    // must all be cleared nonetheless.
    first->onChange.Add([this] { engine::Scene::DestroyNow(&first->Owner()); });
    Type("!");
    EXPECT_FALSE(engine::EditPlugin::Get().IsTyping());
    EXPECT_EQ(NativeEditBox::Edited(), nullptr);
    EXPECT_EQ(PluginMsgHandler::KeyboardHeight(), 0);
}

TEST_F(NativeEditTest, WhatIsNoMessageIsIgnored) {
    auto* hub = PluginMsgHandler::getInst();
    // Broken JSON, numbers beyond any range, an unknown sender and a field of the wrong type must
    // neither throw nor change the stored height.
    for (const char* text : {"", "[]", "{", "{\"senderId\":1e99}", "{\"msg\":\"TextChange\",\"senderId\":99}",
                             "{\"msg\":\"ShowKeyboard\",\"show\":\"x\",\"keyheight\":1e99}"})
        hub->OnMsgFromPlugin(text);
    hub->SetKeyboardState(true);
    // Still 0.4 of the screen, so the height of 1e99 wasn't taken over. The valid message after it
    // brings a quarter, 333.
    EXPECT_EQ(hub->GetCurrentKeyboardHeight(), 533);
    hub->OnMsgFromPlugin("{\"msg\":\"ShowKeyboard\",\"show\":true,\"keyheight\":0.25}");
    hub->SetKeyboardState(true);
    EXPECT_EQ(hub->GetCurrentKeyboardHeight(), 333);
}

TEST_F(NativeEditTest, AnInputOfTheSceneHasItsFieldForLife) {
    auto* input = Make<engine::CanvasInput>("plate", root);
    input->textComponent = Make<engine::CanvasText>("text", &input->GetTransform());
    input->textComponent->text = "old";
    auto* box = input->Owner().Add<MyNativeEditBox>();
    std::string ended;
    input->onEndEdit.Add([&](const std::string& text) { ended = text; });
    Frames(1);
    // The scene's own input is switched off for good, as the device's field takes its place from
    // the first frame on and starts with its text.
    EXPECT_FALSE(input->IsEnabled());
    EXPECT_EQ(box->GetTextNative(), "old");
    box->SetFocusNative(true);
    Type("erx");
    Type("\b");  // once, though the scene gets the key, too
    EXPECT_EQ(input->text, "older");
    input->Owner().SetActive(false);
    Type("lost");
    input->Owner().SetActive(true);
    // The field keeps its focus while hidden: nobody asks for it again before this key arrives.
    Type("\n");
    EXPECT_EQ(ended, "older");
}

}  // namespace
}  // namespace game
