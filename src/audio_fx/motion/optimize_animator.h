#pragma once

#include <vector>

#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"

namespace game {

// Stops the animators of its object and those below it while no camera sees their figures.
class OptimizeAnimator : public engine::Component {
  public:
    int UpdateIntervalFrame = 1;  // frames from one check to the next

    void Init();  // collects the animators again
    void Clear() { m_nodes.clear(); }
    void UpdateAnimator();

    void Created() override { Init(); }
    void Update() override;

  private:
    struct AnimationNode {
        engine::Ref<engine::Animator> animator;
        std::vector<engine::Ref<engine::Renderer>> renders;
    };
    std::vector<AnimationNode> m_nodes;
};

}  // namespace game
