#include "platform/toolkit/ui_button.h"

#include <algorithm>
#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {
namespace {

std::vector<UIToggle*>& Toggles() {
    static auto* toggles = new std::vector<UIToggle*>;
    return *toggles;
}

}  // namespace

// ---- Colours

void UIButtonColor::Show(Color color) {
    auto* widget = tweenTarget ? tweenTarget->Get<UIWidget>() : nullptr;
    if (!widget) return;
    if (!m_knows_normal) m_normal = widget->color;
    m_knows_normal = true;
    if (duration > 0 && tweenTarget->IsActive())
        BeginTweener<UITweenColor>(*tweenTarget, duration, color);
    else
        widget->color = color;
}

void UIButtonColor::OnPress(bool is_pressed) {
    if (!IsEnabled()) return;
    // The colour may have been changed since the last press.
    if (is_pressed && tweenTarget) {
        const auto* running = tweenTarget->Get<UITweenColor>();
        if (!running || !running->IsEnabled()) m_knows_normal = false;
        Show(pressed);
    } else if (m_knows_normal) {
        Show(m_normal);
    }
}

void UIButtonColor::SwitchedOn() {
    if (m_knows_normal) Show(m_normal);
}

void UIButtonColor::SwitchedOff() {
    // Switched off by itself it shows so; with its whole object it isn't seen.
    if (Owner().IsActive() && !Owner().IsDying()) Show(disabledColor);
}

// ---- Toggle

UIToggle::UIToggle() {
    Toggles().push_back(this);
}

UIToggle::~UIToggle() {
    std::erase(Toggles(), this);
}

void UIToggle::OnClick() {
    if (!IsEnabled()) return;
    if (m_value && group != 0 && !optionCanBeNone) return;
    SetValue(!m_value);
}

void UIToggle::SetValue(bool value) {
    if (value == m_value) return;
    m_value = value;
    if (Owner().IsTemplate()) return;
    if (value && group != 0) {
        std::vector<Ref<UIToggle>> others;
        for (UIToggle* toggle : Toggles())
            if (toggle != this && toggle->group == group && !toggle->Owner().IsTemplate())
                others.emplace_back(toggle);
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
    if (at_once || !activeSprite->IsActive())
        widget->SetAlpha(alpha);
    else
        BeginTweener<UITweenAlpha>(*activeSprite, 0.15f, alpha);
}

}  // namespace engine
