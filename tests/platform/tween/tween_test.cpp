/*
 * Lets tweens run over frames of a tenth of a second and compares the values they leave with ones
 * worked out by hand. Some tests tween the fixture's own value through callbacks and count the
 * completions; others move transforms or a component's member. Several effects may work on one
 * value at once, so the later tests check which one wins, what counts as the value at rest, and
 * what callbacks may start or stop meanwhile.
 */
#include "platform/tween/tween.h"

#include "engine_test.h"
#include "platform/engine/scene.h"

namespace engine {
namespace {

class TweenTest : public EngineTest {
  protected:
    TweenTest() { DescribeTween(); }
    // The callbacks of Start hold this fixture, and some tests leave tweens running, so these must
    // go before its members do.
    ~TweenTest() override { Tween::KillAll(); }
    Tween Start(float end = 1, float duration = 1) {
        return Tween::To<float>([this] { return value; }, [this](float now) { value = now; }, end, duration)
            .SetEase(Ease::Linear)
            .OnComplete([this] { ++completed; });
    }
    float value = 0;
    int completed = 0;
};

TEST_F(TweenTest, EasesBeginAndEndWhereTheyShould) {
    for (int i = 0; i <= static_cast<int>(Ease::InOutBounce); ++i) {
        auto ease = static_cast<Ease>(i);
        EXPECT_NEAR(Evaluate(ease, 0), 0, 1e-3) << i;
        EXPECT_NEAR(Evaluate(ease, 1), 1, 1e-3) << i;
        // From 2 on the eases come in threes, and the third of each, 4, 7, 10 and so on, is
        // symmetric: half the time gives half the way.
        if (i > 1 && (i - 2) % 3 == 2) {
            EXPECT_NEAR(Evaluate(ease, 0.5f), 0.5f, 1e-3) << i;
        }
    }
    struct {
        int ease;
        float at_quarter;
    } cases[] = {{0, 0.4375f}, {1, 0.25f},   {2, 0.0761f},  {5, 0.0625f},  {6, 0.4375f},
                 {7, 0.125f},  {8, 0.0156f}, {27, 0.8174f}, {30, 0.4727f}, {99, 0.4375f}};
    for (const auto& item : cases)
        EXPECT_NEAR(Evaluate(static_cast<Ease>(item.ease), 0.25f), item.at_quarter, 1e-3) << item.ease;
}

TEST_F(TweenTest, RunsFromWhereTheValueIsWhenItBegins) {
    Tween tween = Start(3, 1).SetDelay(0.2f);
    // Set before the delay is over, so the tween starts from 1 and half a second later is at 1 + 2
    // * 0.5 = 2. A start from 0 would give 1.5.
    value = 1;
    Frames(2);
    EXPECT_NEAR(value, 1, 1e-5);
    Frames(5);
    EXPECT_NEAR(value, 2, 1e-5);
    Time::SetScale(0);
    Frames(5);
    EXPECT_NEAR(value, 2, 1e-5);
    EXPECT_TRUE(tween.IsPlaying());
    tween.SetIgnoreTimeScale();
    Frames(5);
    EXPECT_EQ(value, 3);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(tween.IsPlaying());

    // The handle of a tween that is over reaches no other one.
    Tween next = Start(0, 1);
    Frames(1);
    Start(0, 1);
    tween.OnComplete([this] { completed += 100; }).SetLoops(-1).Kill();
    tween.Complete();
    EXPECT_TRUE(next.IsPlaying());
    EXPECT_EQ(completed, 1);
}

TEST_F(TweenTest, EndsInManyWays) {
    for (float duration : {0.0f, NAN, INFINITY, -1.0f}) {
        Start(value + 1, duration);
        EXPECT_EQ(completed, 0) << "not inside the call";
        Frames(1);
        EXPECT_EQ(std::exchange(completed, 0), 1) << duration;
    }
    EXPECT_EQ(value, 4);

    Start(8, 1).Complete();
    EXPECT_EQ(value, 8);
    EXPECT_EQ(std::exchange(completed, 0), 1);

    int replaced = 0;
    value = 0;
    // This callback replaces the one that Start set. After 0.5 seconds the second loop of 0.4 is a
    // quarter done, hence 0.25.
    Start(1, 0.4f).SetLoops(2).OnComplete([&] { ++replaced; });
    Frames(5);
    EXPECT_NEAR(value, 0.25, 1e-4);
    Frames(5);
    EXPECT_EQ(value, 1);
    EXPECT_EQ(replaced, 1);
    EXPECT_EQ(completed, 0);

    Tween self = Start(2, 1);
    self.OnUpdate([&] {
        if (value > 1.45f) self.Kill();
    });
    Frames(20);
    EXPECT_NEAR(value, 1.5f, 1e-4);
    EXPECT_EQ(completed, 0);

    // Completed by its own callback it ends once.
    Tween hasty = Start(5, 1);
    hasty.OnUpdate([&] { hasty.Complete(); });
    Frames(3);
    EXPECT_EQ(value, 5);
    EXPECT_EQ(std::exchange(completed, 0), 1);

    LogCapture log;
    Tween::FromTo<float>(
        0, 1, [](float) { throw std::runtime_error("oops"); }, 1);
    // One message in five frames: a tween whose setter throws is not run again.
    Frames(5);
    EXPECT_EQ(log.Count("oops"), 1);
}

TEST_F(TweenTest, BelongsToItsTarget) {
    Transform& first = SceneObject::Create("first")->GetTransform();
    Transform& second = SceneObject::Create("second")->GetTransform();
    auto count = [this] { ++completed; };
    Tween::MoveLocal(&first, {10, 0}, 1).OnComplete(count);
    Tween::Scale(&first, {2, 2, 2}, 1).OnComplete(count);
    Tween other = Tween::MoveLocal(&second, {10, 0}, 1).SetEase(Ease::Linear).OnComplete(count);
    Frames(5);
    EXPECT_EQ(Tween::Kill(&first), 2);
    EXPECT_NEAR(second.LocalPosition().x, 5, 1e-4);
    Scene::Destroy(&second.Owner());
    Frames(2);
    EXPECT_FALSE(other.IsPlaying());
    EXPECT_EQ(completed, 0);
}

TEST_F(TweenTest, TurnsGoTheShortWayAndAnglesEachByItself) {
    Transform& body = SceneObject::Create("body")->GetTransform();
    body.SetAngles({0, 10, 0});
    // From 10 to 330 the short way is 40 degrees back, so half of it leads to -10, that is 350.
    // The angles below go from 0 to 340 as plain numbers and pass 170.
    Tween::Rotate(&body, Quaternion::Euler(0, 330, 0), 1).SetEase(Ease::Linear);
    Frames(5);
    EXPECT_NEAR(body.Angles().y, 350, 0.1);
    Frames(6);
    body.SetAngles({});
    Tween::LocalAngles(&body, {0, 340, 0}, 1).SetEase(Ease::Linear);
    Frames(5);
    EXPECT_NEAR(body.Angles().y, 170, 0.1);
}

TEST_F(TweenTest, AShakeEndsWhereItBegan) {
    Transform& body = SceneObject::Create("body")->GetTransform();
    body.SetLocalPosition({1, 2, 3});
    Tween::ShakePosition(&body, 1, {15, 5, 0}, 20);
    float widest = 0;
    // Nine steps of 0.09 come to 0.81 seconds, so the shake is still going on throughout. Its
    // strength of 0 along z must leave that number exactly as it was.
    for (int i = 0; i < 9; ++i) {
        Frames(1, 0.09);
        widest = std::max(widest, std::fabs(body.LocalPosition().x - 1));
        EXPECT_EQ(body.LocalPosition().z, 3);
    }
    EXPECT_GT(widest, 1);
    EXPECT_LE(widest, 15);
    Frames(3);
    EXPECT_EQ(body.LocalPosition(), Vector3(1, 2, 3));
}

TEST_F(TweenTest, CallbacksMayStartTweens) {
    int rounds = 0;
    // A tween begun by a callback first runs in the next frame, so three frames add three rounds
    // to the first one, giving 4. The fifth round starts nothing.
    std::function<void()> again = [&] {
        if (++rounds < 5) Start(0, 0).OnComplete(again);
    };
    again();
    Frames(3);
    EXPECT_EQ(rounds, 4);
    Frames(3);
    EXPECT_EQ(rounds, 5);
}

TEST_F(TweenTest, WhatIsOnItsWayIsNotTakenForWhatIsAtRest) {
    SceneObject* object = SceneObject::Create("icon");
    Transform& place = object->GetTransform();
    const auto copy_at = [&] { return Scene::Instantiate(*object)->GetTransform().LocalPosition(); };
    const Vector3 home(10, 0), goal(20, 0), elsewhere(0, 50);
    place.SetLocalPosition(home);

    // Two shakes, the first stopped, the object copied and moved meanwhile.
    Tween first = Tween::ShakePosition(&place, 1, {30, 30}, 10);
    Frames(3);
    ASSERT_NE(place.LocalPosition(), home);
    // The second shake begins while the first holds the object away from home; the place at rest
    // must still be home.
    Tween::ShakePosition(&place, 0.5f, {30, 30}, 10);
    Frames(1);
    EXPECT_EQ(AtRest(place, kLocalPosition), home);
    EXPECT_EQ(copy_at(), home);
    first.Kill();
    place.SetLocalPosition(elsewhere);
    Frames(7);
    EXPECT_EQ(place.LocalPosition(), elsewhere);
    Tween killed = Tween::ShakePosition(&place, 1, {30, 30}, 10);
    Frames(3);
    killed.Kill();
    EXPECT_EQ(place.LocalPosition(), elsewhere);

    // The newer of two moves takes over, and the older still says when its time is over.
    Tween::MoveLocal(&place, home, 1).OnComplete([this] { ++completed; });
    Frames(2);
    // The older move lasts 1 second, the newer one ends at 0.2 + 0.3. After 12 frames both are
    // over, and the older has not pulled the object back to home.
    Tween::MoveLocal(&place, goal, 0.3f);
    Frames(1);
    EXPECT_EQ(AtRest(place, kLocalPosition), goal);
    EXPECT_EQ(copy_at(), goal);
    Frames(9);
    EXPECT_EQ(place.LocalPosition(), goal);
    EXPECT_EQ(completed, 1);

    // What is used again is left alone by the effects of its former life, also by an endless one.
    Tween::MoveLocal(&place, home, 0.5f).SetLoops(-1);
    Frames(2);
    Tween::MoveLocal(&place, elsewhere, 0.2f);
    Frames(4);
    // The endless move goes on after the newer one is over, so the object does not stay at
    // elsewhere. Settle returns it to goal, where it stood before the endless move.
    EXPECT_NE(place.LocalPosition(), elsewhere);
    Motion::Settle(*object);
    EXPECT_EQ(place.LocalPosition(), goal);
    Frames(2);
    EXPECT_EQ(place.LocalPosition(), goal);
}

// Members may tell others of their change, and these begin effects of their own.
TEST_F(TweenTest, WhatIsPutAtRestMayBeginAnew) {
    struct Bar : Component {
        float value = 0;
        std::function<void()> changed;
        void Set(float to) {
            value = to;
            // Emptied before the call, because the tweens begun there set this value again and
            // would otherwise tell anew.
            if (const auto tell = std::exchange(changed, nullptr)) tell();
        }
    };
    const Member<Bar, float> length{"length", [](Bar& bar) { return bar.value; },
                                    [](Bar& bar, float value) { bar.Set(value); }};
    auto* bar = SceneObject::Create("bar")->Add<Bar>();
    Tween::To(bar, length, 5, 1);
    Frames(2);
    // Runs inside Settle, while the tween being settled is killed and five others are added.
    // Settle leaves 5, the end of the first, and the new ones still run on to 9.
    bar->changed = [&] {
        Tween::Kill(bar);
        for (int i = 0; i < 5; ++i)
            Tween::To(bar, length, 9, 0.2f);
    };
    Motion::Settle(bar->Owner());
    EXPECT_EQ(bar->value, 5);
    Frames(4);
    EXPECT_EQ(bar->value, 9);
}

}  // namespace
}  // namespace engine
