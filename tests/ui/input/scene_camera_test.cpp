/*
 * Plays mouse and finger input frame by frame into a SceneCamera and compares the callbacks it
 * makes, written down as text. Make builds the scene and points the callbacks at told; After runs
 * frames, then returns and empties told, so an expectation covers just what came since the last
 * call. Besides fixed gestures, one test feeds in random ones and checks that what began has ended
 * and that no single step is too long.
 */
#include "ui/input/scene_camera.h"

#include "platform/engine/mouse.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"
#include "platform/toolkit/ui_camera.h"
#include "toolkit_test.h"

namespace game {
namespace {

using engine::BoxCollider;
using engine::Input;
using engine::Mouse;
using engine::SceneObject;
using engine::Vector2;

// Two fields side by side, "left" and "right" of x = 375, seen from above. The camera's callbacks are written
// down in order.
class SceneCameraTest : public ToolkitTest {
  protected:
    // in_editor chooses the input: true for the mouse, false for fingers. World (0, 0) is pixel
    // (375, 667), so the field at x = -190 with its width of 370 covers screen x from 0 to 370,
    // and the other one 380 to 750.
    void Make(bool in_editor) {
        engine::Device::Change([&](engine::DeviceFacts& facts) { facts.in_editor = in_editor; });
        auto* lens = ToolkitTest::Make<engine::Camera>("scene", nullptr, {0, 0, -10});
        lens->orthographic = true;
        lens->orthographicSize = 667;  // a unit is a pixel
        lens->cullingMask = 1;
        MakeField("left", -190);
        MakeField("right", 190);
        camera = lens->Owner().Add<SceneCamera>();
        camera->onClick = Note("click");
        camera->onDoubleClick = Note("double");
        camera->onPress = [this](SceneObject* at, bool on) { Write(on ? "press" : "release", at); };
        camera->onHover = [this](SceneObject* at, bool on) { Write(on ? "hover" : "unhover", at); };
        camera->onDragStart = Note("start");
        camera->onDragOver = [this](SceneObject* at, SceneObject*) { Write("over", at); };
        camera->onDragOut = [this](SceneObject* at, SceneObject*) { Write("out", at); };
        camera->onDrag = [this](SceneObject* at, Vector2 way) {
            Write("drag" + std::to_string(std::lround(way.x)), at);
        };
        camera->onDragEnd = Note("end");
        camera->onDrop = [this](SceneObject* at, SceneObject*) { Write("drop", at); };
        camera->onScaleStart = [this](SceneObject*, Vector2 middle) {
            told += "zoom at " + std::to_string(std::lround(middle.x)) + " ";
        };
        camera->onScale = [this](SceneObject*, float way) {
            told += "scale" + std::to_string(std::lround(way)) + " ";
        };
        camera->onScaleEnd = [this](SceneObject*) { told += "zoomed "; };
        camera->onScroll = [this](SceneObject* at, float way) {
            Write("wheel" + std::to_string(std::lround(way)), at);
        };
        // A static callback that holds this, so the destructor has to take it back.
        SceneCamera::onAllClick = Note("all");
        // Two frames of half a second let the new scene settle, and what they report is thrown
        // away.
        Frames(2, 0.5);
        told.clear();
    }
    ~SceneCameraTest() override {
        SceneCamera::onAllClick = nullptr;
        engine::Scene::Clear();  // fingers that are still down end now, and the callbacks write that down
    }

    // With a button over the left field.
    static constexpr Vector2 kButton{175, 667};
    void MakeWindow() {
        auto* events = ToolkitTest::Make<engine::UICamera>("windows", root);
        auto* lens = events->Owner().Add<engine::Camera>();
        lens->orthographic = true;
        lens->orthographicSize = 1;
        lens->nearClip = -10;
        // The window's lens and events see layer 13 alone and the scene's lens layer 0, so neither
        // can hit the colliders of the other.
        lens->cullingMask = events->eventReceiverMask = 1 << 13;
        // 375 - 200 = 175, which puts the button's middle at kButton.
        auto* button = ToolkitTest::Make<BoxCollider>("button", root, {-200, 0, 0});
        button->size = {100, 100, 1};
        button->Owner().layer = 13;
    }
    // A negative z brings a field nearer to the lens at z = -10, so it covers those at 0.
    void MakeField(const char* name, float x, float z = 0) {
        ToolkitTest::Make<BoxCollider>(name, nullptr, {x, 0, z})->size = {370, 1000, 1};
    }
    void Write(const std::string& what, SceneObject* at) {
        told += what + ":" + (at ? at->name : "none") + " ";
    }
    SceneCamera::VoidDelegate Note(const char* what) {
        return [this, what](SceneObject* at) { Write(what, at); };
    }
    std::string After(int frames = 1, double seconds = 0.05) {
        Frames(frames, seconds);
        return std::exchange(told, {});
    }

    SceneCamera* camera = nullptr;
    std::string told;
};

TEST_F(SceneCameraTest, MouseClicksDragsAndScrolls) {
    Make(true);
    Mouse::MoveTo({100, 600});
    EXPECT_EQ(After(), "hover:left ");
    Mouse::Press(0);
    EXPECT_EQ(After(), "press:left ");
    Mouse::Release(0);
    EXPECT_EQ(After(), "release:left hover:left click:left all:left ");
    Mouse::Press(0);
    // Down and up both happen before a frame runs, yet both are reported, and the click comes soon
    // enough after the last one to count as double.
    Mouse::Release(0);
    EXPECT_EQ(After(2), "press:left release:left hover:left click:left all:left double:left ");

    Mouse::Press(0);
    After(5);  // too long for a click
    Mouse::Release(0);
    EXPECT_EQ(After(), "release:left hover:left ");

    Mouse::Press(0);
    After();
    Mouse::MoveTo({105, 600});
    EXPECT_EQ(After(), "start:left over:left drag5:left ");
    // Crossing to the other field begins the drag anew, with the whole way of 400 - 105 = 295.
    // Drag, end and release stay with the field where the button went down; out, hover and drop
    // name the one now below the pointer.
    Mouse::MoveTo({400, 600});
    EXPECT_EQ(After(), "start:left over:left drag295:left ");
    Mouse::Release(0);
    EXPECT_EQ(After(), "out:right end:left release:left hover:right drop:right ");

    // The first turn also begins a zoom at the pointer; the second goes on with it and reports the
    // wheel alone.
    Mouse::Turn(2);
    EXPECT_EQ(After(), "zoom at 400 wheel2:right ");
    Mouse::Turn(-1);
    EXPECT_EQ(After(), "wheel-1:right ");
}

TEST_F(SceneCameraTest, AFingerClicksDragsAndDrops) {
    Make(false);
    int finger = Input::Press({300, 600});
    EXPECT_EQ(After(), "press:left ");
    Input::Release(finger);
    EXPECT_EQ(After(), "release:left click:left all:left ");
    // Twenty frames put a second between this tap and the next press.
    After(20);

    finger = Input::Press({360, 600});
    After();
    Input::Move(finger, {390, 600});
    EXPECT_EQ(After(), "start:left over:left start:left over:left drag30:left ") << "it left its field";
    EXPECT_TRUE(camera->isDragging);
    EXPECT_EQ(camera->curTouchPosition, (Vector2{390, 600}));
    Input::Move(finger, {450, 600});
    EXPECT_EQ(After(), "drag60:left ");
    Input::Release(finger);
    EXPECT_EQ(After(), "out:right end:left release:left drop:right ");
    EXPECT_EQ(camera->activeTouches.size(), 0U);

    finger = Input::Press({100, 600});
    After(1, 0.01);
    // Sixty pixels within one short frame are too far for a click, and the finger is up again
    // before any drag is reported.
    Input::Move(finger, {160, 600});
    Input::Release(finger);
    EXPECT_EQ(After(1, 0.01), "release:left ") << "a quick flick is no click";
}

TEST_F(SceneCameraTest, TwoFingersPinch) {
    Make(false);
    int one = Input::Press({100, 600}), two = Input::Press({200, 600});
    After();
    // The middle is (100 + 300) / 2 = 200 and the gap grows from 100 to 200, hence scale100. The
    // next move is measured from there: 200 to 150 gives -50.
    Input::Move(two, {300, 600});
    EXPECT_EQ(After(), "zoom at 200 scale100 ");
    EXPECT_EQ(After(), "") << "no finger moved";
    Input::Move(one, {150, 600});
    EXPECT_EQ(After(), "scale-50 ");
    Input::Release(one);
    After();
    EXPECT_EQ(After(), "zoomed release:left ");
    Input::Release(two);
    After(3);
    EXPECT_FALSE(camera->isZooming);
    EXPECT_EQ(camera->activeTouches.size(), 0U);

    // A quick one is no tap.
    one = Input::Press({100, 600});
    two = Input::Press({200, 600});
    After(1, 0.01);
    Input::Move(two, {260, 600});
    EXPECT_EQ(After(1, 0.01), "zoom at 180 scale60 ");
    Input::Release(one);
    After(1, 0.01);
    Input::Release(two);
    EXPECT_EQ(After(2, 0.01), "zoomed release:left release:left ");

    // Two thumbs that tap in quick succession are no pinch.
    one = Input::Press({100, 600});
    two = Input::Press({600, 600});
    After(1, 0.01);
    // One pixel isn't enough to begin a pinch, so the second thumb still clicks.
    Input::Move(two, {601, 600});
    After(1, 0.01);
    Input::Release(one);
    After(2, 0.01);
    Input::Release(two);
    EXPECT_EQ(After(1, 0.01), "release:right click:right all:right ");

    // Nor does a quick push or twist with both fingers click.
    for (const float way : {90.0f, -90.0f}) {
        one = Input::Press({100, 600});
        two = Input::Press({200, 600});
        After(1, 0.01);
        Input::Move(two, {201, 600});
        After(1, 0.01);
        // With 90 both fingers move the same way and their gap stays 101; with -90 they turn about
        // each other and it grows to about 206. A rule that looked at the gap alone would miss the
        // first.
        Input::Move(one, {100, 600 + way});
        Input::Move(two, {201, 690});
        After(1, 0.01);
        Input::Release(one);
        After(1, 0.01);
        Input::Release(two);
        EXPECT_EQ(After(2, 0.01), "zoomed release:left release:left ") << way;
    }

    camera->allowMultiTouch = false;
    one = Input::Press({100, 600});
    two = Input::Press({500, 600});
    EXPECT_EQ(After(), "press:left ");
    EXPECT_EQ(camera->activeTouches.size(), 1U);
    // These 200 pixels fall while the second finger is down. Once that has lifted, the drag starts
    // again from 300 and counts just the 10 that follow.
    Input::Move(one, {300, 600});
    After();
    Input::Release(two);
    After();
    Input::Move(one, {310, 600});
    EXPECT_EQ(After(), "start:left over:left drag10:left ") << "the map doesn't catch up with a leap";
}

// Up to three fingers come, wander and go, some of them on a window, while the scene comes and goes.
TEST_F(SceneCameraTest, WhateverFingersDoWhatBeginsEndsAndNothingLeaps) {
    MakeWindow();
    for (int seed = 1; seed <= 200; ++seed) {
        // The seed in a failure message is enough to replay that run.
        engine::Random::Seed(seed);
        Make(false);
        camera->allowMultiTouch = seed % 4 != 0;
        int presses = 0, zooms = 0;
        bool is_dragging = false;
        float farthest = 0;
        // These replace the callbacks of Make. A begin adds one and an end takes it back, so
        // anything left over at the close is a gesture without its end.
        camera->onPress = [&](SceneObject*, bool on) { presses += on ? 1 : -1; };
        camera->onDragStart = [&](SceneObject*) { is_dragging = true; };
        camera->onDragEnd = [&](SceneObject*) { is_dragging = false; };
        camera->onScaleStart = [&](SceneObject*, Vector2) { ++zooms; };
        camera->onScaleEnd = [&](SceneObject*) { --zooms; };
        // Halved, because both fingers change the gap. A finger moves at most 30 along each axis
        // in a step, 30 * sqrt(2) = 42.4 in all, so two change the gap by up to 84.9, and the
        // limit of 43 fits both measures.
        camera->onScale = [&](SceneObject*, float way) { farthest = std::max(farthest, std::fabs(way) / 2); };
        camera->onDrag = [&](SceneObject*, Vector2) {
            farthest = std::max(farthest, (camera->curTouchPosition - camera->lastTouchPosition).Length());
        };
        const auto random = [](float low, float high) { return engine::Random::Range(low, high); };
        std::vector<std::pair<int, Vector2>> fingers;
        for (int step = 0; step < 60; ++step) {
            // A number falls through when its case can't apply: with three fingers down 0 to 7
            // lift one, and with none down 8 to 15 make or destroy the camp.
            const int what = engine::Random::Range(0, 40);
            if (what < 8 && fingers.size() < 3) {
                const Vector2 place = what < 3 ? kButton : Vector2{random(10, 740), random(200, 1100)};
                fingers.emplace_back(Input::Press(place), place);
            } else if (what < 16 && !fingers.empty()) {
                // This line and the next use the same remainder, so the finger that lifts is the
                // one struck from the list.
                Input::Release(fingers[static_cast<size_t>(what) % fingers.size()].first);
                fingers.erase(fingers.begin() + what % std::ssize(fingers));
            } else if (what == 16) {
                camera->Owner().SetActive(!camera->Owner().IsActive());
            } else if (what < 20) {
                if (SceneObject* camp = engine::Scene::Find("camp"))
                    engine::Scene::DestroyNow(camp);
                else
                    MakeField("camp", random(-190, 190), -3);
            } else {
                for (auto& [finger, place] : fingers)
                    Input::Move(finger, place = place + Vector2{random(-30, 30), random(-30, 30)});
            }
            After();
        }
        for (const auto& [finger, place] : fingers)
            Input::Release(finger);
        After(3);
        EXPECT_EQ(std::tuple(presses, zooms, is_dragging), std::tuple(0, 0, false)) << "seed " << seed;
        EXPECT_LT(farthest, 43) << "seed " << seed;
        // Make builds the scene and its two fields anew for the next seed, while the window stays
        // for all of them.
        for (const char* name : {"scene", "left", "right", "camp"})
            engine::Scene::DestroyNow(engine::Scene::Find(name));
    }
}

TEST_F(SceneCameraTest, ADragEndsWhenTheSceneIsLeft) {
    Make(false);
    const int finger = Input::Press({100, 600});
    After();
    Input::Move(finger, {160, 600});
    After();
    camera->Owner().SetActive(false);
    EXPECT_EQ(After(), "out:left end:left release:left ");
    // The camera has already ended this touch, so lifting the finger reports nothing, not even
    // once the scene is back.
    Input::Release(finger);
    After();
    camera->Owner().SetActive(true);
    EXPECT_EQ(After(), "");
    Input::Press({100, 600});
    EXPECT_EQ(After(), "press:left ");
}

TEST_F(SceneCameraTest, ADragGoesOnWhenThePlaceUnderTheFingerVanishes) {
    Make(false);
    // Lies in front of left, so it is what the finger comes down on.
    MakeField("camp", -190, -3);
    const int finger = Input::Press({100, 600});
    After();
    Input::Move(finger, {160, 600});
    EXPECT_EQ(After(), "start:camp over:camp drag60:camp ");
    engine::Scene::DestroyNow(engine::Scene::Find("camp"));
    Input::Move(finger, {180, 600});
    // The drag passes to the field behind; ends_with leaves open what is reported before that
    // step.
    EXPECT_TRUE(After().ends_with("drag20:left "));
    Input::Release(finger);
    EXPECT_TRUE(After().starts_with("out:left end:left release:left "));
}

TEST_F(SceneCameraTest, WindowsKeepTheirTouches) {
    Make(false);
    MakeWindow();
    std::string other;
    camera->SetTouchOtherCallback([&](engine::Transform* at) { other = at ? at->Name() : "none"; });

    int finger = Input::Press({175, 667});
    EXPECT_EQ(After(2), "");
    EXPECT_EQ(other, "button");
    Input::Move(finger, {600, 667});
    EXPECT_EQ(After(2), "") << "it came down on a window";
    Input::Release(finger);
    EXPECT_EQ(After(2), "");

    // Also when the button goes while the finger is on it.
    finger = Input::Press(kButton);
    After();
    engine::Scene::DestroyNow(engine::Scene::Find("button"));
    After();
    Input::Release(finger);
    EXPECT_EQ(After(2), "");
    Input::Press({600, 667});
    EXPECT_EQ(After(), "press:right ");
}

TEST_F(SceneCameraTest, ListenersMayEndWhatTheyHearOf) {
    Make(false);
    // The test mustn't use camera once this has run. The exception shows that a failing listener
    // doesn't stop the frames.
    camera->onPress = [this](SceneObject* at, bool) {
        engine::Scene::DestroyNow(at);
        engine::Scene::DestroyNow(camera);
        throw std::runtime_error("odd");
    };
    Input::Press({100, 600});
    After(2);
    EXPECT_FALSE(engine::Scene::Find("left"));
}

}  // namespace
}  // namespace game
