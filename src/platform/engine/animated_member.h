#pragma once

#include <string_view>

#include "platform/engine/reference.h"

namespace engine {

struct Property;

// A number that a clip moves: a described field, or one part of it ("localScale.x"). Found once by its name.
class AnimatedMember {
  public:
    AnimatedMember() = default;
    AnimatedMember(Object* target, std::string_view member);  // a name that the class lacks moves nothing

    void Set(float value) const { SetOn(m_target.Get(), value); }
    void SetOn(Object* target, float value) const;  // on another object of the same class
    float Get() const;
    float AtRest() const;  // the value without running effects; see motion.h
    Object* Target() const { return m_target.Get(); }
    bool IsSame(const AnimatedMember& other) const {
        return m_target == other.m_target && m_member == other.m_member && m_part == other.m_part;
    }

  private:
    Ref<Object> m_target;
    const Property* m_member = nullptr;
    const Property* m_part = nullptr;
    bool m_is_switch = false;
};

}  // namespace engine
