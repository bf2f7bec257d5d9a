/*
 * Gives particles and animators a speed, clock or size that differs from the game's. Most of these
 * components gather what lies below their object once, when they are created, keep it as
 * references and go over that list later. Since a listed object can be destroyed in the meantime,
 * the loops test a reference before they use it, or drop the dead ones first. What is added below
 * the object afterwards stays unknown until Attach or Init is called.
 */
#include "audio_fx/effect_time.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"

namespace game {
namespace {

using engine::Animator;
using engine::ParticleSystem;
using engine::SceneObject;
using engine::Transform;

template <class T>
void Append(std::vector<engine::Ref<T>>& list, const std::vector<T*>& more) {
    list.insert(list.end(), more.begin(), more.end());
}

}  // namespace

// ---- Particles

void ParticleIgnoreTimeScale::Created() {
    Append(particles, Owner().GetAllBelow<ParticleSystem>());
}

void ParticleIgnoreTimeScale::Started() {
    // Without this the first Update would simulate all the time since the start of the game in one
    // step.
    lastTime = engine::Time::RealSinceStart();
}

void ParticleIgnoreTimeScale::Update() {
    const double now = engine::Time::RealSinceStart();
    for (const auto& system : particles)
        if (system) system->Simulate(static_cast<float>(now - lastTime), false);
    lastTime = now;
}

void ParticleSystemUnscaledTime::Collect(const SceneObject& root) {
    Append(particles, root.GetAllBelow<ParticleSystem>());
    Append(animators, root.GetAllBelow<Animator>());
}

void ParticleSystemUnscaledTime::Created() {
    Collect(Owner());
}

void ParticleSystemUnscaledTime::Attach(const SceneObject& created) {
    Collect(created);
    // Goes over the whole lists again, so that the newcomers take on the current speed and clock.
    Refresh();
}

void ParticleSystemUnscaledTime::Refresh() {
    SetSpeed(m_speed);
    SetUseUnscaledTime(m_use_unscaled_time);
}

void ParticleSystemUnscaledTime::SetSpeed(float speed) {
    m_speed = speed;
    for (const auto& system : particles)
        if (system) system->playbackSpeed = speed;
    for (const auto& animator : animators)
        if (animator) animator->speed = speed;
}

void ParticleSystemUnscaledTime::SetUseUnscaledTime(bool use) {
    m_use_unscaled_time = use;
    for (const auto& system : particles)
        if (system) system->useUnscaledTime = use;
    for (const auto& animator : animators)
        if (animator)
            animator->updateMode = use ? Animator::UpdateMode::UnscaledTime : Animator::UpdateMode::Normal;
}

void ParticleSystemUnscaledTime::SwitchedOff() {
    SetSpeed(1);
    SetUseUnscaledTime(false);
}

void ScaleParticles::Created() {
    Transform* root = GetTransform().Find("scale_root");
    if (!root) return;
    m_trans_list.emplace_back(root);
    for (const ParticleSystem* system : root->Owner().GetAllBelow<ParticleSystem>(true))
        m_trans_list.emplace_back(&system->GetTransform());
    // Kept in the same order as m_trans_list, because ScaleParticle pairs the two by index.
    // Neither list may change alone.
    for (const auto& scaled : m_trans_list)
        m_trans_scale_list.push_back(scaled->LocalScale());
}

// Works from the stored scale, so factors don't add up: a scale of 2 becomes 1 with factor 0.5,
// and 2 again with factor 1.
void ScaleParticles::ScaleParticle(float factor) {
    for (size_t i = 0; i < m_trans_list.size(); ++i)
        if (m_trans_list[i]) m_trans_list[i]->SetLocalScale(m_trans_scale_list[i] * factor);
}

void ScaleParticles::Scale(const SceneObject* object, float factor) {
    if (auto* scaled = object ? object->Get<ScaleParticles>() : nullptr) scaled->ScaleParticle(factor);
}

void ScaleParticles::AddScaleParticleComp(SceneObject* object) {
    if (object) object->GetOrAdd<ScaleParticles>();
}

// ---- Figures

void AnimatorActionIgnoreTimeScale::Started() {
    ani = Owner().Get<Animator>();
}

void AnimatorActionIgnoreTimeScale::Update() {
    if (!ani) return;
    const bool is_free = ApplyToAllAction || ani->IsInState("Base Layer.Idle");
    ani->updateMode = is_free ? Animator::UpdateMode::UnscaledTime : Animator::UpdateMode::Normal;
}

void OptimizeAnimator::Init() {
    // Lets Init be called again after the figures below have changed, without listing them twice.
    Clear();
    for (Animator* animator : Owner().GetAllBelow<Animator>()) {
        AnimationNode node{animator, {}};
        Append(node.renders, animator->Owner().GetAllBelow<engine::Renderer>());
        // An animator without renderers is left out, since UpdateAnimator would find nothing
        // visible and switch it off for good.
        if (!node.renders.empty()) m_nodes.push_back(std::move(node));
    }
}

void OptimizeAnimator::Update() {
    // With an interval of 5 this looks at frames 5, 10, 15 and so on. The first test also keeps a
    // zero away from the modulo.
    if (UpdateIntervalFrame <= 1 || engine::Time::FrameCount() % UpdateIntervalFrame == 0) UpdateAnimator();
}

void OptimizeAnimator::UpdateAnimator() {
    // Has to come first, as the loop below uses the animators without a test.
    std::erase_if(m_nodes, [](const AnimationNode& node) { return !node.animator; });
    // One visible renderer is enough to keep the animator on. A destroyed one counts as not
    // visible.
    for (const AnimationNode& node : m_nodes)
        node.animator->SetEnabled(std::ranges::any_of(
            node.renders, [](const auto& renderer) { return renderer && renderer->IsVisible(); }));
}

void AnimationRandom::SwitchedOn() {
    for (Animator* animator : Owner().GetAllBelow<Animator>(true))
        animator->SetFloat("Offset", engine::Random::Range(0.0f, 1.0f));
}

void AnimatorTransLoopActive::Update() {
    const auto* animator = Owner().GetBelow<Animator>();
    if (!animator || animator->NormalizedTime() < 1) return;
    // Switching off can run code that destroys the object. The reference is then empty, and the
    // object isn't touched again.
    const engine::Ref<SceneObject> object = &Owner();
    object->SetActive(false);
    if (object) object->SetActive(true);
}

}  // namespace game
