/*
 * Drives the script's tween calls through Lua text and checks what they leave on pictures,
 * buttons, materials, bars and labels. The fixture builds a small tree under a. A test starts a
 * change with Run, lets time pass with Frames, then has Run return the values as text, joined by
 * spaces, with "!" for a script that raised an error. The expected numbers rest on a frame of a
 * tenth of a second, so five frames are half of a one-second change. Script globals, the error
 * level and the time scale outlive a single Run, so the order of steps within a test matters.
 */
#include "platform/tween/tween.h"

#include "platform/drawing/renderer.h"
#include "ui/script_api_test.h"

namespace game {
namespace {

class TweenCallsTest : public ScriptApiTest {
  protected:
    // a carries a picture and a button itself and has one more of both on its children b and c, so
    // a call on a has to walk the tree to pass. The button off starts disabled.
    TweenCallsTest() {
        Run("a1, a2 = add(a, 'UITexture'), add(make('b', a), 'UITexture')\n"
            "button = add(a, 'UIButton') off = add(make('c', a), 'UIButton', {enabled = false})");
    }
    // Runs before the base fixture is torn down, so no tween is left to touch its objects or to
    // run on into the next test.
    ~TweenCallsTest() override { engine::Tween::KillAll(); }
};

struct Call {
    const char* call;
    const char* report;  // nothing: the script's error
};

// w is an object without any of the components, a one with pictures and buttons.
TEST_F(TweenCallsTest, WhatIsMissingIsToldInItsOwnWordsAndEndsNothing) {
    // Reports are compared as written, also where they name another call: TweenColorGeneric is
    // answered with TweenProgressBarCover. A changed wording in ZRUI must be changed here too.
    const Call kCalls[] = {
        {"TweenWidgetAlpha(0, 1, nil, '', 1)", "Widget trans is null"},
        {"TweenPanelAlpha(0, 1, nil)", "TweenPanelAlpha trans null"},
        {"TweenColorGeneric(nil, Color(0, 0, 0), Color(1, 1, 1), 1, 1)",
         "TweenProgressBarCover param is null"},
        {"TweenColorGeneric(w, Color(0, 0, 0), Color(1, 1, 1), 1, 1)", "TweenProgressBarCover sp is null"},
        {"TweenColorRecursion(make('x'), Color(0, 0, 0), Color(1, 1, 1), 1, 1)",
         "TweenProgressBarCover widget len is 0"},
        {"TweenLabelEffectColor(Color(0, 0, 0), Color(1, 1, 1), 1, nil)", "TweenLabelEffectColor trans null"},
        {"DOColor(nil, Color(0, 0, 0), 1)", "DOColor sp is null"},
        {"DOFade(nil, 0, 1, true)", "DOFade sp is null"},
        {"TweenAllRendererAlpha(0, 1, 1, 1, nil)", "TweenParticlesAlpha trans null"},
        {"DOParticleFade(0, 1, nil)", "TweenParticleAlpha trans null"},
        {"TweenMaterialFloat(nil, '_Opacity', 0, 1)", "TweenMaterialFloat trans null"},
        {"TweenMaterialFade(nil, 0, 1)", "TweenMaterialFade trans null"},
        {"DOShakePosition(1, Vector3(1, 1, 1), 10, nil)", "DOShakePosition trans null"},
        {"TweenTransAlpha(nil, 0, 1, 0.5)", ""},
        {"TweenViewFadeIn(button, 0, 1, 1, 1)", ""},
        {"TweenAllRawImageAlpha(nil, 0, 1)", ""},
        {"TweenPanelClipping(Vector2(0, 0), Vector2(1, 1), 1, w)", ""},
        {"TweenWidgetAlpha('much', 1, a, '', 1)", ""},

        {"SetWidgetsAlpha(1, nil)", "SetWidgetsAlpha trans null"},
        {"SetPanelAlhpa(1, nil)", "SetPanelAlhpa trans null"},
        {"SetPanelAlhpa(1, w)", ""},
        {"SetColor('#fff', nil)", "SetColor trans null"},
        {"CrossFadeRawImageAlpha(0, 1, nil)", "trans null"},
        {"BeginPlayTween(true, nil)", "BeginPlayTween trans null"},
        {"DestroyAllTweenColor(nil)", "Destroy Tween Color, but parent is null"},
        {"SetAllWidgetsAlpha(nil, 1)", ""},
        {"SetTweenerAnimationCurve(add(w, 'UITweenAlpha'), {0, 1}, {0}, {0}, {0})", ""},

        {"GetTransCamera(nil)", "GetTransCamera trans null"},
        {"GetTransCamera(a)", ""},
        {"UpdateViewPort(nil)", "trans null"},
        {"UpdateViewPort(w)", "ZRViewport component null"},
        {"GetCameraLayer(w)", "GetCameraLayer camera null"},
        {"GetRayCastPoint(nil, Vector2(1, 1))", ""},
        {"UpdateSceneCameraPosition(w)", ""},

        {"SetShader('Unlit/None', a, '', false)", "SetShader Shader null"},
        {"SetMaterialInt(w, '_Mode', 1)", "SetMaterialInt renderer null"},
        {"SetAllMaterialFloat(nil, '_Opacity', 1)", "SetAllMaterialFloat trans null"},
        {"SetLightCullingMask(5, nil)", "SetLightCullingMask trans null"},
        {"SetLineRendererPositionList({}, w)", "SetLineRendererPositionList component null"},
        {"PlayLightSweep(nil, 1, 1, 1, 90, 1)", "PlayLightSweep trans null"},
        {"SetMaterial(nil, w, true)", ""},

        {"ScaleParticles(2, nil)", "ScaleParticles trans null"},
        {"StopAllParticles(nil)", "StopAllParticles trans null"},
        {"SetAnimatorTrigger('go', w)", "GetComponent Animator null"},
        {"SetAnimationProgress(0, false, w)", "SetAnimationProgress Animator null"},
        {"SetAnimatorUpdate(1, w)", "Get Animator Component Null"},
        {"SetCanRotate(w, a)", "GetComponent Collider null"},
        {"AdjustModel(w, a, a)", "GetComponent Collider null"},
    };
    for (const Call& call : kCalls) {
        SCOPED_TRACE(call.call);
        // A new capture for each row, so that the count below covers this call alone.
        engine::LogCapture log;
        const std::string text = std::string("return ZRUI.") + call.call;
        const bool is_raised = !*call.report;
        // Checks both ways: a row with a report must not raise, and a row without one must.
        EXPECT_EQ(Run(text) == "!", is_raised) << last_error;
        if (is_raised) continue;
        EXPECT_EQ(log.Count(std::string("[ZRUI Error]:") + call.report), 1);
        // At the strict level the same call has to raise. The level is static in ZRUI, so it is
        // put back below; otherwise the next row's first run would raise as well.
        ZRUI::SetErrorLevel(ZRUI::Exception);
        EXPECT_EQ(Run(text), "!");
        ZRUI::SetErrorLevel(ZRUI::Error);
    }
}

TEST_F(TweenCallsTest, ButtonsWaitUntilTheirScreenHasFaded) {
    Run("ZRUI.TweenTransAlpha(a, 0, 0.8, 1, 1, true)");
    // Read before any frame has passed: the start value and the disabled button are there at once.
    EXPECT_EQ(Run("return a1.alpha, button.enabled"), "0 false");
    Frames(5);
    // Half of the second has passed, so 0 to 0.8 stands at 0.4. Rounding in the script keeps float
    // noise out of the text.
    EXPECT_EQ(Run("return math.floor(a2.alpha * 100 + 0.5)"), "40");
    // Eleven frames in all, one more than the second needs. The button that was disabled
    // beforehand comes back enabled too.
    Frames(6);
    EXPECT_EQ(Run("return math.floor(a1.alpha * 100 + 0.5), button.enabled, off.enabled"), "80 true true");

    // Also when the script wants to hear of the end, where it may switch one off.
    Run("ZRUI.TweenTransAlpha(a, 1, 0, 0.5):OnComplete(function() done = a1.alpha off.enabled = false end)");
    Frames(6);
    // The callback saw alpha 0, so it runs after the last value is set. off stays disabled, so the
    // buttons aren't enabled again after the callback.
    EXPECT_EQ(Run("return done, button.enabled, off.enabled"), "0 true false");
    // Three numbers: out in a whole second. With a named ease: to an alpha.
    Run("ZRUI.TweenTransAlpha(a, 1, 0, 1) early = a1.alpha each = ZRUI.TweenTransAlpha(make('z', a), 1, 0.5, "
        "Ease.OutQuad)");
    // a1 was at 0 and shows 1 right after the call. The form with a named ease returns a list,
    // which is empty for z because it has no picture.
    EXPECT_EQ(Run("return early, #each"), "1 0");
    Frames(11);
    EXPECT_EQ(Run("return a1.alpha"), "0");
    Run("ZRUI.TweenTransAlpha(a, 1, 0, 1):Kill()");
    EXPECT_EQ(Run("return button.enabled"), "true") << "stopped on the way";
    // Without pictures the buttons come back all the same.
    Run("only = add(make('only'), 'UIButton') list = ZRUI.TweenTransAlpha(only.transform, 1, 0.5, "
        "Ease.Linear)");
    EXPECT_EQ(Run("return #list, only.enabled"), "0 false");
    Frames(6);
    EXPECT_EQ(Run("return only.enabled"), "true");

    // Over a game that stands still.
    engine::Time::SetScale(0);
    Run("ZRUI.TweenTransAlpha(a, 0, 0.5)");
    EXPECT_EQ(Run("return a1.alpha, button.enabled"), "0 false");
    // Scaled time stands still for these frames, so the button can come back only if the fade runs
    // on unscaled time.
    Frames(7);
    engine::Time::SetScale(1);
    EXPECT_EQ(Run("return button.enabled"), "true");

    // A window that closes while it fades.
    Run("ZRUI.TweenTransAlpha(a, 0, 1, 0.5, 1, true) ZRUI.DestroySelf(a)");
    // Opened after the window is destroyed, so it catches what the remaining frames write; nine of
    // them outlast the fade of 0.5 seconds.
    engine::LogCapture log;
    Frames(9);
    EXPECT_EQ(log.Text(), "");
}

TEST_F(TweenCallsTest, ChangesStartFromWhatIsThereThen) {
    // The alpha is changed after the tween is made and before it begins. SetDelay has to return
    // the same tween for chaining, while mul has to return another vector.
    EXPECT_EQ(Run("tween = ZRUI.TweenWidgetAlpha(0, 1, a, '', 1) a1.alpha = 0.5\n"
                  "local v = Vector3(1, 2, 3)\n"
                  "return tween == tween:SetDelay(0.5), rawequal(v, v:mul(1))"),
              "true false");
    // Five frames of delay, then five of the ten the change takes: from 0.5 halfway to 0 is 0.25.
    // A start taken when the call was made would give another value.
    Frames(10);
    EXPECT_EQ(Run("return math.floor(a1.alpha * 100 + 0.5)"), "25");

    // Overriding values count from nothing, not from the material, and leave one another alone.
    auto* renderer = MakeTransform("stone", nullptr)->Owner().Add<engine::MeshRenderer>();
    auto* material = engine::Scene::Make<engine::Material>();
    // Equal to the target below, so a change that started from the material would show 1 all along
    // instead of 0.5.
    material->Set("_Opacity", 1);
    renderer->SetMaterial(material);
    Run("stone = SceneObject.Find('stone').transform\n"
        "ZRUI.TweenMaterialFloat(stone, '_Opacity', 1, 1):SetEase(1)\n"
        "ZRUI.TweenMaterialFloat(stone, '_Glow', 2, 1):SetEase(1)");
    Frames(5);
    EXPECT_NEAR(renderer->GetPropertyBlock().Get<float>("_Opacity"), 0.5, 1e-3);
    EXPECT_NEAR(renderer->GetPropertyBlock().Get<float>("_Glow"), 1, 1e-3);
    // The values go into the renderer's property block; the shared material is neither replaced
    // nor copied.
    EXPECT_EQ(renderer->SharedMaterial(), material);
    for (const char* duration : {"0.2", "0"}) {
        Run("ZRUI.TweenMaterialFloat(stone, '_Glow', 2, 0.5)");
        Run(std::string("ZRUI.TweenMaterialFloat(stone, '_Glow', 5, ") + duration + ")");
        // Outlasts the older change of 0.5 seconds, which would leave 2 if it were still running.
        Frames(8);
        EXPECT_EQ(renderer->GetPropertyBlock().Get<float>("_Glow"), 5) << "the last one asked for";
    }
    // Set at once it stays so; before a change begins it is where that starts from.
    Run("ZRUI.TweenMaterialFloat(stone, '_Glow', 2, 0.5)");
    Frames(2);
    // Two frames in, the change is running, and setting the value ends it; otherwise it would
    // reach 2.
    Run("ZRUI.SetAllMaterialFloat(stone, '_Glow', 7)");
    Frames(6);
    EXPECT_EQ(renderer->GetPropertyBlock().Get<float>("_Glow"), 7);
    // No frame lies between the two calls, so the change hasn't begun: it takes 4 as its start and
    // still ends on 2.
    Run("ZRUI.TweenMaterialFloat(stone, '_Glow', 2, 0.5) ZRUI.SetAllMaterialFloat(stone, '_Glow', 4)");
    Frames(6);
    EXPECT_EQ(renderer->GetPropertyBlock().Get<float>("_Glow"), 2);
    // Without a duration the value is set during the call and there is no tween to return.
    EXPECT_EQ(Run("return ZRUI.TweenMaterialFloat(stone, '_Opacity', 0.25, 0)"), "nothing");
    EXPECT_EQ(renderer->GetPropertyBlock().Get<float>("_Opacity"), 0.25f);
}

TEST_F(TweenCallsTest, TheLastFadeAskedForCountsWhateverKindItIs) {
    // % stands for the seconds and $ for the target alpha, since the calls take them in different
    // places. Each text needs both marks: replace throws when find comes back empty-handed.
    const char* kFades[] = {"ZRUI.TweenAllWidgetAlpha(a, %, $)", "ZRUI.TweenWidgetAlpha($, %, a, '', 1)",
                            "ZRUI.TweenTransAlpha(a, 0.5, $, %)"};
    const auto begin = [&](std::string call, const char* seconds, const char* alpha) {
        call.replace(call.find('%'), 1, seconds);
        Run(call.replace(call.find('$'), 1, alpha));
    };
    for (const char* older : kFades) {
        for (const char* newer : kFades) {
            // With 0 the older fade hasn't had a frame yet, with 2 it is under way.
            for (const int between : {0, 2}) {
                begin(older, "1", "0");
                Frames(between);
                begin(newer, "0.3", "1");
                // The newer fade takes three frames, the older one ten. Were the older one still
                // alive, it would have the last word and leave 0.
                Frames(15);
                EXPECT_EQ(Run("return a1.color.a"), "1") << older << newer << between;
            }
        }
        begin(older, "0.5", "0");
        Frames(2);
        Run("ZRUI.SetAllWidgetsAlpha(a, 1)");
        Frames(8);
        EXPECT_EQ(Run("return a1.color.a"), "1") << older << "and then at once";
    }
    // A fade back begins at 0, where the older one ends a moment later.
    Run("ZRUI.TweenTransAlpha(a, 1, 0, 0.25)");
    Frames(2);
    Run("ZRUI.TweenTransAlpha(a, 0, 0.5)");
    Frames(8);
    EXPECT_EQ(Run("return a1.color.a"), "0");
    // Where an effect is to start from may be said after it; what blinks goes on.
    Run("ZRUI.TweenWidgetAlpha(1, 1, a, '', 1) ZRUI.SetWidgetsAlpha(0, a)");
    // Halfway from 0 to 1. The alpha set after the call became the start and didn't stop the
    // tween.
    Frames(5);
    EXPECT_EQ(Run("return math.floor(a1.color.a * 10 + 0.5)"), "5");
    Frames(6);
    Run("ZRUI.TweenWidgetAlpha(0, 1, a, '', 1):SetLoops(-1)");
    Frames(5);
    // Set in the middle of an endless loop, which must carry on and move the alpha away from 1
    // again.
    Run("ZRUI.SetWidgetsAlpha(1, a)");
    Frames(3);
    EXPECT_NE(Run("return a1.color.a"), "1");
}

TEST_F(TweenCallsTest, WhatFadesOutWhileItsHueChangesStaysAway) {
    // Both colours have alpha 1 and the change outlasts the fade of 0.6 seconds, so writing the
    // whole colour would bring the faded picture back.
    const std::string hue =
        "ZRUI.TweenColorGeneric(a1.transform, Color(1, 1, 1, 1), Color(1, 0, 0, 1), 1, 1)";
    const std::string hues = "ZRUI.TweenColorRecursion(a, Color(1, 1, 1, 1), Color(1, 0, 0, 1), 1, 1)";
    const std::string fade = "ZRUI.TweenTransAlpha(a, 1, 0, 0.6)";
    const std::pair<std::string, std::string> kOrders[] = {
        {hue, fade}, {fade, hue}, {hues, fade}, {fade, hues}};
    for (const auto& [first, second] : kOrders) {
        // The round before left the picture faded and red, so it has to be made white and opaque
        // first.
        Run("a1.color = Color(1, 1, 1, 1) " + first);
        Frames(3);
        Run(second);
        // The second call starts after three frames and needs ten at most, so both are over by
        // now.
        Frames(14);
        EXPECT_EQ(Run("return a1.alpha, a1.color.g"), "0 0") << first << ", then " << second;
    }
    // What blends in by its colour and flashes at once is there in the end.
    Run("ZRUI.TweenColorGeneric(a1.transform, Color(1, 1, 1, 0), Color(1, 1, 1, 1), 1, 1) " + hue);
    // Green is 1 at both ends of the blend-in, so only the alpha is its to change; the green of 0
    // has to come from the other tween.
    Frames(12);
    EXPECT_EQ(Run("return a1.alpha, a1.color.g"), "1 0");
}

TEST_F(TweenCallsTest, AWindowThatAppearsLooksAsItWillBe) {
    // The button tints the object that a1 sits on, so a disabled button could darken the picture.
    // tick is the mark of a box that isn't ticked, hence its alpha of 0.
    Run("tick = add(make('tick', a), 'UITexture') box = add(a, 'UIToggle', {activeSprite = tick.object})\n"
        "button.tweenTarget = button.object tick.alpha = 0");
    for (const char* fade :
         {"TweenTransAlpha(a, 0, 1, 0.5)", "TweenTransAlpha(a, 1, 0.5, Ease.Linear)",
          "TweenAllWidgetAlpha(a, 0.5, 1)", "SetAllWidgetsAlpha(a, 1)",
          "TweenColorRecursion(a, Color(1, 1, 1, 0), Color(1, 1, 1, 1), 0.5, Ease.Linear)"}) {
        Run(std::string("a1.alpha = 0.5 ZRUI.") + fade);
        // Four frames are still inside a fade of 0.5 seconds; the four after them go past its end.
        Frames(4);
        EXPECT_EQ(Run("return a1.shownColor.r"), "1") << fade << ": its buttons aren't dark meanwhile";
        Frames(4);
        EXPECT_EQ(Run("return a1.alpha, tick.alpha"), "1 0") << fade << ": what isn't ticked stays so";
    }
}

TEST_F(TweenCallsTest, WidgetsMoveOverAGameThatStandsStill) {
    Run("label = add(make('label', w), 'UILabel') bar = add(make('bar', w), 'UISlider', {value = 0})\n"
        "typed = add(make('typed', w), 'UILabel', {text = 'ahoy'}) add(typed.transform, 'TypewriterEffect')\n"
        "ZRUI.TweenNumber(label.transform, 0, 70, 0.5) ZRUI.TweenProgressBar(0.5, 0.5, 1, bar.transform)\n"
        "ZRUI.TweenLabelColor('#FF0000FF', '#00FF00FF', 0.5, label.transform) Time.timeScale = 0\n"
        "shade = add(make('shade', w), 'UITexture')\n"
        "ZRUI.ShowTextureFillAmountAnimation(w, 'shade', 1, 0, 0.5)");
    // Time stands still for all eight frames, yet the changes of 0.5 seconds on label and bar have
    // to finish.
    Frames(8);
    EXPECT_EQ(Run("Time.timeScale = 1 return label.text, bar.value, label.color.g, typed.text"),
              "70 0.5 1 ahoy");
    EXPECT_EQ(Run("return shade.fillAmount"), "1") << "lies over a skill, which stands still, too";
    Run("ZRUI.TweenProgressBar(1, 0.5, 1, bar.transform)");
    Frames(2);
    // Two frames into the way from 0.5 to 1. The older change would end at 1 if setting the bar
    // didn't stop it.
    Run("ZRUI.SetProgressBar(0.25, bar.transform)");
    Frames(6);
    EXPECT_EQ(Run("return bar.value"), "0.25") << "said since";
    EXPECT_EQ(Run("return shade.fillAmount"), "0");
    Run("ZRUI.TweenProgressBar(1, 0.5, 1, bar.transform)");
    Frames(2);
    // held < 1 proves that the bar was still moving when it was pressed; after the release it must
    // not move on.
    Run("held = bar.value bar:OnPress(true) bar:OnPress(false)");
    Frames(6);
    EXPECT_EQ(Run("return held < 1, bar.value == held"), "true true") << "held by a finger";
    // The typewriter starts over on the old text just before the count begins, and the count has
    // to win.
    Run("typed.text = 'land in sight' typed.object:GetComponent('TypewriterEffect'):ResetToBeginning()\n"
        "ZRUI.TweenNumber(typed.transform, 0, 70, 0.5)");
    Frames(12);
    EXPECT_EQ(Run("return typed.text"), "70");
}

}  // namespace
}  // namespace game
