/*
 * Plays the states of a controller and writes the curves of their clips into the animated objects.
 * AdvanceAll goes through a shared list of animators; for each, Advance follows an open
 * transition, moves the time, poses the members, sends the events passed and tries the transitions
 * again. Time counts in lengths of the clip, and m_plays rises at each start so that lookups and
 * event loops notice it. The value at rest of a moved member is kept in a record shared with
 * Motion, and is put back when the controller changes or the object is switched off.
 */
#include "platform/engine/animator.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/loop.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace engine {
namespace {

constexpr int kMostRounds = 100;  // of a clip in one frame, with their events
// Later ones begin anew, before single precision can't tell their moments apart.
constexpr float kCountedRounds = 4096;

// Allocated once and never freed, so the list stays usable while other static objects are being
// destroyed.
std::vector<Ref<Animator>>& Running() {
    static auto* animators = new std::vector<Ref<Animator>>;
    return *animators;
}

}  // namespace

struct Animator::Posed : Motion::Record {
    AnimatedMember member;
    float rest = 0, shown = 0;

    // Restores the value from before the clips, unless somebody else has set the member since.
    void PutAtRest(const Object&, Object& onto) const override {
        // With rest 1 and shown 3, a member that reads 3 goes back to 1, and one that was set to 5
        // meanwhile keeps 5. The comparison reads the animated object, while the value goes to the
        // object passed in.
        if (member.Get() == shown) member.SetOn(&onto, rest);
    }
};

void Animator::SetController(AnimatorController* controller) {
    // The new controller may not animate what the old one has posed.
    PutAtRest();
    m_controller = controller;
    // The values are this animator's own copy, so others with the same controller don't see them
    // change. Triggers begin unset.
    m_parameters.clear();
    if (controller)
        for (const AnimatorParameter& parameter : controller->parameters)
            m_parameters[parameter.name] = parameter.trigger ? 0 : parameter.value;
    m_state = 0;
    Replay();
}

// Null without a controller or when it has no state at this index, so callers must check.
const AnimatorState* Animator::State() const {
    return m_controller && m_state < m_controller->states.size() ? &m_controller->states[m_state] : nullptr;
}

void Animator::Play(std::string_view state, int layer, float normalized_time) {
    if (!m_controller || layer > 0) return;
    const auto& states = m_controller->states;
    auto found = std::ranges::find(states, state, &AnimatorState::name);
    if (found == states.end()) return;
    const auto next = static_cast<size_t>(found - states.begin());
    // A clip that has played to its end keeps its last pose.
    const AnimationClip* clip = State() ? State()->clip.Get() : nullptr;
    // Only a change to another state counts, and only if the old clip has posed something. The
    // flag is added to, not overwritten, so a second Play before the next Advance doesn't lose it.
    m_is_interrupted |= next != m_state && clip && m_posed == clip && (m_time < 1 || clip->loop);
    m_state = next;
    Replay(normalized_time);
}

void Animator::Replay(float normalized_time) {
    m_time = normalized_time;
    // Counts a restart of the same state too: Pose then looks its members up again, and TellEvents
    // stops sending.
    ++m_plays;
}

bool Animator::IsInState(std::string_view name) const {
    constexpr std::string_view kLayer = "Base Layer.";
    if (name.starts_with(kLayer)) name.remove_prefix(kLayer.size());
    const AnimatorState* state = State();
    return state && state->name == name;
}

std::string Animator::StateName() const {
    const AnimatorState* state = State();
    return state ? state->name : std::string();
}

float Animator::StateLength() const {
    const AnimatorState* state = State();
    return state && state->clip ? state->clip->length : 0;
}

bool Animator::HasParameter(std::string_view name) const {
    return m_parameters.contains(name);
}

float Animator::GetFloat(std::string_view name) const {
    auto found = m_parameters.find(name);
    return found == m_parameters.end() ? 0 : found->second;
}

void Animator::SetFloat(std::string_view name, float value) {
    auto found = m_parameters.find(name);
    // Unknown names are dropped, not added, so HasParameter goes on telling what the controller
    // declared.
    if (found != m_parameters.end()) found->second = value;
}

void Animator::SetTrigger(std::string_view name) {
    SetFloat(name, 1);
}

// The way out of the current state that is open now. A trigger stays set until it opens one.
const AnimatorTransition* Animator::Due() const {
    const AnimatorState* state = State();
    if (!state) return nullptr;
    // A looping clip never ends, so only a trigger leads out of it. The first open transition in
    // the controller's order wins. One without a trigger is passed over when it leads to the
    // current state, which would otherwise begin again each time it ended.
    bool ended = m_time >= 1 && !(state->clip && state->clip->loop);
    for (const AnimatorTransition& transition : m_controller->transitions) {
        if (!transition.from.empty() && transition.from != state->name) continue;
        if (transition.trigger.empty() ? ended && transition.to != state->name
                                       : GetFloat(transition.trigger) > 0)
            return &transition;
    }
    return nullptr;
}

void Animator::TellEvents(const AnimationClip& clip, float from, float to) {
    // An event handler may end this object, or play another state: then the rest is void.
    Ref<Animator> self = this;
    int plays = m_plays;
    const Ref<const AnimationClip> playing = &clip;
    const std::vector<AnimationEvent>& events = clip.events;
    const float length = clip.length;
    const bool loops = clip.loop;
    if (!std::isfinite(to)) return;
    // A looping clip that goes from 0.9 to 2.1 starts at round 0. An event at half its length
    // falls at 0.5, 1.5 and 2.5, and only 1.5 is sent. After a very long step the earliest rounds
    // are skipped.
    const double first = loops ? std::max(std::floor(from), std::floor(to) - kMostRounds) : 0;
    for (int i = 0; i <= kMostRounds && first + i <= to; ++i) {
        const double round = first + i;
        for (size_t j = 0; j < events.size(); ++j) {
            const AnimationEvent& event = events[j];
            double time = round + event.time / length;
            // The upper end is left out of the range, so an event on the border is sent by the
            // next step alone. A clip that stops at 1 has no next step, so what lies at its end or
            // later is sent on arrival.
            bool at_end = !loops && to >= 1 && time >= 1;
            if (time < from || (time >= to && !at_end)) continue;
            // Copied because the handler may change the clip's events while it runs.
            const std::string method = event.method;
            const Value text = event.text;
            Guarded(method, [&] { Owner().SendMessage(method, &text); });
            if (!self || m_plays != plays || !playing) return;
        }
        if (!loops) return;
    }
}

void Animator::Follow() {
    const AnimatorTransition* way = Due();
    if (!way) return;
    // The trigger is spent even if Play finds no state of that name.
    if (!way->trigger.empty()) SetFloat(way->trigger, 0);
    Play(way->to);
}

void Animator::Advance(float seconds) {
    Follow();
    const AnimatorState* state = State();
    if (!state) return;
    std::string speed_name = state->name + "_speed";
    // With a clip of 2 seconds, speed 1 and the state's own parameter at 3, half a second adds 0.5
    // * 3 / 2 = 0.75 to the time.
    float pace = speed * (HasParameter(speed_name) ? GetFloat(speed_name) : 1);
    const AnimationClip* clip = state->clip.Get();
    float before = m_time;
    // A state without a clip is at its end at once, so a transition without a trigger can leave it
    // in the same call.
    if (clip && clip->length > 0)
        m_time += seconds * pace / clip->length;
    else
        m_time = 1;
    if (!clip || !clip->loop) m_time = std::clamp(m_time, 0.0f, 1.0f);
    if (!std::isfinite(m_time)) m_time = before = 0;
    Ref<Animator> self = this;
    // Must come before Pose, which replaces m_members: the undoing needs the members of the old
    // clip, and the new one should find them at rest.
    if (std::exchange(m_is_interrupted, false)) UndoLastClip();
    if (clip && !clip->tracks.empty()) Pose(*clip);
    if (clip && clip->length > 0 && m_time > before) TellEvents(*clip, before, m_time);
    if (!self) return;
    // Drops the whole rounds but keeps the place within the clip: 4096.25 becomes 0.25.
    if (std::fabs(m_time) >= kCountedRounds) m_time -= std::trunc(m_time);
    // What follows a clip begins with no frame between.
    Follow();
}

void Animator::Pose(const AnimationClip& clip) {
    // Looked up at each play: what the clip moves may have been made anew since the last one.
    if (m_posed != &clip || m_found_at != m_plays) {
        m_posed = &clip;
        m_found_at = m_plays;
        m_members.clear();
        ForgetGone();
        for (const AnimationTrack& track : clip.tracks) {
            Transform* place = GetTransform().Find(track.path);
            Component* target = place;
            if (place && !track.component.empty()) {
                const ClassInfo* type = ClassInfo::Find(track.component);
                target = type ? place->Owner().Get(*type) : nullptr;
            }
            // Added even when the target is missing, because members and tracks are matched by
            // their index.
            m_members.emplace_back(target, track.member);
            Remember(m_members.back());
        }
    }
    // A value that somebody else has set since the last pose becomes the value at rest.
    for (const auto& posed : m_posed_members)
        if (posed->member.Get() != posed->shown) posed->rest = posed->member.AtRest();
    // A time of 2.25 gives 0.25 and, when played backwards, -0.25 gives 0.75. A clip that doesn't
    // loop must keep its 1, which would become 0 here.
    const float part = clip.loop ? m_time - std::floor(m_time) : m_time;
    for (size_t i = 0; i < m_members.size() && i < clip.tracks.size(); ++i)
        m_members[i].Set(clip.tracks[i].curve.Evaluate(part * clip.length));
    // Read back, not taken from the curve, since a member may hold something else than it was
    // given: a switch set to 0.7 reads 1. Otherwise the next Pose would take that for a change by
    // somebody else.
    for (const auto& posed : m_posed_members)
        posed->shown = posed->member.Get();
}

Animator::Animator() = default;
Animator::~Animator() {
    for (const auto& posed : m_posed_members)
        Motion::Drop(*posed);
}

void Animator::Remember(const AnimatedMember& member) {
    const Object* target = member.Target();
    const auto is_known = [&](const auto& posed) { return posed->member.IsSame(member); };
    // A known member keeps its first record, so a later clip doesn't take an earlier clip's pose
    // for the value at rest.
    if (!target || std::ranges::any_of(m_posed_members, is_known)) return;
    auto posed = std::make_shared<Posed>();
    posed->member = member;
    posed->rest = member.AtRest();
    posed->shown = member.Get();
    posed->object = target->GetHandle();
    m_posed_members.push_back(posed);
    Motion::Add(std::move(posed));
}

void Animator::ForgetGone() {
    std::erase_if(m_posed_members, [](const auto& posed) {
        if (posed->member.Target()) return false;
        Motion::Drop(*posed);
        return true;
    });
}

void Animator::PutAtRest() {
    // Makes the next Pose look up its members again and so fill the emptied records.
    m_posed = nullptr;
    for (const auto& posed : std::exchange(m_posed_members, {})) {
        Motion::Drop(*posed);
        if (Object* target = posed->member.Target()) posed->PutAtRest(*target, *target);
    }
}

// The next clip may not move these members. What only earlier clips have posed stays.
void Animator::UndoLastClip() {
    m_posed = nullptr;
    // Goes through a copy, because the loop erases from the list itself.
    for (const auto& posed : std::vector(m_posed_members)) {
        const auto is_same = [&](const AnimatedMember& member) { return posed->member.IsSame(member); };
        if (std::ranges::none_of(m_members, is_same)) continue;
        std::erase(m_posed_members, posed);
        Motion::Drop(*posed);
        if (Object* target = posed->member.Target()) posed->PutAtRest(*target, *target);
    }
}

void Animator::AdvanceAll() {
    auto& animators = Running();
    // An event handler may switch on further animators, which can move the list's storage: hence
    // the index. The count is fixed, so newcomers wait for the next frame.
    for (size_t i = 0, count = animators.size(); i < count; ++i) {
        Animator* animator = animators[i].Get();
        if (!animator || !animator->IsRunning()) continue;
        const bool unscaled = animator->updateMode == UpdateMode::UnscaledTime;
        Guarded("Animator", [&] { animator->Advance(unscaled ? Time::UnscaledDelta() : Time::Delta()); });
    }
    std::erase_if(animators, [](const Ref<Animator>& animator) {
        if (animator && animator->IsRunning()) return false;
        // Lets SwitchedOn list it again. One that is switched off and on before this point stays
        // listed just once.
        if (animator) animator->m_listed = false;
        return true;
    });
}

void Animator::SwitchedOn() {
    static const bool listening = (Loop::At(Loop::Stage::Animation, &Animator::AdvanceAll), true);
    (void)listening;
    if (!std::exchange(m_listed, true)) Running().push_back(this);
}

void Animator::SwitchedOff() {
    // Switching off the component alone keeps pose and time. When the object is inactive, the
    // members go back to rest, unless it is dying, and triggers are cleared while other parameters
    // keep their values.
    if (Owner().IsActive()) return;
    if (!Owner().IsDying()) PutAtRest();
    if (m_controller)
        for (const AnimatorParameter& parameter : m_controller->parameters)
            if (parameter.trigger) SetFloat(parameter.name, 0);
    m_state = 0;
    Replay();
}

}  // namespace engine
