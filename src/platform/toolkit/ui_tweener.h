#pragma once

#include "platform/engine/audio.h"
#include "platform/engine/curve.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene_object.h"

namespace engine {

// Animates one property of its object between two values. Unlike the tweens of code it is a component that
// screens come with, and can be played back and forth.
class UITweener : public Component {
  public:
    enum class Style { Once, Loop, PingPong };

    Style style = Style::Once;
    AnimationCurve curve = AnimationCurve::Linear(0, 0, 1, 1);  // from time to progress, both from 0 to 1
    float duration = 1;
    float delay = 0;
    int tweenGroup = 0;
    bool ignoreTimeScale = true;
    Event<> onFinished;

    // From where it stands towards the end, or back to the start.
    void Play(bool forward);
    // Turns around; from an end it sets off to the other one.
    void Toggle();
    void ResetToBeginning();
    bool IsForward() const { return m_forward; }
    // Whether it is still to come to an end. One that repeats has none.
    bool WillEnd() const { return IsEnabled() && style == Style::Once; }
    float Progress() const { return m_progress; }
    // A tweener that was started by a call and then hidden finishes, with its callbacks, when it is shown
    // again. Not within this call, since lists switch rows off and on at once. One that starts with its
    // object continues instead: windows and rows are often hidden before they are first seen.
    void EndIfHidden();
    // For direct writes to the property: a running tween goes on to its end without writing any more.
    void GiveWay() { m_is_taken |= style == Style::Once && m_progress > 0 && m_progress < 1; }

    ~UITweener() override;
    void Started() override {
        if (delay <= 0) Show();
    }
    void Update() override;
    void SwitchedOff() override { EndIfHidden(); }

  protected:
    virtual void Apply(float part) = 0;
    void Begin(float seconds);

    uint64_t m_number = 0;  // its effect number; see motion.h
    bool m_is_taken = false;

  private:
    // Registers the tweener with Motion, so that Motion::Settle stops a loop and completes a single run.
    struct Life;
    void BeginLife();
    void EndLife();
    void End();
    void Show() {
        if (!m_is_settled) Apply(curve.Evaluate(m_progress));
    }

    std::shared_ptr<Motion::Record> m_life;  // while somebody plays it
    bool m_is_settled = false;

    float m_progress = 0;
    float m_waited = 0;
    bool m_forward = true;
    bool m_is_played = false;  // started by a call, not by being enabled
};

template <class T>
class UIValueTweener : public UITweener {
  public:
    T from{};
    T to{};

    virtual T Get() const = 0;
    virtual void Set(T value) = 0;
    T Goal() const { return from + (to - from) * curve.Evaluate(1); }  // a curve may lead back to the start

  protected:
    // The animated member, as Motion names it.
    struct Place {
        const Object* object;
        std::string_view member;
    };
    virtual Place Changed() const = 0;

    // Stops writing once a newer effect owns the member.
    void Apply(float part) override {
        const Place place = Changed();
        if (m_number != 0 && Motion::IsTakenFrom(m_number, place.object, place.member)) m_is_taken = true;
        if (m_is_taken) return;
        Set(from + (to - from) * part);
        Motion::Led(place.object, place.member, Get());
    }
    void BeginTo(float seconds, T target) {
        const Place place = Changed();
        m_number = Motion::TakeOver(place.object, place.member);
        m_is_taken = false;
        from = Get();
        to = target;
        UITweener::Begin(seconds);
    }
};

// Each starts with the object's present value, on the tweener that the object has already, if any.
template <class Tweener, class T>
Tweener* BeginTweener(SceneObject& object, float seconds, T to) {
    auto* tweener = object.GetOrAdd<Tweener>();
    tweener->BeginTo(seconds, to);
    return tweener;
}

// Fades a widget, or a panel where there is no widget.
class UITweenAlpha : public UIValueTweener<float> {
  public:
    UITweenAlpha() { from = to = 1; }
    using UIValueTweener::BeginTo;
    float Get() const override;
    void Set(float value) override;

  protected:
    Place Changed() const override;
};

class UITweenScale : public UIValueTweener<Vector3> {
  public:
    UITweenScale() { from = to = Vector3::One(); }
    using UIValueTweener::BeginTo;
    Vector3 Get() const override { return GetTransform().LocalScale(); }
    void Set(Vector3 value) override { GetTransform().SetLocalScale(value); }

  protected:
    Place Changed() const override { return {&GetTransform(), kLocalScale.name}; }
};

class UITweenPosition : public UIValueTweener<Vector3> {
  public:
    bool worldSpace = false;
    using UIValueTweener::BeginTo;
    Vector3 Get() const override {
        return worldSpace ? GetTransform().Position() : GetTransform().LocalPosition();
    }
    void Set(Vector3 value) override {
        if (worldSpace)
            GetTransform().SetPosition(value);
        else
            GetTransform().SetLocalPosition(value);
    }

  protected:
    Place Changed() const override { return {&GetTransform(), kLocalPosition.name}; }
};

// Works on any audio source; an object may hold several.
class UITweenVolume : public UITweener {
  public:
    Ref<AudioSource> source;
    float from = 1;
    float to = 1;

  protected:
    void Apply(float part) override;
};

class UITweenColor : public UITweener {
  public:
    Color from = Color::White();
    Color to = Color::White();
    Color Get() const;
    void BeginTo(float seconds, Color target);

  protected:
    void Apply(float part) override;
};

}  // namespace engine
