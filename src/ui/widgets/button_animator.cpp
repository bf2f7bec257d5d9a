/*
 * Hangs an animated child below a button and copies the scale of that child to the button in
 * LateUpdate. Created builds the child, and OnPress starts its animation.
 */
#include "ui/widgets/button_animator.h"

#include "core/logs/debuger.h"
#include "platform/engine/animator.h"
#include "platform/engine/assets.h"
#include "platform/engine/scene.h"
#include "ui/input/on_click_handle.h"

namespace game {

// Destroys this component only; the button object stays.
void ButtonAnimator::GiveUp(const char* why) {
    Debuger::LogError(why);
    engine::Scene::Destroy(this);
}

void ButtonAnimator::Created() {
    if (!Owner().Get<OnClickHandle>()) return GiveUp("ButtonAnimator awake can't find OnClickHandle");
    const auto* original = engine::Assets::Load<engine::SceneObject>(ANIMATOR_PATH);
    if (!original) return GiveUp("ButtonAnimator awake can't find animator prefab");
    engine::SceneObject* child = engine::Scene::Instantiate(*original, &GetTransform());
    child->name = "button_animator";
    child->GetTransform().ResetLocal();
    // A new child does not take over the layer by itself, and cameras choose what they draw by
    // layer.
    child->SetLayer(Owner().layer);
    m_animator = child->Get<engine::Animator>();
    // Buttons also animate in a pause.
    if (m_animator) m_animator->updateMode = engine::Animator::UpdateMode::UnscaledTime;
}

void ButtonAnimator::LateUpdate() {
    if (!m_animator) return;
    const engine::Vector3 animated = m_animator->GetTransform().LocalScale();
    // Only x and y follow the animation; z keeps its own value.
    GetTransform().SetLocalScale({animated.x, animated.y, GetTransform().LocalScale().z});
}

void ButtonAnimator::OnPress(bool is_pressed) {
    if (is_pressed && m_animator) m_animator->Play(BUTTON_ON_STATE_NAME);
}

}  // namespace game
