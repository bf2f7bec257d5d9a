/*
 * Runs components through their whole life and compares the order of their callbacks with a
 * written trace. Witness adds a word to s_trace in each hook, and TakeTrace returns the words so
 * far and empties it, so each check covers what happened since the last. Frames moves a test clock
 * and lets hooks, delayed calls and steps run, which makes their order repeatable. Later tests let
 * callbacks destroy, move and create objects in the middle of such a frame and check that nothing
 * is left over.
 */
#include "engine_test.h"

#include "platform/engine/class_builder.h"
#include "platform/system/random.h"

namespace engine {
namespace {

std::string s_trace;

void Trace(const std::string& word) {
    s_trace += (s_trace.empty() ? "" : " ") + word;
}

std::string TakeTrace() {
    return std::exchange(s_trace, {});
}

// A described struct inside a component's list, so that copying has to find references below the
// top level.
struct Branch {
    Ref<Transform> place;
    std::string name;  // too large to lie in a value itself
};
void Describe(Class<Branch>& c) {
    c.Field("place", &Branch::place).Field("name", &Branch::name);
}

// Its mark goes in front of most words, so that several witnesses can be told apart in one trace.
// Name() in Destroyed also shows that the object can still be reached there.
struct Witness : Component {
    std::string mark = "a";
    std::vector<Ref<Transform>> friends;
    std::vector<Branch> branches;

    void Created() override { Trace(mark + ":created"); }
    void SwitchedOn() override { Trace(mark + ":on"); }
    void Started() override { Trace(mark + ":started"); }
    void Update() override { Trace(mark + ":update"); }
    void LateUpdate() override { Trace(mark + ":late"); }
    void SwitchedOff() override { Trace(mark + ":off"); }
    void Destroyed() override { Trace(mark + ":destroyed(" + Name() + ")"); }

    // Traces the first number when started and one more in each later frame. Count(1) gives "a1"
    // at once and "a!" a frame later.
    Step Count(int to) {
        for (int i = 1; i <= to; ++i) {
            Trace(mark + std::to_string(i));
            co_await NextFrame{};
        }
        Trace(mark + "!");
    }
    // Strings together the kinds of waiting: for another step, for the end of the frame and for a
    // time.
    Step Outer() {
        Trace("outer");
        co_await Count(1);
        Trace("between");
        co_await EndOfFrame{};
        Trace("end");
        co_await Seconds{1};
        Trace("second");
    }
    // Waits a frame before it throws, so the error arises long after the call and has to travel
    // through the co_await in Catching.
    Step Failing() {
        co_await NextFrame{};
        throw InputOutputError("broken");
    }
    Step Catching() {
        try {
            co_await Failing();
        } catch (const InputOutputError& error) {
            Trace(error.what());
        }
    }
    void Ping() { Trace("ping"); }
};

void Describe(Class<Witness>& c) {
    c.Base<Component>()
        .Field("mark", &Witness::mark)
        .Field("friends", &Witness::friends)
        .Field("branches", &Witness::branches)
        .Method("Ping", &Witness::Ping)
        .Method("Count", &Witness::Count);
}

class LifeTest : public EngineTest {
  protected:
    LifeTest() {
        DescribeAll<Branch, Witness>();
        // The trace is shared by all tests of the process and may hold words of an earlier one.
        s_trace.clear();
    }
};

TEST_F(LifeTest, HooksRunInTheirOrder) {
    SceneObject* object = SceneObject::Create("box");
    object->Add<Witness>();
    EXPECT_EQ(TakeTrace(), "a:created a:on");
    Frames(1);
    EXPECT_EQ(TakeTrace(), "a:started a:update a:late");
    object->SetActive(false);
    Frames(1);
    object->SetActive(true);
    EXPECT_EQ(TakeTrace(), "a:off a:on");
    Scene::Destroy(object);
    // Asking twice must not end the object twice. It stays alive until the coming frame is over,
    // so it gets one more update before it is switched off and destroyed.
    Scene::Destroy(object);
    Ref<SceneObject> ref = object;
    EXPECT_TRUE(ref);
    Frames(1);
    EXPECT_EQ(TakeTrace(), "a:update a:late a:off a:destroyed(box)");
    EXPECT_FALSE(ref);
}

TEST_F(LifeTest, WhatIsMadeAfterTheUpdatesStartsBeforeItIsDrawn) {
    auto* maker = SceneObject::Create("maker")->Add<Witness>();
    // Silences the maker's own updates. Delayed calls aren't held up by this.
    maker->SetEnabled(false);
    TakeTrace();
    maker->CallLater("make", 0, [] { SceneObject::Create("late")->Add<Witness>()->mark = "b"; });
    Frames(1);
    // The new component gets its mark after Add has returned, so its first two words still say
    // "a". It missed this frame's updates, but is started and gets its late update.
    EXPECT_EQ(TakeTrace(), "a:created a:on b:started b:late");
    Frames(1);
    EXPECT_EQ(TakeTrace(), "b:update b:late");
}

TEST_F(LifeTest, InactiveObjectsCreateTheirComponentsOnFirstActivation) {
    SceneObject* object = SceneObject::Create("box");
    object->SetActive(false);
    object->Add<Witness>();
    Frames(1);
    EXPECT_EQ(TakeTrace(), "");
    object->SetActive(true);
    EXPECT_EQ(TakeTrace(), "a:created a:on");

    // One whose members are called before is created then, and once.
    object->SetActive(false);
    auto* early = object->Add<Witness>();
    TakeTrace();
    // MakeReady runs Created at once despite the inactive object, and the second call finds the
    // work done. Switching the object on later just adds "on" for both components.
    EXPECT_TRUE(early->MakeReady() && early->MakeReady());
    Frames(1);
    EXPECT_EQ(TakeTrace(), "a:created");
    object->SetActive(true);
    EXPECT_EQ(TakeTrace(), "a:on a:on");
    // Components of templates don't come to life, so the answer is false and no hook runs.
    EXPECT_FALSE(Scene::CreateTemplate("template")->Add<Witness>()->MakeReady());
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(LifeTest, StepsRunTheirFirstPartAtOnceAndWaitForEachOther) {
    auto* witness = SceneObject::Create("box")->Add<Witness>();
    witness->SetEnabled(false);
    TakeTrace();
    StepHandle step = witness->Run(witness->Outer());
    // Run goes up to the first wait before it returns, and this includes the first part of the
    // inner step.
    EXPECT_EQ(TakeTrace(), "outer a1");
    Frames(1);
    // The inner step ends in the next frame, the outer one goes on without losing a frame, and the
    // end of that same frame follows.
    EXPECT_EQ(TakeTrace(), "a! between end");
    // The second of waiting isn't over after nine frames of the default length; the tenth
    // completes it.
    Frames(9);
    EXPECT_EQ(TakeTrace(), "");
    Frames(1);
    EXPECT_EQ(TakeTrace(), "second");
    EXPECT_FALSE(step.IsRunning());
    witness->Run(witness->Catching());
    Frames(1);
    EXPECT_EQ(TakeTrace(), "broken");
}

TEST_F(LifeTest, StepsEndWhenTheirObjectIsSwitchedOff) {
    auto* witness = SceneObject::Create("box")->Add<Witness>();
    witness->SetEnabled(false);
    // The argument lives just until the end of this statement, so RunNamed has to take the number
    // out before it returns.
    witness->RunNamed("Count", std::make_unique<Value>(9).get());
    StepHandle other = witness->Run(witness->Count(9));
    TakeTrace();
    witness->StopStep("Count");
    Frames(1);
    // Just the step started by name was stopped; the same method started through Run goes on.
    // Switching off the component had ended neither.
    EXPECT_EQ(TakeTrace(), "a2");
    witness->Owner().SetActive(false);
    EXPECT_FALSE(other.IsRunning());
    // Steps that ended with their object aren't taken up again when it returns.
    witness->Owner().SetActive(true);
    Frames(2);
    EXPECT_EQ(TakeTrace(), "");
    EXPECT_EQ(Steps::Count(), 0u);
}

TEST_F(LifeTest, DelayedCallsFollowGameTime) {
    auto* witness = SceneObject::Create("box")->Add<Witness>();
    witness->SetEnabled(false);
    TakeTrace();
    // The first call is due at 0.25 and the next ones 0.1 apart. The first two frames reach 0.2,
    // and the long one reaches 0.5, so the calls for 0.25, 0.35 and 0.45 all come in that frame.
    witness->CallLater("Ping", 0.25, 0.1);
    Frames(2);
    EXPECT_EQ(TakeTrace(), "");
    Frames(1, 0.3);
    EXPECT_EQ(TakeTrace(), "ping ping ping");
    // At scale 0 game time stands still, and so do the delayed calls.
    Time::SetScale(0);
    Frames(5);
    EXPECT_EQ(TakeTrace(), "");
    Time::SetScale(1);
    // A negative scale and one that is no number are ignored, so the scale stays at 1.
    for (const float no_scale : {-1.f, std::numeric_limits<float>::quiet_NaN()})
        Time::SetScale(no_scale);
    EXPECT_EQ(Time::Scale(), 1);
    witness->CancelCalls("Ping");
    Frames(5);
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(LifeTest, AFailingCallbackHarmsNobodyElse) {
    struct Thrower : Component {
        void Update() override { throw std::runtime_error("oops"); }
    };
    SceneObject::Create("a")->Add<Thrower>();
    int calls = 0;
    struct Counter : Component {
        int* calls;
        void Update() override { ++*calls; }
    };
    SceneObject::Create("b")->Add<Counter>()->calls = &calls;
    LogCapture log;
    Frames(3);
    EXPECT_EQ(calls, 3);
    // Three reports for three frames: a component that throws is called again in the next frame,
    // and the others still get their turn.
    EXPECT_EQ(log.Count("oops"), 3);
}

TEST_F(LifeTest, CopiesLeadTheirInnerReferencesToTheCopy) {
    SceneObject* tree = Scene::CreateTemplate("tree");
    SceneObject* leaf = Scene::CreateTemplate("leaf", &tree->GetTransform());
    SceneObject* outside = SceneObject::Create("outside");
    auto* witness = tree->Add<Witness>();
    witness->mark = "t";
    // One reference leads into the tree and one out of it. In the copy the first must lead to the
    // copied leaf, while the second stays as it is.
    witness->friends = {&leaf->GetTransform(), &outside->GetTransform()};
    witness->branches = {{&leaf->GetTransform(), "low"}};
    leaf->SetActive(false);
    EXPECT_EQ(TakeTrace(), "");
    SceneObject* copy = Scene::Instantiate(*tree, &outside->GetTransform());
    // The mark "t" is there before Created runs, so fields are copied first. The template itself
    // has traced nothing.
    EXPECT_EQ(TakeTrace(), "t:created t:on");
    EXPECT_EQ(copy->name, "tree");
    auto* copied = copy->Get<Witness>();
    EXPECT_EQ(copied->friends[0], copy->GetTransform().Find("leaf"));
    EXPECT_EQ(copied->friends[1], &outside->GetTransform());
    EXPECT_EQ(copied->branches[0].place, copied->friends[0]);
    EXPECT_EQ(copied->branches[0].name, "low");
    EXPECT_EQ(witness->branches[0].place, &leaf->GetTransform());
    // The leaf's own switch is copied too.
    EXPECT_FALSE(copied->friends[0]->Owner().IsActiveSelf());
    EXPECT_EQ(Scene::Find("outside/tree"), copy);
}

// Everything may happen inside everything: hooks that add, hide, move and destroy themselves and others.
struct Chaos : Component {
    static inline std::vector<Ref<SceneObject>> s_all;
    static inline int s_budget = 0;

    // s_all also keeps references to objects that are gone, so up to eight picks are tried before
    // giving up. The list must not be empty.
    static SceneObject* Any() {
        for (int i = 0; i < 8; ++i)
            if (SceneObject* found =
                    s_all[static_cast<size_t>(Random::Range(0, static_cast<int>(s_all.size())))].Get())
                return found;
        return nullptr;
    }
    void Act() {
        // Most actions run hooks, and the hooks act again. The budget ends this recursion, and
        // with it the whole test.
        if (--s_budget < 0) return;
        SceneObject* other = Any();
        if (!other) return;
        switch (Random::Range(0, 20)) {
            case 0:
                Scene::DestroyNow(other);
                break;
            case 1:
                // Act touches no member after the switch, since the component may be gone by then.
                Scene::DestroyNow(this);
                break;
            case 2:
                Scene::DestroyNow(&Owner());
                break;
            case 3:
                Scene::Destroy(other, 0.1 * Random::Range(0, 3));
                break;
            case 4:
                other->SetActive(!other->IsActiveSelf());
                break;
            case 5:
                Owner().SetActive(false);
                break;
            case 6:
                // An object can't hang below its own descendant, so such moves are left out.
                if (!other->GetTransform().IsChildOf(GetTransform()))
                    GetTransform().SetParent(&other->GetTransform());
                break;
            case 7:
                other->GetTransform().SetParent(nullptr, true);
                break;
            case 8:
            case 9:
                Spawn(&other->GetTransform());
                break;
            case 10:
                other->Add<Chaos>();
                break;
            case 11:
                Run(Walk());
                break;
            case 12:
                CallLater("Act", 0.1 * Random::Range(0, 3), Random::Range(0, 2) * 0.1);
                break;
            case 13:
                StopAllSteps();
                break;
            case 14:
                SetEnabled(!IsEnabled());
                break;
            case 15:
                CancelCalls();
                break;
            case 16:
                s_all.push_back(Scene::Instantiate(*other, &Owner().GetTransform()));
                break;
            case 17:
                other->SetTreeActive(Random::Range(0, 3) > 0);
                break;
            case 18:
                other->SendMessage("Act");
                break;
            case 19:
                Run(Follow(Run(Walk())));
                break;
        }
    }
    // Acts before and after each kind of waiting, so the component can end at any point where a
    // step is held up.
    Step Walk() {
        Act();
        co_await NextFrame{};
        Act();
        // The condition itself may change everything. It holds on the third try, or as soon as the
        // budget is used up.
        Until until{[this, tries = 0, limit = &s_budget]() mutable {
            Act();
            return ++tries > 2 || *limit <= 0;
        }};
        co_await until;
        co_await Rest();
        Act();
        co_await EndOfFrame{};
        Act();
    }
    Step Rest() {
        Act();
        co_await Seconds{0.1};
        Act();
    }
    // Waits for a step that may be stopped, or lose its component, in the meantime.
    Step Follow(StepHandle other) {
        co_await other;
        Act();
    }
    static void Spawn(Transform* parent) {
        SceneObject* object = SceneObject::Create("chaos", parent);
        // Listed before the component is added, because Created already acts and may pick or
        // destroy this very object.
        s_all.push_back(object);
        object->Add<Chaos>();
    }
    void Created() override { Act(); }
    void SwitchedOn() override { Act(); }
    void Started() override { Act(); }
    void Update() override { Act(); }
    void LateUpdate() override { Act(); }
    void SwitchedOff() override { Act(); }
    void Destroyed() override { Act(); }
};
void Describe(Class<Chaos>& c) {
    c.Base<Component>().Method("Act", &Chaos::Act);
}

TEST_F(LifeTest, AnythingMayBeDestroyedFromInsideAnything) {
    DescribeAll<Chaos>();
    Log::SetPrinted(LogLevel::Exception);
    LogCapture log;
    int busiest = 3000;
    for (uint64_t seed = 0; seed < 300; ++seed) {
        // Each seed gives the same sequence of actions again, so the seed named in a failure is
        // enough to repeat it.
        Random::Seed(seed);
        Chaos::s_all.clear();
        Chaos::s_budget = 3000;
        // All twelve objects exist before the first component is added, so its first action
        // already has others to meet. That action may destroy some, hence the check in the second
        // loop.
        for (int i = 0; i < 12; ++i) {
            SceneObject* object = SceneObject::Create("chaos");
            Chaos::s_all.push_back(object);
        }
        for (int i = 0; i < 12; ++i)
            if (SceneObject* object = Chaos::s_all[static_cast<size_t>(i)].Get()) object->Add<Chaos>();
        for (int i = 0; i < 30; ++i) {
            Chaos::Spawn(nullptr);
            Frames(1);
        }
        busiest = std::min(busiest, Chaos::s_budget);
        // With no budget left the hooks that Clear calls do nothing, so what remains afterwards
        // would be a leftover of the engine.
        Chaos::s_budget = 0;
        Scene::Clear();
        ASSERT_EQ(Steps::Count(), 0u) << seed;
    }
    Log::SetPrinted(LogLevel::Info);
    EXPECT_EQ(log.Text(), "");
    // At least one seed must have used more than 500 actions; otherwise the test would pass with
    // hardly anything happening.
    EXPECT_LT(busiest, 2500);
}

// What ends belongs to nobody any more: callbacks can't bring it back or hang more below it for ever.
TEST_F(LifeTest, EndingsComeToAnEnd) {
    // Tries each way of living on: a new child below the dying object that would do the same
    // again, another object beside it, switching itself on and moving to the top.
    struct Phoenix : Component {
        void Destroyed() override {
            SceneObject* again = SceneObject::Create("again", &GetTransform());
            again->Add<Phoenix>();
            Scene::Destroy(SceneObject::Create("ash"));
            Scene::Destroy(again);
            Owner().SetActive(true);
            GetTransform().SetParent(nullptr);
        }
    };
    SceneObject* top = SceneObject::Create("top");
    SceneObject* nest = SceneObject::Create("nest", &top->GetTransform());
    nest->Add<Phoenix>();
    Scene::DestroyNow(top);
    Frames(1);
    EXPECT_TRUE(Scene::Roots().empty());

    Transform* below = nullptr;
    // A tree has a greatest depth, which is reached long before a million. The assignment is
    // skipped when Create throws, so below stays at the deepest object made.
    EXPECT_THROW(
        for (int i = 0; i < 1'000'000; ++i) below = &SceneObject::Create("deeper", below)->GetTransform(),
        ArgumentError);
    SceneObject* other = SceneObject::Create("other");
    SceneObject::Create("child", &other->GetTransform());
    // The limit also holds for trees that are moved or copied there, not just for single new
    // objects.
    EXPECT_THROW(other->GetTransform().SetParent(below), ArgumentError);
    EXPECT_THROW(Scene::Instantiate(*other, below), ArgumentError);
    // The first root is the deep chain; a tree of the greatest depth must also be destroyed
    // without trouble.
    Scene::DestroyNow(Scene::Roots().front());
}

// Nothing of a component goes on behind its last callbacks.
TEST_F(LifeTest, WhatHasEndedStaysEnded) {
    // Switches itself off and on inside its last hooks and destroys its helper from its
    // destructor, which may run in the middle of the engine's own clearing up.
    struct Stubborn : Component {
        Ref<Component> helper;
        ~Stubborn() override { Scene::DestroyNow(helper.Get()); }
        void Update() override { Trace("update"); }
        void SwitchedOff() override {
            SetEnabled(false);
            SetEnabled(true);
        }
        void Destroyed() override { SwitchedOff(); }
        Step First() {
            co_await NextFrame{};
            Trace("first");
        }
        Step Second(StepHandle other) {
            co_await other;
            Trace("second");
        }
    };
    SceneObject* object = SceneObject::Create("box");
    auto* stubborn = object->Add<Stubborn>();
    stubborn->helper = SceneObject::Create("helper")->Add<Stubborn>();
    Frames(1);
    TakeTrace();
    // The second step waits for the first, which waits for the next frame. Neither may go on once
    // the component has ended, so their words must be missing from the trace.
    stubborn->Run(stubborn->Second(stubborn->Run(stubborn->First())));
    struct Ender : Component {
        Ref<Component> other;
        // Runs before the updates of the frame, so the destroyed component gets none.
        void Started() override { Scene::DestroyNow(other.Get()); }
    };
    SceneObject::Create("ender")->Add<Ender>()->other = stubborn;
    Frames(1);
    EXPECT_EQ(TakeTrace(), "update");  // the helper's
    Frames(2);
    // The helper went with the component that held it, so its updates have stopped as well.
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(LifeTest, ChildrenCanBeDestroyedOneByOneWhileTheirParentEnds) {
    struct Tidy : Component {
        int left = 0;
        void Destroyed() override {
            // The limit of 9 keeps the loop from running on if a destroyed child still counted as
            // one.
            for (left = 9; left > 0 && GetTransform().ChildCount() > 0; --left)
                Scene::DestroyNow(&GetTransform().GetChild(0)->Owner());
            Trace(std::to_string(left));
        }
    };
    SceneObject* top = SceneObject::Create("top");
    top->Add<Tidy>();
    for (const char* name : {"a", "b"}) {
        SceneObject* child = SceneObject::Create(name, &top->GetTransform());
        child->Add<Witness>()->mark = name;
        SceneObject::Create("below", &child->GetTransform())->Add<Tidy>();
    }
    TakeTrace();
    Scene::DestroyNow(top);
    // The whole tree is switched off first, then the parent's Destroyed runs before the
    // children's. A "below" without children traces the full 9; the top has destroyed two and is
    // left with 7.
    EXPECT_EQ(TakeTrace(), "a:off b:off a:destroyed(a) 9 b:destroyed(b) 9 7");
}

TEST_F(LifeTest, AFailingMessageReachesTheOthersAllTheSame) {
    struct Thrower : Component {
        void Ping() { throw std::runtime_error("oops"); }
    };
    // A static, so the class is described once however often the test is repeated in this process.
    static const bool described = (Class<Thrower>().Base<Component>().Method("Ping", &Thrower::Ping), true);
    EXPECT_TRUE(described);
    SceneObject* object = SceneObject::Create("box");
    object->Add<Thrower>();
    object->Add<Witness>();
    TakeTrace();
    LogCapture log;
    object->SendMessage("Ping");
    EXPECT_EQ(TakeTrace(), "ping");
    EXPECT_EQ(log.Count("oops"), 1);
}

TEST_F(LifeTest, PartsOfTemplatesThatMoveIntoTheSceneComeToLife) {
    SceneObject* hidden = SceneObject::Create("hidden");
    hidden->SetActive(false);
    SceneObject* tree = Scene::CreateTemplate("tree");
    SceneObject* leaf = Scene::CreateTemplate("leaf", &tree->GetTransform());
    leaf->Add<Witness>();
    // Under an inactive object of the scene nothing is created yet. The leaf comes to life when it
    // moves to the top, where no inactive parent holds it back.
    tree->GetTransform().SetParent(&hidden->GetTransform());
    leaf->GetTransform().SetParent(nullptr);
    EXPECT_EQ(TakeTrace(), "a:created a:on");
    EXPECT_EQ(Scene::Find("leaf"), leaf);
}

TEST_F(LifeTest, ReferencesNeverReviveInAUsedSlot) {
    Ref<SceneObject> first = SceneObject::Create("first");
    int slot = first->InstanceId();
    Scene::DestroyNow(first.Get());
    Frames(1);
    SceneObject* second = SceneObject::Create("second");
    // The number is used again, so a number alone doesn't tell two objects apart. The old
    // reference must stay empty even though its slot is filled.
    EXPECT_EQ(second->InstanceId(), slot);
    EXPECT_FALSE(first);
    EXPECT_EQ(first, Ref<SceneObject>());
}

TEST_F(LifeTest, FramesOfAFixedLengthPassTheSameWayHoweverLongTheyTake) {
    const int64_t date = Time::UnixMilliseconds();
    Time::SetFrameStep(0.05);
    // Three frames of two outside seconds each count as 0.05, which gives 0.15 on the game's
    // clocks and 150 milliseconds on the date. OutsideSeconds alone shows the real 6.
    Frames(3, 2);
    EXPECT_NEAR(Time::Now(), 0.15, 1e-6);
    EXPECT_NEAR(Time::UnscaledNow(), 0.15, 1e-6);
    EXPECT_NEAR(Time::RealSinceStart(), 0.15, 1e-6);
    EXPECT_EQ(Time::UnixMilliseconds() - date, 150);
    EXPECT_NEAR(Time::OutsideSeconds(), 6, 1e-6);
    Time::SetFrameStep(0);
    // Without the fixed step the date returns to the outside clock, while game time goes on from
    // 0.15 and gains the next frame's 2 seconds.
    EXPECT_EQ(Time::UnixMilliseconds() - date, 6000);
    Frames(1, 2);
    EXPECT_NEAR(Time::Now(), 2.15, 1e-6);
    EXPECT_NEAR(Time::RealSinceStart(), 2.15, 1e-6);

    // Replays begin alike, whatever was before.
    std::string clocks[2];
    for (std::string& reading : clocks) {
        Time::SetDriver(&clock);
        Time::SetFrameStep(0);
        // One frame passes before the first replay and five before the second, so the two start
        // from different times and frame counts.
        Frames(&reading == clocks ? 1 : 5, 3.3);
        Time::StartReplay(1.0 / 30);
        Frames(10, 0.7);
        reading = std::to_string(Time::Now()) + " " + std::to_string(Time::RealSinceStart()) + " " +
                  std::to_string(Time::UnixMilliseconds()) + " " + std::to_string(Time::FrameCount());
    }
    EXPECT_EQ(clocks[0], clocks[1]);
}

TEST(ValueTest, APartOfAValueCanTakeItsPlace) {
    Value value = Table{{"a", List{1, "x"}}};
    // The new content lies inside the old, so assignment has to take it out before it lets the old
    // go. The table becomes its list, and the list its second entry.
    value = value.RawTable()["a"];
    value = value.RawList()[1];
    EXPECT_EQ(value.As<std::string>(), "x");
}

}  // namespace
}  // namespace engine
