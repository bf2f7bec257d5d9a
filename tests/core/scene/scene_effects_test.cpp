/*
 * Tests helpers that walk a tree of scene objects and measure or adjust the effects on it: playing
 * time, sorting order, particle size and shaders. The fixture builds a root with one child, and
 * each test adds the components it needs to either. Calls are made on the root, so results found
 * on the child show that the whole tree is covered.
 */
#include "core/scene/scene_effects.h"

#include "client_test.h"
#include "core/describe_core.h"
#include "core/scene/scene_graph.h"
#include "platform/drawing/particle_system.h"
#include "platform/system/device.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_root.h"

namespace game {
namespace {

using engine::Animator;
using engine::ParticleSystem;
using engine::Scene;
using engine::SceneObject;
using engine::Transform;

class SceneEffects : public ClientTest {
  protected:
    SceneEffects() {
        engine::DescribeToolkit();
        DescribeCore();
        root = &SceneObject::Create("root")->GetTransform();
        child = &SceneObject::Create("child", root)->GetTransform();
    }
    // The clip name and the speed parameter carry stray spaces, while the tests ask for plain
    // "run". The parameter starts at 0.5, half speed.
    static Animator* AddAnimator(Transform* to, float clip_length) {
        auto* clip = Scene::Make<engine::AnimationClip>();
        clip->name = " run ";
        clip->length = clip_length;
        auto* controller = Scene::Make<engine::AnimatorController>();
        controller->states = {{"run", clip}};
        controller->parameters = {{"run_speed ", 0.5f}};
        auto* animator = to->Owner().Add<Animator>();
        animator->SetController(controller);
        return animator;
    }

    Transform *root, *child;
};

TEST_F(SceneEffects, TheLongestEffectThatEndsCounts) {
    AddAnimator(root, 2);
    auto* particles = child->Owner().Add<ParticleSystem>();
    particles->loop = false;
    particles->startDelay = 0.5f;
    particles->duration = 1;
    particles->startLifetime = 3;
    // An inactive object still counts towards the length.
    child->Owner().SetActive(false);
    // The delay of 0.5 plus the lifetime of 3 gives 3.5, longer than the animation's 2. The
    // duration of 1 is not added on top.
    EXPECT_FLOAT_EQ(Util::GetAnimtorLength(root), 3.5f);
    particles->loop = true;
    // A looping effect has no end and is left out, so the animation's 2 seconds remain.
    EXPECT_FLOAT_EQ(Util::GetAnimtorLength(root), 2);
    EXPECT_EQ(Util::GetAnimtorLength(nullptr), 0);

    Util::SetLowProfile(&root->Owner());
    EXPECT_FALSE(root->Owner().Get<Animator>()->IsEnabled());
    EXPECT_EQ(child->Owner().Get<ParticleSystem>(), nullptr);
}

TEST_F(SceneEffects, ClipsTakeLongerAtLowSpeed) {
    Animator* animator = AddAnimator(root, 2);
    // The length is divided by the speed: 2 / 0.5 = 4. Naming "walk", which has no speed
    // parameter, gives the plain 2.
    EXPECT_FLOAT_EQ(Util::GetAnimationClipLength(animator, "run", ""), 4);
    EXPECT_FLOAT_EQ(Util::GetAnimationClipLength(animator, "run", "walk"), 2);
    animator->SetFloat("run_speed ", 0);
    // A speed of 0 is not divided by; the plain length is returned.
    EXPECT_FLOAT_EQ(Util::GetAnimationClipLength(animator, "run", "run"), 2);
    EXPECT_EQ(Util::GetAnimationClipLength(animator, "jump", ""), 0);
}

TEST_F(SceneEffects, TheDeepestMarkerSetsTheOrder) {
    Transform* inner = &SceneObject::Create("inner", child)->GetTransform();
    child->Owner().Add<ResetSortingOrder>()->m_sortorder = 5;
    inner->Owner().Add<ResetSortingOrder>()->m_sortorder = 2;
    auto* panel = root->Owner().Add<engine::UIPanel>();
    auto* middle = child->Owner().Add<engine::SpriteRenderer>();
    auto* deepest = inner->Owner().Add<engine::SpriteRenderer>();
    // The base of 10 goes to whatever has no marker above it. Below a marker its number is added,
    // and the nearest one replaces those further up: the deepest gets 10 + 2 = 12, not 17.
    Util::AdjustSortingOrder(root, 10);
    EXPECT_EQ(panel->sortingOrder, 10);
    EXPECT_EQ(middle->sortingOrder, 15);
    EXPECT_EQ(deepest->sortingOrder, 12);
    // Passing -1 leaves the sorting order as it is.
    Util::AdjustRenderQueue(root, -1, -1);
    EXPECT_EQ(deepest->sortingOrder, 12);
}

TEST_F(SceneEffects, ParticlesFollowTheScaleOfTheWidgets) {
    engine::Device::Change([](engine::DeviceFacts& facts) {
        facts.screen_width = 750;
        facts.screen_height = 2668;
    });
    auto* particles = child->Owner().Add<ParticleSystem>();
    Util::AdaptParticles(root);
    EXPECT_FLOAT_EQ(particles->startSize.constant, 1);  // there are no widgets
    // Without a UIRoot there was no scale to follow, so the first call left the size at 1. Now the
    // same call halves it.
    SceneObject::Create("UI_root")->Add<engine::UIRoot>();
    Util::AdaptParticles(root);
    EXPECT_FLOAT_EQ(particles->startSize.constant, 0.5f);
    EXPECT_TRUE(particles->IsPlaying());
}

TEST_F(SceneEffects, OnlyCharactersChangeTheirShader) {
    // The shader with realtime shadow has the same name with "_H" at the end. "Stone" has no such
    // partner and must stay.
    Write("builtin/Shader/a.asset.json", R"({"class": "Shader", "name": "NewP/Character_ShowSpec"})");
    Write("builtin/Shader/b.asset.json", R"({"class": "Shader", "name": "NewP/Character_ShowSpec_H"})");
    Write("builtin/Shader/c.asset.json", R"({"class": "Shader", "name": "Stone"})");
    engine::Shader* shadow = engine::Shader::Find("NewP/Character_ShowSpec_H");
    engine::Shader* stone = engine::Shader::Find("Stone");
    engine::Material* character = engine::Material::Create(engine::Shader::Find("NewP/Character_ShowSpec"));
    auto* hero = child->Owner().Add<engine::MeshRenderer>();
    hero->SetMaterial(character);
    auto* rock = root->Owner().Add<engine::MeshRenderer>();
    rock->SetMaterial(engine::Material::Create(stone));
    Util::EnableCharacterRealtimeShadow(root);
    // The renderer now has a material of its own: the shared one still has its old shader, as the
    // last check shows.
    EXPECT_EQ(hero->GetMaterial()->shader, shadow);
    EXPECT_EQ(rock->GetMaterial()->shader, stone);
    EXPECT_NE(character->shader, shadow);  // others may use it
}

}  // namespace
}  // namespace game
