#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/system/clock.h"

namespace engine {

// Moves a flat figure by its bones.
class SkeletonAnimation : public Component {
  public:
    bool loop = false;

    const std::string& AnimationName() const { return m_name; }
    // Starts it, also when it is the present one.
    void SetAnimationName(std::string name) {
        m_name = std::move(name);
        m_start = Time::Now();
    }
    float PlayedSeconds() const { return m_name.empty() ? 0 : static_cast<float>(Time::Now() - m_start); }

  private:
    std::string m_name;
    double m_start = 0;
};

}  // namespace engine
