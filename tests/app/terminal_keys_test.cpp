/*
 * Feeds typed characters to TerminalKeys, frame by frame, and checks the touches and the text that
 * come of them. Numbers touch the buttons, counted from 1; once a touch has opened a text field,
 * typing goes to the field until enter submits it.
 */
#include "app/terminal_keys.h"

#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/input.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "toolkit_test.h"

namespace game {
namespace {

using TerminalKeysTest = ToolkitTest;

TEST_F(TerminalKeysTest, NumbersOfAnyLengthTouch) {
    // A number touches as soon as no further digit could make another button of it. With 14
    // buttons 2 goes at once, as there is no 20, while 1 waits for a digit or enter; with 120
    // buttons 12 waits, as 120 exists.
    static const struct {
        size_t count;  // of buttons
        const char* keys;
        std::vector<int> touched;
    } kCases[] = {
        {9, "14", {1, 4}}, {14, "14", {14}}, {14, "2", {2}},   {14, "1\n4", {1, 4}},
        {14, "1", {}},     {14, "15", {}},   {14, "1x4", {4}}, {120, "12\n120", {12, 120}},
        {120, "13", {13}}, {14, "0", {}},    {0, "1\n", {}},
    };
    for (const auto& test : kCases) {
        // The x of a button is its number, so the position of a touch tells which one it was.
        std::vector<Touchable> buttons(test.count);
        for (size_t i = 0; i < test.count; ++i)
            buttons[i].place.x = static_cast<float>(i + 1);
        TerminalKeys keys;
        std::vector<int> touched;
        keys.Use(test.keys, buttons);
        for (int i = 0; i < 30; ++i) {
            Frames(1);
            for (const engine::Touch& touch : engine::Input::Touches())
                if (touch.phase == engine::Touch::Phase::Began)
                    touched.push_back(static_cast<int>(touch.position.x));
            keys.Use("", buttons);
        }
        EXPECT_EQ(touched, test.touched) << test.count << " buttons, \"" << test.keys << "\"";
    }
}

TEST_F(TerminalKeysTest, TheEnterOfANumberDoesNotLeaveTheFieldThatItOpens) {
    auto* camera = Make<engine::Camera>("camera", root);
    camera->orthographic = true;
    camera->orthographicSize = 1;
    camera->nearClip = -10;
    camera->Owner().Add<engine::UICamera>();
    auto* field = Make<engine::UIInput>("field", root);
    field->Owner().Add<engine::BoxCollider>()->size = {100, 100};
    std::string heard;
    field->onSubmit.Add([&] { heard += "submit " + field->Value(); });
    field->onCancel.Add([&] { heard += "cancel"; });
    std::vector<Touchable> buttons(1);
    buttons[0].place = {375, 667};
    TerminalKeys keys;
    const auto enter = [&](const char* line) {
        keys.Use(line, buttons);
        for (int i = 0; i < 10; ++i) {
            Frames(1);
            keys.Use("", buttons);
        }
    };
    enter("1\n");
    EXPECT_TRUE(TerminalKeys::IsTyping());
    enter("Anneke\n");
    EXPECT_FALSE(TerminalKeys::IsTyping());
    // Had the enter after 1 reached the field, a submit without text would come first.
    EXPECT_EQ(heard, "submit Anneke");
}

}  // namespace
}  // namespace game
