#include "ui/widgets/zr_tween_label.h"

#include <cmath>

#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_tweener.h"

namespace game {
namespace {

constexpr float kPulseSeconds = 0.25f;

}  // namespace

void ZRTweenLabel::Created() {
    mLabel = Owner().Get<engine::UILabel>();
}

void ZRTweenLabel::SwitchedOn() {
    m_texts = Run(ShowTexts());
}

void ZRTweenLabel::Begin(engine::SceneObject* object, const std::string& text, float scale, float showTime) {
    if (!object) throw engine::ArgumentError("ZRTweenLabel.Begin: no object");
    auto* label = object->GetOrAdd<ZRTweenLabel>();
    label->m_texts.Stop();
    label->tweenParams = {{text, scale, showTime}};
    label->Created();
    label->m_texts = label->Run(label->ShowTexts());
}

void ZRTweenLabel::Show(const std::string& text) {
    if (mLabel) mLabel->SetText(text);
}

void ZRTweenLabel::TweenScale(float scale, float seconds) {
    engine::BeginTweener<engine::UITweenScale>(Owner(), seconds, engine::Vector3::One() * scale);
}

engine::Step ZRTweenLabel::ShowTexts() {
    GetTransform().SetLocalScale(engine::Vector3::One());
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
    tweenParams.clear();
    m_scale = scale;
    Run(Count(from, to, showTime));
}

engine::Step ZRTweenLabel::Count(int64_t from, int64_t to, float showTime) {
    GetTransform().SetLocalScale(engine::Vector3::One());
    TweenScale(m_scale, kPulseSeconds);
    if (from <= to) {
        const double start = engine::Time::RealSinceStart();
        const auto numbers = static_cast<double>(to - from + 1);
        for (double index = 0; index < numbers;) {
            Show(std::to_string(from + static_cast<int64_t>(index)));
            co_await engine::EndOfFrame{};
            const double part = (engine::Time::RealSinceStart() - start) / showTime;
            index = part >= 0 ? std::floor(part * numbers) : numbers;  // at once when there is no time
        }
        Show(std::to_string(to));
    }
    TweenScale(1, kPulseSeconds);
    engine::Scene::DestroyNow(this);
}

}  // namespace game
