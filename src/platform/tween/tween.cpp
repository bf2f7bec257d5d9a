/*
 * Keeps the running tweens and moves them on once per pass of the loop's Tweens stage. Runner
 * holds the states in reused slots; a Tween is a slot number with a generation, and finds nothing
 * once End has raised the generation. Pass first frees the slots of ended tweens. Advance then
 * turns the clock into a part of the duration, and Show begins the work, applies the eased value
 * and runs the callbacks. The transform functions build such work from a value to show and a local
 * member to register with Motion.
 */
#include "platform/tween/tween.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "platform/engine/class_builder.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "platform/system/random.h"

namespace engine {

struct Tween::State {
    // Starts at 1, so that a default handle, with slot 0 and generation 0, doesn't match a fresh
    // slot.
    uint32_t generation = 1;
    bool alive = false;
    bool begun = false;
    bool completing = false;
    // Kept beside target, which turns empty when the object is destroyed: true with an empty
    // target means that there was one.
    bool has_target = false;
    bool has_curve = false;
    bool has_failed = false;
    Ease ease = Ease::Unset;
    int loops = 1;
    double (*now)() = Time::Now;
    double start = 0;
    float delay = 0;
    float duration = 0;
    Ref<Object> target;
    AnimationCurve curve;
    std::unique_ptr<Work> work;
    Function<void()> on_start, on_update, on_complete, on_killed;
    std::function<void()> on_ended;
};

// All tweens. One that ends keeps its memory until the next pass, since its own callbacks may be running.
class Tween::Runner {
  public:
    // The runner is never deleted, so handles can still look up their state while static objects
    // are destroyed at exit.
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
        // A new State would put the generation back to 1, which handles from an earlier use of
        // this slot may carry.
        uint32_t generation = state.generation;
        state = State();
        state.generation = generation;
        state.alive = true;
        state.work = std::move(work);
        // A negative, infinite or NaN duration becomes 0, and the tween then ends at its first
        // update after the delay.
        state.duration = std::isfinite(duration) ? std::max(duration, 0.0f) : 0;
        state.start = state.now();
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

    // The handles go dead before any callback runs, so a callback that kills or completes the same
    // tween finds nothing to do. on_killed is left out on completion, where Show runs on_complete
    // afterwards. Each callback is guarded by itself, so an error in on_ended doesn't hold back
    // on_killed.
    static void End(State& state, bool completed = false) {
        state.alive = false;
        ++state.generation;
        state.work->Ended(completed);
        if (state.on_ended) Guarded("tween", state.on_ended);
        if (!completed && state.on_killed) Guarded("tween", [&] { state.on_killed(); });
    }

    void SetTarget(uint32_t slot, Object* target) {
        State& state = *m_states[slot];
        if (state.has_target && state.target == target) return;
        // The slot stays in the list of its former target; Has rules such entries out when that
        // list is used.
        state.target = target;
        state.has_target = target != nullptr;
        if (!target) return;
        // Drops the lists of destroyed objects. When 100 lists are left, the next sweep comes at
        // 264, so its cost is spread over many additions.
        if (m_of_target.size() >= m_sweep_at) {
            std::erase_if(m_of_target, [](const auto& entry) { return !Object::Find(entry.first); });
            m_sweep_at = m_of_target.size() * 2 + 64;
        }
        // Sweeps out ended tweens before the list grows.
        auto& own = m_of_target[target->GetHandle()];
        if (own.size() == own.capacity())
            std::erase_if(own, [&](uint32_t other) { return !Has(*m_states[other], target); });
        // A reused slot may now be listed twice. Kill still counts it once, because End makes Has
        // false for the second entry.
        own.push_back(slot);
    }

    int Kill(const Object* target) {
        const auto found = m_of_target.find(target->GetHandle());
        if (found == m_of_target.end()) return 0;
        // Taken out of the map first: callbacks run by End may start tweens on the same target,
        // which would change the list during the loop. Such new tweens go into a new list and live
        // on.
        const std::vector<uint32_t> own = std::move(found->second);
        m_of_target.erase(found);
        int count = 0;
        for (uint32_t slot : own) {
            if (!Has(*m_states[slot], target)) continue;
            End(*m_states[slot]);
            ++count;
        }
        return count;
    }

    void KillAll() {
        // The size is read again on each turn, so tweens started by the callbacks are ended too.
        // An index stays valid when m_order grows, an iterator might not.
        for (size_t i = 0; i < m_order.size(); ++i)
            if (State& state = *m_states[m_order[i]]; state.alive) End(state);
    }

    void Pass() {
        std::erase_if(m_order, [this](uint32_t slot) {
            State& state = *m_states[slot];
            if (state.alive) return false;
            state.work.reset();
            state.on_start = state.on_update = state.on_complete = state.on_killed = nullptr;
            state.on_ended = nullptr;
            m_free.push_back(slot);
            return true;
        });
        // The count is taken beforehand, so a tween started by a callback during this pass gets
        // its first update in the next one.
        for (size_t i = 0, count = m_order.size(); i < count; ++i) {
            State& state = *m_states[m_order[i]];
            if (!state.alive) continue;
            // The target has been destroyed. The tween ends as killed: on_killed runs, on_complete
            // doesn't.
            if (state.has_target && !state.target) {
                End(state);
                continue;
            }
            Guarded("tween", [&] { Advance(state); });
        }
    }

    static void Advance(State& state) {
        double elapsed = state.now() - state.start - state.delay;
        if (elapsed < 0) return;
        // With a duration of 2 and 3 loops, an elapsed time of 5 leaves a remainder of 1, so the
        // third loop stands at 0.5; from 6 on the tween has ended. A negative count runs on,
        // unless the duration is 0, which also keeps fmod from dividing by 0.
        bool ended =
            state.duration <= 0 || (state.loops >= 0 && elapsed >= double{state.duration} * state.loops);
        Show(state, ended ? 1 : static_cast<float>(std::fmod(elapsed, state.duration) / state.duration),
             ended);
    }

    static void Show(State& state, float time, bool ended) {
        uint32_t generation = state.generation;
        // Any step may kill or complete the tween, which raises the generation. The steps after it
        // must then not run, or a dead tween would still change its value.
        auto gone = [&] { return state.generation != generation; };
        // Set before the calls, so that a Complete from within on_start doesn't begin the work a
        // second time.
        if (!std::exchange(state.begun, true)) {
            Try(state, [&] { state.work->Begin(); });
            Try(state, [&] { state.on_start(); });
            if (gone()) return;
        }
        Try(state, [&] {
            // Eases end exactly on the goal, whatever their formula makes of it.
            const float part = state.has_curve ? state.curve.Evaluate(time) : Evaluate(state.ease, time);
            state.work->Apply(ended && !state.has_curve ? 1 : part);
        });
        if (gone()) return;
        Try(state, [&] { state.on_update(); });
        if (gone() || !ended) return;
        // Comes before on_complete, so that on_ended has run and IsPlaying is false by the time
        // the callback is called.
        End(state, true);
        state.on_complete();
    }

  private:
    // An error in a step must not keep the tween from completing. It is logged once, not in every frame.
    template <class Work>
    static void Try(State& state, const Work& work) {
        try {
            work();
        } catch (...) {
            if (!std::exchange(state.has_failed, true)) LogCurrentException("tween");
        }
    }
    // Whether a list entry still holds: since it was added, the tween may have ended, or its slot
    // may have been reused or given another target.
    static bool Has(const State& state, const Object* target) {
        return state.alive && state.has_target && state.target == target;
    }

    Runner() {
        Loop::At(Loop::Stage::Tweens, [this] { Pass(); });
    }

    // Each State is allocated by itself, so a reference held during a callback stays valid when
    // that callback starts a tween and the vector grows.
    std::vector<std::unique_ptr<State>> m_states;
    std::vector<uint32_t> m_free;
    std::vector<uint32_t> m_order;  // of starting
    std::unordered_map<Handle, std::vector<uint32_t>> m_of_target;
    size_t m_sweep_at = 64;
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
    // Passes over the delay and the remaining loops. A tween that has not begun yet still runs
    // Begin and on_start first.
    Runner::Show(*state, 1, true);
}

int Tween::Kill(const Object* target) {
    return target ? Runner::Get().Kill(target) : 0;
}

void Tween::KillAll() {
    Runner::Get().KillAll();
}

Tween Tween::ShowStart() {
    if (State* state = Find()) {
        // begun stays false, so the first update runs Begin again and on_start still comes then.
        // The 0 goes to the work directly, past ease and curve.
        state->work->Begin();
        state->work->Apply(0);
    }
    return *this;
}

// ---- Settings

Tween Tween::SetEase(Ease ease) {
    if (State* state = Find()) {
        state->ease = ease;
        // Whichever of SetEase and SetCurve was called last counts.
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
    // Counted from the start of the tween, not from this call.
    if (State* state = Find()) state->delay = seconds;
    return *this;
}

Tween Tween::SetLoops(int count) {
    if (State* state = Find()) {
        // 0 is taken as a single run.
        state->loops = count == 0 ? 1 : count;
        if (count < 0) state->work->SetEndless();
    }
    return *this;
}

Tween Tween::SetTarget(Object* target) {
    if (Find()) Runner::Get().SetTarget(m_slot, target);
    return *this;
}

Tween Tween::SetIgnoreTimeScale(bool ignore) {
    return SetClock(ignore ? Time::UnscaledNow : Time::Now);
}

Tween Tween::SetClock(double (*now)()) {
    if (State* state = Find()) {
        // Carries the elapsed time over to the new clock: 2 seconds into the tween, with the new
        // clock at 50, start becomes 48. Without this the value would jump, as the clocks need not
        // agree.
        double elapsed = state->now() - state->start;
        state->now = now;
        state->start = state->now() - elapsed;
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

Tween Tween::OnKilled(Function<void()> callback) {
    if (State* state = Find()) state->on_killed = std::move(callback);
    return *this;
}

Tween Tween::OnEnded(std::function<void()> callback) {
    if (State* state = Find()) state->on_ended = std::move(callback);
    return *this;
}

// ---- Transforms

namespace {

const Member<Transform, Vector3> kPosition{"position", [](Transform& place) { return place.Position(); },
                                           [](Transform& place, Vector3 value) { place.SetPosition(value); }};
const Member<Transform, Quaternion> kRotation{
    "rotation", [](Transform& place) { return place.Rotation(); },
    [](Transform& place, Quaternion value) { place.SetRotation(value); }};
const Member<Transform, Vector3> kLocalAngles{
    "localAngles", [](Transform& place) { return place.LocalAngles(); },
    [](Transform& place, Vector3 value) { place.SetLocalAngles(value); }};

}  // namespace

// Interpolates `value` towards `end`, while `member` and `rest` give the same goal in the form
// that Motion keeps. World and local tweens of a position thus meet under one member, where the
// newer takes over.
template <class T, class Kept>
Tween Tween::OfTransform(Transform* transform, const Member<Transform, T>& value, T end,
                         const Member<Transform, Kept>& member, Kept rest, float duration) {
    if (!transform) throw ArgumentError("a tween needs a transform");
    return Start(std::make_unique<Lead<Transform, T, Kept>>(value, std::vector<Ref<Transform>>{transform},
                                                            member, end, rest),
                 duration)
        .SetTarget(transform);
}

Tween Tween::Move(Transform* transform, Vector3 end, float duration) {
    // Null is let through here because OfTransform raises the error for it. The resting place is
    // worked out from the parent as it stands at this call; a parent that moves later doesn't
    // change it.
    const Transform* parent = transform ? transform->Parent() : nullptr;
    return OfTransform(transform, kPosition, end, kLocalPosition, parent ? parent->PointToLocal(end) : end,
                       duration);
}

Tween Tween::MoveLocal(Transform* transform, Vector3 end, float duration) {
    return OfTransform(transform, kLocalPosition, end, kLocalPosition, end, duration);
}

Tween Tween::Scale(Transform* transform, Vector3 end, float duration) {
    return OfTransform(transform, kLocalScale, end, kLocalScale, end, duration);
}

Tween Tween::Rotate(Transform* transform, Quaternion end, float duration) {
    const Transform* parent = transform ? transform->Parent() : nullptr;
    // The world rotation is the parent's times the local one, so the local goal is the parent's
    // inverse times `end`.
    return OfTransform(transform, kRotation, end, kLocalRotation,
                       parent ? parent->Rotation().Inverse() * end : end, duration);
}

Tween Tween::RotateLocal(Transform* transform, Quaternion end, float duration) {
    return OfTransform(transform, kLocalRotation, end, kLocalRotation, end, duration);
}

Tween Tween::LocalAngles(Transform* transform, Vector3 end, float duration) {
    // Each angle is interpolated by itself, so going from 0 to 360 makes a full turn, while the
    // resting value is registered as a rotation.
    return OfTransform(transform, kLocalAngles, end, kLocalRotation, Quaternion::Euler(end), duration);
}

Tween Tween::LookAt(Transform* transform, Vector3 point, float duration) {
    if (!transform) throw ArgumentError("a tween needs a transform");
    // Taken at the call: if the transform moves before or during the tween, the goal stays the
    // same.
    const Vector3 way = point - transform->Position();
    // A point at the transform's own position gives no direction to look in, so the present
    // rotation is the goal.
    return Rotate(transform, way == Vector3() ? transform->Rotation() : Quaternion::LookRotation(way),
                  duration);
}

Tween Tween::ShakePosition(Transform* transform, float duration, Vector3 strength, int vibrato,
                           float randomness, bool fades) {
    if (!transform) throw ArgumentError("a tween needs a transform");
    // The number of stretches between points: a vibrato of 10 over 0.5 seconds gives 5. At least 2
    // are needed for one point away from rest.
    int count = static_cast<int>(std::clamp(static_cast<float>(vibrato) * duration, 2.0f, 10000.0f));
    float angle = Random::Range(0.0f, 360.0f);
    std::vector<Vector3> ways(1);
    for (int i = 1; i < count; ++i) {
        // Half a turn from the way before, give or take the randomness, so the shake swings across
        // the resting place.
        angle += 180 + Random::Range(-randomness, randomness);
        // With a count of 5 the sizes are 0.8, 0.6, 0.4 and 0.2.
        float size = fades ? 1 - static_cast<float>(i) / static_cast<float>(count) : 1;
        float radians = angle / kDegrees;
        ways.push_back(Vector3::Scale(strength, {std::cos(radians), std::sin(radians), std::sin(radians)}) *
                       size);
    }
    // The list begins and ends with a zero offset. The overlay therefore ends at the value at
    // rest, which is what lets Cover restore that value when the tween is killed.
    ways.emplace_back();
    // Uses Linear because an unset ease means OutQuad, which would crowd the swings into the
    // beginning.
    return Over<Transform, Vector3>(
               transform, kLocalPosition,
               [ways = std::move(ways)](Vector3 rest, float part) {
                   float at = Clamp01(part) * static_cast<float>(ways.size() - 1);
                   // With 6 points, a part of 0.5 gives 2.5, halfway between points 2 and 3. A
                   // part of 1 gives 5, and the limit of 4 keeps step + 1 inside the list.
                   auto step = std::min(static_cast<size_t>(at), ways.size() - 2);
                   return rest + Vector3::Lerp(ways[step], ways[step + 1], at - static_cast<float>(step));
               },
               duration)
        .SetEase(Ease::Linear);
}

// ---- Scripts

void Describe(Class<Tween>& c) {
    // Scripts get `To` for floats, since a template has to be described for a given type. Killing
    // by target has a name of its own beside the Kill of a single tween.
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
