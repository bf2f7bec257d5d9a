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

// A member that effects change over time. All that lead to the same member give it the same name.
template <class C, class T>
struct Member {
    const char* name;
    T (*get)(C&);
    void (*set)(C&, T);
};

// What is animated has a value at rest, which belongs to the object and not to the effect: the goal of the
// newest effect that leads there, or what lies below those that are laid over it (a tremble, a fade that ends
// where it began). An effect registers what it changes; a newer one on the same member takes over from it.
//
//     AtRest(panel, kPanelAlpha)   // whatever is seen at this moment
//     Motion::Settle(*row)         // before it is used again: all below is at rest, and no effect moves it
//     on
//
// Copies of objects are made at rest.
class Motion {
  public:
    // Ends what moves the members of an object and of all below it, and shows them at rest. Callbacks of
    // tweens still come.
    static void Settle(SceneObject& tree);
    static void Settle(const Object& object, std::string_view name);  // one member
    static void PutAtRest(const Object& original, Object& copy);

    // What is known of one member. It outlives the effects where they have left something else than the rest.
    struct Record {
        virtual ~Record() = default;
        virtual void PutAtRest(const Object& original, Object& onto) const = 0;

        std::string_view name;
        Handle object;
        int holds = 0;
        uint64_t goal_of = 0;  // the effect that the goal is from, while it is on its way
        uint64_t leader = 0;   // the one that changes the member itself
        uint64_t cover = 0;    // the one that is laid over it
        uint64_t settled = 0;  // those up to this number change nothing any more
    };
    template <class T>
    struct ValueRecord : Record {
        T Rest(T seen) const { return goal_of ? goal : Uncovered(seen); }
        T Uncovered(T seen) const { return is_covered && seen == shown ? below : seen; }
        void PutAtRest(const Object& original, Object& onto) const override {
            if (!goal_of && !cover) return;
            if (const T rest = Rest(get(original)); rest != get(onto)) set(onto, rest);
        }
        // What an effect has led to lies below the cover, also where it looks like that.
        void Led(T seen) {
            if (is_covered) below = shown = seen;
        }

        T goal{}, below{}, shown{};
        bool is_covered = false;
        std::function<T(const Object&)> get;
        std::function<void(Object&, T)> set;
    };

    static std::shared_ptr<Record> Find(Handle object, std::string_view name);
    static void Add(std::shared_ptr<Record> record);
    static void Drop(const Record& record);
    static uint64_t NextNumber();
    // For what changes a member by itself: older effects lead it nowhere any more. Returns its own number.
    static uint64_t TakeOver(const Object* object, std::string_view name);
    static bool IsTakenFrom(uint64_t number, const Object* object, std::string_view name);
    // For who gives a member its value at once: what is on its way there leads it nowhere any more. Effects
    // that begin in this frame start from that value, and endless ones go on.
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

template <class C, class T>
class MotionOf : public Motion {
    using Known = ValueRecord<T>;

  public:
    // An effect that leads the member to another value, which is from now on the one at rest.
    MotionOf(C* object, const Member<C, T>& member, T goal) : MotionOf(object, member) {
        if (!m_known) return;
        m_known->goal = goal;
        m_known->goal_of = m_number;
    }
    // One that is laid over the member.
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

    // Takes over from the older ones.
    void Lead() {
        if (m_known && m_number > m_known->settled) m_known->leader = m_number;
    }
    // It ends nowhere: the present value is the one at rest.
    void StayAtRest() {
        if (!m_known || !m_object) return;
        m_endless_rest = m_member.get(*m_object);
        if (m_known->goal_of == m_number) m_known->goal = *m_endless_rest;
    }
    // Whether it may still change the member. One that never ends goes on when the newer ones have ended.
    bool IsLeading() {
        if (!m_known || !m_object) return false;
        if (m_endless_rest && m_known->leader == 0 && m_number > m_known->settled) {
            m_known->leader = m_known->goal_of = m_number;
            m_known->goal = *m_endless_rest;
        }
        return m_known->leader == m_number;
    }
    // After each change that it has made.
    void Led() {
        if (m_known && m_known->is_covered && m_object) m_known->Led(m_member.get(*m_object));
    }

    // ---- Laid over

    void Cover() {
        if (!m_known || !m_object || m_number <= m_known->settled) return;
        Below();
        m_known->cover = m_number;
    }
    // Shows what `shown` makes of the value below, unless a newer effect has taken over. Whatever others have
    // given the member meanwhile is the value below.
    template <class Shown>
    void Show(const Shown& shown) {
        if (!m_known || !m_object || m_known->cover != m_number) return;
        m_member.set(*m_object, shown(Below()));
        if (m_known && m_object) m_known->shown = m_member.get(*m_object);
    }
    // Takes it off where the value below wants that.
    template <class Wanted>
    void Uncover(const Wanted& wanted) {
        if (!m_known || !m_object || m_known->cover != m_number || !wanted(Below())) return;
        m_member.set(*m_object, Below());
        m_known->is_covered = false;
    }

    // Lets go of the member, which stays as it is.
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

// Where it is at this moment on its way, but for what is laid over it: without its trembles.
template <class C, class T>
T Uncovered(C& object, const Member<C, T>& member) {
    return MotionOf<C, T>::Uncovered(object, member);
}

extern const Member<Transform, Vector3> kLocalPosition;
extern const Member<Transform, Vector3> kLocalScale;
extern const Member<Transform, Quaternion> kLocalRotation;

}  // namespace engine
