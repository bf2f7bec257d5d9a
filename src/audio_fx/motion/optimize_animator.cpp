/*
 * Pairs each animator with the renderers found from its object down, and enables it only while at
 * least one of them is visible. The pairs are collected at creation, so animators or renderers
 * added later are missed until Init runs again.
 */
#include "audio_fx/motion/optimize_animator.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void OptimizeAnimator::Init() {
    Clear();
    for (engine::Animator* animator : Owner().GetAllBelow<engine::Animator>()) {
        const auto renders = animator->Owner().GetAllBelow<engine::Renderer>();
        // An animator without renderers is left out, since it would never count as visible and
        // would stay disabled.
        if (!renders.empty()) m_nodes.push_back({animator, {renders.begin(), renders.end()}});
    }
}

void OptimizeAnimator::Update() {
    // Testing for 1 or less first also keeps a zero out of the modulo.
    if (UpdateIntervalFrame <= 1 || engine::Time::FrameCount() % UpdateIntervalFrame == 0) UpdateAnimator();
}

void OptimizeAnimator::UpdateAnimator() {
    std::erase_if(m_nodes, [](const AnimationNode& node) { return !node.animator; });
    for (const AnimationNode& node : m_nodes)
        node.animator->SetEnabled(std::ranges::any_of(
            node.renders, [](const auto& renderer) { return renderer && renderer->IsVisible(); }));
}

}  // namespace game
