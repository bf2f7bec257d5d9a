#include "platform/tween/tween.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/engine/class_builder.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "platform/system/random.h"

namespace engine {

struct Tween::State {
    uint32_t generation = 1;
    bool alive = false;
    bool begun = false;
    bool completing = false;
    bool ignores_time_scale = false;
    bool has_target = false;
    bool has_curve = false;
    Ease ease = Ease::Unset;
    int loops = 1;
    double start = 0;
    float delay = 0;
    float duration = 0;
    Ref<Object> target;
    AnimationCurve curve;
    std::unique_ptr<Work> work;
    Function<void()> on_start, on_update, on_complete;

    double Now() const { return ignores_time_scale ? Time::UnscaledNow() : Time::Now(); }
};

// All tweens. One that ends keeps its memory until the next pass, since its own callbacks may be running.
class Tween::Runner {
  public:
    static Runner& Get() {
        static auto* runner = new Runner;
        return *runner;
    }

    Tween Add(std::unique_ptr<Work> work, float duration) {
        if (m_free.empty()) {
            m_free.push_back(static_cast<uint32_t>(m_states.size()));
            m_states.push_back(std::make_unique<State>());
        }
        uint32_t slot = m_free.back();
        m_free.pop_back();
        State& state = *m_states[slot];
        uint32_t generation = state.generation;
        state = State();
        state.generation = generation;
        state.alive = true;
        state.work = std::move(work);
        state.duration = std::isfinite(duration) ? std::max(duration, 0.0f) : 0;
        state.start = state.Now();
        m_order.push_back(slot);
        Tween tween;
        tween.m_slot = slot;
        tween.m_generation = generation;
        return tween;
    }

    State* Find(uint32_t slot, uint32_t generation) const {
        if (slot >= m_states.size()) return nullptr;
        State* state = m_states[slot].get();
        return state->alive && state->generation == generation ? state : nullptr;
    }

    static void End(State& state) {
        state.alive = false;
        ++state.generation;
    }

    template <class Visit>
    void ForEach(const Visit& visit) {
        for (size_t i = 0; i < m_order.size(); ++i)
            if (State& state = *m_states[m_order[i]]; state.alive) visit(state);
    }

    void Pass() {
        std::erase_if(m_order, [this](uint32_t slot) {
            State& state = *m_states[slot];
            if (state.alive) return false;
            state.work.reset();
            state.on_start = state.on_update = state.on_complete = nullptr;
            m_free.push_back(slot);
            return true;
        });
        for (size_t i = 0, count = m_order.size(); i < count; ++i) {
            State& state = *m_states[m_order[i]];
            if (!state.alive) continue;
            if (state.has_target && !state.target) {
                End(state);
                continue;
            }
            uint32_t generation = state.generation;
            try {
                Advance(state);
            } catch (...) {
                // It would fail again in every frame.
                if (state.generation == generation) End(state);
                LogCurrentException("tween");
            }
        }
    }

    static void Advance(State& state) {
        double elapsed = state.Now() - state.start - state.delay;
        if (elapsed < 0) return;
        bool ended =
            state.duration <= 0 || (state.loops >= 0 && elapsed >= double{state.duration} * state.loops);
        Show(state, ended ? 1 : static_cast<float>(std::fmod(elapsed, state.duration) / state.duration),
             ended);
    }

    static void Show(State& state, float time, bool ended) {
        uint32_t generation = state.generation;
        auto gone = [&] { return state.generation != generation; };
        if (!state.begun) {
            state.begun = true;
            state.work->Begin();
            state.on_start();
            if (gone()) return;
        }
        state.work->Apply(state.has_curve ? state.curve.Evaluate(time) : Evaluate(state.ease, time));
        if (gone()) return;
        state.on_update();
        if (gone() || !ended) return;
        End(state);
        state.on_complete();
    }

  private:
    Runner() {
        Loop::At(Loop::Stage::Tweens, [this] { Pass(); });
    }

    std::vector<std::unique_ptr<State>> m_states;
    std::vector<uint32_t> m_free;
    std::vector<uint32_t> m_order;  // of starting
};

Tween Tween::Start(std::unique_ptr<Work> work, float duration) {
    return Runner::Get().Add(std::move(work), duration);
}

Tween::State* Tween::Find() const {
    return Runner::Get().Find(m_slot, m_generation);
}

bool Tween::IsPlaying() const {
    return Find() != nullptr;
}

void Tween::Kill() {
    if (State* state = Find()) Runner::End(*state);
}

void Tween::Complete() {
    State* state = Find();
    if (!state || state->completing) return;  // its own callbacks may ask for it
    state->completing = true;
    Runner::Show(*state, 1, true);
}

int Tween::Kill(const Object* target) {
    int count = 0;
    if (!target) return count;
    Runner::Get().ForEach([&](State& state) {
        if (!state.has_target || state.target != target) return;
        Runner::End(state);
        ++count;
    });
    return count;
}

void Tween::KillAll() {
    Runner::Get().ForEach([](State& state) { Runner::End(state); });
}

// ---- Settings

Tween Tween::SetEase(Ease ease) {
    if (State* state = Find()) {
        state->ease = ease;
        state->has_curve = false;
    }
    return *this;
}

Tween Tween::SetCurve(AnimationCurve curve) {
    if (State* state = Find()) {
        state->curve = std::move(curve);
        state->has_curve = true;
    }
    return *this;
}

Tween Tween::SetDelay(float seconds) {
    if (State* state = Find()) state->delay = seconds;
    return *this;
}

Tween Tween::SetLoops(int count) {
    if (State* state = Find()) state->loops = count == 0 ? 1 : count;
    return *this;
}

Tween Tween::SetTarget(Object* target) {
    if (State* state = Find()) {
        state->target = target;
        state->has_target = target != nullptr;
    }
    return *this;
}

Tween Tween::SetIgnoreTimeScale(bool ignore) {
    if (State* state = Find()) {
        double elapsed = state->Now() - state->start;
        state->ignores_time_scale = ignore;
        state->start = state->Now() - elapsed;
    }
    return *this;
}

Tween Tween::OnStart(Function<void()> callback) {
    if (State* state = Find()) state->on_start = std::move(callback);
    return *this;
}

Tween Tween::OnUpdate(Function<void()> callback) {
    if (State* state = Find()) state->on_update = std::move(callback);
    return *this;
}

Tween Tween::OnComplete(Function<void()> callback) {
    if (State* state = Find()) state->on_complete = std::move(callback);
    return *this;
}

// ---- Transforms

namespace {

// The accessors find the transform by themselves: they stand still when it is gone.
template <class T, class Get, class Set>
Tween OfTransform(Transform* transform, T end, float duration, Get get, Set set) {
    if (!transform) throw ArgumentError("a tween needs a transform");
    Ref<Transform> ref = transform;
    return Tween::To<T>([ref, get] { return ref ? get(*ref) : T(); },
                        [ref, set](T value) {
                            if (ref) set(*ref, value);
                        },
                        end, duration)
        .SetTarget(transform);
}

}  // namespace

Tween Tween::Move(Transform* transform, Vector3 end, float duration) {
    return OfTransform(
        transform, end, duration, [](Transform& t) { return t.Position(); },
        [](Transform& t, Vector3 value) { t.SetPosition(value); });
}

Tween Tween::MoveLocal(Transform* transform, Vector3 end, float duration) {
    return OfTransform(
        transform, end, duration, [](Transform& t) { return t.LocalPosition(); },
        [](Transform& t, Vector3 value) { t.SetLocalPosition(value); });
}

Tween Tween::Scale(Transform* transform, Vector3 end, float duration) {
    return OfTransform(
        transform, end, duration, [](Transform& t) { return t.LocalScale(); },
        [](Transform& t, Vector3 value) { t.SetLocalScale(value); });
}

Tween Tween::Rotate(Transform* transform, Quaternion end, float duration) {
    return OfTransform(
        transform, end, duration, [](Transform& t) { return t.Rotation(); },
        [](Transform& t, Quaternion value) { t.SetRotation(value); });
}

Tween Tween::RotateLocal(Transform* transform, Quaternion end, float duration) {
    return OfTransform(
        transform, end, duration, [](Transform& t) { return t.LocalRotation(); },
        [](Transform& t, Quaternion value) { t.SetLocalRotation(value); });
}

Tween Tween::LocalAngles(Transform* transform, Vector3 end, float duration) {
    return OfTransform(
        transform, end, duration, [](Transform& t) { return t.LocalAngles(); },
        [](Transform& t, Vector3 value) { t.SetLocalAngles(value); });
}

Tween Tween::LookAt(Transform* transform, Vector3 point, float duration) {
    if (!transform) throw ArgumentError("a tween needs a transform");
    return Rotate(transform, Quaternion::LookRotation(point - transform->Position()), duration);
}

struct Tween::Shake : Work {
    Shake(Transform* transform, float duration, Vector3 strength, int vibrato, float randomness, bool fades)
        : transform(transform) {
        int count = static_cast<int>(std::clamp(static_cast<float>(vibrato) * duration, 2.0f, 10000.0f));
        float angle = Random::Range(0.0f, 360.0f);
        ways.emplace_back();
        for (int i = 1; i < count; ++i) {
            angle += 180 + Random::Range(-randomness, randomness);
            float size = fades ? 1 - static_cast<float>(i) / static_cast<float>(count) : 1;
            float radians = angle / kDegrees;
            ways.push_back(
                Vector3::Scale(strength, {std::cos(radians), std::sin(radians), std::sin(radians)}) * size);
        }
        ways.emplace_back();
    }
    void Begin() override {
        if (transform) origin = transform->LocalPosition();
    }
    void Apply(float part) override {
        if (!transform) return;
        float at = Clamp01(part) * static_cast<float>(ways.size() - 1);
        auto step = std::min(static_cast<size_t>(at), ways.size() - 2);
        transform->SetLocalPosition(origin +
                                    Vector3::Lerp(ways[step], ways[step + 1], at - static_cast<float>(step)));
    }
    Ref<Transform> transform;
    Vector3 origin;
    std::vector<Vector3> ways;
};

Tween Tween::ShakePosition(Transform* transform, float duration, Vector3 strength, int vibrato,
                           float randomness, bool fades) {
    if (!transform) throw ArgumentError("a tween needs a transform");
    return Start(std::make_unique<Shake>(transform, duration, strength, vibrato, randomness, fades), duration)
        .SetEase(Ease::Linear)
        .SetTarget(transform);
}

// ---- Scripts

void Describe(Class<Tween>& c) {
    c.Static("To", &Tween::To<float>)
        .Static("Move", &Tween::Move)
        .Static("MoveLocal", &Tween::MoveLocal)
        .Static("Scale", &Tween::Scale)
        .Static("LocalAngles", &Tween::LocalAngles)
        .Static("KillTarget", [](const Object* target) { return Tween::Kill(target); })
        .Method("SetEase", &Tween::SetEase)
        .Method("SetCurve", &Tween::SetCurve)
        .Method("SetDelay", &Tween::SetDelay)
        .Method("SetLoops", &Tween::SetLoops)
        .Method("SetTarget", &Tween::SetTarget)
        .Method("SetIgnoreTimeScale", &Tween::SetIgnoreTimeScale, Defaults(true))
        .Method("OnStart", &Tween::OnStart)
        .Method("OnUpdate", &Tween::OnUpdate)
        .Method("OnComplete", &Tween::OnComplete)
        .Method("Complete", &Tween::Complete)
        .Method("Kill", [](Tween& tween) { tween.Kill(); })
        .ReadOnly("isPlaying", &Tween::IsPlaying)
        .ForScripts();
}

void DescribeTween() {
    DescribeAll<Tween>();
}

}  // namespace engine
