/*
 * Plays fingers on the screen and checks which objects hear of them, in which order, and when a
 * press becomes a click or a drag. Buttons carry an Ear that writes each message into one shared
 * string; a test presses, moves or releases through Input, runs frames so that the toolkit handles
 * it, then compares and empties the string with Told(). Input alone tells nobody anything, so
 * frames must run between a step and its check. Other tests ask for the object under a point, the
 * touches themselves, or a camera dragged by two fingers.
 */
#include "toolkit_test.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {
namespace {

std::string s_told;

// Writes down what it is told.
struct Ear : Component {
    void Note(const std::string& message) { s_told += Name() + ":" + message + " "; }
    void OnPress(bool pressed) {
        Note(pressed ? "press" : "release");
        // Runs inside the release message, after the note, so a test can change things before the
        // click is decided.
        if (!pressed && on_release) on_release();
    }
    std::function<void()> on_release;
    void OnClick() { Note("click"); }
    void OnDoubleClick() { Note("double"); }
    void OnDragStart() { Note("start"); }
    // The way is rounded to whole units, which keeps the expected strings free of fractions.
    void OnDrag(Vector2 way) { Note("drag" + std::to_string(std::lround(way.x))); }
    void OnDragOver(SceneObject* dragged) { Note("over(" + dragged->name + ")"); }
    void OnDragOut(SceneObject* dragged) { Note("out(" + dragged->name + ")"); }
    void OnDragEnd() { Note("end"); }
};

void Describe(Class<Ear>& c) {
    c.Base<Component>()
        .Method("OnPress", &Ear::OnPress)
        .Method("OnClick", &Ear::OnClick)
        .Method("OnDoubleClick", &Ear::OnDoubleClick)
        .Method("OnDragStart", &Ear::OnDragStart)
        .Method("OnDrag", &Ear::OnDrag)
        .Method("OnDragOver", &Ear::OnDragOver)
        .Method("OnDragOut", &Ear::OnDragOut)
        .Method("OnDragEnd", &Ear::OnDragEnd);
}

class TouchTest : public ToolkitTest {
  protected:
    TouchTest() {
        DescribeAll<Ear>();
        // The string is global, so what an earlier test left unread must go.
        s_told.clear();
        window_camera = MakeCamera(20, 13);
    }
    UICamera* MakeCamera(float depth, int layer) {
        auto* events = Make<UICamera>("camera" + std::to_string(layer), root);
        auto* camera = events->Owner().Add<Camera>();
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->nearClip = -10;
        camera->farClip = 10;
        camera->depth = depth;
        // One bit serves both masks: the camera shows and touches just its own layer, so a button
        // made for layer 14 is out of reach of the camera for layer 13.
        camera->cullingMask = events->eventReceiverMask = 1 << layer;
        // The depth is set after the camera was made, and a changed depth counts for touches only
        // once the cameras are sorted again.
        UICamera::ReSortCamera();
        Frames(1);
        return events;
    }
    // A touchable widget; the middle of the screen is 0, 0.
    UIWidget* MakeButton(const char* name, Vector3 position, int layer = 13, Transform* parent = nullptr) {
        auto* widget = Make<UIWidget>(name, parent ? parent : root, position);
        widget->Owner().Add<BoxCollider>();
        widget->Owner().Add<Ear>();
        // The layer must be that of a camera made with MakeCamera, or no touch finds the button.
        widget->Owner().layer = layer;
        // A new collider is one unit in size, so it is fitted to the widget before anything can
        // hit it.
        UIWidget::FitCollider(widget->Owner());
        return widget;
    }
    // 375 and 667 are half of a 750 by 1334 screen, so offsets here match positions under the
    // root.
    static Vector2 Pixel(float x, float y) { return {375 + x, 667 + y}; }
    void Tap(float x, float y) {
        // Press and release come before any frame. The touch still shows up as begun in one frame
        // and ended in the next, which is why two frames follow.
        Input::Release(Input::Press(Pixel(x, y)));
        Frames(2, 0.02);
    }
    // Reading also empties, so each check sees just what came since the last one.
    static std::string Told() { return std::exchange(s_told, {}); }

    UICamera* window_camera;
};

TEST_F(TouchTest, ATouchTellsWhatItMeans) {
    MakeButton("a", {0, 0});
    MakeButton("b", {200, 0});
    std::string clicked;
    // This listener is shared by all cameras and holds a reference to a local string, so it must
    // be cleared before the test ends.
    UICamera::onClick.Set([&](SceneObject* object) { clicked += object->name; });
    Tap(30, -40);
    EXPECT_EQ(Told(), "a:press a:release a:click ");
    // The second tap follows at once and in the same place: the click comes again, and the double
    // click after it.
    Tap(30, -40);
    EXPECT_EQ(Told(), "a:press a:release a:click a:double ");
    // Between the two buttons, so neither is told and the listener isn't called.
    Tap(100, 0);
    EXPECT_EQ(Told(), "");
    UICamera::onClick.Clear();
    EXPECT_EQ(clicked, "aa");

    int finger = Input::Press(Pixel(0, 0));
    Frames(1);
    // Five pixels are too few for a drag. They aren't lost: the first drag message below tells the
    // whole 30 from the press, not the 25 since this move.
    Input::Move(finger, Pixel(5, 0));
    Frames(1);
    EXPECT_EQ(Told(), "a:press ");
    Input::Move(finger, Pixel(30, 0));
    Frames(1);
    EXPECT_EQ(Told(), "a:start a:over(a) a:drag30 ");
    // The finger is now over "b". The pressed object goes on getting the drag, while the object
    // under the finger hears who is dragged over it; leaving comes before entering.
    Input::Move(finger, Pixel(180, 0));
    Frames(2);
    EXPECT_EQ(Told(), "a:out(a) b:over(a) a:drag150 ");
    // A press that became a drag ends without a click.
    Input::Release(finger);
    Frames(1);
    EXPECT_EQ(Told(), "b:out(a) a:end a:release ");

    finger = Input::Press(Pixel(0, 0));
    Frames(1);
    // A cancelled touch releases what it pressed but doesn't click it.
    Input::Cancel(finger);
    Frames(1);
    EXPECT_EQ(Told(), "a:press a:release ");
}

TEST_F(TouchTest, WhoeverListensToAllTouchesCantStopThem) {
    MakeButton("a", {0, 0});
    // The three listeners throw, yet the objects must get their messages in full and in order.
    auto fails = [](SceneObject*) { throw std::runtime_error("oops"); };
    for (auto* event : {&UICamera::onClick, &UICamera::onDragStart, &UICamera::onDragEnd})
        event->Set(fails);
    LogCapture log;
    Tap(0, 0);
    int finger = Input::Press(Pixel(0, 0));
    Frames(1);
    Input::Move(finger, Pixel(30, 0));
    Frames(1);
    Input::Release(finger);
    Frames(1);
    for (auto* event : {&UICamera::onClick, &UICamera::onDragStart, &UICamera::onDragEnd})
        event->Clear();
    EXPECT_EQ(Told(),
              "a:press a:release a:click a:press a:start a:over(a) a:drag30 a:out(a) a:end a:release ");
    // One from the tap's click, one from the drag's start and one from its end. The dragged finger
    // clicks nothing, so there is no fourth.
    EXPECT_EQ(log.Count("oops"), 3);
}

TEST_F(TouchTest, TheTopmostWidgetIsTouched) {
    auto* low = MakeButton("low", {0, 0});
    auto* high = MakeButton("high", {0, 0});
    auto touched = [&] {
        UICamera::Hit hit = UICamera::Find(Pixel(10, 10));
        return hit.object ? hit.object->name : "";
    };
    high->depth = 1;
    EXPECT_EQ(touched(), "high");
    // A panel's depth outranks a widget's: "low" has widget depth 0 against 1, but now a panel of
    // its own at depth 1.
    low->Owner().Add<UIPanel>()->depth = 1;
    EXPECT_EQ(touched(), "low");
    high->Owner().Get<BoxCollider>()->center.z = -10;  // nearer to the eye
    EXPECT_EQ(touched(), "high");

    // A window in front, until its camera goes behind or is switched off.
    UICamera* front = MakeCamera(34, 14);
    MakeButton("front", {0, 0}, 14);
    EXPECT_EQ(touched(), "front");
    // 6 is behind the other camera's 20, but the old order holds until the cameras are sorted
    // again.
    front->GetCamera()->depth = 6;
    EXPECT_EQ(touched(), "front");
    UICamera::ReSortCamera();
    Frames(1);
    EXPECT_EQ(touched(), "high");
    // Switching a camera off needs no sorting; it is passed over at once.
    window_camera->GetCamera()->SetEnabled(false);
    EXPECT_EQ(touched(), "front");
    front->eventReceiverMask = 0;
    EXPECT_EQ(touched(), "");
}

TEST_F(TouchTest, WhatAPanelCutsOffIsNotTouched) {
    auto* panel = Make<UIPanel>("panel", root);
    MakeButton("item", {0, 0}, 13, &panel->GetTransform());
    panel->clipping = UIPanel::Clipping::Soft;
    // The region is a centre and a size, so it shows x from -20 to 20. A tap at 30 hits the
    // button's collider but not its visible part; the offset of 20 moves the region to 0 to 40,
    // which holds 30.
    panel->baseClipRegion = {0, 0, 40, 40};
    Tap(30, 0);
    EXPECT_EQ(Told(), "");
    panel->clipOffset = {20, 0};
    Tap(30, 0);
    EXPECT_EQ(Told(), "item:press item:release item:click ");
}

// Two rows share a button, which moves from one to the other while a finger holds it.
TEST_F(TouchTest, AKeptClickNeedsItsObjectInTheKeptRow) {
    Transform* rows[] = {MakeTransform("one", root), MakeTransform("two", root)};
    Transform& shared = MakeButton("shared", {}, 13, rows[0])->GetTransform();
    for (const int last : {0, 1}) {
        shared.SetParent(rows[0]);
        const int finger = Input::Press(Pixel(0, 0));
        Frames(1);
        // The press is now tied to the first row. While the button stands in the second, that row
        // doesn't count as pressed and the first still does.
        UICamera::KeepClicks(rows[0]->Owner());
        shared.SetParent(rows[1]);
        EXPECT_FALSE(UICamera::IsPressed(rows[1]->Owner()));
        EXPECT_TRUE(UICamera::IsPressed(rows[0]->Owner())) << "else it could go to another entry";
        // The place at release decides: back in the kept row it clicks, left in the other it
        // doesn't.
        shared.SetParent(rows[last]);
        Input::Release(finger);
        Frames(1);
        EXPECT_EQ(Told(),
                  last == 0 ? "shared:press shared:release shared:click " : "shared:press shared:release ");
    }
}

// The button opens a box over itself, and its release refreshes the list that it stands in.
TEST_F(TouchTest, AFingerReleasedOverSomethingElseClicksNothing) {
    const SceneObject& button = MakeButton("button", {})->Owner();
    // Keeping the click is asked for while the release is told, but it doesn't help here, as the
    // box is what lies under the finger by then.
    button.Get<Ear>()->on_release = [&] { UICamera::KeepClicks(button); };
    const int finger = Input::Press(Pixel(0, 0));
    Frames(1);
    // Made after the press and one deeper than the button, so it takes the finger's place without
    // getting the press.
    MakeButton("box", {})->depth = 1;
    Input::Release(finger);
    Frames(1);
    EXPECT_EQ(Told(), "button:press button:release ");
}

// The keyboard closes, and the button sinks with its page.
TEST_F(TouchTest, APressThatEndsTypingKeepsItsClick) {
    auto* field = MakeButton("field", {-200, 0})->Owner().Add<UIInput>();
    Transform& button = MakeButton("button", {200, 0})->GetTransform();
    UIWidget* box = MakeButton("box", {200, 500});
    box->depth = 1;
    // The press takes the selection from the field, and this moves the button 500 down, away from
    // the finger that holds it.
    field->onCancel.Add([&] { button.SetLocalPosition({200, -500}); });
    const struct {
        const char* what;
        float finger, box;
        bool clicks;
    } cases[] = {
        {"it stays where it is", 0, 500, true},
        {"it drags off the button", 150, 500, false},
        {"a box comes up over the button", 0, -500, false},
    };
    for (const auto& c : cases) {
        button.SetLocalPosition({200, 0});
        // The field must be selected anew in each row, or the press would end no typing and the
        // button wouldn't sink.
        field->SetSelected(true);
        const int finger = Input::Press(Pixel(200, 0));
        Frames(1);
        // The box moves after the press, so it can't catch it. At -500 it covers the place the
        // button has sunk to, and at 500 it is out of the way.
        box->GetTransform().SetLocalPosition({200, c.box});
        Input::Move(finger, Pixel(200 + c.finger, 0));
        Input::Release(finger);
        Frames(1);
        EXPECT_EQ(Told().ends_with("button:click "), c.clicks) << c.what;
    }
}

TEST_F(TouchTest, TouchIdsAreReusedAndTapsCounted) {
    int first = Input::Press({1, 1}), second = Input::Press({300, 1});
    // Ids are the lowest free ones, and one stays taken while its touch is still listed.
    EXPECT_EQ(second, first + 1);
    Input::Release(first);
    Frames(1, 0.05);
    // The first touch was released before any frame, yet it is listed as living for this frame and
    // as ended in the next.
    EXPECT_EQ(Input::Touches().size(), 2u);
    Frames(1, 0.05);
    EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Ended);
    EXPECT_EQ(Input::Touches()[1].phase, Touch::Phase::Stationary);
    EXPECT_EQ(Input::Press({2, 2}), second + 1) << "an ended touch is still there";
    Frames(1, 0.05);
    // Pressed one pixel from the first tap and soon after it, so it counts as the second tap.
    EXPECT_EQ(Input::Touches().back().tapCount, 2);
    // The ended touch has left the list by now, which frees its id.
    EXPECT_EQ(Input::Press({2, 2}), first);
}

// The first finger keeps what it drags until it leaves, also when what it pressed is gone by then.
TEST_F(TouchTest, ASecondFingerLeavesADragAlone) {
    auto* camera = Make<Camera>("content_camera", root);
    auto* dragged = camera->Owner().Add<UIDraggableCamera>();
    dragged->rootForBounds = MakeTransform("content", root);
    dragged->smoothDragStart = false;
    std::string presses;
    dragged->onPress.Add([&](bool pressed) {
        presses += pressed ? "+" : "-";
        // Listeners run before the state changes, so IsPressing() still gives the old answer here.
        EXPECT_NE(dragged->IsPressing(), pressed) << "it is told before";
    });
    for (const char* name : {"a", "b"})
        MakeButton(name, {name[0] == 'a' ? -200.0f : 200.0f, 0})
            ->Owner()
            .Add<UIDragRelay>()
            ->draggableCamera = dragged;
    const int first = Input::Press(Pixel(-200, 0));
    Frames(1, 0.02);
    // A second finger comes and goes on the other relay. Neither its press nor its release may
    // reach the camera that the first one holds.
    Tap(200, 0);
    EXPECT_EQ(presses, "+");
    EXPECT_TRUE(dragged->IsPressing());

    const int second = Input::Press(Pixel(200, 0));
    Frames(1, 0.02);
    const Vector3 place = camera->GetTransform().LocalPosition();
    Input::Move(second, Pixel(200, 90));
    Frames(1, 0.02);
    EXPECT_EQ(camera->GetTransform().LocalPosition(), place);
    // The relay that began the drag is gone, but the first finger's release must still end it, or
    // the camera would stay pressed.
    Scene::DestroyNow(&root->Find("a")->Owner());
    Input::Release(first);
    Frames(1, 0.02);
    EXPECT_EQ(presses, "+-");
    // The second finger has been down all along and takes the drag over with its next move,
    // without a new press.
    Input::Move(second, Pixel(200, 180));
    Frames(1, 0.02);
    EXPECT_EQ(presses, "+-+") << "now it is the second one's";
    Input::Release(second);
    Frames(1, 0.02);
    EXPECT_EQ(presses, "+-+-");
}

}  // namespace
}  // namespace engine
