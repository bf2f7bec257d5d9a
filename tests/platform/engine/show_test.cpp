/*
 * Checks what a scene shows and plays: materials, sounds, animations and particles. Each test
 * builds its objects and clips by hand, lets frames pass and compares the state with figures
 * worked out from the clip lengths, counting a frame as 0.1 seconds. The animator tests share a
 * fixture with a small state machine and a component that records the events it receives. Several
 * of them replace that controller with one of their own, to see how animated values return to
 * rest.
 */
#include "engine_test.h"

#include "platform/drawing/particle_system.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/engine/audio.h"
#include "platform/engine/camera.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/motion.h"

namespace engine {
namespace {

using RendererTest = EngineTest;

TEST_F(RendererTest, MaterialsAreSharedUntilOneRendererAsksForItsOwn) {
    auto* stone = Scene::Make<Material>();
    stone->Set("_Opacity", 0.5);
    auto* first = SceneObject::Create("first")->Add<MeshRenderer>();
    auto* second = SceneObject::Create("second")->Add<MeshRenderer>();
    first->SetMaterial(stone);
    second->SetMaterial(stone);
    // Asking for the material gives this renderer a copy of its own; asking again returns the same
    // copy. The second renderer stays with the stone.
    Ref<Material> own = first->GetMaterial();
    EXPECT_EQ(first->GetMaterial(), own.Get());
    EXPECT_EQ(first->SharedMaterial(), own.Get());
    own->Set("_Opacity", 1);
    EXPECT_EQ(second->SharedMaterial()->Get<float>("_Opacity"), 0.5f);

    // A copy of the object looks the same, also when the first one is gone, and changes by itself.
    auto* renderer = Scene::Instantiate(first->Owner())->Get<Renderer>();
    EXPECT_NE(renderer->SharedMaterial(), own.Get());
    // The copied object already has a material to itself, so asking for it makes no further one.
    EXPECT_EQ(renderer->SharedMaterial(), renderer->GetMaterial());
    own->Set("_Opacity", 0);
    Scene::DestroyNow(&first->Owner());
    Frames(2);
    // A Ref does not keep its material alive: it turns false once the last renderer using it is
    // gone.
    EXPECT_FALSE(own) << "nobody uses it";
    EXPECT_EQ(renderer->SharedMaterial()->Get<float>("_Opacity"), 1);
    renderer->SetMaterial(nullptr);
    EXPECT_EQ(renderer->GetMaterial(), nullptr);
    EXPECT_TRUE(renderer->GetMaterials().empty());
    EXPECT_EQ(second->SharedMaterial(), stone);
}

TEST_F(RendererTest, BlocksReadOnlyTheirOwnValues) {
    auto* renderer = SceneObject::Create("box")->Add<MeshRenderer>();
    renderer->SetMaterial(Scene::Make<Material>());
    renderer->GetMaterial()->Set("_Opacity", 1);
    MaterialPropertyBlock block = renderer->GetPropertyBlock();
    // The material holds 1, but the block knows only what was set in it and answers with zero for
    // the rest.
    EXPECT_EQ(block.Get<float>("_Opacity"), 0);
    EXPECT_EQ(block.Get<Color>("_TintColor"), (Color{0, 0, 0, 0}));
    block.Set("_Opacity", 0.25);
    // The block is a separate value: changes to it reach the renderer only when it is handed back.
    EXPECT_TRUE(renderer->GetPropertyBlock().IsEmpty());
    renderer->SetPropertyBlock(block);
    EXPECT_EQ(renderer->GetPropertyBlock().Get<float>("_Opacity"), 0.25f);
    EXPECT_EQ(renderer->SharedMaterial()->Get<float>("_Opacity"), 1);
}

using AudioTest = EngineTest;

TEST_F(AudioTest, SoundsEndByThemselvesInRealTime) {
    auto* clip = Scene::Make<AudioClip>();
    clip->length = 1;
    auto* source = SceneObject::Create("speaker")->Add<AudioSource>();
    source->Play();
    EXPECT_FALSE(source->IsPlaying()) << "no clip";
    source->clip = clip;
    source->Play();
    // Stopped game time does not stop the sound, which has played 0.9 of its 1 second after nine
    // frames.
    Time::SetScale(0);
    Frames(9);
    EXPECT_TRUE(source->IsPlaying());
    Loop::Pause(true);
    // Paused frames do not count. If they did, the sound would be over by now.
    Frames(9);
    EXPECT_TRUE(source->IsPlaying());
    Loop::Pause(false);
    Frames(2);
    EXPECT_FALSE(source->IsPlaying());

    source->loop = true;
    source->SetVolume(3);
    EXPECT_EQ(source->Volume(), 1);
    source->Play();
    Frames(25);
    EXPECT_TRUE(source->IsPlaying());
    // 25 frames are 2.5 seconds, which is 0.5 seconds into the third round of the loop.
    EXPECT_NEAR(source->PlayedSeconds(), 0.5, 1e-4);
    // Hiding the object ends the sound for good; showing it again does not resume it.
    source->Owner().SetActive(false);
    source->Owner().SetActive(true);
    EXPECT_FALSE(source->IsPlaying());
}

struct Listener : Component {
    std::string heard;
    void Step(std::string_view text) { heard += text; }
};
void Describe(Class<Listener>& c) {
    c.Base<Component>().Method("Step", &Listener::Step);
}

// Sets up an actor that starts in idle, goes to jump on the trigger "go" and from there to end
// without one. The events of the clips call Step on the listener, whose text shows which events
// came and in what order.
class AnimatorTest : public EngineTest {
  protected:
    AnimatorTest() {
        // The events call Step by its name, so the listener has to be described.
        DescribeAll<Listener>();
        auto* controller = Scene::Make<AnimatorController>();
        auto clip = [](float length, bool loop, std::vector<AnimationEvent> events) {
            auto* made = Scene::Make<AnimationClip>();
            made->length = length;
            made->loop = loop;
            made->events = std::move(events);
            return made;
        };
        // The event of jump lies exactly at the end of its clip, where it is most easily missed.
        controller->states = {{"idle", clip(1, true, {{0, "Step", "i"}, {0.45f, "Step", "d"}})},
                              {"jump", clip(0.5f, false, {{0.5f, "Step", "!"}})},
                              {"end", clip(2, false, {})}};
        controller->transitions = {{"", "jump", "go"}, {"jump", "end", ""}};
        controller->parameters = {{"go", 0, true}, {"idle_speed", 1, false}};
        animator = SceneObject::Create("actor")->Add<Animator>();
        listener = animator->Owner().Add<Listener>();
        animator->SetController(controller);
    }
    Animator* animator;
    Listener* listener;
};

TEST_F(AnimatorTest, StatesRunAndFollowEachOther) {
    EXPECT_TRUE(animator->IsInState("Base Layer.idle"));
    Frames(15);
    // In 1.5 seconds the one-second loop passes "i" at 0 and 1 and "d" at 0.45 and 1.45. The
    // exchange empties the record for the next check.
    EXPECT_EQ(std::exchange(listener->heard, {}), "idid");
    EXPECT_NEAR(animator->NormalizedTime(), 1.5, 1e-4);
    // At speed 0 idle stands still, so the time stays at 1.5; the unknown names below must change
    // nothing.
    animator->SetFloat("idle_speed", 0);
    animator->SetTrigger("unknown");
    animator->Play("unknown");
    Frames(5);
    EXPECT_NEAR(animator->NormalizedTime(), 1.5, 1e-4);

    animator->SetTrigger("go");
    Frames(3);
    EXPECT_EQ(animator->StateName(), "jump");
    // Six frames are more than the 0.5 seconds of jump, so end has followed by itself.
    Frames(3);
    EXPECT_EQ(animator->StateName(), "end");
    EXPECT_EQ(listener->heard, "!");
    Frames(30);
    EXPECT_EQ(animator->StateName(), "end");
    // The clip lasts 2 seconds and does not loop, so after 3 seconds its time rests at 1.
    EXPECT_EQ(animator->NormalizedTime(), 1);
    animator->SetTrigger("go");
    // Hiding returns to the first state at once and drops the waiting trigger, while the float
    // keeps its value.
    animator->Owner().SetActive(false);
    EXPECT_EQ(animator->StateName(), "idle");
    animator->Owner().SetActive(true);
    Frames(1);
    EXPECT_EQ(animator->StateName(), "idle") << "it begins anew, without the old trigger";
    EXPECT_EQ(animator->GetFloat("idle_speed"), 0);
    animator->Owner().SetActive(false);
    // A trigger set while the object is hidden is kept, unlike one set before hiding.
    animator->SetTrigger("go");
    animator->Owner().SetActive(true);
    Frames(1);
    EXPECT_EQ(animator->StateName(), "jump");
}

TEST_F(AnimatorTest, ClipsMoveWhatTheyNameBeforeLateUpdates) {
    struct Follower : Component {
        float seen = 0;
        Ref<Transform> arm;
        // Reads the arm after the animator has moved it in the same frame; the value of the frame
        // before would be 4 instead of 5.
        void LateUpdate() override { seen = arm->LocalPosition().y; }
    };
    SceneObject* arm = SceneObject::Create("arm", &animator->GetTransform());
    auto* follower = SceneObject::Create("follower")->Add<Follower>();
    follower->arm = &arm->GetTransform();
    auto* camera = arm->Add<Camera>();
    auto* clip = Scene::Make<AnimationClip>();
    clip->length = 1;
    // Halfway through, the height is 5 and the field of view 25. The last two tracks name a field
    // and a child that do not exist and must be passed over.
    clip->tracks = {{"arm", "", "localPosition.y", AnimationCurve::Linear(0, 0, 1, 10)},
                    {"arm", "Camera", "fieldOfView", AnimationCurve::Linear(0, 20, 1, 30)},
                    {"arm", "Camera", "noSuchField", AnimationCurve::Linear(0, 0, 1, 1)},
                    {"leg", "", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 1)}};
    auto* controller = Scene::Make<AnimatorController>();
    controller->states = {{"wave", clip}};
    arm->GetTransform().SetLocalX(3);
    animator->SetController(controller);
    Frames(5);
    EXPECT_NEAR(follower->seen, 5, 1e-3);
    EXPECT_NEAR(camera->fieldOfView, 25, 1e-3);
    EXPECT_EQ(arm->GetTransform().LocalPosition().x, 3);
    // Copied or hidden on its way it is at rest, but for what others have set.
    SceneObject* copy = Scene::Instantiate(animator->Owner());
    // The copy is made while the arm is raised, yet it starts with the height at rest, 0, and the
    // x of 3 that no track touches.
    EXPECT_EQ(copy->GetTransform().Find("arm")->LocalPosition(), Vector3(3, 0));
    // A value set from outside during the clip belongs to whoever set it, so hiding restores the
    // height but leaves this one.
    camera->fieldOfView = 70;
    animator->Owner().SetActive(false);
    EXPECT_EQ(arm->GetTransform().LocalPosition(), Vector3(3, 0));
    EXPECT_EQ(camera->fieldOfView, 70);
    animator->Owner().SetActive(true);
    Scene::DestroyNow(arm);
    // The follower reads the arm in each late update and must stop now that the arm is destroyed.
    // The animator runs on without it.
    follower->SetEnabled(false);
    Frames(1);
}

TEST_F(AnimatorTest, WhatMovementsBentIsAtRestWhenOthersFollow) {
    auto* press = Scene::Make<AnimationClip>();
    press->length = 1;
    // Halfway between 0.5 and 2 the width is 1.25, which begin checks after five frames.
    press->tracks = {{"", "", "localScale.x", AnimationCurve::Linear(0, 0.5f, 1, 2)}};
    auto* controller = Scene::Make<AnimatorController>();
    controller->states = {{"rest", nullptr}, {"press", press}};
    Transform& place = animator->GetTransform();
    const auto width = [&] { return place.LocalScale().x; };
    animator->SetController(controller);
    const auto begin = [&] {
        animator->Play("press");
        Frames(5);
        EXPECT_NEAR(width(), 1.25, 1e-3);
    };
    begin();
    // Leaving the clip halfway gives back the width from before it. Taking the controller away,
    // further down, does the same.
    animator->Play("rest");
    Frames(1);
    EXPECT_EQ(width(), 1);
    begin();
    animator->SetController(nullptr);
    EXPECT_EQ(width(), 1);

    // Played to its end it stays so, until the object is hidden. Pressed while it grew, it rests at full
    // size.
    animator->SetController(controller);
    {
        place.SetLocalScale({0.1f, 0.1f, 0.1f});
        // The growth runs towards full size while the clip holds the width. Hiding later gives 1
        // and not 0.1, so the width at rest follows the growth, not the size at the moment of
        // pressing.
        MotionOf<Transform, Vector3> growth(&place, kLocalScale, Vector3::One());
        begin();
    }
    Frames(10);
    animator->Play("rest");
    Frames(2);
    EXPECT_EQ(width(), 2);
    animator->Owner().SetActive(false);
    EXPECT_EQ(width(), 1);

    // A size that it is given while it is pressed is its own from then on.
    animator->Owner().SetActive(true);
    begin();
    place.SetLocalScale({3, 3, 3});
    Frames(2);
    animator->Owner().SetActive(false);
    EXPECT_EQ(width(), 3);

    // Leaving a loop resets what the loop moves, and nothing that an earlier clip has posed.
    auto* glow = Scene::Make<AnimationClip>();
    glow->length = 1;
    glow->loop = true;
    glow->tracks = {{"", "", "localScale.y", AnimationCurve::Linear(0, 5, 1, 6)}};
    controller->states.push_back({"glow", glow});
    animator->Owner().SetActive(true);
    // Press is played to its end and leaves the width at 2. Glow loops, so leaving it gives the
    // height back its 3.
    for (const char* state : {"press", "glow", "rest"}) {
        animator->Play(state);
        Frames(15);
    }
    EXPECT_EQ(place.LocalScale(), (Vector3{2, 3, 3}));

    // The animator has let go of it: what it is given since stays, and the next clip finds a new child.
    place.SetLocalScale({2, 8, 3});
    animator->Owner().SetActive(false);
    EXPECT_EQ(place.LocalScale().y, 8);
    animator->Owner().SetActive(true);
    glow->tracks = {{"lamp", "", "localScale.y", AnimationCurve::Linear(0, 5, 1, 6)}};
    // Each round brings a new lamp, which glow has to find. The last round follows one that stayed
    // in glow, so playing the same state again must look for its children anew.
    for (const char* next : {"rest", "glow", "rest"}) {
        auto* lamp = SceneObject::Create("lamp", &place);
        animator->Play("glow");
        Frames(3);
        EXPECT_GT(lamp->GetTransform().LocalScale().y, 4) << "before " << next;
        animator->Play(next);
        Frames(1);
        Scene::DestroyNow(lamp);
    }
}

TEST_F(AnimatorTest, AnyStartingTimeIsPlayedFrom) {
    // Far, endless, undefined and negative starting times only have to be survived; what is heard
    // here is thrown away.
    for (float time : {1e9f, INFINITY, NAN, -5.0f}) {
        animator->Play("idle", 0, time);
        Frames(2);
        listener->heard.clear();
    }
    // At 1e12 a frame would span 1e11 loops with two events each, so the number of events sent
    // must be limited.
    for (float speed : {1e12f, 1e30f, INFINITY, -1e30f}) {
        animator->SetFloat("idle_speed", speed);
        Frames(3);
        EXPECT_LT(listener->heard.size(), 1000u);
        listener->heard.clear();
    }
    animator->SetFloat("idle_speed", 1);
    Frames(10);
    // One second at normal speed covers a whole loop, so both events come at least once wherever
    // it begins.
    EXPECT_GE(listener->heard.size(), 2u) << "it plays on";
}

TEST_F(AnimatorTest, SwitchedOffItStandsStill) {
    animator->Play("end", 0, 0.5f);
    // Switching off the component keeps state and time, whereas hiding the object starts over.
    animator->SetEnabled(false);
    Frames(5);
    EXPECT_EQ(animator->NormalizedTime(), 0.5f);
    animator->updateMode = Animator::UpdateMode::UnscaledTime;
    animator->SetEnabled(true);
    Time::SetScale(0);
    Frames(5);
    // With game time stopped, 0.5 unscaled seconds of a 2-second clip add 0.25 to the 0.5 it
    // started from.
    EXPECT_NEAR(animator->NormalizedTime(), 0.75, 1e-4);
}

using ParticleTest = EngineTest;

TEST_F(ParticleTest, ParticlesComeAndGo) {
    auto* system = SceneObject::Create("smoke")->Add<ParticleSystem>();
    system->loop = false;
    system->duration = 1;
    system->startLifetime = 2;
    system->startDelay = 0.5f;
    system->Stop();
    system->Play();
    Frames(5);
    EXPECT_EQ(system->ParticleCount(), 0);
    Frames(10);
    // The delay has passed and one second of emission has made 10 particles, so the rate is 10 a
    // second.
    EXPECT_NEAR(system->ParticleCount(), 10, 1);
    Frames(15);
    // At 3 seconds those born before second 1 have outlived their 2 seconds, and about half
    // remain. The system counts as playing until the last is gone, at about 3.5.
    EXPECT_NEAR(system->ParticleCount(), 5, 1);
    EXPECT_TRUE(system->IsPlaying());
    Frames(6);
    EXPECT_EQ(system->ParticleCount(), 0);
    EXPECT_FALSE(system->IsPlaying());
    system->startDelay = 0;
    // Moves the system on by half a second without any frame, enough for 5 particles once there is
    // no delay.
    system->Simulate(0.5f, true);
    EXPECT_EQ(system->ParticleCount(), 5);
    system->Clear();
    EXPECT_EQ(system->ParticleCount(), 0);
}

}  // namespace
}  // namespace engine
