/*
 * Plays with the toolkit's controls as a user would: fingers are pressed, moved and released at
 * screen positions, text is typed, and frames of a known length carry the effects to the controls.
 * The tests then compare values, colours, positions and the order of callbacks. Many of them hide,
 * copy or destroy objects half-way, since that is where state is easily left behind. Where no
 * length is given, a frame takes 0.1 s, and the expected numbers of the tweens rest on that. The
 * drag tests build a scrolling view on top of the same fixture.
 */
#include "toolkit_test.h"

#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/typewriter_effect.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_play_tween.h"
#include "platform/toolkit/ui_slider.h"
#include "platform/toolkit/ui_tweener.h"

namespace engine {
namespace {

// Gives the tests a camera that turns touches into events for the controls. The listener for all
// sliders is static and refers to locals of a test, so the destructor takes it away.
class ControlsTest : public ToolkitTest {
  protected:
    ControlsTest() {
        camera = Make<Camera>("camera", root);
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->nearClip = -10;
        camera->Owner().Add<UICamera>();
    }
    ~ControlsTest() override { UISlider::SetOnAllChange(nullptr); }
    // Makes a visible object that a finger can hit: a texture of the given size, a collider fitted
    // to it, and then the control itself. The position counts from the middle of the screen.
    template <class T>
    T* MakeTouchable(std::string_view name, int width, int height, Vector3 position = {}) {
        auto* picture = Make<UITexture>(name, root, position);
        picture->SetSize(width, height);
        // The comma makes sure that the collider is there before FitCollider() looks for it.
        UIWidget::FitCollider((picture->Owner().Add<BoxCollider>(), picture->Owner()));
        return picture->Owner().Add<T>();
    }
    // Turns a distance from the middle into a screen position, for a screen of 750 x 1334: (50, 0)
    // becomes (425, 667).
    static Vector2 Pixel(float x, float y) { return {375 + x, 667 + y}; }
    // Runs one frame so that the controls notice the press. The finger stays down until the caller
    // releases it by the number returned.
    int Press(float x, float y) {
        int finger = Input::Press(Pixel(x, y));
        Frames(1, 0.02);
        return finger;
    }
    void Tap(float x, float y) {
        Input::Release(Press(x, y));
        Frames(1, 0.02);
    }

    Camera* camera;
};

TEST_F(ControlsTest, ProgressStaysInItsRangeAndOnItsSteps) {
    auto* bar = Make<UIProgressBar>("bar", root);
    // Five steps lie at 0, 0.25, 0.5, 0.75 and 1, so 0.3 ends on 0.25; a single step doesn't round
    // at all. Values outside the range go to its nearer end, and NAN goes to 0.
    struct {
        float low, high;
        int steps;
        float given, kept;
    } cases[] = {{0, 1, 0, 0.3f, 0.3f},
                 {0, 1, 0, 7, 1},
                 {0.2f, 0.8f, 0, 0.1f, 0.2f},
                 {0.2f, 0.8f, 0, 1.5f, 0.8f},
                 {0, 1, 5, 0.3f, 0.25f},
                 {0, 1, 1, 0.33f, 0.33f},
                 {0, 1, 0, NAN, 0}};
    for (const auto& item : cases) {
        bar->SetProgressValueRange(item.low, item.high);
        bar->SetNumberOfSteps(item.steps);
        bar->SetValue(item.given);
        EXPECT_FLOAT_EQ(bar->Value(), item.kept) << item.given;
    }
}

TEST_F(ControlsTest, SlidersFollowTheFinger) {
    auto* slider = MakeTouchable<UISlider>("slider", 200, 40);
    slider->foregroundWidget = slider->Owner().Get<UIWidget>();
    auto* thumb = Make<UIWidget>("thumb", &slider->GetTransform(), {0, 0, -10});
    thumb->SetSize(20, 40);
    UIWidget::FitCollider((thumb->Owner().Add<BoxCollider>(), thumb->Owner()));
    slider->thumb = &thumb->GetTransform();
    // Set before the listeners are added, so that it leaves nothing in the calls.
    slider->SetValue(0);
    std::string calls;
    UISlider::SetOnAllChange([&](Transform* changed) { calls += changed->Name() + " "; });
    slider->onChange.Add([&] { calls += "change "; });
    slider->onDragFinished.Add([&] { calls += UISlider::Current() == slider ? "finished " : "?"; });
    slider->SetSubmitCallback([&] { calls += "submit "; });

    // The bar reaches from -100 to 100, so a touch at 50 means (50 + 100) / 200 = 0.75.
    Tap(50, 0);
    EXPECT_FLOAT_EQ(slider->Value(), 0.75f);
    EXPECT_NEAR(thumb->GetTransform().LocalPosition().x, 50, 0.01);
    // The exchange empties the record while reading it, so each check sees only the calls since
    // the last one.
    EXPECT_EQ(std::exchange(calls, {}), "change slider finished submit ");
    Tap(50, 10);
    EXPECT_EQ(std::exchange(calls, {}), "finished submit ") << "the thumb is there";

    // Held at its edge, the thumb keeps its distance to the finger, which may leave the bar.
    int finger = Press(45, 0);
    // The thumb's middle is at 50 and the finger took it at 45, 5 to the left. With the finger at
    // -55 the middle is at -50, which gives (-50 + 100) / 200 = 0.25. The height of 300 is far off
    // the bar and doesn't matter.
    Input::Move(finger, Pixel(-55, 300));
    Frames(1);
    EXPECT_NEAR(slider->Value(), 0.25f, 1e-4);
    // A second finger neither moves the slider nor adds calls while the first one holds it.
    Tap(80, 0);
    EXPECT_NEAR(slider->Value(), 0.25f, 1e-4) << "another finger";
    Input::Release(finger);
    Frames(1);
    EXPECT_EQ(std::exchange(calls, {}), "change slider finished submit ");

    // The window closes under the finger.
    finger = Press(0, 0);
    // The press at 0 has changed the value. Hiding the slider ends the hold, and the release that
    // follows must not finish it a second time.
    slider->Owner().SetActive(false);
    slider->Owner().SetActive(true);
    Input::Release(finger);
    Frames(1);
    EXPECT_EQ(calls, "change slider finished submit ");
}

TEST_F(ControlsTest, OneToggleOfAGroupIsOn) {
    auto* first = MakeTouchable<UIToggle>("first", 40, 40);
    auto* second = MakeTouchable<UIToggle>("second", 40, 40, {100, 0});
    auto* other = Make<UIToggle>("other", root);
    // The third toggle stays without a number, so the group never switches it off.
    first->group = second->group = 3;
    int changes = 0;
    first->onChange.Add([&] { ++changes; });
    other->SetValue(true);
    Tap(0, 0);
    EXPECT_TRUE(first->Value());
    Tap(0, 0);
    EXPECT_TRUE(first->Value()) << "the only one";
    Tap(100, 0);
    EXPECT_FALSE(first->Value());
    EXPECT_TRUE(second->Value());
    // Once on and once off; the second tap, which would have left the group without any, changed
    // nothing.
    EXPECT_EQ(changes, 2);
    second->Owner().SetActive(false);
    first->SetValue(true);
    EXPECT_FALSE(second->Value()) << "hidden ones follow too";
    EXPECT_TRUE(other->Value());
}

TEST_F(ControlsTest, ButtonsColourTheirTargetWhilePressed) {
    auto* button = MakeTouchable<UIButton>("button", 40, 40);
    auto* widget = button->Owner().Get<UIWidget>();
    widget->color = {1, 0, 0, 1};
    button->tweenTarget = &button->Owner();
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    const auto shown = [&] { return UIButtonColor::ShownColor(*widget); };
    // Two fingers at once: the button has to stay pressed until the last one leaves, and each of
    // them makes a click.
    int finger = Press(0, 0), second = Press(5, 5);
    Frames(4);
    EXPECT_EQ(shown(), button->pressed);
    // What others make of the colour stays, and what is copied isn't pressed.
    const Color green{0, 1, 0, 0.5f};
    // The colour of a press is kept apart from the widget's own, so a colour set meanwhile comes
    // through when the fingers are gone, and its alpha shows at once.
    widget->color = green;
    EXPECT_FLOAT_EQ(shown().a, 0.5f);
    EXPECT_EQ(UIButtonColor::ShownColor(*Scene::Instantiate(button->Owner())->Get<UIWidget>()), green);
    Input::Release(finger);
    Frames(4);
    EXPECT_EQ(shown().r, button->pressed.r) << "the other finger is still there";
    Input::Release(second);
    Frames(4);
    EXPECT_EQ(shown(), green);
    EXPECT_EQ(clicks, 2);
    // Hidden while it is pressed, disabled while it is hidden.
    finger = Press(0, 0);
    // Hiding forgets the press without waiting for the release, so the button comes back in its
    // own colour.
    button->Owner().SetActive(false);
    button->Owner().SetActive(true);
    EXPECT_EQ(shown(), green);
    Input::Release(finger);
    button->Owner().SetActive(false);
    // Set while the object is inactive, so the disabled colour can only be taken up when it is
    // shown.
    button->SetEnabled(false);
    button->Owner().SetActive(true);
    EXPECT_EQ(shown().r, button->disabledColor.r);
    clicks = 0;
    Tap(0, 0);
    EXPECT_EQ(clicks, 0);
}

TEST_F(ControlsTest, TypedTextGivesWayToANewOne) {
    auto* label = Make<UILabel>("line", root);
    label->SetUsesMarks(true);
    label->SetText("a[ff0000]b[-]c");
    auto* typing = label->Owner().Add<TypewriterEffect>();
    // At 0.1 s a frame this is one character a frame. Marks take no time of their own: [ff0000]
    // appears together with the a before it, and [-] with the b.
    typing->charsPerSecond = 10;
    int finished = 0;
    typing->onFinished.Set([&] { ++finished; });
    std::string seen;
    for (int i = 0; i < 30 && finished == 0; ++i) {
        Frames(1);
        // Notes a text only when it differs from the last one noted, so frames without progress
        // leave no trace.
        if (!seen.ends_with(label->Text() + "|")) seen += label->Text() + "|";
    }
    EXPECT_EQ(seen, "a[ff0000]|a[ff0000]b[-]|a[ff0000]b[-]c|");
    typing->ResetToBeginning();
    Frames(1);
    // At this moment the label shows only the first part, yet the copy must know the whole line.
    const auto* copy = Scene::Instantiate(label->Owner())->Get<UILabel>();
    Frames(20);
    EXPECT_EQ(copy->Text(), "a[ff0000]b[-]c") << "copied while it was typed";
    typing->ResetToBeginning();
    Frames(1);
    // A text set from outside wins: the effect must not go on writing the old line over it.
    label->SetText("next");
    Frames(2);
    EXPECT_EQ(label->Text(), "next");
    EXPECT_EQ(finished, 3);
    typing->ResetToBeginning();
    Frames(1);
    // Only a part of "next" is shown now. The new effect must take the line from the old one, not
    // from what the label shows.
    label->Owner().Add<TypewriterEffect>();
    Frames(20);
    EXPECT_EQ(label->Text(), "next") << "a second one takes over, with the whole line";
}

TEST_F(ControlsTest, WhatIsHiddenAtWorkIsDoneWhenItIsShownAgain) {
    auto* window = Make<UIPanel>("window", root);
    auto* toggle = Make<UIToggle>("toggle", &window->GetTransform());
    auto* tick = Make<UIWidget>("tick", &toggle->GetTransform());
    toggle->activeSprite = &tick->Owner();
    auto* field = Make<UIInput>("field", &window->GetTransform());
    field->SetSelected(true);
    toggle->SetValue(true);
    // So short a frame that the tick has hardly begun to appear when the window is hidden.
    Frames(1, 0.01);
    window->Owner().SetActive(false);
    // A hidden field can't stay selected, or it would go on taking the keys.
    EXPECT_EQ(UICamera::SelectedObject(), nullptr);
    toggle->SetValue(false);
    window->Owner().SetActive(true);
    Frames(5);
    EXPECT_EQ(tick->Alpha(), 0);

    // A part that can't run holds nobody up, and the window has all its parts when it opens again.
    auto* badge = Make<UIWidget>("badge", &window->GetTransform());
    // The badge is hidden, so its tween never ends. If closing waited for it, the window would
    // stay open after the five frames, though the window's own tween takes only 0.2 s.
    for (SceneObject* part : {&window->Owner(), &badge->Owner()}) {
        auto* fade = part->Add<UITweenAlpha>();
        fade->from = 0;
        fade->duration = 0.2f;
        fade->SetEnabled(false);
    }
    badge->Owner().SetActive(false);
    auto* play = window->Owner().Add<UIPlayTween>();
    play->includeChildren = true;
    play->disableWhenFinished = UIPlayTween::Disable::AfterReverse;
    play->Play(false);
    Frames(5);
    EXPECT_FALSE(window->Owner().IsActive());
    play->Play(true);
    EXPECT_TRUE(tick->Owner().IsActive());
    // One button closes it, another one opens it again on the way.
    Frames(5);
    // This player knows nothing of the closing that the other one has begun. The wish to hide the
    // window must still be dropped when the window is opened again, or it would vanish at the end.
    auto* opener = Make<UIPlayTween>("opener", root);
    opener->tweenTarget = &window->Owner();
    play->Play(false);
    Frames(1);
    opener->Play(true);
    Frames(5);
    EXPECT_TRUE(window->Owner().IsActive());

    // One that begins with its object is still to be seen: windows are hidden when they are made.
    auto* opening = Make<UIWidget>("opening", root)->Owner().Add<UITweenAlpha>();
    // The 0.5 s spent hidden must not count. After one frame of 0.1 s the fade of 1 s is at about
    // 0.1; with the hidden time it would be at about 0.6 and fail the check.
    opening->from = 0;
    opening->Owner().SetActive(false);
    Frames(5);
    opening->Owner().SetActive(true);
    Frames(1, 0.1);
    EXPECT_LT(opening->Owner().Get<UIWidget>()->Alpha(), 0.5f);

    // Groups are numbered anew in each window.
    auto* other = Make<UIToggle>("other", &Make<UIPanel>("other_window", root)->GetTransform());
    // Both have the same number but lie under different panels, so switching one on leaves the
    // other alone.
    toggle->group = other->group = 1;
    toggle->SetValue(true);
    other->SetValue(true);
    EXPECT_TRUE(toggle->Value());
}

TEST_F(ControlsTest, InputsTakeWhatTheyAreAskedFor) {
    using Validation = UIInput::Validation;
    auto* input = MakeTouchable<UIInput>("input", 200, 40);
    auto* label = Make<UILabel>("input_lb", &input->GetTransform());
    input->label = label;
    input->SetDefaultText("type here");
    // The emoji would be the fourth character but counts for more than one, so it passes the limit
    // of 4, and the z after it isn't taken in its place. A minus is kept only at the front and a
    // point only once. The limit of 3 counts what is kept, not what is dropped. Usernames become
    // lower case without spaces, and names get one space and a capital for each word.
    struct {
        Validation validation;
        int limit;
        std::string given, kept;
    } cases[] = {{Validation::None, 4, "a b\xF0\x9F\x98\x80z", "a b"},
                 {Validation::Integer, 0, "-1-2.5x", "-125"},
                 {Validation::Float, 0, "-1.2.5", "-1.25"},
                 {Validation::Alphanumeric, 3, "a-b_c1", "abc"},
                 {Validation::Username, 0, "Ann 1", "ann1"},
                 {Validation::Name, 0, "ann  lEE", "Ann Lee"}};
    for (const auto& item : cases) {
        input->validation = item.validation;
        input->characterLimit = item.limit;
        input->SetValue(item.given);
        EXPECT_EQ(input->Value(), item.kept);
    }
    input->validation = Validation::None;
    input->characterLimit = 0;

    std::string heard;
    // Reads the label and not the value, so the label must already be up to date when the change
    // is told.
    input->onChange.Set([&] { heard += "[" + label->Text() + "]"; });
    input->onSubmit.Set([&] { heard += "submit"; });
    input->onCancel.Set([&] { heard += "cancel"; });
    Input::Type("nobody listens");
    Frames(1);
    Tap(0, 0);
    EXPECT_TRUE(input->IsSelected());
    // The backspace takes the d away. All of it comes in one frame and is told as one change,
    // "[abc]".
    Input::Type("abd\bc");
    Frames(1);
    Input::Type("\n");
    Frames(1);
    EXPECT_FALSE(input->IsSelected());
    input->SetValue("");
    // The same value again is no change, so only one "[]" is heard.
    input->SetValue("");
    EXPECT_EQ(heard, "[abc]submit[]");
    heard.clear();
    Tap(0, 0);
    // Selecting any other object cancels the input, here even its own label. Submit() works
    // without a selection and brings no cancel.
    UICamera::Select(label ? &label->Owner() : nullptr);
    input->Submit();
    Tap(0, 0);
    input->SetSelected(false);
    EXPECT_EQ(heard, "cancelsubmitcancel");
    heard.clear();
    input->SetValue("Anna");
    Tap(0, 0);
    input->Type("\n");
    EXPECT_EQ(heard, "[Anna]submit") << "Enter replaces nothing";
    // Submitting takes the selection away, but one that the callback makes must last.
    input->onSubmit.Set([&] { input->SetSelected(true); });
    Tap(0, 0);
    input->Type("Bob\n");
    EXPECT_TRUE(input->IsSelected()) << "for the next line";
    // Typing into a field just selected replaces its value, as Bob did with Anna. After this call
    // it is appended instead, which gives Bobby.
    input->KeepValue();
    input->Type("by");
    EXPECT_EQ(input->Value(), "Bobby");
    input->SetSelected(false);
    EXPECT_EQ(label->placeholder, "type here");

    auto* next = Make<UIInput>("next", root);
    next->onSubmit.Set([&] { heard = "next " + next->Value(); });
    // The selection moves on in the middle of the Enter. That same Enter must not submit the next
    // field too, or the following line would find nothing selected.
    input->onSubmit.Set([&] { next->SetSelected(true); });
    Tap(0, 0);
    for (const char* line : {"Anna\n", "secret\n"}) {
        heard.clear();
        Input::Type(line);
        Frames(1);
    }
    EXPECT_EQ(heard, "next secret") << "one Enter submits one field";
}

TEST_F(ControlsTest, PlayingBackwardsHidesTheWindowUnlessItOpensAgain) {
    auto* window = Make<UIWidget>("window", root);
    auto* tween = window->Owner().Add<UITweenAlpha>();
    tween->from = 0;
    tween->duration = 0.4f;
    // Switched off so that it doesn't run by itself before the first Play().
    tween->SetEnabled(false);
    auto* play = window->Owner().Add<UIPlayTween>();
    play->disableWhenFinished = UIPlayTween::Disable::AfterReverse;
    int finished = 0;
    play->onFinished.Set([&] { ++finished; });
    // The game's time stands still, yet the tweens below must go on.
    Time::SetScale(0);

    play->Play(true);
    EXPECT_EQ(window->Alpha(), 0);
    // Two frames of 0.1 s are half of the 0.4 s.
    Frames(2);
    EXPECT_FLOAT_EQ(window->Alpha(), 0.5f);
    Frames(3);
    EXPECT_EQ(window->Alpha(), 1);
    play->Play(false);
    Frames(2);
    // Turns round half-way back. The five frames are enough to reach the end, and the window must
    // not be hidden there.
    play->Play(true);
    Frames(5);
    EXPECT_TRUE(window->Owner().IsActive());
    // The two openings that reached their end count; the closing that was turned round doesn't.
    EXPECT_EQ(finished, 2);
    play->Play(false);
    Frames(5);
    EXPECT_FALSE(window->Owner().IsActive());
    SceneObject* object = &window->Owner();
    play->Play(true);
    EXPECT_TRUE(object->IsActive());
}

// A window that closes itself when it opens.
TEST_F(ControlsTest, APlayedTargetMayEndOnTheWay) {
    // Destroys its object in the middle of being switched on, that is, while Play() is still
    // working with it.
    struct Closer : Component {
        void SwitchedOn() override { Scene::DestroyNow(&Owner()); }
    };
    auto* play = Make<UIPlayTween>("player", root);
    SceneObject* window = SceneObject::Create("window", root);
    // Hidden before the component is added, so that it is first switched on by Play().
    window->SetActive(false);
    window->Add<Closer>();
    play->tweenTarget = window;
    play->Play(true);
    EXPECT_FALSE(play->tweenTarget);
}

TEST_F(ControlsTest, AFailingListenerLeavesTheControlAsItShouldBe) {
    auto* button = Make<UIButton>("button", root);
    auto* input = Make<UIInput>("input", root);
    int heard = 0;
    // Added as the first listener, so the second one is heard only if the exception is caught for
    // each listener by itself.
    auto fails = [] { throw std::runtime_error("oops"); };
    button->onClick.Add(fails);
    button->onClick.Add([&] { ++heard; });
    input->onSubmit.Add(fails);
    LogCapture log;
    button->OnClick();
    EXPECT_EQ(heard, 1);
    input->SetSelected(true);
    input->Submit();
    // The input gives up its selection although the listener threw; both exceptions end up in the
    // log.
    EXPECT_FALSE(input->IsSelected());
    EXPECT_EQ(log.Count("oops"), 2);
}

TEST_F(ControlsTest, TweenersShowTheirBeginningInTheFrameInWhichTheyAreMade) {
    UIWidget *fading = nullptr, *waiting = nullptr;
    const auto make = [this](float delay) {
        auto* widget = Make<UIWidget>("card", root);
        auto* fade = widget->Owner().Add<UITweenAlpha>();
        fade->from = 0;
        fade->delay = delay;
        return widget;
    };
    // Made during a frame and not before it, which is when an object could be drawn once with its
    // final alpha. The one that waits keeps its own alpha of 1 until its delay is over.
    ui_root->CallLater("make", 0, [&] { fading = make(0), waiting = make(0.5f); });
    Frames(1);
    EXPECT_EQ(fading->Alpha(), 0);
    EXPECT_EQ(waiting->Alpha(), 1);
}

TEST_F(ControlsTest, TweenersRepeatAndWait) {
    SceneObject& object = *SceneObject::Create("pulse");
    auto* scale = object.Add<UITweenScale>();
    scale->to = {1.1f, 1.1f, 1.1f};
    scale->style = UITweener::Style::PingPong;
    scale->Play(true);
    // Ten frames are the whole second upwards. Fifteen more make 2.5 s: down again by 2 s, and
    // half-way up at the end, so 1.05.
    Frames(10);
    EXPECT_NEAR(object.GetTransform().LocalScale().x, 1.1f, 1e-4);
    Frames(15);
    EXPECT_NEAR(object.GetTransform().LocalScale().x, 1.05f, 1e-4);
    // Of its former life nothing is left.
    scale->delay = 1;
    // If the new tween kept the delay it wouldn't have begun after 0.5 s, and with the old curve
    // or the ping-pong it wouldn't rest at 2.
    scale->curve = AnimationCurve::Linear(0, 1, 1, 0);
    BeginTweener<UITweenScale>(object, 0.2f, Vector3::One() * 2);
    Frames(5);
    EXPECT_EQ(object.GetTransform().LocalScale().x, 2);

    auto* source = object.Add<AudioSource>();
    auto* volume = object.Add<UITweenVolume>();
    volume->source = source;
    volume->from = 0.5f;
    volume->to = 0;
    volume->delay = 0.25f;
    bool finished = false;
    volume->onFinished.Set([&] { finished = true; });
    volume->Play(true);
    // After 0.2 s the delay of 0.25 s still holds and the source keeps its own volume. After 0.7 s
    // the tween has run for 0.45 of its second: 0.5 * (1 - 0.45) = 0.275. After 1.3 s it is over.
    Frames(2);
    EXPECT_EQ(source->Volume(), 1);
    Frames(5);
    EXPECT_NEAR(source->Volume(), 0.275f, 1e-4);
    Frames(6);
    EXPECT_TRUE(finished);
    EXPECT_EQ(source->Volume(), 0);
}

TEST_F(ControlsTest, ASpringEndsExactlyOnItsTarget) {
    auto* widget = Make<UIWidget>("widget", root);
    int calls = 0;
    // Replaced after one frame by a new target on the same object. The sum of 1 at the end shows
    // that this callback is never called.
    SpringPosition::Begin(widget->Owner(), {50, 0}, 13)->onFinished = [&] { calls += 100; };
    Frames(1, 0.02);
    auto* spring = SpringPosition::Begin(widget->Owner(), {100, 50}, 13);
    spring->onFinished = [&] { ++calls; };
    EXPECT_TRUE(FramesUntil([&] { return !spring->IsEnabled(); }, 100, 0.02));
    // Compared exactly: a spring only comes nearer, so the last step has to set the target itself.
    EXPECT_EQ(widget->GetTransform().LocalPosition(), Vector3(100, 50));
    EXPECT_EQ(calls, 1);
}

// A view of 1334 over content of 3000 that begins at the view's upper edge. The camera may
// therefore stand between 0 and 1334 - 3000 = -1666, and the scale lets it move only up and down.
class DragTest : public ControlsTest {
  protected:
    DragTest() {
        drag = camera->Owner().Add<UIDraggableCamera>();
        auto* content = Make<UIWidget>("content", root);
        content->pivot = UIWidget::Pivot::Top;
        content->SetSize(750, 3000);
        content->GetTransform().SetLocalPosition({0, 667});
        drag->rootForBounds = &content->GetTransform();
        drag->scale = {0, 1};
        auto* area = MakeTouchable<UIDragRelay>("area", 750, 1334);
        area->draggableCamera = drag;
        // Goes along with the camera, so a finger hits it wherever the view has moved.
        area->GetTransform().SetParent(&camera->GetTransform());
        area_content = content;
    }
    float Y() const { return camera->GetTransform().LocalPosition().y; }
    UIDraggableCamera* drag;
    UIWidget* area_content;
};

TEST_F(DragTest, TheCameraMovesAgainstTheFingerAndComesBack) {
    int finger = Press(0, -100);
    Input::Move(finger, Pixel(30, 100));
    Frames(1);
    EXPECT_TRUE(drag->IsDraging());
    EXPECT_EQ(Y(), 0) << "the first step moves nothing";
    // 200 further up moves the camera 200 down; the 30 to the side are dropped by the scale.
    Input::Move(finger, Pixel(60, 300));
    Frames(1);
    EXPECT_EQ(camera->GetTransform().LocalPosition(), Vector3(0, -200));
    EXPECT_EQ(drag->GetCameraOffset(), Vector3());
    // 300 back down brings the camera from -200 to 100, which is 100 past the end. Held there by
    // the finger, it springs back after the release.
    Input::Move(finger, Pixel(60, 0));
    Frames(1);
    EXPECT_EQ(Y(), 100);
    EXPECT_NEAR(drag->GetCameraOffset().y, 100, 0.1) << "past the upper end";
    Input::Release(finger);
    Frames(60, 0.02);
    EXPECT_NEAR(Y(), 0, 0.1);

    camera->GetTransform().SetLocalY(-9999);
    EXPECT_LT(drag->GetCameraOffset().y, 0);
    // Puts the camera at the nearest allowed place and tells whether it had to move, hence the
    // false on the second call.
    EXPECT_TRUE(drag->ConstrainToBounds(true));
    EXPECT_NEAR(Y(), 1334 - 3000, 0.1);
    EXPECT_FALSE(drag->ConstrainToBounds(true));
}

TEST_F(DragTest, ItKeepsToASlowFingerAndToAGlideBegunAtItsRelease) {
    int finger = Press(0, -300);
    Input::Move(finger, Pixel(0, -270));  // begins the drag
    Frames(1, 0.02);
    const float begun = Y();
    // 50 steps of 0.4 make 20. Rounding each step to whole pixels or ignoring small ones would
    // lose them.
    for (int i = 1; i <= 50; ++i) {
        Input::Move(finger, Pixel(0, -270 + 0.4f * static_cast<float>(i)));
        Frames(1, 0.02);
    }
    EXPECT_NEAR(Y(), begun - 20, 0.6);
    camera->GetTransform().SetLocalY(200);  // pulled past the end
    // Added while the finger is down, so it first hears the release. The spring it begins must win
    // over both the glide and the return from 200 to 0.
    drag->onPress.Add([&](bool) { SpringPosition::Begin(camera->Owner(), {0, -500}, 13); });
    Input::Release(finger);
    Frames(200, 0.02);
    EXPECT_EQ(Y(), -500);
}

TEST_F(DragTest, APushCarriesOnAndStopsAtTheEnd) {
    // Moves the finger by five equal steps, one a frame, and lets go while it is still fast.
    auto push = [&](float pixels) {
        int finger = Press(0, -300);
        for (int i = 1; i < 6; ++i) {
            Input::Move(finger, Pixel(0, -300 + pixels * static_cast<float>(i)));
            Frames(1, 0.02);
        }
        Input::Release(finger);
        Frames(1, 0.02);
    };
    push(30);
    // Such a remainder must not pass for being outside the bounds, which would stop the glide at
    // once.
    area_content->GetTransform().SetLocalX(0.01f);  // sticks out at a side by what reckoning leaves
    float released = Y();
    Frames(200, 0.02);
    EXPECT_LT(Y(), released - 20);
    EXPECT_GT(Y(), 1334 - 3000);
    // Together these drags alone are longer than the 1666 that the camera can go, so the end is
    // surely reached.
    for (int i = 0; i < 8; ++i)
        push(100);
    Frames(200, 0.02);
    EXPECT_NEAR(Y(), 1334 - 3000, 0.5);

    // One so quick that the finger leaves in the frame in which it moves.
    camera->GetTransform().SetLocalY(-300);
    int finger = Press(0, -300);
    Input::Move(finger, Pixel(0, -250));
    Frames(1, 0.02);
    // The last movement and the release fall into one frame and must still be counted as a push.
    Input::Move(finger, Pixel(0, -200));
    Input::Release(finger);
    Frames(1, 0.02);
    released = Y();
    Frames(200, 0.02);
    EXPECT_LT(Y(), released - 20);

    // A single step that moves nothing still pushes, but not with the way of earlier frames: a tap may slip.
    for (const int frames : {1, 6}) {
        // Both rounds move the finger by 24. In one frame that is a push and carries the camera
        // below -340; spread over six frames it is 4 a frame, and the earlier steps must not be
        // added up.
        camera->GetTransform().SetLocalY(-300);
        finger = Press(0, -300);
        for (int i = 1; i <= frames; ++i) {
            Input::Move(finger, Pixel(0, -300 + 24 * static_cast<float>(i) / static_cast<float>(frames)));
            Frames(1, 0.02);
        }
        Input::Release(finger);
        Frames(200, 0.02);
        EXPECT_EQ(Y() < -340, frames == 1) << Y();
    }

    // Content that is less high than the view stands at its top.
    area_content->SetSize(750, 500);
    camera->GetTransform().SetLocalY(300);
    // The bounds are kept from before, so they must be worked out again after the size has
    // changed.
    drag->CalculateBounds();
    drag->ConstrainToBounds(true);
    EXPECT_NEAR(Y(), 0, 0.1);
}

}  // namespace
}  // namespace engine
