/*
 * Runs small UI widgets in a scene and checks what they leave on labels, sprites and transforms
 * after a number of frames. Most tests follow one pattern: build an object, start the widget, let
 * frames pass, then compare. The expected values fit a frame of about 0.1 s where no step is
 * given, so five frames are half of a one-second run. Several tests start a second run during the
 * first, hide the object or destroy it in a callback, because widgets that share a label or
 * transform must give way to the last request.
 */
#include "core/scene/scene_graph.h"
#include "core/settings/config_util.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "platform/system/log.h"
#include "platform/toolkit/joystick.h"
#include "platform/toolkit/ui_label.h"
#include "platform/tween/tween.h"
#include "temporary_folder.h"
#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/input/on_click_handle.h"
#include "ui/text/zr_dyn_doc.h"
#include "ui/text/zr_view_doc.h"
#include "ui/widgets/joystick_component.h"
#include "ui/widgets/my_font_animation.h"
#include "ui/widgets/screen_fade_controller.h"
#include "ui/widgets/zr_curve_move.h"
#include "ui/widgets/zr_drag.h"
#include "ui/widgets/zr_sprite_animation.h"
#include "ui/widgets/zr_tab_group.h"
#include "ui/widgets/zr_tween_label.h"
#include "ui/widgets/zr_tweener.h"

namespace game {
namespace {

using engine::Transform;
using engine::UILabel;

class SmallWidgetsTest : public ToolkitTest {
  protected:
    // The types have to be described before a test builds them, so this is done here for all tests
    // of the fixture.
    SmallWidgetsTest() {
        DescribeUi();
        engine::DescribeTween();
    }
    // Builds a group with one child for each state and lists the children in the order of the
    // names. Tests rely on this order when they index m_trans_list.
    ZRTabGroup* MakeTabs(const char* name, std::initializer_list<const char*> states, Transform* parent) {
        auto* group = Make<ZRTabGroup>(name, parent);
        for (const char* state : states)
            group->m_trans_list.emplace_back(MakeTransform(state, &group->GetTransform()));
        return group;
    }
};

TEST_F(SmallWidgetsTest, ButtonsOfAGroupSwitchThePages) {
    engine::LogCapture log;
    Transform* bar = MakeTransform("bar", root);
    // The bar stays off while handlers, buttons and pages are attached, so the group finds its
    // lists filled when it is switched on.
    bar->Owner().SetActive(false);
    auto* group = bar->Owner().Add<ZRButtonGroup>();
    std::vector<ZRTabGroup*> buttons;
    for (const char* name : {"bag_group_btn", "shop_group_btn"}) {
        buttons.push_back(MakeTabs(name, {"selected_tab_status", "unselect_tab_status"}, bar));
        buttons.back()->Owner().Add<OnClickHandle>();
        group->m_trans_list.emplace_back(&buttons.back()->GetTransform());
    }
    // Buttons and pages are matched by the start of their names: shop_group_btn opens
    // shop_tab_status.
    ZRTabGroup* pages = MakeTabs("pages", {"bag_tab_status", "shop_tab_status"}, root);
    group->m_tab_group_list = {pages};
    bar->Owner().SetActive(true);
    Frames(1);
    EXPECT_EQ(pages->ActiveTabName(), "bag_tab_status");

    buttons[1]->Owner().Get<OnClickHandle>()->ClickPreAction();
    EXPECT_EQ(pages->ActiveTabName(), "shop_tab_status");
    EXPECT_FALSE(pages->m_trans_list[0]->Owner().IsActive());
    EXPECT_EQ(buttons[0]->ActiveTabName(), "unselect_tab_status");
    EXPECT_EQ(buttons[1]->ActiveTabName(), "selected_tab_status");
    // Switching on the whole window must not bring back the page that the group has hidden.
    Util::SetActive(root, true);
    EXPECT_FALSE(pages->m_trans_list[0]->Owner().IsActive()) << "in a window that is shown again";
    EXPECT_TRUE(pages->m_trans_list[1]->Owner().IsActive());
    group->Click("missing");
    EXPECT_TRUE(log.Contains("[Error! not exist button group]bar>missing"));
    // Hiding and showing the bar keeps the chosen page; it does not fall back to the first one as
    // on the first start.
    bar->Owner().SetActive(false);
    bar->Owner().SetActive(true);
    EXPECT_EQ(pages->ActiveTabName(), "shop_tab_status");
    pages->Active("none");
    EXPECT_EQ(pages->ActiveTabName(), "");
    // The editor name is only the first part, "bag", and takes effect through UpdateTabGroup, even
    // after a name without a page has left no tab active.
    pages->SetEditorActiveName("bag");
    pages->UpdateTabGroup();
    EXPECT_EQ(pages->ActiveTabName(), "bag_tab_status");
}

TEST_F(SmallWidgetsTest, SwipesAreLongAndLevel) {
    auto* drag = Make<ZRDrag>("card", root);
    std::string told;
    // The first callback is for left, the second for right, and 10 is the least distance. The
    // space after each word would expose a callback that runs twice.
    drag->SetCallback([&] { told += "left "; }, [&] { told += "right "; }, 10);
    const struct {
        engine::Vector2 way;
        // {-30, 40} is long enough but more upright than level, and {8, 0} stays below 10, so
        // neither tells anything. {12, -5} passes both conditions.
        const char* told;
    } cases[] = {{{-30, 10}, "left "}, {{-30, 40}, ""}, {{8, 0}, ""}, {{12, -5}, "right "}};
    for (const auto& item : cases) {
        told.clear();
        drag->OnPress(true);
        drag->OnDrag(item.way);
        drag->OnPress(false);
        EXPECT_EQ(told, item.told) << item.way.x;
    }
}

TEST_F(SmallWidgetsTest, ScreensGetTheirTextsByNumber) {
    auto* doc = Make<ZRViewDoc>("view", root);
    auto* title = Make<UILabel>("title_lb", &doc->GetTransform());
    auto* tip = Make<UILabel>("tip_lb", &doc->GetTransform());
    // Each line names a label and its text number. desc_lb has no number, so it takes no slot, and
    // the second text goes to tip_lb.
    doc->m_doc = "title_lb 1001\ndesc_lb\ntip_lb 1003";
    doc->Init();
    EXPECT_EQ(doc->GetIdList(), (std::vector<int>{1001, 1003}));
    // Texts are assigned by their position in the id list, and the surplus third one is ignored.
    // The placeholders in the second make the label get a ZRDynDoc.
    doc->SetTexts({"Title", "STRING1 won STRING0 times", "more than there are places"});
    EXPECT_EQ(title->Text(), "Title");
    ASSERT_TRUE(tip->Owner().Get<ZRDynDoc>());
    // The digit in STRINGn is the index of the value, not the order in the sentence: STRING1
    // becomes Archer and STRING0 becomes 5.
    tip->Owner().Get<ZRDynDoc>()->SetLocalText({"5", "Archer"});
    EXPECT_EQ(tip->Text(), "Archer won 5 times");
    // In another language.
    doc->SetTexts({"Titel", "STRING0 Siege"});
    tip->Owner().Get<ZRDynDoc>()->SetLocalText({"5"});
    EXPECT_EQ(tip->Text(), "5 Siege");
    // The bold font has no Chinese letters of its own.
    auto* font = engine::Scene::Make<engine::Font>();
    font->name = "Helvetica Bold";
    title->trueTypeFont = font;
    constexpr int kChinese = 6;
    const TemporaryFolder settings;
    // The folder is redirected before the first ModifyField, so that changed settings land in the
    // temporary folder.
    engine::Device::Change([&](engine::DeviceFacts& facts) { facts.persistent_folder = settings.Path(); });
    ConfigUtil::ModifyField(ConfigType::LanguageId, JSONObject(kChinese));
    doc->SetTexts({"\xe6\xb8\xaf"});
    // The language is set back before the check. The label keeps its bold tags, as they were added
    // when the text was set.
    ConfigUtil::ModifyField(ConfigType::LanguageId, JSONObject(0));
    EXPECT_EQ(title->Text(), "[b]\xe6\xb8\xaf[/b]");
}

TEST_F(SmallWidgetsTest, LabelsCountAndShowTexts) {
    auto* label = Make<UILabel>("label", root);
    auto* count = label->Owner().Add<ZRTweenLabel>();
    // The last argument is the duration in seconds. Ten numbers in one second make one step per
    // 0.1 s, so five frames lead from 1 to 6.
    count->TweenNum(&label->Owner(), 1, 10, 1.5f, 1);
    EXPECT_EQ(label->Text(), "1");
    Frames(5);
    EXPECT_EQ(label->Text(), "6");
    Frames(6);
    EXPECT_EQ(label->Text(), "10");
    // The counter removes itself at its end, so code that counts again must add a new one.
    EXPECT_FALSE(label->Owner().Get<ZRTweenLabel>());
    // More numbers than fit into a list, and no time at all.
    label->Owner().Add<ZRTweenLabel>()->TweenNum(nullptr, INT_MIN, INT_MAX, 1, 0);
    Frames(2);
    EXPECT_EQ(label->Text(), std::to_string(INT_MAX));

    // Down, the last one asked for, and at its end when it was hidden.
    const auto count_to = [&](int from, int to) {
        // GetOrAdd reuses a counter that still runs, so a new request replaces the old one instead
        // of competing with it for the label.
        label->Owner().GetOrAdd<ZRTweenLabel>()->TweenNum(nullptr, from, to, 1.5f, 1);
    };
    count_to(500, 480);
    Frames(5);
    count_to(480, 700);
    Frames(12);
    EXPECT_EQ(label->Text(), "700");
    count_to(700, 800);
    Frames(2);
    // Only six frames pass in all, too few for a count of one second. Reading 800 therefore shows
    // that hiding the label finishes the count at once, and that its scale is back to one.
    label->Owner().SetActive(false);
    Frames(1);
    label->Owner().SetActive(true);
    Frames(3);
    EXPECT_EQ(label->Text(), "800");
    EXPECT_EQ(label->GetTransform().LocalScale(), engine::Vector3::One());

    int finished = 0;
    ZRTweenLabel::Begin(&label->Owner(), "go", 2, 0.2f);
    label->Owner().Get<ZRTweenLabel>()->SetOnFinished([&] {
        ++finished;
        // The callback destroys the object that carries the running component, which must not
        // touch itself afterwards. The label is gone from here on, so this has to stay the last
        // part of the test.
        engine::Scene::DestroyNow(&label->Owner());
    });
    EXPECT_EQ(label->Text(), "go");
    Frames(5);
    EXPECT_EQ(finished, 1);
}

TEST_F(SmallWidgetsTest, ClipsPlayPictureByPicture) {
    auto* renderer = Make<engine::SpriteRenderer>("walker", root);
    auto* animation = renderer->Owner().Add<ZRSpriteAnimation>();
    animation->clipNames = {"walk", "wave"};
    std::vector<engine::Ref<engine::Sprite>> sprites;
    for (int i = 0; i < 8; ++i)
        sprites.emplace_back(engine::Scene::Make<engine::Sprite>());
    // Clips are paired with clipNames by index. Each holds its pictures, whether it loops, and its
    // pictures per second: 8 at 10 make the 0.8 s expected below.
    animation->allSprites = {{sprites, true, 10}, {{sprites[0], sprites[1]}, false, 10}};
    const auto shown = [&] { return std::ranges::find(sprites, renderer->sprite) - sprites.begin(); };
    const struct {
        float start;
        // The start is a fraction of the clip: 0.25 * 8 is picture 2. Whole turns are dropped, so
        // 1.5 counts as 0.5 and gives picture 4, while 1, -1 and NAN give picture 0.
        int first;
    } starts[] = {{0.25f, 2}, {1, 0}, {-1, 0}, {1.5f, 4}, {NAN, 0}};
    for (const auto& item : starts) {
        animation->Play("walk", item.start);
        EXPECT_EQ(shown(), item.first) << item.start;
    }
    EXPECT_FLOAT_EQ(animation->GetLength("walk"), 0.8f);
    animation->SetSpeed(0);
    animation->Play("walk", 0);
    Frames(5, 0.11);
    EXPECT_EQ(shown(), 0);
    animation->SetSpeed(1);
    // Three steps make 0.33 s, well inside picture 3 at 10 per second, so rounding cannot move the
    // result to a neighbour.
    Frames(3, 0.11);
    EXPECT_EQ(shown(), 3);
    animation->Play("wave", 0);
    // The clip of two pictures lasts 0.2 s and does not loop. After 0.55 s its last picture stays,
    // and no clip counts as playing.
    Frames(5, 0.11);
    EXPECT_EQ(shown(), 1);
    EXPECT_EQ(animation->GetPlayingAnimation(), "");
}

TEST_F(SmallWidgetsTest, ObjectsMoveAlongCurvesInRealTime) {
    Transform* ship = MakeTransform("ship", root);
    auto* move = ship->Owner().Add<ZRCurveMove>();
    int arrived = 0;
    const engine::LogCapture log;
    // A single point makes no curve: the call is only logged, and its callback never adds to
    // arrived.
    move->Begin({{1, 1, 0}}, 1, [&] { ++arrived; });
    EXPECT_TRUE(log.Contains("point not enough, can't start!!!!!!!!"));
    move->Begin({{0, 0, 0}, {100, 0, 0}, {100, 100, 0}}, 1, [&] { ++arrived; });
    Frames(5);
    // Half way along the curve: a quarter of the first point, half of the second, a quarter of the last.
    EXPECT_NEAR(ship->Position().x, 75, 2);
    EXPECT_NEAR(ship->Position().y, 25, 2);
    Frames(6);
    EXPECT_EQ(ship->Position(), (engine::Vector3{100, 100, 0}));
    move->Begin({{0, 0, 0}, {10, 0, 0}}, 1, [&] { ++arrived; });
    Frames(2);
    // Stopping leaves the ship where it is and does not count as arriving, so arrived stays at 1
    // from the full run.
    move->Stop();
    Frames(20);
    EXPECT_LT(ship->Position().x, 5);
    EXPECT_EQ(arrived, 1);

    // Of several movements the last one asked for counts.
    for (const int between : {0, 2}) {
        engine::Tween::Move(ship, {7, 0, 0}, 0.5f);
        Frames(between);
        // The older tween lasts 0.5 s and would outlive this curve of 0.3 s. If it were not
        // stopped, it would write last and leave x at 7 instead of 10. The second half swaps the
        // roles.
        move->Begin({{0, 0, 0}, {10, 0, 0}}, 0.3f, {});
        Frames(9);
        EXPECT_EQ(ship->Position().x, 10);
        move->Begin({{0, 0, 0}, {10, 0, 0}}, 0.5f, {});
        Frames(between);
        engine::Tween::Move(ship, {7, 0, 0}, 0.3f);
        Frames(9);
        EXPECT_EQ(ship->Position().x, 7);
    }
}

TEST_F(SmallWidgetsTest, TweenersStartAnewEachTimeTheyAreSwitchedOn) {
    Transform* star = MakeTransform("star", root);
    star->Owner().SetActive(false);
    auto* once = star->Owner().Add<ZRTweenPosition>();
    once->endValue = {10, 0, 0};
    auto* turning = star->Owner().Add<ZRTweenRotation>();
    turning->endValue = {0, 0, 340};
    turning->style = ZRTweener::Loop;
    for (int round = 0; round < 2; ++round) {
        star->Owner().SetActive(true);
        EXPECT_EQ(star->LocalPosition().x, 0);
        Frames(5);
        // Half of 340 is 170. The short way would turn back by 20 degrees and stand near 350 at
        // this point.
        EXPECT_NEAR(star->LocalAngles().z, 170, 40) << "not the short way back";
        Frames(7);
        EXPECT_EQ(star->LocalPosition().x, 10);
        // After twelve frames the loop is about 0.2 into its second turn, near 68 degrees, while
        // the tween that runs once rests at its end.
        EXPECT_LT(star->LocalAngles().z, 90) << "in its second turn";
        star->Owner().SetActive(false);
    }
}

TEST_F(SmallWidgetsTest, FadesEndByThemselves) {
    auto* camera = Make<engine::Camera>("camera", root);
    // Returns a Ref, which turns false once the controller is destroyed, so the tests can ask
    // whether the fade is still there.
    const auto fade = [&](float seconds) {
        const engine::Ref<ScreenFadeController> made = camera->Owner().Add<ScreenFadeController>();
        made->duration = seconds;
        Frames(1);
        return made;
    };
    EXPECT_FALSE(fade(-1));
    const auto shown = fade(0.5f);
    ASSERT_TRUE(shown);
    EXPECT_TRUE(shown->FadeMaterial());
    // With the time scale at 0 the fade still ends after its 0.5 s, so it must count real time.
    // The scale is global and is restored before the next fade.
    engine::Time::SetScale(0);
    Frames(4);
    EXPECT_TRUE(shown);
    Frames(4);
    engine::Time::SetScale(1);
    EXPECT_FALSE(shown);
    const auto hidden = fade(5);
    // Switching off the camera ends the fade at once, long before its 5 seconds are over.
    camera->Owner().SetActive(false);
    Frames(1);
    EXPECT_FALSE(hidden);
}

TEST_F(SmallWidgetsTest, ALabelIsAsBeforeAfterItsAnimation) {
    auto* label = Make<UILabel>("label", root, {3, 4});
    label->SetText("old");
    label->SetFontSize(20);
    label->GetTransform().SetLocalScale({2, 2, 2});
    auto* animation = label->Owner().Add<MyFontAnimation>();
    animation->Init(label, 16, 48, 0.5f, {"3", "2", "1"}, 0.9f);
    bool over = false;
    animation->animationOver = [&] { over = true; };
    animation->Play();
    // Play sets the scale to 0 immediately, before any frame has run.
    EXPECT_EQ(label->GetTransform().LocalScale().x, 0);
    Frames(7);
    EXPECT_EQ(label->Text(), "3");
    ASSERT_TRUE(FramesUntil([&] { return over; }, 40));
    // Font size, scale, position and the component itself are back as before, but the text is not:
    // the last one of the list stays.
    EXPECT_EQ(label->Text(), "1");
    EXPECT_EQ(label->FontSize(), 20);
    EXPECT_EQ(label->GetTransform().LocalScale(), (engine::Vector3{2, 2, 2}));
    EXPECT_EQ(label->GetTransform().LocalPosition(), (engine::Vector3{3, 4, 0}));
    EXPECT_FALSE(label->Owner().Get<MyFontAnimation>());

    // With a number that counts there, the last one asked for is shown.
    for (const bool is_count_last : {true, false}) {
        over = false;
        const auto count = [&] { label->Owner().GetOrAdd<ZRTweenLabel>()->TweenNum(nullptr, 1, 9, 3, 1); };
        if (!is_count_last) count();
        Frames(2);
        animation = label->Owner().Add<MyFontAnimation>();
        animation->Init(label, 16, 48, 0.5f, {"3", "2", "1"}, 0.9f);
        animation->animationOver = [&] { over = true; };
        animation->Play();
        Frames(6);
        if (is_count_last) count();
        ASSERT_TRUE(FramesUntil([&] { return over; }, 40));
        EXPECT_EQ(label->Text(), is_count_last ? "9" : "1");
        EXPECT_EQ(label->GetTransform().LocalScale(), engine::Vector3::One() * (is_count_last ? 2.f : 1.f));
    }
}

TEST_F(SmallWidgetsTest, ScriptsTouchTheScene) {
    engine::ScriptState state({[](const std::string&) { return std::nullopt; }, nullptr});
    state.BindClasses();
    // The first OnClick comes before any handler is set and must pass quietly. A value that is no
    // object, such as 5, reaches the handler as nil and is written as none. The OnPress without
    // its second value adds nothing, and pcall keeps an error from ending the script.
    const engine::List told = state.RunText(
        "local camera = SceneObject.Create('camera') local seen = ''\n"
        "local input = ZRUI.AddComponent('SceneCamera', camera.transform)\n"
        "ZRUI.AddComponent('OnSceneEventHandle', camera.transform)\n"
        "local function name(object) return object and object.name or 'none' end\n"
        "local function send(message, value) ZRUI.SendMessageWithParam(message, value, camera.transform) "
        "end\n"
        "send('OnClick', camera)\n"
        "input.onClick = function(object) seen = seen .. name(object) .. ' ' end\n"
        "input.onPress = function(object, on) seen = seen .. name(object) .. tostring(on) end\n"
        "send('OnClick', camera) send('OnClick', 5) send('OnPress', {camera, true})\n"
        "pcall(send, 'OnPress', {camera})\n"
        "return seen",
        "test");
    EXPECT_EQ(told.at(0).As<std::string>(), "camera none cameratrue");
}

TEST_F(SmallWidgetsTest, AStickFollowsTheFingerThatTookIt) {
    auto* camera = Make<engine::Camera>("camera", nullptr);
    camera->orthographic = true;
    camera->orthographicSize = 667;
    camera->nearClip = -10;
    auto* stick = Make<engine::Joystick>("stick", nullptr);
    auto* component = stick->Owner().Add<JoystickComponent>();
    component->JoystickScript = stick;
    engine::LogCapture log;
    // Without a callback the stick cannot be activated and only the log tells of it. The second
    // call, with the callback in place, succeeds.
    component->ActiveJoystick();
    EXPECT_TRUE(log.Contains("JoystickExecuted"));
    std::vector<engine::Vector2> ways;
    component->JoystickExecuted = [&](engine::Vector2 way) { ways.push_back(way); };
    component->ActiveJoystick();
    engine::Input::Release(engine::Input::Press({20, 20}));  // too far off
    Frames(3);
    EXPECT_TRUE(ways.empty());
    const int finger = engine::Input::Press({375, 667});
    Frames(1);
    engine::Input::Move(finger, {425, 667});
    Frames(1);
    engine::Input::Move(finger, {375, 1200});
    Frames(1);
    engine::Input::Release(finger);
    Frames(1);
    // One way is reported per frame. The press at {375, 667} is the centre, 50 to the right gives
    // 0.5, so 100 is the full way. The 533 upwards are cut to 1, and letting go reports {0, 0}
    // again.
    EXPECT_EQ(ways, (std::vector<engine::Vector2>{{0, 0}, {0.5f, 0}, {0, 1}, {0, 0}}));
    component->HideJoystick();
    EXPECT_FALSE(stick->executed);
}

}  // namespace
}  // namespace game
