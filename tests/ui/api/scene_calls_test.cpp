/*
 * Calls the scene functions that scripts use, mostly those of ZRUI, and checks the outcome in the
 * values Lua returns as text or in engine objects found by name. Globals set in one Run stay for
 * the next ones of the same test, so the snippets build on each other and their order matters.
 * Frames moves time on by 0.1 seconds a frame, as five frames adding half a second to
 * PlayedSeconds show. Tweens, effects, animations and the release of materials take their course
 * only through it.
 */
#include "audio_fx/light/shader_global_color_ctl.h"
#include "folders.h"
#include "platform/drawing/particle_system.h"
#include "platform/engine/animator.h"
#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/toolkit/ui_picture.h"
#include "ui/models/model_controller.h"
#include "ui/script_api_test.h"

namespace game {
namespace {

using engine::ParticleSystem;
using engine::Vector3;

class SceneCallsTest : public ScriptApiTest {
  protected:
    static bool IsNear(Vector3 a, Vector3 b) { return Vector3::Distance(a, b) < 1e-2f; }
    // The name has to exist, as the result of the search is dereferenced at once.
    static engine::Transform& Find(std::string_view name) {
        return engine::Scene::Find(name)->GetTransform();
    }
};

// Their state can be read although nothing is drawn.
TEST_F(SceneCallsTest, EffectsKeepWhatScriptsMadeOfThem) {
    Run("e = add(a, 'ParticleSystem', {duration = 4, startDelay = 1, startLifetime = 1,\n"
        "  startSize = {mode = 3, constant = 3, constantMin = 1}, startSpeed = {mode = 1, curveMultiplier = "
        "4}})\n"
        "add(a, 'ParticleRenderer', {mode = 1, lengthScale = 4})");
    auto* system = Find("a").Owner().Get<ParticleSystem>();
    // 30 frames are 3 seconds, well past the delay of 1. Particles live for 1 second, so the count
    // has settled at what one second emits, about 10.
    Frames(30);
    EXPECT_NEAR(system->ParticleCount(), 10, 1);
    // Scaling clears the living particles and halves sizes, speed and stretch: constant goes from
    // 3 to 1.5, constantMin from 1 to 0.5 and curveMultiplier from 4 to 2.
    Run("ZRUI.ScaleParticles(0.5, a)");
    EXPECT_EQ(system->ParticleCount(), 0);
    EXPECT_EQ(system->startSize.constantMin, 0.5f);
    EXPECT_EQ(system->startSize.constant, 1.5f);
    EXPECT_EQ(system->startSpeed.curveMultiplier, 2);
    EXPECT_EQ(system->shape.angle, 12.5f);
    EXPECT_EQ(system->GetRenderer()->lengthScale, 2);

    // Progress is a share of the duration: 0.5 of 4 seconds is 2. The particles that would be
    // alive by then must be there at once, without a frame in between.
    Run("ZRUI.SetParticleProgress(0.5, a)");
    EXPECT_EQ(system->PlayedSeconds(), 2);
    EXPECT_EQ(system->ParticleCount(), 10);
    Frames(5);
    EXPECT_NEAR(system->PlayedSeconds(), 2.5, 1e-3);

    Run("e.startColor = {mode = 2, color = Color(1, 0, 0), colorMin = Color(0, 0, 1)}\n"
        "ZRUI.TweenAllParticlesAlpha(1, 0, 1, 1, a)");
    // Half a second into the fade from 1 to 0 the alpha is 0.5. The pair of colours has become a
    // single one, which the fade can work on.
    Frames(5);
    EXPECT_EQ(system->startColor.mode, engine::ParticleColor::Mode::Color);
    EXPECT_NEAR(system->startColor.color.a, 0.5, 1e-3);
    Run("ZRUI.StopAllParticles(a)");
    Frames(1);
    EXPECT_FALSE(system->IsPlaying());
    Run("ZRUI.SetActive(false, a) e:Play()");
    EXPECT_FALSE(system->IsPlaying());
}

TEST_F(SceneCallsTest, CamerasFindTheSamePlace) {
    // The mask 0x80000100 has bits 8 and 31 set, and GetCameraLayer below gives the lower one.
    // item lies two levels under the scroll view and gets the camera inside it, whereas the scroll
    // view itself is seen by the outer camera.
    Run("ui = add(make('UICamera', w), 'Camera', {orthographic = true, orthographicSize = 1, cullingMask = "
        "0x80000100})\n"
        "scroll = make('x_scroll_view', w) inner = add(make('view_camera', scroll), 'Camera')\n"
        "scene = add(make('eye'), 'Camera', {depth = 3}) scene.transform.localPosition = Vector3(0, 0, -50)\n"
        "box = make('box') add(box, 'BoxCollider', {size = Vector3(10, 10, 2)})\n"
        "item = make('item', make('frame', scroll))");
    EXPECT_EQ(Run("return ZRUI.GetTransCamera(item) == inner, ZRUI.GetTransCamera(scroll) == ui"),
              "true true");
    EXPECT_EQ(Run("return ZRUI.GetCameraLayer(ui.transform)"), "8");
    EXPECT_EQ(Run("return ZRUI.GetTransCamera(make('x', make('a_sub_scene')))"), "nothing");

    // The point is the middle of a 750 by 1334 screen. The box is 2 deep around z = 0, so its
    // front is at -1, and a ray from -9 meets it after 8. The corner of the screen looks past it.
    EXPECT_EQ(Run("local hit = ZRUI.GetRayCastPoint(scene, Vector2(375, 667))\n"
                  "return hit.z, #ZRUI.GetRaycastHitList(scene, Vector3(0, 0, 0)),\n"
                  "  ZRUI.GetRayCastHitListVector(Vector3(0, 0, -9), Vector3(0, 0, 1)).distance"),
              "-1 0 8");
    EXPECT_EQ(Run("fingers = add(scene.transform, 'SceneCamera')\n"
                  "fingers.lastTouchPosition = Vector2(375, 667) fingers.curTouchPosition = Vector2(0, 0)\n"
                  "return ZRUI.UpdateSceneCameraPosition(scene.transform).z"),
              "-50")
        << "the finger has slid off the ground";
    EXPECT_EQ(Run("local flight = Tween.MoveLocal(scene.transform, Vector3(0, 0, -90), 9)\n"
                  "local z = ZRUI.UpdateSceneCameraPosition(scene.transform).z flight:Kill() return z"),
              "-50")
        << "not where a flight leads";
    // item has to appear on the UI camera's screen where the scene camera shows the box, and its
    // own z becomes the 7 passed in.
    Run("box.localPosition = Vector3(3, 4, 0) ZRUI.UIFollowTarget(item, box, 7, ui, scene)");
    const auto* eye = Find("eye").Owner().Get<engine::Camera>();
    const auto* ui = Find("UICamera").Owner().Get<engine::Camera>();
    const Vector3 seen = eye->WorldToScreen({3, 4, 0}), shown = ui->WorldToScreen(Find("item").Position());
    EXPECT_NEAR(seen.x, shown.x, 0.1);
    EXPECT_NEAR(seen.y, shown.y, 0.1);
    EXPECT_EQ(Find("item").Position().z, 7);
    // A mark without a target switches itself off.
    Run("mark = add(make('mark'), 'UIFollowTarget', {gameCamera = scene, uiCamera = ui})");
    Frames(2);
    EXPECT_EQ(Run("return mark.enabled"), "false");
    Run("mark.target, mark.enabled = box, true");
    Frames(1);
    EXPECT_NEAR(ui->WorldToScreen(Find("mark").Position()).x, seen.x, 0.1);

    // An orthographic copy of the camera sees a rectangle of the same size there.
    Run("scene.orthographic, scene.orthographicSize = true, 20\n"
        "copy = add(make('copy'), 'Camera', {orthographic = true, orthographicSize = 40})\n"
        "room = ZRUI.SetEqualScreenView(scene, box, copy, item, Vector2(10, 0))");
    EXPECT_EQ(Run("return math.floor(room.size.x + 0.5), math.floor(room.size.y + 0.5)"), "20 20");
    // The copy's orthographic size is 40 against 20, so distances double: x is 3 * 2 + 10 = 16 and
    // y is 4 * 2 = 8, the 10 being the offset passed in. The box's 10 by 10 likewise became 20 by
    // 20. z is compared with itself and doesn't count.
    EXPECT_TRUE(IsNear(Find("item").Position(), {16, 8, Find("item").Position().z}));
}

TEST_F(SceneCallsTest, MaterialsAndLightsTakeTheirValues) {
    Run("r = add(a, 'MeshRenderer') stone = Material.Create(nil) stone.renderQueue = 3000 r.sharedMaterial = "
        "stone\n"
        "values = "
        "'{\"floatValues\":[{\"key\":\"_Glow\",\"value\":0.5},{\"key\":\"renderQueue\",\"value\":2.9}],"
        "\"intValues\":[{\"key\":\"_Mode\",\"value\":3}]}'\n"
        "ZRUI.SetShaderValues(a, values, false) ZRUI.SetShaderValues(a, values, true)");
    // renderQueue is added to the present value with its fraction cut off: 3000 + 2 + 2 = 3004
    // after two calls. The renderer's own material takes the values, so stone, which others may
    // share, keeps 3000.
    EXPECT_EQ(Run("return r.material.renderQueue, stone.renderQueue, r.material:GetFloat('_Glow'), "
                  "r.material:GetFloat('_Mode')"),
              "3004 3000 0.5 3");
    Run("ZRUI.SetMaterialColor(a, '_TintColor', '#FF000080') light = add(make('sun', a), 'Light')\n"
        "ZRUI.SetLightCullingMask(5, a) p = add(a, 'PostProcessing')");
    // Layer 5 gives the mask 1 << 5 = 32. The profile is nothing both for an object with the
    // component but no profile and for one without the component.
    EXPECT_EQ(Run("return r:GetPropertyBlock():GetColor('_TintColor').r, light.cullingMask, "
                  "ZRUI.GetPostProcessingProfile(a), ZRUI.GetPostProcessingProfile(w)"),
              "1 32 nothing nothing");

    // The tint follows the field of view, and new limits wait for its next change.
    auto* control = MakeTransform("tint", nullptr)->Owner().Add<ShaderGlobalColorCtl>();
    auto* camera = MakeTransform("map", nullptr)->Owner().Add<engine::Camera>();
    camera->fieldOfView = 4;
    control->m_camera = camera;
    const auto tint = [] { return engine::Shader::GetGlobal<engine::Color>("GlobalColor").g; };
    Frames(1);
    EXPECT_NEAR(tint(), 0.9, 1e-5);
    Run("ZRUI.InitGlobalColorConfig(2, 6, '#000000', '#FFFFFF')");
    Frames(1);
    EXPECT_NEAR(tint(), 0.9, 1e-5);
    // The field of view now lies a quarter of the way from 2 to 6, so black to white gives (3 - 2)
    // / (6 - 2) = 0.25.
    camera->fieldOfView = 3;
    Frames(1);
    EXPECT_NEAR(tint(), 0.25, 1e-5);
    // At a field of view of 4 these limits give 0.8 + 0.5 * 0.2 = 0.9, the tint seen at the start
    // of the test; black and white don't stay set.
    Run("ZRUI.InitGlobalColorConfig(2, 6, '#CCCCCC', '#FFFFFF')");
}

TEST_F(SceneCallsTest, AShaderTakesItsMaterialAlong) {
    engine::Device::Change(
        [](engine::DeviceFacts& facts) { facts.builtin_folder = SOURCE_FOLDER "/content/builtin"; });
    // Reading the name of a destroyed material raises an error, which pcall turns into false; the
    // outer parentheses drop its second result. shared records that the texture and the mesh below
    // it received the same new material.
    Run("t = add(a, 'UITexture')\n"
        "r = add(make('mesh', a), 'MeshRenderer') r.sharedMaterial = Material.Create(nil)\n"
        "function change(shader) ZRUI.SetShader(shader, a, '', true) return t.material end\n"
        "function lives(material) return (pcall(function() return material.name end)) end\n"
        "first = change('Diffuse') shared = r.sharedMaterial == first");
    const auto* texture = Find("a").Owner().Get<engine::UITexture>();
    // This Ref turns false once the material is destroyed and doesn't keep it alive. What does is
    // a component drawing with it or a Lua variable, so each is taken away in turn below.
    const engine::Ref<engine::Material> first = texture->material.Get();
    Run("second = change('ScreenDarken')");
    const engine::Ref<engine::Material> second = texture->material.Get();
    Frames(1);
    EXPECT_EQ(Run("return shared, lives(first), lives(second), second.shader.name"),
              "true true true ScreenDarken");
    Run("first = nil collectgarbage()");
    Frames(1);
    EXPECT_FALSE(first) << "neither drawn with nor held";
    // For a moment nothing draws with the material, but it is back in use before the next frame
    // and must survive.
    Run("t.material, r.sharedMaterial = nil, nil t.material = second");
    Frames(2);
    EXPECT_EQ(Run("return t.material == second, lives(second)"), "true true");
    Run("ZRUI.DestroySelf(a)");
    Frames(2);
    EXPECT_TRUE(second);
    Run("second = nil collectgarbage()");
    Frames(1);
    EXPECT_FALSE(second);
}

TEST_F(SceneCallsTest, ModelsFitTheirFrameAndTurn) {
    Run("left, right = make('left'), make('right') right.localPosition = Vector3(294, 0, 0)\n"
        "add(a, 'BoxCollider') ZRUI.AdjustModel(a, left, right, {left})");
    EXPECT_TRUE(IsNear(Find("a").LocalScale(), {200, 200, 200}));
    EXPECT_EQ(Run("return a.localPosition.z, left.localPosition.z"), "-500 -1000");
    // Its effects get the size for the open window, also while that grows.
    Run("w.localScale = Vector3(0, 0, 1) Tween.Scale(w, Vector3(2, 2, 1), 1)\n"
        "b = make('b', w) add(b, 'BoxCollider') add(b, 'ParticleSystem', {startSize = {constant = 3}})\n"
        "ZRUI.AdjustModel(b, left, right)");
    // The window's scale is still 0, so the size is reckoned from where the tween leads: 3 * 200 *
    // 2 = 1200. For the card below, the to value of its UITweenScale multiplies this by 3 again.
    EXPECT_NEAR(Find("b").Owner().Get<ParticleSystem>()->startSize.constant, 3 * 200 * 2, 0.1);
    Run("card = make('card', w) add(card, 'UITweenScale', {from = Vector3(0, 0, 1), to = Vector3(3, 3, 1)})");
    Frames(1);
    Run("c = make('c', card) add(c, 'BoxCollider') add(c, 'ParticleSystem', {startSize = {constant = 3}})\n"
        "ZRUI.AdjustModel(c, left, right)");
    EXPECT_NEAR(Find("c").Owner().Get<ParticleSystem>()->startSize.constant, 3 * 200 * 2 * 3, 0.1);

    Run("pad = make('pad') add(pad, 'BoxCollider') model = make('model') ZRUI.SetCanRotate(pad, model)");
    auto* pad = Find("pad").Owner().Get<ModelController>();
    engine::Transform& model = Find("model");
    Frames(1);
    // A drag of 30 to the side turns the model by -30 degrees, read as 330. The 10 upwards have no
    // effect yet, so the model stays upright.
    pad->OnDrag({30, 10});
    EXPECT_NEAR(model.LocalAngles().y, 330, 0.1);
    EXPECT_NEAR(model.Up().y, 1, 1e-4);

    // With room for a tilt it stops at the limits, smaller above and larger below.
    Run("second = make('second') ZRUI.SetCanRotate(pad, second)");
    pad->rotateLimitUp = 30;
    pad->rotateLimitDown = 20;
    // 20 drags of 5 ask for more than either limit allows, so the model ends up at the limit from
    // wherever it starts. The angle between the two up vectors has no sign.
    const auto tilt = [&](float way) {
        for (int i = 0; i < 20; ++i)
            pad->OnDrag({0, way});
        return Vector3::Angle(Find("second").Up(), Vector3::Up());
    };
    EXPECT_NEAR(tilt(-5), 30, 0.1);
    EXPECT_NEAR(Find("second").LocalScale().x, 1 - 0.5 * 30 / 180, 1e-3);
    EXPECT_NEAR(tilt(5), 20, 0.1);
    EXPECT_NEAR(Find("second").LocalScale().x, 1 + 20.0 / 180, 1e-3);
    // It doesn't grow each time its screen is opened.
    Run("ZRUI.SetCanRotate(pad, make('x'))");
    pad->OnDrag({0, 5});  // the player looks at another one meanwhile
    Run("ZRUI.SetCanRotate(pad, second)");
    // The model was left tilted and at 1.11 times its size. Were that taken as the new basis, 1.11
    // * 0.917 would come out here and the model would keep growing.
    EXPECT_NEAR(tilt(-5), 30, 0.1);
    EXPECT_NEAR(Find("second").LocalScale().x, 1 - 0.5 * 30 / 180, 1e-3);

    // Attached while its screen slides in and it pops up, it turns where it has arrived.
    Run("third = make('third', make('screen')) third.parent.localPosition = Vector3(900, 0, 0)\n"
        "third.localScale = Vector3(0, 0, 0) Tween.Scale(third, Vector3(2, 2, 2), 0.2)\n"
        "ZRUI.SetCanRotate(pad, third) third.parent.localPosition = Vector3(0, 0, 0)");
    // Half a second outlasts the 0.2 seconds of the tween. The screen has also moved from 900 to
    // 0, so a place or scale noted on attaching would be wrong by now.
    Frames(5);
    pad->OnDrag({30, 0});
    EXPECT_EQ(Find("third").Position(), Vector3());
    EXPECT_NEAR(Find("third").LocalScale().x, 2, 1e-3);
    Run("ZRUI.SetCanRotate(pad, nil)");
    Frames(1);
    // Detaching must leave no child behind under a model that was attached earlier.
    EXPECT_EQ(Find("second").ChildCount(), 0);
}

TEST_F(SceneCallsTest, AnimationsTellTheirScreen) {
    auto* controller = engine::Scene::Make<engine::AnimatorController>();
    auto* clip = engine::Scene::Make<engine::AnimationClip>();
    // The blanks and capitals are deliberate: 'go ' has to find the trigger ' go', and the
    // callback gets chest_open.
    controller->name = " Chest_Open ";
    clip->name = "open ";
    clip->length = 2;
    clip->events = {{1, "TriggerEvent", "lid"}};
    controller->states = {{"idle", nullptr}, {"open", clip}};
    controller->parameters = {{" go", 0, true}, {"open_speed", 2, false}};
    Run("chest = add(make('[3]chest', a), 'Animator') w.object.name = '[1]Shop_uiwindow'\n"
        "add(chest.transform, 'ZRAnimatorEvent')\n"
        "ZRAnimatorEvent.SetAnimCallback(function(key, name, id, from) heard = key .. name .. id .. "
        "from.name end)");
    Find("[3]chest").Owner().Get<engine::Animator>()->SetController(controller);
    // The trigger reports how long the clip will run: 0 for go, and for open the clip's length
    // over open_speed, 2 / 2 = 1.
    EXPECT_EQ(Run("return ZRUI.SetAnimatorTrigger('go ', chest.transform), "
                  "ZRUI.SetAnimatorTrigger('open', chest.transform), "
                  "ZRUI.GetAnimatorStateInfo(chest.transform, '', 'Base Layer.open')"),
              "0 1 true");
    // The event sits at 1 second of the clip, which doubled speed reaches after half a second. 7
    // frames suffice for that, while 10 would be needed at normal speed.
    Frames(7);
    // The text joins key, name, id and sender. The key starts with Shop, taken from the window's
    // name [1]Shop_uiwindow, while the sender keeps its full name.
    EXPECT_EQ(Run("return heard"), "Shop:action_anim_eventchest_openlid[3]chest");
}

}  // namespace
}  // namespace game
