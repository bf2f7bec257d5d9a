#pragma once

#include <memory>

#include "platform/engine/curve.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/transform.h"
#include "platform/tween/ease.h"

namespace engine {

// A change of some value over time. It begins by itself and runs once a frame, after the updates and before
// the late updates; then it is gone. What others hold is a handle, which does nothing once that has happened.
//
//     Tween::To<float>([=] { return light->power; }, [=](float value) { light->power = value; }, 0, 2)
//         .SetEase(Ease::Linear)
//         .SetTarget(light)                     // ends without a word when the light does
//         .OnComplete([] { ... });
class Tween {
  public:
    Tween() = default;

    // From what the getter says when the change begins, or from a given value.
    template <class T>
    static Tween To(Function<T()> get, Function<void(T)> set, T end, float duration) {
        return Start(std::make_unique<Change<T>>(std::move(get), std::move(set), T(), end), duration);
    }
    template <class T>
    static Tween FromTo(T start, T end, Function<void(T)> set, float duration) {
        return Start(std::make_unique<Change<T>>(nullptr, std::move(set), start, end), duration);
    }

    // Of a transform, which is the target. Turns go the short way; angles change each by itself.
    static Tween Move(Transform* transform, Vector3 end, float duration);
    static Tween MoveLocal(Transform* transform, Vector3 end, float duration);
    static Tween Scale(Transform* transform, Vector3 end, float duration);
    static Tween Rotate(Transform* transform, Quaternion end, float duration);
    static Tween RotateLocal(Transform* transform, Quaternion end, float duration);
    static Tween LocalAngles(Transform* transform, Vector3 end, float duration);
    static Tween LookAt(Transform* transform, Vector3 point, float duration);
    // There and back again, `vibrato` times a second, ever less unless told otherwise. Randomness is how many
    // degrees a way may differ from straight back.
    static Tween ShakePosition(Transform* transform, float duration, Vector3 strength, int vibrato = 10,
                               float randomness = 90, bool fades = true);

    Tween SetEase(Ease ease);
    Tween SetCurve(AnimationCurve curve);
    Tween SetDelay(float seconds);
    Tween SetLoops(int count);  // each from the start again; -1: for ever
    Tween SetTarget(Object* target);
    Tween SetIgnoreTimeScale(bool ignore = true);
    // One callback of each kind: a new one takes the place of the old.
    Tween OnStart(Function<void()> callback);
    Tween OnUpdate(Function<void()> callback);  // after each change of the value
    Tween OnComplete(Function<void()> callback);

    bool IsPlaying() const;
    void Kill();      // stays where it is, and completes never
    void Complete();  // jumps to the end

    // All tweens of a target; returns how many there were.
    static int Kill(const Object* target);
    static void KillAll();

  private:
    struct Work {
        virtual ~Work() = default;
        virtual void Begin() = 0;
        virtual void Apply(float part) = 0;
    };
    template <class T>
    struct Change : Work {
        Change(Function<T()> get, Function<void(T)> set, T start, T end)
            : get(std::move(get)), set(std::move(set)), start(start), end(end) {}
        void Begin() override {
            if (get) start = get();
        }
        void Apply(float part) override { set(Between(start, end, part)); }
        Function<T()> get;
        Function<void(T)> set;
        T start, end;
    };
    struct Shake;
    struct State;
    class Runner;

    static float Between(float a, float b, float part) { return a + (b - a) * part; }
    static Vector2 Between(Vector2 a, Vector2 b, float part) { return a + (b - a) * part; }
    static Vector3 Between(Vector3 a, Vector3 b, float part) { return a + (b - a) * part; }
    static Color Between(Color a, Color b, float part) {
        return {Between(a.r, b.r, part), Between(a.g, b.g, part), Between(a.b, b.b, part),
                Between(a.a, b.a, part)};
    }
    static Quaternion Between(Quaternion a, Quaternion b, float part) {
        return Quaternion::Slerp(a, b, part);
    }

    static Tween Start(std::unique_ptr<Work> work, float duration);
    State* Find() const;

    uint32_t m_slot = 0;
    uint32_t m_generation = 0;
};

void DescribeTween();

}  // namespace engine
