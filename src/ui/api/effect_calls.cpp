// Immediate changes of alpha and colour, the tweeners of screens, and moves and fades that return no tween.
#include <algorithm>
#include <cmath>

#include "platform/drawing/renderer.h"
#include "platform/engine/camera.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_play_tween.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/tween_values.h"
#include "ui/api/ui_util.h"
#include "ui/widgets/screen_fade_controller.h"
#include "ui/widgets/zr_curve_move.h"

namespace game {
namespace {

using engine::CanvasRawImage;
using engine::Color;
using engine::Scene;
using engine::SpriteRenderer;
using engine::Transform;
using engine::UIPanel;
using engine::UITweener;
using engine::UIWidget;
using engine::Vector3;
using Path = ZRUI::Path;

// ---- At once

void SetAllWidgetsAlpha(Transform& trans, float alpha) {
    // The argument asks for inactive objects too, so parts that are hidden now have the right
    // alpha when they appear.
    for (UIWidget* widget : trans.Owner().GetAllBelow<UIWidget>(true)) {
        // The mark of a toggle that is off is left alone, or it would become visible along with
        // the rest.
        if (engine::UIToggle::IsOffMark(*widget)) continue;
        // A fade on the same widget has to give way first, since it writes the same alpha.
        if (auto* tweener = widget->Owner().Get<engine::UITweenAlpha>()) tweener->GiveWay();
        SetAtOnce(*widget, kColorAlpha<UIWidget>, alpha);
    }
}

// Writes the whole colour, so a tint the image had is replaced by white. The calls for widgets and
// sprites change the alpha only.
void SetAllRawImageAlpha(Transform& trans, float alpha) {
    for (CanvasRawImage* image : trans.Owner().GetAllBelow<CanvasRawImage>(true))
        SetAtOnce(*image, kColor<CanvasRawImage>, {1, 1, 1, alpha});
}

// Inactive objects are not asked for here, unlike in the two functions above.
void SetSpriteRendererAlpha(Transform& trans, float alpha) {
    for (SpriteRenderer* sprite : trans.Owner().GetAllBelow<SpriteRenderer>())
        SetAtOnce(*sprite, kColorAlpha<SpriteRenderer>, alpha);
}

void SetPanelAlpha(float alpha, Transform* trans, const Path& path) {
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("SetPanelAlhpa trans null");
    auto* panel = target->Owner().Get<UIPanel>();
    // A missing panel throws, while a missing target is only reported.
    if (!panel) throw engine::ArgumentError("SetPanelAlhpa: no panel");
    SetAtOnce(*panel, kPanelAlpha, alpha);
}

// ---- Tweeners

void CrossFadeCanvas(Transform& target, float alpha, float duration) {
    for (auto* graphic : target.Owner().GetAllBelow<engine::CanvasGraphic>())
        graphic->CrossFadeAlpha(alpha, duration);
}

// Starts fades towards to_alpha and creates tweeners where needed, whereas SetFade only plays the
// tweeners that are already there.
void TweenAllWidgetAlpha(Transform& trans, float duration, float to_alpha) {
    const auto begin = [=](const UIWidget* widget) {
        if (!engine::UIToggle::IsOffMark(*widget))
            engine::BeginTweener<engine::UITweenAlpha>(widget->Owner(), duration, to_alpha);
    };
    // The search below leaves out inactive objects, so an inactive root has its own widget started
    // here. An active root must not come this way, or its widget would be started twice.
    if (!trans.Owner().IsActive())
        if (const auto* own = trans.Owner().Get<UIWidget>()) begin(own);
    for (const UIWidget* widget : trans.Owner().GetAllBelow<UIWidget>())
        begin(widget);
}

// Runs from 0 to 1 when forward and from 1 to 0 otherwise, whatever range the tweeners were set up
// with.
void SetFade(Transform* trans, bool forward, float duration) {
    if (!IsGiven(trans)) return;
    for (auto* tweener : trans->Owner().GetAllBelow<engine::UITweenAlpha>()) {
        const auto* widget = tweener->Owner().Get<UIWidget>();
        // A tweener without a widget is played too; the widget is needed only to ask about the
        // mark.
        if (widget && engine::UIToggle::IsOffMark(*widget)) continue;
        tweener->style = UITweener::Style::Once;  // an earlier use may have left it looping
        tweener->from = 0;
        tweener->to = 1;
        tweener->duration = duration;
        tweener->Play(forward);
    }
}

void SwitchPulse(Transform& trans, bool on, float duration) {
    // At once, since it may be switched on again in this frame. The scale stays as it is.
    if (!on) return Scene::DestroyNow(trans.Owner().Get<engine::UITweenScale>());
    // Switching on again reuses the tweener that is there and resets its values, so two pulses
    // never pile up through this call.
    auto* tweener = trans.Owner().GetOrAdd<engine::UITweenScale>();
    tweener->from = Vector3::One();
    // The size swings between 1 and 1.1, going back the way it came because of the PingPong style.
    tweener->to = Vector3::One() * 1.1f;
    tweener->duration = 1;
    tweener->style = UITweener::Style::PingPong;
    tweener->Play(true);
}

// The type decides how much goes: UITweener, the base, takes in the tweeners derived from it,
// UITweenColor only those for colour.
template <class Tweener>
void DestroyBelow(Transform* trans, const char* no_target) {
    if (!trans) return ZRUI::ReportError(no_target);
    const auto all = trans->Owner().GetAllBelow<Tweener>();
    // The list is copied into Refs because destroying one tweener can take others with it. A Ref
    // notices that, where a plain pointer would dangle.
    for (const engine::Ref<Tweener> tweener : std::vector<engine::Ref<Tweener>>(all.begin(), all.end()))
        Scene::DestroyNow(tweener.Get());
}

// Removes the tweener of the target itself; those of its children stay. The object remains
// wherever the tween had brought it.
void RemoveTweenPosition(Transform* trans, const Path& path) {
    const Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) throw engine::ArgumentError("RemoveTweenPosition: no target");
    Scene::DestroyNow(target->Owner().Get<engine::UITweenPosition>());
}

// The four lists run in parallel, and the length of time decides how many keys there are. Three
// times with four values work and the fourth value is ignored; three times with two values throw
// before the tweener is touched.
void SetTweenerAnimationCurve(UITweener& tweener, const std::vector<float>& time,
                              const std::vector<float>& value, const std::vector<float>& in_tangent,
                              const std::vector<float>& out_tangent) {
    if (value.size() < time.size() || in_tangent.size() < time.size() || out_tangent.size() < time.size())
        throw engine::ArgumentError("SetTweenerAnimationCurve: lists of different lengths");
    // Built aside and moved in whole, so keys of the former curve don't survive. An empty time
    // list leaves a curve without keys.
    engine::AnimationCurve curve;
    for (size_t i = 0; i < time.size(); ++i)
        curve.AddKey({time[i], value[i], in_tangent[i], out_tangent[i]});
    tweener.curve = std::move(curve);
}

// ---- Moves and fades

void StartCurveMove(Transform& trans, std::vector<Vector3> points, float duration,
                    engine::Function<void()> callback) {
    // One mover per object: a second start hands its points to the same component instead of
    // adding a rival that would move the object too.
    trans.Owner().GetOrAdd<ZRCurveMove>()->Begin(std::move(points), duration, std::move(callback));
}

// Fades the cameras in the topmost band of ten depths, and those that lie over everything.
void PlayScreenFade(bool fade_in, float duration) {
    constexpr float kOverAll = 1000;
    // Depth 27.5 becomes 27 and then band 2, together with the rest of 20 to 29. The division cuts
    // towards zero, so -5 is in band 0 like 5. The lower limit keeps the cast to int in range for
    // extremely low depths.
    const auto band = [](float depth) {
        return static_cast<int>(std::floor(std::max(depth, -kOverAll))) / 10;
    };
    const std::vector<engine::Camera*> cameras = engine::Camera::All();
    // Starts at 0, so when the ordinary cameras all lie below 0, band 0 counts as the topmost and
    // those at -10 or lower are not faded.
    float top = 0;
    // Cameras from 1000 up stay out of this search; otherwise theirs would be the top band and no
    // ordinary camera would match it.
    for (const engine::Camera* camera : cameras)
        if (camera->depth < kOverAll) top = std::max(top, camera->depth);
    for (const engine::Camera* camera : cameras) {
        // With depths 5, 23, 28 and 1200, top is 28 and its band 2: the cameras at 23, 28 and 1200
        // fade, the one at 5 does not.
        if (camera->depth < kOverAll && band(camera->depth) != band(top)) continue;
        // Add, not GetOrAdd: a camera gets a new controller with each call.
        auto* fade = camera->Owner().Add<ScreenFadeController>();
        fade->duration = duration;
        fade->fade_in = fade_in;
    }
}

}  // namespace

// The quoted names are what callers use, so odd spellings such as SetPanelAlhpa and
// CreateOrDestroytween have to stay in step with them.
void DescribeEffectCalls(engine::Class<ZRUI>& c) {
    // SetWidgetsAlpha does the same work as SetAllWidgetsAlpha, but finds its target by path and
    // reports a missing one.
    c.Static("SetAllWidgetsAlpha", SetAllWidgetsAlpha)
        .Static("SetWidgetsAlpha", OnTarget<"SetWidgetsAlpha trans null">([](Transform& target, float alpha) {
                    SetAllWidgetsAlpha(target, alpha);
                }),
                NoPath())
        .Static("SetPanelAlhpa", SetPanelAlpha, NoPath())
        .Static("SetAllRawImageAlpha", SetAllRawImageAlpha)
        .Static("SetSpriteRendererAlpha", SetSpriteRendererAlpha)
        .Static("SetColor",
                OnComponent<UIWidget, "SetColor trans null", "SetColor widget null">(
                    [](UIWidget& widget, const std::string& color) {
                        // Replaces the alpha together with the colour, so an alpha set before by
                        // SetWidgetsAlpha is lost.
                        SetAtOnce(widget, kColor<UIWidget>, UiUtil::IntToColor(color));
                    }),
                NoPath())
        .Static("SetSpriteColor",
                OnComponent<SpriteRenderer, "SetSpriteColor trans null", "SetSpriteColor sprite null">(
                    [](SpriteRenderer& sprite, const std::string& color) {
                        SetAtOnce(sprite, kColor<SpriteRenderer>, UiUtil::IntToColor(color));
                    }),
                NoPath());

    c.Static("CrossFadeRawImageAlpha",
             OnComponent<CanvasRawImage, "trans null", "RawImage null">(
                 [](CanvasRawImage& image, float alpha, float duration) {
                     image.CrossFadeAlpha(alpha, duration);
                 }),
             NoPath())
        .Static("CrossFadeCanvasSliderAlpha",
                OnTarget<"trans null">([](Transform& target, float alpha, float duration) {
                    CrossFadeCanvas(target, alpha, duration);
                }),
                NoPath())
        .Static("TweenAllWidgetAlpha", TweenAllWidgetAlpha)
        .Static("SetFade", SetFade)
        .Static(
            "BeginPlayTween",
            OnComponent<engine::UIPlayTween, "BeginPlayTween trans null", "BeginPlayTween component null">(
                [](engine::UIPlayTween& tween, bool forward) { tween.Play(forward); }),
            NoPath())
        .Static("CreateOrDestroytween", SwitchPulse)
        .Static("DestroyAllTweenColor",
                [](Transform* trans) {
                    DestroyBelow<engine::UITweenColor>(trans, "Destroy Tween Color, but parent is null");
                })
        .Static(
            "DestroyAllTweeners",
            [](Transform* trans) { DestroyBelow<UITweener>(trans, "Destroy Tweeners, but parent is null"); })
        .Static("RemoveTweenPosition", RemoveTweenPosition, NoPath())
        .Static("SetTweenerAnimationCurve", SetTweenerAnimationCurve)
        .Static("StartCurveMove", StartCurveMove)
        .Static("PlayScreenFade", PlayScreenFade);
}

}  // namespace game
