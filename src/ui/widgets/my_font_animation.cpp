/*
 * Play records the label's look in m_before and runs Animate, which grows the label, picks the
 * texts by elapsed real time, shrinks it and puts the look back. A set m_before marks a run whose
 * look is still to be restored. The end comes either from Animate itself or from SwitchedOff; both
 * restore the label, clear m_label, call animationOver and destroy the component. Init has to give
 * a label before Play, which otherwise only calls animationOver.
 */
#include "ui/widgets/my_font_animation.h"

#include <cmath>

#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_tweener.h"
#include "ui/api/ui_tween.h"
#include "ui/widgets/zr_tween_label.h"

namespace game {

using engine::UILabel;
using engine::Vector3;

void MyFontAnimation::Init(UILabel* label, int from_font, int to_font, float font_duration,
                           std::vector<std::string> text_list, float text_duration) {
    m_label = label;
    m_from_font = from_font;
    m_to_font = to_font;
    m_font_duration = font_duration;
    m_text_list = std::move(text_list);
    m_text_duration = text_duration;
}

void MyFontAnimation::UnInit() {
    Init(nullptr, 16, 48, 1, {}, 1);
    animationOver = nullptr;
}

// Hiding finishes the animation: the label is restored and shows the last text.
void MyFontAnimation::SwitchedOff() {
    // Without m_before no look is waiting to be restored, as after the normal end of Animate, so
    // the callback isn't called here.
    if (!m_before || Owner().IsDying()) return Reset();
    StopAllSteps();
    if (!m_text_list.empty()) Show(m_text_list.back());
    Restore();
    m_label = nullptr;
    CallOver();
    engine::Scene::DestroyNow(this);  // at once, so that a new one can be added in this frame
}

// Needs m_running. Animate fills it right after m_before with no wait in between, so a set
// m_before means that it is there.
void MyFontAnimation::Show(const std::string& text) {
    m_running->Show(text);
}

void MyFontAnimation::Restore() {
    // Taking the look out clears m_before, so a second call does nothing.
    const std::optional<Look> before = std::exchange(m_before, std::nullopt);
    if (!before || !before->label) return;
    UILabel& label = *before->label;
    engine::Motion::Settle(label.Owner());
    label.SetOverflow(before->overflow);
    label.pivot = before->pivot;
    label.SetFontSize(before->font_size);
    label.SetSize(before->width, before->height);
    label.GetTransform().SetLocalScale(before->scale);
    label.GetTransform().SetLocalPosition(before->position);
}

void MyFontAnimation::Reset() {
    if (m_label) m_label->GetTransform().SetLocalScale(Vector3::One());
    StopAllSteps();
}

void MyFontAnimation::CallOver() {
    // The member is emptied before the call, so the callback runs once and may itself set a new
    // one.
    std::exchange(animationOver, nullptr)();
}

void MyFontAnimation::Play() {
    if (!m_label) return CallOver();
    // The old steps stop before the look is restored, or they could write to the label again.
    // Animate then records the restored look, not a half-grown one.
    StopAllSteps();
    Restore();  // an animation that still runs begins anew
    Run(Animate());
}

engine::Step MyFontAnimation::Animate() {
    const engine::Ref<UILabel> label = m_label;
    const engine::Ref<engine::Transform> place(&label->GetTransform());
    // This comes before the look is recorded, so what Finish leaves on the label is what Restore
    // brings back.
    if (auto* count = label->Owner().Get<ZRTweenLabel>()) count->Finish();
    const auto* pulse = label->Owner().Get<engine::UITweenScale>();
    // For a scale tween that will end, its target is recorded, not the passing scale of this
    // moment.
    const bool pulses = pulse && pulse->WillEnd();
    m_before = {label,
                label->Width(),
                label->Height(),
                label->FontSize(),
                label->GetOverflow(),
                label->pivot,
                pulses ? pulse->to : engine::AtRest(*place, engine::kLocalScale),
                engine::AtRest(*place, engine::kLocalPosition)};
    m_running.emplace(label.Get());

    label->SetOverflow(UILabel::Overflow::ResizeFreely);
    label->MovePivot(engine::UIWidget::Pivot::Center);
    label->SetFontSize(m_to_font);
    // Whole numbers on purpose: a label that grows starts at scale 0.
    const Vector3 small =
        Vector3::One() * static_cast<float>(m_to_font != 0 ? int64_t{m_from_font} / m_to_font : 0);
    // From 16 to 48 the division gives 0, from 48 to 16 it gives 3: that label starts three times
    // as large and shrinks to 1. A target size of 0 gives 0 instead of a division by zero.
    place->SetLocalScale(small);
    UiTween::To(place.Get(), engine::kLocalScale, Vector3::One(), m_font_duration);
    co_await engine::Seconds{m_font_duration};

    // A copy, as Init may replace the member during the waits below.
    const std::vector<std::string> texts = m_text_list;
    const double start = engine::Time::RealSinceStart();
    const auto count = static_cast<double>(texts.size());
    for (double index = 0; index < count && label;) {
        Show(texts[static_cast<size_t>(index)]);
        co_await engine::EndOfFrame{};
        const double part = (engine::Time::RealSinceStart() - start) / m_text_duration;
        // With 4 texts in 2 seconds, 1.1 seconds give part 0.55 and index 2, the third text. Slow
        // frames skip texts rather than take longer. A duration of 0 gives infinity or NaN, and
        // both end the loop.
        index = part >= 0 ? std::floor(part * count) : count;
    }
    if (label) {
        // A long frame may have jumped past the last text.
        if (!texts.empty()) Show(texts.back());
        place->SetLocalScale(Vector3::One());
        UiTween::To(place.Get(), engine::kLocalScale, small, m_font_duration);
        co_await engine::Seconds{m_font_duration};
    }
    Restore();
    m_label = nullptr;  // so that SwitchedOff doesn't reset its scale
    CallOver();
    engine::Scene::DestroyNow(this);
}

}  // namespace game
