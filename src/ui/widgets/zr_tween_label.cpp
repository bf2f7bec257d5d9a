/*
 * Runs a label's texts one after the other, or a count from one number to another, as steps that
 * are spread over frames. Begin and TweenNum stop both steps before they start theirs, so that
 * only one writes to the label. m_goal is set just while a count is pending, and SwitchedOn,
 * SwitchedOff and Finish read it to see whether there is a count to end. Numbers go through
 * m_running, which must be filled before ShowNumber is called.
 */
#include "ui/widgets/zr_tween_label.h"

#include <cmath>
#include <utility>

#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_tweener.h"

namespace game {
namespace {

constexpr float kPulseSeconds = 0.25f;
constexpr int64_t kMostListed = 1000;

}  // namespace

void ZRTweenLabel::Created() {
    mLabel = Owner().Get<engine::UILabel>();
}

void ZRTweenLabel::SwitchedOn() {
    if (m_goal) return;
    // The goal is taken out, so that it is used once. Finish writes through m_running, which a
    // copy has to fill first.
    if ((m_goal = std::exchange(m_copied_goal, std::nullopt))) {
        Created();
        m_running.emplace(mLabel.Get());
        return Finish();
    }
    m_texts = Run(ShowTexts());
}

void ZRTweenLabel::Begin(engine::SceneObject* object, const std::string& text, float scale, float showTime) {
    if (!object) throw engine::ArgumentError("ZRTweenLabel.Begin: no object");
    auto* label = object->GetOrAdd<ZRTweenLabel>();
    label->m_texts.Stop();
    label->m_count.Stop();
    label->m_goal.reset();
    label->m_running.reset();
    label->tweenParams = {{text, scale, showTime}};
    label->Created();
    label->m_texts = label->Run(label->ShowTexts());
}

void ZRTweenLabel::Show(const std::string& text) {
    if (mLabel) mLabel->SetText(text);
}

void ZRTweenLabel::ShowNumber(int64_t number) {
    m_running->Show(std::to_string(number));
}

void ZRTweenLabel::TweenScale(float scale, float seconds) {
    engine::BeginTweener<engine::UITweenScale>(Owner(), seconds, engine::Vector3::One() * scale);
}

engine::Step ZRTweenLabel::ShowTexts() {
    GetTransform().SetLocalScale(engine::Vector3::One());
    // tweenParams is public and may change while the step waits, so the loop goes over a copy.
    const std::vector<TweenParam> params = tweenParams;
    for (const TweenParam& param : params) {
        TweenScale(param.scale, param.showTime);
        Show(param.text);
        co_await engine::Seconds{param.showTime};
    }
    onFinished.Guarded("onFinished");
}

void ZRTweenLabel::TweenNum(engine::SceneObject*, int from, int to, float scale, float showTime) {
    m_texts.Stop();
    m_count.Stop();
    m_scale = scale;
    m_goal = to;
    tweenParams.clear();
    // Widened first, as the distance between two ints may not fit an int. From 5 to 2, way is -3
    // and step -1.
    const int64_t way = int64_t{to} - from, step = way < 0 ? -1 : 1;
    // Filled only for scripts that read tweenParams; the count doesn't use it, so long counts leave it empty.
    if (way * step < kMostListed)
        for (int64_t number = from; number != to + step; number += step)
            tweenParams.push_back({std::to_string(number), scale, showTime});
    if (!mLabel) Created();
    m_running.emplace(mLabel.Get(), std::to_string(to));
    if (IsRunning()) {
        m_count = Run(Count(from, to, showTime));
    } else {
        Finish();  // nothing counts while it is hidden
    }
}

engine::Step ZRTweenLabel::Count(int64_t from, int64_t to, float showTime) {
    GetTransform().SetLocalScale(engine::Vector3::One());
    TweenScale(m_scale, kPulseSeconds);
    const int64_t step = to < from ? -1 : 1;
    const double start = engine::Time::RealSinceStart();
    const auto numbers = static_cast<double>((to - from) * step + 1);
    for (double index = 0; index < numbers && m_running->MayWrite();) {
        ShowNumber(from + step * static_cast<int64_t>(index));
        co_await engine::EndOfFrame{};
        // From 3 to 7 there are 5 numbers: at half of the time, floor(0.5 * 5) = 2 shows 5. Slow
        // frames skip numbers instead of making the count longer.
        const double part = (engine::Time::RealSinceStart() - start) / showTime;
        index = part >= 0 ? std::floor(part * numbers) : numbers;  // at once when there is no time
    }
    ShowNumber(to);
    TweenScale(1, kPulseSeconds);
    // Cleared before the removal, so that a Finish during it returns at once.
    m_goal.reset();
    engine::Scene::DestroyNow(this);
}

void ZRTweenLabel::SwitchedOff() {
    if (!Owner().IsDying()) Finish();
}

void ZRTweenLabel::Finish() {
    if (!m_goal) return;
    ShowNumber(*std::exchange(m_goal, std::nullopt));
    // A pulse that still runs would change the scale again after the reset below.
    if (auto* pulse = Owner().Get<engine::UITweenScale>()) pulse->SetEnabled(false);
    GetTransform().SetLocalScale(engine::Vector3::One());
    engine::Scene::DestroyNow(this);  // at once, so that a new one can be added in this frame
}

}  // namespace game
