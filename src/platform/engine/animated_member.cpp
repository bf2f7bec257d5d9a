/*
 * Resolves a name once to a described property of an object, then reads and writes it as a float.
 * The constructor sets m_target last, so after a failed lookup Get gives 0 and Set does nothing.
 */
#include "platform/engine/animated_member.h"

#include "platform/engine/class.h"
#include "platform/engine/motion.h"

namespace engine {

AnimatedMember::AnimatedMember(Object* target, std::string_view member) {
    if (!target) return;
    const size_t dot = member.find('.');
    const Property* found = target->Class().FindProperty(member.substr(0, dot));
    if (!found || !found->set) return;
    // For "localScale.x" the member is "localScale", and "x" is looked up in the type of its
    // present value.
    if (dot != std::string_view::npos) {
        const ClassInfo* type = found->get(*found, target).RawType();
        m_part = type ? type->FindProperty(member.substr(dot + 1)) : nullptr;
        if (!m_part || !m_part->set) return;
    } else {
        m_is_switch = found->get(*found, target).GetKind() == Value::Kind::Bool;
    }
    m_member = found;
    m_target = target;
}

float AnimatedMember::Get() const {
    const Object* target = m_target.Get();
    if (!target) return 0;
    Value value = m_member->get(*m_member, target);
    if (m_part) value = m_part->get(*m_part, InstanceOf(value, *m_part->owner));
    return m_is_switch ? static_cast<float>(value.As<bool>()) : value.As<float>();
}

float AnimatedMember::AtRest() const {
    Object* target = m_target.Get();
    const auto effects = target ? Motion::Find(target->GetHandle(), m_member->name) : nullptr;
    if (!effects) return Get();
    const Value seen = m_member->get(*m_member, target);
    // The effects are taken off the live object just long enough to read it; then the value seen
    // before is set again.
    effects->PutAtRest(*target, *target);
    const float rest = Get();
    m_member->set(*m_member, target, seen);
    return rest;
}

void AnimatedMember::SetOn(Object* target, float value) const {
    if (!target) return;
    if (m_part) {
        // The part is changed in a value read from the member, so the whole must be written back
        // to take effect.
        Value whole = m_member->get(*m_member, target);
        m_part->set(*m_part, InstanceOf(whole, *m_part->owner), value);
        m_member->set(*m_member, target, whole);
    } else if (m_is_switch) {
        m_member->set(*m_member, target, value >= 0.5f);
    } else {
        m_member->set(*m_member, target, value);
    }
}

}  // namespace engine
