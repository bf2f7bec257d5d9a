/*
 * Moves a progress between 0 and 1, once, in a loop or to and fro, and sends it through the curve
 * to the Apply of each kind. Begin and Play register a record with Motion, through which a
 * settling can put the tweener at rest early. Update advances the progress by the frame's time,
 * and End closes a single run and calls onFinished. While m_is_settled is set, Show writes
 * nothing.
 */
#include "platform/toolkit/ui_tweener.h"

#include <cmath>
#include <utility>

#include "platform/system/clock.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

// Acts only where the object to put at rest is the tweener itself, not where the state is meant
// for another object.
struct UITweener::Life : Motion::Record {
    void PutAtRest(const Object& original, Object& onto) const override {
        if (&original == &onto) static_cast<UITweener&>(onto).EndLife();
    }
};

UITweener::~UITweener() {
    if (m_life) Motion::Drop(*m_life);
}

void UITweener::BeginLife() {
    m_is_played = true;
    m_is_settled = false;
    if (m_life) return;
    m_life = std::make_shared<Life>();
    m_life->object = GetHandle();
    Motion::Add(m_life);
}

void UITweener::EndLife() {
    if (const auto life = std::exchange(m_life, nullptr)) Motion::Drop(*life);
    if (!IsEnabled()) return;  // it was stopped halfway
    // A single run rests at the end it was heading for, a repeating one at its start.
    m_progress = style == Style::Once && m_forward ? 1 : 0;
    Show();
    if (style != Style::Once) return SetEnabled(false);
    // The finish callbacks run in the next frame.
    m_waited = delay;
    // The progress is at its end and the delay used up, so the next Update goes straight to End.
    m_is_settled = true;
}

void UITweener::Begin(float seconds) {
    duration = seconds;
    // Resets the settings of an earlier use, such as a pulse.
    style = Style::Once;
    curve = AnimationCurve::Linear(0, 0, 1, 1);
    delay = 0;
    m_forward = true;
    // Must come before ResetToBeginning: it clears m_is_settled, which would keep Show from
    // writing the first value.
    BeginLife();
    ResetToBeginning();
    SetEnabled(true);
}

void UITweener::Play(bool forward) {
    // Without an effect number, UIValueTweener no longer asks whether a newer effect owns the
    // member.
    m_number = 0;
    m_is_taken = false;
    m_forward = forward;
    BeginLife();
    SetEnabled(true);
    if (delay <= 0) Show();
}

void UITweener::Toggle() {
    Play(m_progress > 0 ? !m_forward : true);
}

void UITweener::ResetToBeginning() {
    m_waited = 0;
    m_progress = m_forward ? 0 : 1;
    if (delay <= 0) Show();
}

void UITweener::Update() {
    float step = ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
    if (m_waited < delay) {
        m_waited += step;
        if (m_waited < delay) return;
        // Only the time beyond the delay counts: with a delay of 0.5, 0.45 waited and a step of
        // 0.1, 0.05 remains.
        step = m_waited - delay;
    }
    float way = duration > 0 ? step / duration : 1;
    m_progress += m_forward ? way : -way;
    if (style == Style::Loop) {
        // Wraps in both directions: 1.2 becomes 0.2, and -0.2 becomes 0.8.
        m_progress -= std::floor(m_progress);
    } else if (style == Style::PingPong) {
        if (m_progress > 1 || m_progress < 0) {
            // Reflects at the ends: 1.2 becomes 0.8. The clamp catches a frame longer than a whole
            // run.
            m_progress = Clamp01(m_progress > 1 ? 2 - m_progress : -m_progress);
            m_forward = !m_forward;
        }
    } else if (m_forward ? m_progress >= 1 : m_progress <= 0) {
        return End();
    }
    Show();
}

void UITweener::End() {
    m_progress = m_forward ? 1 : 0;
    m_waited = 0;
    // Cleared before SetEnabled, whose SwitchedOff would otherwise still see a played run in
    // EndIfHidden.
    m_is_played = false;
    if (const auto life = std::exchange(m_life, nullptr)) Motion::Drop(*life);
    SetEnabled(false);
    // After a settling this writes nothing, since the flag is cleared only on the next line.
    Show();
    m_is_settled = false;
    onFinished.Guarded("onFinished");
}

void UITweener::EndIfHidden() {
    const auto is_stuck = [this] {
        return m_is_played && IsEnabled() && !IsRunning() && style == Style::Once;
    };
    if (!is_stuck() || Owner().IsDying()) return;
    CallLater("EndIfHidden", 0, [=, this] {
        // Asks again, because the object may have been shown or the tweener restarted meanwhile.
        if (is_stuck()) End();
    });
}

// ---- Kinds

void UITweenVolume::Apply(float part) {
    if (source) source->SetVolume(from + (to - from) * part);
}

float UITweenAlpha::Get() const {
    if (const auto* widget = Owner().Get<UIWidget>()) return widget->Alpha();
    const auto* panel = Owner().Get<UIPanel>();
    return panel ? panel->alpha : 1;
}

void UITweenAlpha::Set(float value) {
    if (auto* widget = Owner().Get<UIWidget>())
        widget->SetAlpha(value);
    else if (auto* panel = Owner().Get<UIPanel>())
        panel->alpha = value;
}

UITweenAlpha::Place UITweenAlpha::Changed() const {
    const auto* widget = Owner().Get<UIWidget>();
    return {widget ? static_cast<const Object*>(widget) : Owner().Get<UIPanel>(), "alpha"};
}

Color UITweenColor::Get() const {
    const auto* widget = Owner().Get<UIWidget>();
    return widget ? widget->color : Color::White();
}

void UITweenColor::BeginTo(float seconds, Color target) {
    // Read before Begin, which already writes the first colour.
    from = Get();
    to = target;
    Begin(seconds);
}

void UITweenColor::Apply(float part) {
    if (auto* widget = Owner().Get<UIWidget>()) widget->color = Color::Lerp(from, to, part);
}

}  // namespace engine
