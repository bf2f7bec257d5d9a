#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "platform/engine/curve.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/motion.h"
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

    // From what the getter says when the change begins, or from a given value. `ended` comes before the
    // callbacks, however the change ends.
    template <class T>
    static Tween To(Function<T()> get, Function<void(T)> set, T end, float duration) {
        return Start(std::make_unique<Change<T>>(std::move(get), std::move(set), T(), end), duration);
    }
    template <class T>
    static Tween FromTo(T start, T end, Function<void(T)> set, float duration,
                        std::function<void()> ended = {}) {
        auto work = std::make_unique<Change<T>>(nullptr, std::move(set), start, end);
        work->ended = std::move(ended);
        return Start(std::move(work), duration);
    }

    // Tweens a member of an object, which becomes the target. `end` is then the member's value at rest (see
    // motion.h). A newer tween of the same member takes over; the callbacks of this one still come.
    template <class C, class T>
    static Tween To(C* object, const Member<C, T>& member, std::type_identity_t<T> end, float duration) {
        return Start(std::make_unique<Lead<C, T, T>>(member, std::vector<Ref<C>>{object}, member, end, end),
                     duration)
            .SetTarget(object);
    }
    // The same for many objects at once.
    template <class C, class T>
    static Tween FromTo(const std::vector<Ref<C>>& objects, const Member<C, T>& member,
                        std::type_identity_t<T> start, std::type_identity_t<T> end, float duration) {
        auto work = std::make_unique<Lead<C, T, T>>(member, objects, member, end, end);
        work->from = start;
        return Start(std::move(work), duration);
    }
    // An overlay on the member: `shown` computes the visible value from the value at rest and the progress.
    // If the overlay ends at the value at rest, killing it restores that value too.
    template <class C, class T>
    static Tween Over(C* object, const Member<C, T>& member,
                      std::function<T(std::type_identity_t<T>, float)> shown, float duration) {
        return Start(std::make_unique<Cover<C, T>>(object, member, std::move(shown)), duration)
            .SetTarget(object);
    }

    // Tweens of a transform, which is the target. Turns go the short way; angles change each by itself.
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
    Tween SetClock(double (*now)());  // one of Time's, in seconds; the default is game time
    // One callback of each kind: a new one takes the place of the old.
    Tween OnStart(Function<void()> callback);
    Tween OnUpdate(Function<void()> callback);  // after each change of the value
    Tween OnComplete(Function<void()> callback);
    Tween OnKilled(Function<void()> callback);  // killed, or its target destroyed, before it completed

    // For the code that makes a tween and hands it to a script: comes once, however the tween ends, and
    // before the script's own callbacks, which have the last word.
    Tween OnEnded(std::function<void()> callback);

    // Applies the start value now instead of at the next update.
    Tween ShowStart();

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
        virtual void Ended(bool completed) {}
        virtual void SetEndless() {}
    };
    template <class T>
    struct Change : Work {
        Change(Function<T()> get, Function<void(T)> set, T start, T end)
            : get(std::move(get)), set(std::move(set)), start(start), end(end) {}
        void Begin() override {
            if (get) start = get();
        }
        void Apply(float part) override { set(Between(start, end, part)); }
        void Ended(bool) override {
            if (ended) ended();
        }
        Function<T()> get;
        Function<void(T)> set;
        std::function<void()> ended;
        T start, end;
    };
    // Tweens `value`, but registers with Motion under `member`. They differ for world positions and
    // rotations, which are registered as the local ones.
    template <class C, class T, class Kept>
    struct Lead : Work {
        Lead(const Member<C, T>& value, const std::vector<Ref<C>>& objects, const Member<C, Kept>& member,
             T end, Kept rest)
            : value(value), end(end), starts(objects.size()) {
            motions.reserve(objects.size());
            for (const Ref<C>& object : objects)
                motions.emplace_back(object.Get(), member, rest);
        }
        void Begin() override {
            for (size_t i = 0; i < motions.size(); ++i) {
                motions[i].Lead();
                C* object = motions[i].Target();
                if (!object) continue;
                starts[i] = from ? *from : value.get(*object);
                // Apply leaves an alpha that doesn't change alone; where no fade runs, it is the start's.
                if constexpr (std::is_same_v<T, Color>)
                    if (from && !Motion::IsTakenFrom(0, object, "alpha")) value.set(*object, *from);
            }
        }
        void Apply(float part) override {
            for (size_t i = 0; i < motions.size(); ++i) {
                if (!motions[i].TryToLead()) continue;
                T shown = Between(starts[i], end, part);
                if constexpr (std::is_same_v<T, Color>)  // a change of the hue alone, during a fade perhaps
                    if (starts[i].a == end.a) shown.a = value.get(*motions[i].Target()).a;
                value.set(*motions[i].Target(), shown);
                motions[i].Led();
            }
        }
        void Ended(bool) override {
            for (auto& motion : motions)
                motion.End();
        }
        void SetEndless() override {
            for (auto& motion : motions)
                motion.StayAtRest();
        }
        Member<C, T> value;
        std::optional<T> from;
        T end;
        std::vector<T> starts;
        std::vector<MotionOf<C, Kept>> motions;
    };
    template <class C, class T>
    struct Cover : Work {
        Cover(C* object, const Member<C, T>& member, std::function<T(T, float)> shown)
            : motion(object, member), shown(std::move(shown)) {
            motion.Cover();
        }
        void Begin() override {}
        void Apply(float part) override {
            motion.Show([&](T rest) { return shown(rest, part); });
        }
        void Ended(bool completed) override {
            if (!completed) motion.Uncover([&](T rest) { return shown(rest, 1) == rest; });
            motion.End();
        }
        MotionOf<C, T> motion;
        std::function<T(T, float)> shown;
    };
    struct State;
    class Runner;

    // The end is exactly the goal, which rounding may miss.
    static float Between(float a, float b, float part) { return part == 1 ? b : a + (b - a) * part; }
    static double Between(double a, double b, float part) {
        return part == 1 ? b : a + (b - a) * double{part};
    }
    static Vector2 Between(Vector2 a, Vector2 b, float part) { return part == 1 ? b : a + (b - a) * part; }
    static Vector3 Between(Vector3 a, Vector3 b, float part) { return part == 1 ? b : a + (b - a) * part; }
    static Color Between(Color a, Color b, float part) {
        return {Between(a.r, b.r, part), Between(a.g, b.g, part), Between(a.b, b.b, part),
                Between(a.a, b.a, part)};
    }
    static Quaternion Between(Quaternion a, Quaternion b, float part) {
        return Quaternion::Slerp(a, b, part);
    }

    template <class T, class Kept>
    static Tween OfTransform(Transform* transform, const Member<Transform, T>& value, T end,
                             const Member<Transform, Kept>& member, Kept rest, float duration);
    static Tween Start(std::unique_ptr<Work> work, float duration);
    State* Find() const;

    uint32_t m_slot = 0;
    uint32_t m_generation = 0;
};

void DescribeTween();

}  // namespace engine
