#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>

#include "platform/engine/math.h"
#include "platform/engine/reference.h"

namespace engine {

class SceneObject;
class Transform;

// An animatable member of a class. Effects find each other by the name, so all use the same one for a member.
template <class C, class T>
struct Member {
    const char* name;
    T (*get)(C&);
    void (*set)(C&, T);
};

// Keeps effects (tweens, tweeners, animators) that write the same member from fighting over it.
//
// Each animated member has a value at rest: the one it will have when all running effects are over. There are
// two kinds of effect:
// - A leading effect, such as a move, takes the member to a goal, and that goal is the value at rest. The
//   newest one owns the member; older ones keep running for their callbacks, but no longer write.
// - An overlay ("cover"), such as a shake, shows a value computed from the one below it, which stays the
//   value at rest. Only the newest overlay is shown.
//
// Effects are numbered in the order of their creation, so a higher number is a newer effect, and 0 is none.
// Copies of objects get the values at rest.
//
// RunningText does the same for texts that count or are typed: it, too, keeps what it wrote last in `shown`.
//
//     AtRest(panel, kPanelAlpha)   // the final alpha, also in the middle of a fade
//     Motion::Settle(*row)         // before a row is reused: stop its effects and jump to the values at rest
class Motion {
  public:
    // Stops all effects on an object and below it from writing, and sets the values at rest. Callbacks of
    // tweens still come.
    static void Settle(SceneObject& tree);
    static void Settle(const Object& object, std::string_view name);  // one member
    static void PutAtRest(const Object& original, Object& copy);

    // The effects on one member. It is dropped with the last of them, unless an overlay has left its value
    // behind.
    struct Record {
        virtual ~Record() = default;
        virtual void PutAtRest(const Object& original, Object& onto) const = 0;

        std::string_view name;
        Handle object;
        int holds = 0;         // how many MotionOf refer to this record
        uint64_t goal_of = 0;  // the effect whose goal is the value at rest; it may still be waiting to begin
        uint64_t leader = 0;   // the leading effect that may write the member now
        uint64_t cover = 0;    // the overlay that is shown
        uint64_t settled = 0;  // effects with a number up to this one may no longer write
    };
    template <class T>
    struct ValueRecord : Record {
        T Rest(T seen) const { return goal_of ? goal : Uncovered(seen); }
        T Uncovered(T seen) const { return is_covered && seen == shown ? below : seen; }
        void PutAtRest(const Object& original, Object& onto) const override {
            if (!goal_of && !cover) return;
            if (const T rest = Rest(get(original)); rest != get(onto)) set(onto, rest);
        }
        // A leading effect has written this value: it is the new one below the overlay.
        void Led(T seen) {
            if (is_covered) below = shown = seen;
        }

        T goal{}, below{}, shown{};  // the goal, the value below the overlay, and what the overlay wrote last
        bool is_covered = false;
        std::function<T(const Object&)> get;
        std::function<void(Object&, T)> set;
    };

    static std::shared_ptr<Record> Find(Handle object, std::string_view name);
    static void Add(std::shared_ptr<Record> record);
    static void Drop(const Record& record);
    static uint64_t NextNumber();
    // For effects that write the member without a MotionOf: stops all older ones. Returns the new effect's
    // number.
    static uint64_t TakeOver(const Object* object, std::string_view name);
    static bool IsTakenFrom(uint64_t number, const Object* object, std::string_view name);
    // For direct writes: stops the leading effect. Effects that haven't begun yet start from the written
    // value, and endless ones go on.
    static void Interrupt(const Object* object, std::string_view name);

    template <class T>
    static void Led(const Object* object, std::string_view name, T seen) {
        const auto record = object ? Find(object->GetHandle(), name) : nullptr;
        if (auto* known = dynamic_cast<ValueRecord<T>*>(record.get())) known->Led(seen);
    }

  private:
    struct Registry;
    static void Settle(Record& record);
};

// One effect's hold on one member.
template <class C, class T>
class MotionOf : public Motion {
    using Known = ValueRecord<T>;

  public:
    // A leading effect. Its goal is the value at rest from now on.
    MotionOf(C* object, const Member<C, T>& member, T goal) : MotionOf(object, member) {
        if (!m_known) return;
        m_known->goal = goal;
        m_known->goal_of = m_number;
    }
    // An overlay, or a leading effect whose goal isn't known.
    MotionOf(C* object, const Member<C, T>& member) : m_object(object), m_member(member) {
        if (!object) return;
        m_known = std::dynamic_pointer_cast<Known>(Find(object->GetHandle(), member.name));
        if (!m_known) {
            m_known = std::make_shared<Known>();
            m_known->name = member.name;
            m_known->object = object->GetHandle();
            m_known->get = [get = member.get](const Object& from) {
                return get(const_cast<C&>(static_cast<const C&>(from)));
            };
            m_known->set = [set = member.set](Object& onto, T value) { set(static_cast<C&>(onto), value); };
            Add(m_known);
        }
        ++m_known->holds;
        m_number = NextNumber();
    }
    MotionOf(MotionOf&& other) noexcept
        : m_object(other.m_object),
          m_member(other.m_member),
          m_known(std::move(other.m_known)),
          m_endless_rest(other.m_endless_rest),
          m_number(other.m_number) {
        other.m_known = nullptr;
    }
    MotionOf& operator=(MotionOf&&) = delete;
    ~MotionOf() { End(); }

    static T AtRest(C& object, const Member<C, T>& member) {
        const auto known = std::dynamic_pointer_cast<Known>(Find(object.GetHandle(), member.name));
        const T seen = member.get(object);
        return known ? known->Rest(seen) : seen;
    }

    static T Uncovered(C& object, const Member<C, T>& member) {
        const auto known = std::dynamic_pointer_cast<Known>(Find(object.GetHandle(), member.name));
        const T seen = member.get(object);
        return known ? known->Uncovered(seen) : seen;
    }

    C* Target() const { return m_object.Get(); }

    // ---- Leading

    // Makes this effect the member's owner.
    void Lead() {
        if (m_known && m_number > m_known->settled) m_known->leader = m_number;
    }
    // For endless effects, which have no goal: the current value is the one at rest.
    void StayAtRest() {
        if (!m_known || !m_object) return;
        m_endless_rest = m_member.get(*m_object);
        if (m_known->goal_of == m_number) m_known->goal = *m_endless_rest;
    }
    // True when it may write the member. An endless effect takes it back here once the newer ones have ended.
    bool TryToLead() {
        if (!m_known || !m_object) return false;
        if (m_endless_rest && m_known->leader == 0 && m_number > m_known->settled) {
            m_known->leader = m_known->goal_of = m_number;
            m_known->goal = *m_endless_rest;
        }
        return m_known->leader == m_number;
    }
    // To be called after each write.
    void Led() {
        if (m_known && m_known->is_covered && m_object) m_known->Led(m_member.get(*m_object));
    }

    // ---- Overlays

    void Cover() {
        if (!m_known || !m_object || m_number <= m_known->settled) return;
        Below();
        m_known->cover = m_number;
    }
    // Writes shown(value below), unless a newer overlay has taken over. If somebody else has written the
    // member since the last call, that is the new value below.
    template <class Shown>
    void Show(const Shown& shown) {
        if (!m_known || !m_object || m_known->cover != m_number) return;
        m_member.set(*m_object, shown(Below()));
        if (m_known && m_object) m_known->shown = m_member.get(*m_object);
    }
    // Restores the value below, if wanted(value below) is true.
    template <class Wanted>
    void Uncover(const Wanted& wanted) {
        if (!m_known || !m_object || m_known->cover != m_number || !wanted(Below())) return;
        m_member.set(*m_object, Below());
        m_known->is_covered = false;
    }

    // Releases the member without changing it.
    void End() {
        const std::shared_ptr<Known> known = std::exchange(m_known, nullptr);
        if (!known) return;
        if (known->goal_of == m_number) known->goal_of = 0;
        if (known->leader == m_number) known->leader = 0;
        if (known->cover == m_number) known->cover = 0;
        if (--known->holds > 0) return;
        const bool rests = !known->is_covered || !m_object || m_member.get(*m_object) != known->shown ||
                           known->shown == known->below;
        if (rests) Drop(*known);
    }

  private:
    T Below() {
        const T seen = m_member.get(*m_object);
        if (!m_known->is_covered || seen != m_known->shown) m_known->below = m_known->shown = seen;
        m_known->is_covered = true;
        return m_known->below;
    }

    Ref<C> m_object;
    Member<C, T> m_member;
    std::shared_ptr<Known> m_known;
    std::optional<T> m_endless_rest;
    uint64_t m_number = 0;
};

template <class C, class T>
T AtRest(C& object, const Member<C, T>& member) {
    return MotionOf<C, T>::AtRest(object, member);
}

// The current value without overlays, such as a position without its shake.
template <class C, class T>
T Uncovered(C& object, const Member<C, T>& member) {
    return MotionOf<C, T>::Uncovered(object, member);
}

extern const Member<Transform, Vector3> kLocalPosition;
extern const Member<Transform, Vector3> kLocalScale;
extern const Member<Transform, Quaternion> kLocalRotation;

}  // namespace engine
