/*
 * Reads a window from a written template, copies it twice and checks that each copy works by
 * itself. The text names components, their fields and, through "$object" paths, other objects in
 * the same window. Instantiate makes live objects from it, and the checks then follow those links
 * and the state that the components set up.
 */
#include "toolkit_test.h"

#include "platform/engine/template.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_play_tween.h"
#include "platform/toolkit/ui_slider.h"
#include "platform/toolkit/ui_tweener.h"

namespace engine {
namespace {

using WindowTemplateTest = ToolkitTest;

TEST_F(WindowTemplateTest, AWindowIsMadeAsItWasWritten) {
    SceneObject* window = ReadTemplate("Login_uiwindow", R"({
        "components": {
            "UIPanel": {"depth": 3},
            "UITweenAlpha": {"from": 0, "duration": 0.2, "enabled": false},
            "UIPlayTween": {"disableWhenFinished": -1}
        },
        "children": [
            {"name": "title", "components": {"UILabel": {
                "text": "Hello [b]you[/b]", "fontSize": 30, "spacingY": 4, "mySpacingY": 9, "overflowMethod": 2}}},
            {"name": "email_input", "components": {"UIInput": {
                "label": {"$object": "email_input/input_lb:UILabel"}, "defaultText": "e-mail", "value": "a@b.c"}},
                "children": [{"name": "input_lb", "components": {"UILabel": {}}}]},
            {"name": "bar", "components": {
                "UITexture": {"width": 200, "height": 20, "type": 3},
                "UISlider": {"foregroundWidget": {"$object": "bar:UITexture"}, "thumb": {"$object": "bar/thumb:Transform"},
                             "value": 0.25}},
                "children": [{"name": "thumb"}]},
            {"name": "remember", "components": {"UIToggle": {"value": true, "group": 2}}},
            {"name": "forget", "components": {"UIToggle": {"group": 2}}}
        ]})",
                                       {});
    ASSERT_TRUE(window);
    // A second copy shows that the first used nothing up and that links lead into the copy they
    // belong to.
    for (int i = 0; i < 2; ++i) {
        Transform& copy = Scene::Instantiate(*window, root)->GetTransform();
        auto* title = copy.Find("title")->Owner().Get<UILabel>();
        EXPECT_EQ(title->SpacingY(), 4) << "the rules for new texts don't touch what was designed";
        // "Hello you" has nine characters, 15 wide each at size 30; the bold tags add nothing.
        EXPECT_EQ(title->Width(), 9 * 15);
        EXPECT_EQ(title->Panel(), copy.Owner().Get<UIPanel>());
        auto* input = copy.Find("email_input")->Owner().Get<UIInput>();
        // The input writes its value into the linked label, and the default text stays out of
        // sight.
        EXPECT_EQ(input->label->Text(), "a@b.c");
        EXPECT_EQ(input->label->GetTransform().Parent()->Parent(), &copy);
        // The bar is 200 wide around its middle, so a quarter puts the thumb at -100 + 50 = -50.
        EXPECT_NEAR(copy.Find("bar/thumb")->LocalPosition().x, -50, 1e-3);
        EXPECT_EQ(copy.Find("bar")->Owner().Get<UITexture>()->fillAmount, 0.25f);
        // Both toggles share group 2, and the one without a value must not switch this one off.
        EXPECT_TRUE(copy.Find("remember")->Owner().Get<UIToggle>()->Value());
        // Playing backwards starts the tween that was written as disabled, and -1 has the window
        // switched off once that run is over.
        copy.Owner().Get<UIPlayTween>()->Play(false);
        Frames(3);
        EXPECT_FALSE(copy.Owner().IsActive());
    }
}

}  // namespace
}  // namespace engine
