#pragma once

#include <string>
#include <string_view>

#include "platform/drawing/material.h"
#include "platform/engine/animator.h"
#include "platform/engine/component.h"
#include "platform/engine/transform.h"

// How a subtree moves and is drawn: animations, particles, order. A subtree includes its root and what is
// inactive in it.
namespace game {

// Moves its own subtree that many steps up in the order of drawing.
class ResetSortingOrder : public engine::Component {
  public:
    int m_sortorder = 0;
};

namespace Util {

// Every animator plays its current state from the start.
void ReStartAnimtor(engine::Transform* parent);
// Seconds until the last effect has ended. What repeats does not count.
float GetAnimtorLength(engine::Transform* parent);
// Seconds that a clip takes at its state's speed. Without a state name, the state is named like the clip.
float GetAnimationClipLength(const engine::Animator* animator, std::string_view clip_name,
                             std::string_view state_name);
float GetAnimatorStateSpeed(const engine::Animator& animator, std::string_view state_name);

// Without animations and particles, for weak devices.
void SetLowProfile(engine::SceneObject* object);

// Brings particles to the scale of the widgets around them and starts them.
void AdaptParticles(engine::Transform* root);
void AdjustSortingOrder(engine::Transform* root, int sortingorder);      // with ResetSortingOrder's steps
void RealAdjustSortingOrder(engine::Transform* root, int sortingorder);  // without
// -1 leaves a value as it is.
void AdjustRenderQueue(engine::Transform* root, int render_queue, int sorting_order);

// Characters that are drawn with the plain shader change to the one whose shadows move.
void EnableCharacterRealtimeShadow(engine::Transform* node);
engine::Shader* GetRealtimeShadowShader();

}  // namespace Util
}  // namespace game
