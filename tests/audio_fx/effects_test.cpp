/*
 * Puts effect components on small scenes, lets frames pass and checks what they did to particles,
 * animators, copies, shadows, lightmaps, meshes and triggers. Ten frames make one second here, so
 * numbers of frames can be read as tenths of a second. Several objects are kept inactive until
 * their component's fields are set, since becoming active is what sets the component to work. Time
 * scale and lightmaps are global and are put back after each test.
 */
#include "audio_fx/collider_trigger_listener.h"
#include "audio_fx/describe_audio_fx.h"
#include "audio_fx/light/custom_planar_shadow_caster.h"
#include "audio_fx/light/global_planar_shadow_receiver.h"
#include "audio_fx/light/prefab_lightmap_data.h"
#include "audio_fx/motion/attach_prefab.h"
#include "audio_fx/motion/optimize_animator.h"
#include "audio_fx/motion/particle_ignore_time_scale.h"
#include "audio_fx/motion/particle_system_unscaled_time.h"
#include "audio_fx/motion/water_plane.h"
#include "engine_test.h"
#include "platform/drawing/noise.h"
#include "platform/drawing/render_settings.h"
#include "platform/engine/camera.h"
#include "platform/engine/collider.h"

namespace game {
namespace {

using engine::ParticleSystem;
using engine::Renderer;
using engine::RenderSettings;
using engine::Scene;
using engine::SceneObject;
using engine::Shader;
using engine::Vector3;
using engine::Vector4;

// The destructor resets what is static, as a time scale of 0 or leftover lightmaps would change
// the tests that follow.
class EffectsTest : public EngineTest {
  protected:
    EffectsTest() { DescribeAudioFx(); }
    ~EffectsTest() override {
        engine::Time::SetScale(1);
        RenderSettings::lightmaps.clear();
    }
};

TEST_F(EffectsTest, ParticlesRunInRealTimeAndAtTheirOwnSpeed) {
    SceneObject* fire = SceneObject::Create("fire");
    auto* system = fire->Add<ParticleSystem>();
    auto* real = fire->Add<ParticleIgnoreTimeScale>();
    Frames(1);
    const float before = system->PlayedSeconds();
    Frames(10);
    // The engine plays the system and so does the component, yet ten frames may add just one
    // second.
    EXPECT_NEAR(system->PlayedSeconds() - before, 1, 1e-3) << "once, not twice";
    // With the game's time at a standstill, the second that is added now can come from real time
    // alone.
    engine::Time::SetScale(0);
    Frames(10);
    EXPECT_NEAR(system->PlayedSeconds() - before, 2, 1e-3);
    // Gone before the other component is added to the same system. The time scale stays 0 for the
    // rest of the test.
    Scene::DestroyNow(real);
    // One that is shown in a pause, with its particles on an object below it.
    SceneObject* effect = SceneObject::Create("effect");
    // Off while it is put together, so that component and particles first come to life within the
    // pause.
    effect->SetActive(false);
    effect->Add<ParticleIgnoreTimeScale>();
    const auto* sparks = SceneObject::Create("sparks", &effect->GetTransform())->Add<ParticleSystem>();
    effect->SetActive(true);
    Frames(3);
    EXPECT_GT(sparks->PlayedSeconds(), 0);

    auto* pace = fire->Add<ParticleSystemUnscaledTime>();
    pace->SetSpeed(2);
    pace->SetUseUnscaledTime(true);
    // Off and on again leaves the system at its normal speed and in game time: the speed of 2 and
    // the unscaled time that were set before don't come back.
    pace->SetEnabled(false);
    pace->SetEnabled(true);
    EXPECT_EQ(system->playbackSpeed, 1);
    EXPECT_FALSE(system->useUnscaledTime);
}

TEST_F(EffectsTest, AnimatorsStopOutOfView) {
    SceneObject* figure = SceneObject::Create("figure");
    auto* animator = figure->Add<engine::Animator>();
    figure->Add<engine::MeshRenderer>();
    auto* thrift = figure->Add<OptimizeAnimator>();
    auto* camera = SceneObject::Create("eye")->Add<engine::Camera>();
    // The camera stands at the origin and looks along positive z, so 20 is in front of it and -20
    // behind it.
    figure->GetTransform().SetPosition({0, 0, 20});
    Frames(2);
    EXPECT_TRUE(animator->IsEnabled());
    figure->GetTransform().SetPosition({0, 0, -20});
    Frames(2);
    EXPECT_FALSE(animator->IsEnabled());
    figure->GetTransform().SetPosition({0, 0, 20});
    // The next check is now up to 1000 frames away, so the animator stays off although the figure
    // is back in view. An interval of 1 lets the following frames notice it.
    thrift->UpdateIntervalFrame = 1000;
    Frames(2);
    EXPECT_FALSE(animator->IsEnabled());
    thrift->UpdateIntervalFrame = 1;
    Frames(2);
    EXPECT_TRUE(animator->IsEnabled());
    // A mask of 2 holds one layer that isn't the figure's, so the figure counts as out of view
    // right in front of the camera.
    camera->cullingMask = 2;
    Frames(2);
    EXPECT_FALSE(animator->IsEnabled());
}

TEST_F(EffectsTest, AttachedCopyIsShownForItsLifetime) {
    SceneObject* shown = SceneObject::Create("spark");
    SceneObject* holder = SceneObject::Create("holder");
    // The component must not start before its delay, lifetime and key are set.
    holder->SetActive(false);
    auto* attach = holder->Add<AttachPrefab>();
    attach->prefab = shown;
    attach->delaytime = 1;
    attach->lifetime = 2;
    attach->isStartKey = 'r';
    holder->SetActive(true);
    // Lets frames pass and tells whether the copy is switched on. The copy has to exist by then,
    // even while its delay still runs.
    const auto seen = [&](int frames) {
        Frames(frames);
        return attach->go->IsActiveSelf();
    };
    // With a delay of 1 s and a lifetime of 2 s the copy is on from about 1 s to 3 s: off at 0.8,
    // on at 1.3, off at 3.3, and it doesn't come back by itself.
    EXPECT_FALSE(seen(8));
    EXPECT_TRUE(seen(5));
    EXPECT_FALSE(seen(20));
    EXPECT_FALSE(seen(30));
    // The key begins the whole course again, delay included: off after 0.5 s, on after 1.5 s.
    engine::Input::Type("r");
    EXPECT_FALSE(seen(5));
    EXPECT_TRUE(seen(10));
}

// A spark that is copied in mid-action goes out, and what its copy is tinted with is its own.
TEST_F(EffectsTest, CopiesHaveEverythingOfTheirOwn) {
    SceneObject* lamp = SceneObject::Create("lamp");
    auto* attach = lamp->Add<AttachPrefab>();
    attach->prefab = Scene::CreateTemplate("spark");
    attach->lifetime = 1;
    auto* wall = lamp->Add<engine::MeshRenderer>();
    wall->SetMaterial(engine::Material::Create(nullptr));
    // Asking for the material gives the wall one of its own, which is tinted below after the copy
    // has been made.
    engine::Material* own = wall->GetMaterial();
    Frames(5);
    // Half a second into a lifetime of one second, so the spark is copied while it shows.
    SceneObject* copy = Scene::Instantiate(*lamp);
    own->SetMainColor(engine::Color{1, 0, 0, 1});
    EXPECT_EQ(copy->Get<engine::MeshRenderer>()->SharedMaterial()->MainColor(), engine::Color::White());
    Frames(20);
    // The copied spark is taken over: a second child would mean that the copy had put up another
    // one beside it.
    ASSERT_EQ(copy->GetTransform().ChildCount(), 1);
    EXPECT_FALSE(copy->GetTransform().GetChild(0)->Owner().IsActive());
}

TEST_F(EffectsTest, BurstsPlayAgain) {
    SceneObject* fire = SceneObject::Create("fire");
    auto* burst = fire->Add<ParticleSystem>();
    burst->loop = false;
    burst->duration = 0.5f;
    burst->startLifetime = 2;
    // After 1 s the burst of 0.5 s is over, while its sparks, which live 2 s, still fly.
    Frames(10);
    const int last = burst->ParticleCount();
    EXPECT_GT(last, 0);
    // Playing again adds to the living sparks. Half a second later the oldest are 1.5 s old, so
    // none has gone out yet and the count must have grown.
    burst->Play();
    Frames(5);
    EXPECT_GT(burst->ParticleCount(), last) << "the last sparks still fly";

    fire->Add<ParticleIgnoreTimeScale>();
    fire->SetActive(false);
    // Ten seconds are longer than the burst and its sparks together. If they were made up for at
    // once, nothing would be left to see.
    Frames(100);
    fire->SetActive(true);
    Frames(3);
    EXPECT_GT(burst->ParticleCount(), 0) << "the time in which it was off doesn't count";
}

TEST_F(EffectsTest, AttachingItsOwnOwnerPutsUpNoCopies) {
    SceneObject* holder = SceneObject::Create("holder");
    auto* attach = SceneObject::Create("inner")->Add<AttachPrefab>();
    attach->GetTransform().SetParent(&holder->GetTransform());
    // The prefab contains the component itself, so each copy would bring another one that copies
    // again, without end.
    attach->prefab = holder;
    Frames(3);
    EXPECT_FALSE(attach->go);
}

TEST_F(EffectsTest, CasterOverridesTheShadowPlane) {
    auto* stone = SceneObject::Create("stone")->Add<engine::MeshRenderer>();
    auto* caster = stone->Owner().Add<CustomPlanarShadowCaster>();
    SceneObject* plane = SceneObject::Create("plane");
    plane->GetTransform().SetPosition({0, 5, 0});
    caster->receiveShadowPlanar = &plane->GetTransform();
    // Reads the height of the shadow plane from the renderer's own property block, which is where
    // the caster puts the matrix.
    const auto ground = [&] { return stone->GetPropertyBlock().Get<engine::Matrix>("_Ground2World").move.y; };
    Frames(2);
    EXPECT_EQ(ground(), 5);
    caster->SetEnabled(false);
    // A disabled caster takes its values back, so that the renderer is no longer overridden.
    EXPECT_TRUE(stone->GetPropertyBlock().IsEmpty());
    GlobalPlanarShadowReceiver& receiver = GlobalPlanarShadowReceiver::Instance();
    EXPECT_EQ(receiver.Name(), "GlobalPlanarShadowReceiver_" + std::to_string(receiver.Owner().InstanceId()));
    receiver.m_lightType = GlobalPlanarShadowReceiver::LightType::Direction;
    receiver.m_shadowLight = &plane->GetTransform();
    // A quarter turn about x points the forward axis straight down, hence -1 for y. The 0 in w
    // goes with a light that has a direction and no position.
    plane->GetTransform().SetAngles({90, 0, 0});
    Frames(1);
    EXPECT_NEAR(Shader::GetGlobal<Vector4>("_ShadowLight").y, -1, 1e-5);
    EXPECT_EQ(Shader::GetGlobal<Vector4>("_ShadowLight").w, 0);
}

TEST_F(EffectsTest, LightmapsOfATemplateAreAddedOnce) {
    auto* first = Scene::Make<engine::Texture>();
    auto* second = Scene::Make<engine::Texture>();
    // The empty entry is dropped when the house applies its maps: first moves to 0 and isn't added
    // again, second goes to 1, and the size stays 2.
    RenderSettings::lightmaps = {nullptr, first};
    SceneObject* house = SceneObject::Create("house");
    auto* wall = house->Add<engine::MeshRenderer>();
    house->SetActive(false);
    auto* light = house->Add<PrefabLightmapData>();
    light->m_Lightmaps = {first, second};
    // Index 7 lies beyond the two maps, so that entry must leave the wall as the first one set it.
    light->m_RendererInfo = {{wall, 1, {2, 2, 0, 0}}, {wall, 7, {}}};
    // The second round shows that switching the house on again adds nothing.
    for (int i = 0; i < 2; ++i) {
        house->SetActive(true);
        EXPECT_EQ(RenderSettings::lightmaps.size(), 2u);
        EXPECT_EQ(wall->lightmapIndex, 1);
        EXPECT_EQ(wall->lightmapScaleOffset.x, 2);
        house->SetActive(false);
    }

    // One that is unloaded is dropped with the next house, and the others keep theirs.
    house->SetActive(true);
    light->m_Lightmaps = {second};
    light->m_RendererInfo = {{wall, 0, {}}};
    // Without the destroyed map the others may move up, so applying the barn's maps must also set
    // the index of the wall, which belongs to the house.
    Scene::DestroyNow(first);
    SceneObject* barn = SceneObject::Create("barn");
    auto* gate = barn->Add<engine::MeshRenderer>();
    auto* other = barn->Add<PrefabLightmapData>();
    other->m_Lightmaps = {Scene::Make<engine::Texture>()};
    other->m_RendererInfo = {{gate, 0, {}}};
    // The barn was already active when the component was added without data, so the maps are
    // applied by hand.
    other->Apply();
    // Looks up the texture behind the index, so the check holds wherever the maps have moved; at()
    // throws on an index outside the list.
    const auto shown = [](const Renderer* renderer) {
        return RenderSettings::lightmaps.at(static_cast<size_t>(renderer->lightmapIndex)).Get();
    };
    EXPECT_EQ(shown(wall), second);
    EXPECT_EQ(shown(gate), other->m_Lightmaps[0].Get());
}

TEST_F(EffectsTest, WavesMoveAMeshOfTheirOwn) {
    auto* lake = Scene::Make<engine::Mesh>();
    lake->vertices = {{1, 0, 2}, {1, 0, 3}, {2, 0, 2}};
    lake->triangles = {0, 1, 2};
    SceneObject* object = SceneObject::Create("lake");
    auto* filter = object->Add<engine::MeshFilter>();
    filter->mesh = lake;
    auto* water = object->Add<WaterPlane>();
    water->isSin = true;
    water->scale = 3;
    // Without speed the noise depends on the place alone, which lets the expected height be worked
    // out: vertex 1 has x = 1 and z = 3.
    water->perlinSpeedX = water->perlinSpeedZ = 0;
    Frames(5);
    const auto time = static_cast<float>(engine::Time::Now());
    EXPECT_NEAR(filter->mesh->vertices[1].y,
                engine::PerlinNoise(1, 3) * std::sin(1 + time) * std::sin(3 + time) * 3, 1e-5);
    // The mesh was given no normals, so these were worked out for the waves.
    EXPECT_GT(filter->mesh->normals[0].y, 0);
    // Other objects may use the same mesh, so the waves go into the filter's copy and the source
    // stays flat.
    EXPECT_EQ(lake->vertices[1].y, 0);
}

TEST_F(EffectsTest, TriggerReportsEachColliderOnce) {
    SceneObject* gate = SceneObject::Create("gate");
    gate->Add<engine::BoxCollider>()->isTrigger = true;
    auto* listener = gate->Add<ColliderTriggerListener>();
    std::string reported;
    listener->onEnter = [&](engine::Transform* who) { reported += "+" + who->Name(); };
    listener->onExit = [&](engine::Transform* who) { reported += "-" + who->Name(); };
    SceneObject *cart = SceneObject::Create("cart"), *rider = SceneObject::Create("rider");
    for (SceneObject* object : {cart, rider}) {
        object->Add<engine::BoxCollider>();
        // Both are moved away before a frame has passed, so their start on top of the gate isn't
        // reported.
        object->GetTransform().SetPosition({10, 0, 0});
    }
    Frames(2);
    EXPECT_EQ(reported, "");
    for (SceneObject* object : {cart, rider})
        object->GetTransform().SetPosition({});
    // They stay inside for several frames, but entering counts once.
    Frames(3);
    EXPECT_EQ(reported, "+cart+rider") << "once each";
    cart->GetTransform().SetPosition({10, 0, 0});
    Frames(2);
    EXPECT_EQ(reported, "+cart+rider-cart");
}

}  // namespace
}  // namespace game
