/*
 * Computes the tint that buttons lay over a widget, and keeps toggles of a group exclusive. A
 * button stores only its look, the layer it came from and the time of the change; ShownColor works
 * out the colour from these whenever it is asked. A toggle that goes on first switches off its
 * rivals, then shows its own mark and tells its listeners.
 */
#include "platform/toolkit/ui_button.h"

#include <algorithm>
#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_root.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

// ---- Colours

UIButtonColor::Look UIButtonColor::Wanted() const {
    if (!IsEnabled() && !m_is_paused) return Look::Disabled;
    return m_fingers > 0 ? Look::Pressed : Look::Own;
}

void UIButtonColor::Pause() {
    // Set before the switch, as Wanted reads it to tell a pause from disabling. A button that was
    // off already isn't marked, and a second Pause keeps the mark.
    m_is_paused |= IsEnabled();
    SetEnabled(false);
}

void UIButtonColor::Resume() {
    m_is_paused = false;
    SetEnabled(true);
}

UIButtonColor::Layer UIButtonColor::LayerOf(Look look) const {
    // Keeps the old colour at no opacity, so a tint that goes away only fades and doesn't change
    // its hue.
    if (look == Look::Own) return {m_before.color, 0};
    return {look == Look::Pressed ? pressed : disabledColor, 1};
}

// The overlay at this moment of its transition.
UIButtonColor::Layer UIButtonColor::Now() const {
    const double elapsed = Time::UnscaledNow() - m_since;
    const float part = duration > 0 ? Clamp01(static_cast<float>(elapsed / duration)) : 1;
    const Layer goal = LayerOf(m_look);
    // Coming from no overlay, the goal's colour applies at once and only the opacity grows.
    // Halfway to a pressed 0.7, a white widget shows 0.85.
    return {m_before.part > 0 ? Color::Lerp(m_before.color, goal.color, part) : goal.color,
            m_before.part + (goal.part - m_before.part) * part};
}

void UIButtonColor::Change() {
    if (Wanted() == m_look) return;
    // Taken before the look and the time change, since Now reads both. A transition that is
    // interrupted goes on from where it was.
    m_before = Now();
    m_look = Wanted();
    m_since = Time::UnscaledNow();
}

void UIButtonColor::OnPress(bool is_pressed) {
    if (!IsEnabled()) return;
    // A release may come without a counted press, when the button was off at the press or has been
    // switched off since. The count must not go below 0.
    m_fingers = std::max(m_fingers + (is_pressed ? 1 : -1), 0);
    Change();
}

void UIButtonColor::SwitchedOn() {
    m_is_paused = false;
    Change();
}

void UIButtonColor::SwitchedOff() {
    // Hidden objects get no release events.
    m_fingers = 0;
    if (Owner().IsActive()) return Change();
    m_look = Wanted();
    // Both ends of the transition are now the same, so Now gives this layer whatever the time.
    m_before = LayerOf(m_look);
}

Color UIButtonColor::ShownColor(const UIWidget& widget) {
    Color shown = widget.color;
    for (Listed* listed : All()) {
        const UIButtonColor* button = &listed->Self();
        if (button->tweenTarget != &widget.Owner() || button->Owner().IsTemplate()) continue;
        // A change of state while hidden shows without a transition.
        const Look wanted = button->Wanted();
        const Layer layer = wanted == button->m_look ? button->Now() : button->LayerOf(wanted);
        // Alpha is multiplied, not blended towards the layer's: a widget at 0.5 stays at 0.5 under
        // an opaque tint.
        const float alpha = shown.a * (1 + (layer.color.a - 1) * layer.part);
        shown = Color::Lerp(shown, layer.color, layer.part);
        shown.a = alpha;
    }
    return shown;
}

// ---- Toggle

void UIToggle::OnClick() {
    if (!IsEnabled()) return;
    if (m_value && group != 0 && !optionCanBeNone) return;
    SetValue(!m_value);
}

// Group numbers are local to a window: the child of the UI root above the toggle or, outside a root, the
// topmost panel.
bool UIToggle::IsRival(const UIToggle& other) const {
    if (&other == this || other.group != group || other.Owner().IsTemplate()) return false;
    struct Place {
        const UIPanel* panel = nullptr;
        const Transform* window = nullptr;
    };
    const auto place = [](const UIToggle& toggle) {
        Place found;
        for (const Transform* at = &toggle.GetTransform(); at; at = at->Parent()) {
            // Asked before the panel, so a panel on the root itself doesn't count. It would make
            // rivals of all the windows below it.
            if (at->Owner().Get<UIRoot>()) return found;
            // Overwritten on the way up, which leaves the topmost panel.
            if (const auto* panel = at->Owner().Get<UIPanel>()) found.panel = panel;
            found.window = at;
        }
        found.window = nullptr;
        return found;
    };
    const Place own = place(*this), its = place(other);
    return own.panel == its.panel || (own.window && own.window == its.window);
}

bool UIToggle::IsOffMark(const UIWidget& widget) {
    return std::ranges::any_of(All(), [&](Listed* listed) {
        const UIToggle& toggle = listed->Self();
        return !toggle.m_value && toggle.activeSprite == &widget.Owner() && !toggle.Owner().IsTemplate();
    });
}

void UIToggle::SetValue(bool value) {
    if (value == m_value) return;
    // Set before the rivals go off, so their listeners already see this one on.
    m_value = value;
    if (Owner().IsTemplate()) return;
    if (value && group != 0) {
        // Listeners may destroy toggles, which reorders the list of all. Hence a copy first, with
        // references that are checked before use.
        std::vector<Ref<UIToggle>> others;
        for (Listed* toggle : All())
            if (IsRival(toggle->Self())) others.emplace_back(&toggle->Self());
        for (const Ref<UIToggle>& other : others)
            if (other) other->SetValue(false);
    }
    Show(instantTween);
    onChange.Guarded("onChange");
}

void UIToggle::Show(bool at_once) {
    auto* widget = activeSprite ? activeSprite->Get<UIWidget>() : nullptr;
    if (!widget) return;
    float alpha = m_value ? 1 : 0;
    if (at_once || !activeSprite->IsActive()) {
        // A running fade would resume when the object is shown again.
        if (auto* tweener = activeSprite->Get<UITweenAlpha>()) tweener->SetEnabled(false);
        widget->SetAlpha(alpha);
    } else {
        BeginTweener<UITweenAlpha>(*activeSprite, 0.15f, alpha);
    }
}

}  // namespace engine
