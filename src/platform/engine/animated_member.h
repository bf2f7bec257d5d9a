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

    void Set(float value) const;

  private:
    Ref<Object> m_target;
    const Property* m_member = nullptr;
    const Property* m_part = nullptr;
    bool m_is_switch = false;
};

}  // namespace engine
