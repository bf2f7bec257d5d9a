// Values that change over time, with the tween as the scripts' handle on it.
#include "ui/api/tween_calls.h"

#include <cmath>

#include "platform/drawing/particle_system.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/last_asked.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_picture.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/tween_values.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

using engine::CanvasRawImage;
using engine::CanvasText;
using engine::Color;
using engine::Component;
using engine::Ease;
using engine::Member;
using engine::ParticleSystem;
using engine::Ref;
using engine::Renderer;
using engine::SpriteRenderer;
using engine::Transform;
using engine::Tween;
using engine::UIButton;
using engine::UILabel;
using engine::UIPanel;
using engine::UIPicture;
using engine::UIWidget;
using engine::Vector2;
using engine::Vector3;
using Path = ZRUI::Path;
using Tweens = std::vector<Tween>;

// Gives scripts tweens that fade, colour, clip or shake things, and returns most of them as
// handles. Calls for one component find it and build a single tween; calls for a tree collect the
// components below a transform and build either one shared tween or one for each. Fades of widget
// trees hold their buttons through PausedButtons until the fade ends. Property overrides on
// renderers are guarded by LastAsked tickets, so that a newer request silences an older tween that
// is still running. DescribeTweenCalls binds it all, with several forms under some names.
Color WithAlpha(Color color, float alpha) {
    return {color.r, color.g, color.b, alpha};
}

// A Member joins a name, a getter and a setter, so that the shared tween code can move a value
// without knowing its component.
constexpr Member<UILabel, Color> kEffectColor{"effectColor", [](UILabel& label) { return label.effectColor; },
                                              [](UILabel& label, Color color) { label.effectColor = color; }};
constexpr Member<Renderer, float> kMaterialAlpha{
    "materialAlpha",
    [](Renderer& renderer) {
        // Without a material the alpha reads as 0, and the setter does nothing. The setter takes
        // red, green and blue from the material each time, so a colour change made during the fade
        // isn't undone.
        const engine::Material* material = renderer.GetMaterial();
        return material ? material->MainColor().a : 0;
    },
    [](Renderer& renderer, float alpha) {
        if (engine::Material* material = renderer.GetMaterial())
            material->SetMainColor(WithAlpha(material->MainColor(), alpha));
    }};
// A particle system that picks its colours from a range gets a single colour.
constexpr Member<ParticleSystem, float> kParticleAlpha{
    "alpha", [](ParticleSystem& system) { return system.startColor.color.a; },
    [](ParticleSystem& system, float alpha) {
        system.startColor = {.color = WithAlpha(system.startColor.color, alpha)};
    }};

// ---- One component

struct Missing {
    const char* target;
    const char* component;
};

// The common path for one value of one component: the lookup reports what is missing and the
// caller gets none; otherwise the tween runs from the present value to the end.
template <class C, class T>
std::optional<Tween> TweenOwn(const Member<C, T>& value, T end, float duration, Transform* trans,
                              const Path& path, Ease ease, Missing missing) {
    const Ref<C> component = FindOnTarget<C>(trans, path, missing.target, missing.component);
    if (!component) return std::nullopt;
    return UiTween::To(component.Get(), value, end, duration).SetEase(ease);
}

std::optional<Tween> TweenPanelAlpha(float end_value, float duration, Transform* trans, const Path& path,
                                     Ease ease) {
    // FindOnTarget would end the call when the panel is missing. Here only a missing transform
    // does, and the tween is filed under the transform, which exists in both cases.
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) {
        ZRUI::ReportError("TweenPanelAlpha trans null");
        return std::nullopt;
    }
    // Without a panel the tween changes nothing, but its callbacks still run.
    return UiTween::To(target->Owner().Get<UIPanel>(), kPanelAlpha, end_value, duration)
        .SetTarget(target)
        .SetEase(ease);
}

Tween TweenViewFadeIn(Component& view, float start_alpha, float end_alpha, float duration, Ease ease) {
    // An active panel is preferred; inactive ones are searched only when there is none.
    Ref<UIPanel> panel = view.Owner().GetBelow<UIPanel>();
    if (!panel) panel = view.Owner().GetBelow<UIPanel>(true);  // the view itself may be hidden
    if (!panel) throw engine::ArgumentError("TweenViewFadeIn: the view has no panel");
    // The fade is a share of the panel's own alpha: with a full alpha of 0.8, going from 0 to 1,
    // the halfway point shows 0.4. The share is clamped, so an ease that overshoots can't lift the
    // panel above its full alpha.
    return UiTween::Over<UIPanel, float>(
               panel.Get(), kPanelAlpha,
               [=](float full, float part) {
                   return full * engine::Clamp01(start_alpha + (end_alpha - start_alpha) * part);
               },
               duration)
        .SetEase(ease)
        .SetTarget(&view);
}

template <class C>
Tween TweenFrom(C& component, const Member<C, Color>& value, Color from, Color to, float duration) {
    // The start colour is set right away, so the old one isn't seen until the tween's first step.
    // The tween is filed under the component; TweenColorRecursion changes that to its root.
    value.set(component, from);
    return UiTween::FromTo({&component}, value, from, to, duration).SetTarget(&component);
}

std::optional<Tween> TweenColorGeneric(Transform* trans, Color from, Color to, float duration, Ease ease) {
    // Only a UIPicture will do here. A missing transform and a missing picture give different
    // reports, and both return none.
    auto* picture = trans ? trans->Owner().Get<UIPicture>() : nullptr;
    if (picture) return TweenFrom(*picture, kColor<UIPicture>, from, to, duration).SetEase(ease);
    ZRUI::ReportError(trans ? "TweenProgressBarCover sp is null" : "TweenProgressBarCover param is null");
    return std::nullopt;
}

std::optional<Tween> TweenLabelColor(const std::string& from, const std::string& to, float duration,
                                     Transform* trans, const Path& path) {
    auto* label =
        FindOnTarget<UILabel>(trans, path, "TweenLabelColor trans null", "TweenLabelColor label null");
    if (!label) return std::nullopt;
    // The colours arrive as text and are converted before the shared path takes over. No ease is
    // set, so the default applies.
    return TweenFrom(*label, kColor<UILabel>, UiUtil::IntToColor(from), UiUtil::IntToColor(to), duration);
}

// Moves the colour of the label's effect, not that of its letters.
std::optional<Tween> TweenLabelEffectColor(Color from, Color to, float duration, Transform* trans,
                                           const Path& path) {
    auto* label = FindOnTarget<UILabel>(trans, path, "TweenLabelEffectColor trans null",
                                        "TweenLabelEffectColor label null");
    if (!label) return std::nullopt;
    return TweenFrom(*label, kEffectColor, from, to, duration);
}

// Takes the renderer itself, so there is no path to follow. The tween starts from the colour the
// sprite has now.
std::optional<Tween> DOColor(SpriteRenderer* sp, Color color, float duration) {
    if (sp) return Tween::To(sp, kColor<SpriteRenderer>, color, duration);
    ZRUI::ReportError("DOColor sp is null");
    return std::nullopt;
}

std::optional<Tween> DOFade(SpriteRenderer* sp, float alpha, float duration, bool restart) {
    if (!sp) {
        ZRUI::ReportError("DOFade sp is null");
        return std::nullopt;
    }
    // A restart makes the sprite white and fully transparent, which drops any tint it had. Without
    // it the fade goes on from the present alpha and keeps the colour.
    if (restart) sp->color = WithAlpha(Color::White(), 0);
    return Tween::To(sp, kColorAlpha<SpriteRenderer>, alpha, duration);
}

std::optional<Tween> TweenPanelClipping(Vector2 from, Vector2 to, float duration, Transform* trans,
                                        const Path& path) {
    Transform* target = ZRUI::GetTrans(trans, path);
    auto* panel = target ? target->Owner().Get<UIPanel>() : nullptr;
    // A missing panel stops the script with an error, unlike most calls here, which report it and
    // return none.
    if (!panel) throw engine::ArgumentError("TweenPanelClipping: no panel");
    // The offset is moved for soft clipping only; otherwise the panel stays untouched and there is
    // no tween.
    if (panel->clipping != UIPanel::Clipping::Soft) return std::nullopt;
    // UiTween::To starts from the present value, so the start has to be written before the tween
    // is made.
    panel->clipOffset = from;
    return UiTween::To(panel, kClipOffset, to, duration);
}

// The strength is a vector, so each axis can shake by its own amount, and a 0 leaves that axis
// still.
std::optional<Tween> DOShakePosition(float duration, Vector3 strength, int vibrato, Transform* trans,
                                     const Path& path) {
    if (Transform* target = ZRUI::GetTrans(trans, path))
        return Tween::ShakePosition(target, duration, strength, vibrato);
    ZRUI::ReportError("DOShakePosition trans null");
    return std::nullopt;
}

// ---- Whole trees. Their buttons can't be pressed while they fade, and all can afterwards: that is how they
// are at rest.

class PausedButtons {
  public:
    // Registers a motion for each button below the root, with enabled as the value to end on, and
    // makes this fade the one that leads the button. A newer fade over the same button takes the
    // lead from an older one.
    explicit PausedButtons(const Transform& root, bool inactive = false) {
        constexpr Member<UIButton, bool> kEnabled{"enabled",
                                                  [](UIButton& button) { return button.IsEnabled(); },
                                                  [](UIButton& button, bool on) { button.SetEnabled(on); }};
        for (UIButton* button : root.Owner().GetAllBelow<UIButton>(inactive)) {
            m_buttons->emplace_back(button, kEnabled, true);
            m_buttons->back().Lead();
        }
        // Pausing waits until the list is complete, so a button's own code can't run while it is
        // being built.
        for (const auto& button : *m_buttons)
            if (button.Target()) button.Target()->Pause();
    }
    void Resume() const {
        for (auto& button : *m_buttons) {
            // Asked before End, which gives up this fade's part in the button. If fade A is
            // followed by fade B on the same button, A's Resume leaves the button paused and B's
            // wakes it.
            const bool is_last = button.TryToLead();  // false when a newer fade still holds the button
            button.End();
            if (is_last) button.Target()->Resume();
        }
    }
    // For fades without a tween of their own to wait on. The tween from 0 to 1 changes nothing and
    // only measures time. It is bound to completion and to killing alike, so the buttons come back
    // even when the fade is cut short. The callbacks hold copies, so the object itself may be a
    // temporary.
    void ResumeAfter(Transform& root, float duration) const {
        UiTween::FromTo<float>(
            0, 1, [](float) {}, duration)
            .SetTarget(&root)
            .OnComplete([buttons = *this] { buttons.Resume(); })
            .OnKilled([buttons = *this] { buttons.Resume(); });
    }

  private:
    using Buttons = std::vector<engine::MotionOf<UIButton, bool>>;
    // Shared, because callbacks copy the object: all copies have to work on the same motions.
    std::shared_ptr<Buttons> m_buttons = std::make_shared<Buttons>();
};

// Leaves out the ticks of toggles that are off.
Components<UIWidget> WidgetsBelow(const Transform& root, bool inactive = false) {
    auto widgets = ComponentsBelow<UIWidget>(root, inactive);
    // A tick left in the list would get the same alpha as all other widgets, and a toggle that is
    // off would look on.
    std::erase_if(widgets, [](const auto& widget) { return engine::UIToggle::IsOffMark(*widget); });
    return widgets;
}

// One tween carries all widgets from the start to the end value, whatever alpha each had before.
// Use TweenAlphaBack where widgets have to return to alphas of their own.
Tween TweenTransAlpha(Transform& trans, float start_value, float end_value, float duration, Ease ease,
                      bool include_inactive) {
    const PausedButtons buttons(trans, include_inactive);
    const auto widgets = WidgetsBelow(trans, include_inactive);
    // Shows the start value at once, before the tween's first step.
    SetAll(widgets, kColorAlpha<UIWidget>, start_value);
    return TweenTogether<UiTween>(trans, widgets, kColorAlpha<UIWidget>, start_value, end_value, duration)
        .SetEase(ease)
        .OnEnded([buttons] { buttons.Resume(); });
}

// Each widget gets its own tween from its present alpha to the shared end, so widgets that differ
// at the start meet at the end.
Tweens TweenEachAlpha(Transform& trans, float end_value, float duration, Ease ease) {
    const PausedButtons buttons(trans);
    Tweens tweens =
        TweenEach<UiTween>(trans, WidgetsBelow(trans), kColorAlpha<UIWidget>, end_value, duration);
    for (Tween& tween : tweens)
        tween.SetEase(ease);
    // All tweens last equally long, so the end of the first one stands for the fade. With no
    // widgets there is no tween to wait for, and the timer wakes the buttons instead.
    if (tweens.empty())
        buttons.ResumeAfter(trans, duration);
    else
        tweens.front().OnEnded([buttons] { buttons.Resume(); });
    return tweens;
}

// The short form for scripts: even speed, and active objects only.
Tween TweenTransAlphaEvenly(Transform& trans, float start_value, float end_value, float duration) {
    return TweenTransAlpha(trans, start_value, end_value, duration, Ease::Linear, false);
}

void TweenAlphaBack(Transform& trans, float start_value, float duration) {
    // The widgets' tweens are separate and aren't returned, so the buttons are woken by a timer of
    // the same length.
    PausedButtons(trans).ResumeAfter(trans, duration);
    // Off ticks needn't be left out here, because each widget returns to the alpha it already had.
    for (UIWidget* widget : trans.Owner().GetAllBelow<UIWidget>())
        UiTween::Over<UIWidget, float>(
            widget, kColorAlpha<UIWidget>,
            [start_value](float present, float part) {
                // With a present alpha of 0.8 and a start of 0.2, halfway gives 0.5. At the end
                // the present value is returned as it is, since the sum could miss it by a
                // rounding error.
                return part == 1 ? present : start_value + (present - start_value) * part;
            },
            duration)
            .ShowStart();
}

Tweens TweenAllRawImageAlpha(Transform& trans, float value, float duration) {
    const auto images = ComponentsBelow<CanvasRawImage>(trans);
    // The end colour is white with the given alpha, so a tinted image loses its tint on the way.
    const Color end = WithAlpha(Color::White(), value);
    if (duration != 0) return TweenEach<UiTween>(trans, images, kColor<CanvasRawImage>, end, duration);
    // Without a duration the colour is set directly and the list that comes back is empty.
    for (const auto& image : images)
        SetAtOnce(*image, kColor<CanvasRawImage>, end);
    return {};
}

std::optional<Tweens> TweenColorRecursion(Transform* trans, Color from, Color to, float duration, Ease ease) {
    // No transform and no widgets both end in an empty list, so one test covers them; the report
    // tells them apart.
    const auto widgets = trans ? WidgetsBelow(*trans) : Components<UIWidget>();
    if (widgets.empty()) {
        ZRUI::ReportError(trans ? "TweenProgressBarCover widget len is 0"
                                : "TweenProgressBarCover param is null");
        return std::nullopt;
    }
    Tweens tweens;
    // Each widget jumps to the start colour and gets a tween of its own. All are filed under the
    // root, so they can be reached together through it.
    for (const Ref<UIWidget>& widget : widgets)
        tweens.push_back(
            TweenFrom(*widget, kColor<UIWidget>, from, to, duration).SetTarget(trans).SetEase(ease));
    return tweens;
}

// Nothing is returned, so a script that needs a handle uses BeginTweenSpriteRendererAlpha, which
// starts from the present alphas.
void TweenSpriteRendererAlpha(Transform& trans, float start_value, float end_value, float duration) {
    const auto sprites = ComponentsBelow<SpriteRenderer>(trans);
    SetAll(sprites, kColorAlpha<SpriteRenderer>, start_value);
    TweenTogether<Tween>(trans, sprites, kColorAlpha<SpriteRenderer>, start_value, end_value, duration);
}

Tweens BeginTweenSpriteRendererAlpha(Transform& trans, float end_value, float duration) {
    const auto sprites = ComponentsBelow<SpriteRenderer>(trans);
    return TweenEach<Tween>(trans, sprites, kColorAlpha<SpriteRenderer>, end_value, duration);
}

// The member is a template argument, so each use is a plain function that Static can bind: one for
// the alpha of materials, one for that of particle systems. Inactive objects below the target are
// included.
template <class C, const Member<C, float>& kAlpha>
std::optional<Tween> TweenAllAlpha(float start_alpha, float end_alpha, float duration, Ease ease,
                                   Transform* trans, const Path& path) {
    if (Transform* target = ZRUI::GetTrans(trans, path))
        return TweenTogether<Tween>(*target, ComponentsBelow<C>(*target, true), kAlpha, start_alpha,
                                    end_alpha, duration)
            .SetEase(ease);
    ZRUI::ReportError("TweenParticlesAlpha trans null");
    return std::nullopt;
}

// ---- Values over those of materials, which others may share. What isn't overridden starts at 0.

// The ticket under which a running tween writes the property. SetOverrideAtOnce invalidates it.
engine::LastAsked::Ticket OverrideAlone(const Renderer* renderer, const std::string& property) {
    // The key is "set " and the property, apart from the bare property name that TweenOverride and
    // TweenFloat ask for. The two keys let a value set at once stop tweens that have begun without
    // stopping those still waiting to start.
    return engine::LastAsked::For(renderer, "set " + property);
}

template <class T>
Tween TweenOverride(const Ref<Renderer>& renderer, const std::string& property, T end, float duration) {
    // Filled when the tween begins, not when it is made, and shared because two lambdas need the
    // same ticket. A SetOverrideAtOnce before the start therefore leaves the tween alive, while
    // one after it silences it.
    const auto alone = std::make_shared<engine::LastAsked::Ticket>();
    const auto begin = [=] {
        *alone = OverrideAlone(renderer.Get(), property);
        // The start value is read when the tween begins, so it includes what was set while the
        // tween was waiting.
        return renderer ? renderer->GetPropertyBlock().Get<T>(property) : T();
    };
    return Tween::To<T>(
               begin,
               [=, ticket = engine::LastAsked::For(renderer.Get(), property)](T value) {
                   // Three things stop the writing: the renderer has gone, a newer tween or
                   // TweenFloat asked for the property, or a value was set at once after the
                   // start. The tween itself runs on, only without effect.
                   if (renderer && ticket && *alone) renderer->SetOverride(property, value);
               },
               end, duration)
        .SetTarget(renderer.Get());
}

std::optional<Tween> TweenFloat(Renderer& renderer, const std::string& property, float value,
                                float duration) {
    // A duration of 0 writes the value now and returns none, so none here means there is nothing
    // to wait for.
    if (duration != 0) return TweenOverride(Ref<Renderer>(&renderer), property, value, duration);
    engine::LastAsked::For(&renderer, property);  // stops earlier tweens of this property
    renderer.SetOverride(property, value);
    return std::nullopt;
}

Tweens TweenAllMaterialFloat(Transform& trans, const std::string& property_name, float value,
                             float duration) {
    Tweens tweens;
    // Only real tweens enter the list: with a duration of 0 all values are set and the list is
    // empty.
    for (Renderer* renderer : trans.Owner().GetAllBelow<Renderer>())
        if (const auto tween = TweenFloat(*renderer, property_name, value, duration))
            tweens.push_back(*tween);
    return tweens;
}

void DOParticleFade(float end_value, float duration, Transform* trans, const Path& path) {
    constexpr char kTint[] = "_TintColor";
    const Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("TweenParticleAlpha trans null");
    for (Renderer* renderer : target->Owner().GetAllBelow<Renderer>()) {
        // A renderer without a material is passed over.
        if (!renderer->SharedMaterial()) continue;
        // Red, green and blue are read from the override now and kept as the tween's end, so only
        // the alpha is given a new goal.
        const Color tint = renderer->GetPropertyBlock().Get<Color>(kTint);
        TweenOverride(Ref<Renderer>(renderer), kTint, WithAlpha(tint, end_value), duration);
    }
}

std::optional<Tween> TweenMaterialFade(Transform* trans, float value, float duration) {
    if (!trans) {
        ZRUI::ReportError("TweenMaterialFade trans null");
        return std::nullopt;
    }
    // Takes one renderer, found from the transform downwards. This fade changes the material's own
    // colour through kMaterialAlpha, not an override, so the tickets don't apply to it.
    auto* renderer = trans->Owner().GetBelow<Renderer>();
    if (renderer && renderer->GetMaterial()) return Tween::To(renderer, kMaterialAlpha, value, duration);
    ZRUI::ReportError("TweenMaterialFade material null");
    return std::nullopt;
}

std::optional<Tween> TweenSkinColor(Transform* trans, const std::string& property_name, Color start_color,
                                    Color end_color, float duration, Ease ease) {
    if (!trans) {
        ZRUI::ReportError("SetMaterialPropertyBlockFloat trans null");
        return std::nullopt;
    }
    // The skins are collected once, so those added later aren't coloured. The ticket belongs to
    // the transform and the property: a newer call with the same two silences this one for all
    // skins together.
    const auto show = [property_name, skins = ComponentsBelow<engine::SkinnedMeshRenderer>(*trans),
                       ticket = engine::LastAsked::For(trans, property_name)](Color color) {
        for (const auto& skin : skins)
            if (skin && ticket) skin->SetOverride(property_name, color);
    };
    // Shows the start colour before the tween's first step.
    show(start_color);
    return Tween::FromTo<Color>(start_color, end_color, show, duration).SetTarget(trans);
}

void DescribeEase() {
    engine::NamedEnumeration<Ease> names("Ease");
    // Numbers follow the order of the names: Unset is 0, Linear 1, InOutBounce 31. The list has to
    // keep the order of Ease, since a name added in the middle shifts all that come after it.
    int ease = 0;
    for (const char* name :
         {"Unset",     "Linear",    "InSine",     "OutSine",    "InOutSine",    "InQuad",    "OutQuad",
          "InOutQuad", "InCubic",   "OutCubic",   "InOutCubic", "InQuart",      "OutQuart",  "InOutQuart",
          "InQuint",   "OutQuint",  "InOutQuint", "InExpo",     "OutExpo",      "InOutExpo", "InCirc",
          "OutCirc",   "InOutCirc", "InElastic",  "OutElastic", "InOutElastic", "InBack",    "OutBack",
          "InOutBack", "InBounce",  "OutBounce",  "InOutBounce"})
        names.Name(name, static_cast<Ease>(ease++));
}

}  // namespace

void SetOverrideAtOnce(Renderer& renderer, const std::string& property, engine::Value value) {
    // The ticket isn't kept: asking for it is what invalidates the one a running tween holds.
    // Without this the tween would overwrite the value at its next step.
    OverrideAlone(&renderer, property);
    renderer.SetOverride(property, std::move(value));
}

std::optional<Tween> TweenMaterialFloat(Transform* trans, const std::string& property_name, float value,
                                        float duration) {
    if (!trans) {
        ZRUI::ReportError("TweenMaterialFloat trans null");
        return std::nullopt;
    }
    auto* renderer = trans->Owner().GetBelow<Renderer>();
    // None has two meanings here: there is no renderer below the transform, which isn't reported,
    // or the duration was 0 and the value is already set.
    return renderer ? TweenFloat(*renderer, property_name, value, duration) : std::nullopt;
}

// Names with several forms are told apart by their arguments, so a new form must differ from the
// others in number or type.
void DescribeTweenCalls(engine::Class<ZRUI>& c) {
    DescribeEase();
    c.Static("TweenWidgetAlpha",
             [](float end_value, float duration, Transform* trans, const Path& path, Ease ease) {
                 // The lambda fixes the member and the reports, which a script can't pass.
                 return TweenOwn(kColorAlpha<UIWidget>, end_value, duration, trans, path, ease,
                                 {"Widget trans is null", "Widget is null"});
             })
        .Static("TweenCanvasTextAlpha",
                [](float end_value, float duration, Transform* trans, const Path& path, Ease ease) {
                    return TweenOwn(kColorAlpha<CanvasText>, end_value, duration, trans, path, ease,
                                    {"TweenCanvasTextAlpha trans is null", ""});
                })
        .Static("TweenPanelAlpha", TweenPanelAlpha)
        .Static(
            "TweenPanelAlpha",
            [](float end_value, float duration, Transform* trans, const Path& path) {
                // The form without an ease, and the one where the path may be left out.
                return TweenPanelAlpha(end_value, duration, trans, path, Ease::Unset);
            },
            NoPath())
        .Static("TweenViewFadeIn", TweenViewFadeIn)
        .Static("TweenColorGeneric", TweenColorGeneric)
        .Static("TweenLabelColor", TweenLabelColor, NoPath())
        .Static("TweenLabelEffectColor", TweenLabelEffectColor, NoPath())
        .Static("DOColor", DOColor)
        .Static("DOFade", DOFade)
        .Static("TweenPanelClipping", TweenPanelClipping, NoPath())
        .Static("DOShakePosition", DOShakePosition, NoPath());

    // After the transform, (0, 1, 0.5) fades all widgets from 0 to 1 in 0.5 seconds. (0, 0.5)
    // starts at 0 and returns each to its own alpha, while (0, 0.5, Ease.Linear) fades each from
    // its present alpha down to 0. So the first number is an end when an ease follows two numbers,
    // and a start otherwise.
    c.Static("TweenTransAlpha", TweenTransAlpha)
        // Three numbers are two alphas and a duration; only a named ease picks the other form.
        .Static("TweenTransAlpha", TweenTransAlphaEvenly)
        .Static("TweenTransAlpha", TweenEachAlpha)
        .Static("TweenTransAlpha", TweenAlphaBack)
        .Static("TweenAllRawImageAlpha", TweenAllRawImageAlpha)
        .Static("TweenColorRecursion", TweenColorRecursion)
        .Static("TweenSpriteRendererAlpha", TweenSpriteRendererAlpha)
        .Static("BeginTweenSpriteRendererAlpha", BeginTweenSpriteRendererAlpha)
        .Static("TweenAllRendererAlpha", TweenAllAlpha<Renderer, kMaterialAlpha>, NoPath())
        .Static("TweenAllParticlesAlpha", TweenAllAlpha<ParticleSystem, kParticleAlpha>, NoPath());

    // DOParticleFade returns nothing, while the others here give a tween, a list or none.
    c.Static("DOParticleFade", DOParticleFade, NoPath())
        .Static("TweenMaterialFloat", TweenMaterialFloat)
        .Static("TweenAllMaterialFloat", TweenAllMaterialFloat)
        .Static("TweenMaterialFade", TweenMaterialFade)
        .Static("TweenSkinMaterialPropertyBlockColor", TweenSkinColor);
}

}  // namespace game
