/*
 * Changes or measures animators, particle systems, renderers and panels across a subtree. Most
 * functions gather the components first, through All or GetAllWidget, and then go through that
 * list. Sorting order and render queue are set separately: AdjustSortingOrder also honours the
 * markers in the subtree, while AdjustRenderQueue can set either value or both. The clip and state
 * functions measure a single animator instead.
 */
#include "core/scene/scene_effects.h"

#include <algorithm>

#include "core/scene/scene_graph.h"
#include "core/text/trim.h"
#include "platform/drawing/particle_system.h"
#include "platform/drawing/renderer.h"
#include "platform/system/bounded.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_root.h"

namespace game::Util {
namespace {

using engine::Animator;
using engine::ParticleSystem;
using engine::Renderer;

constexpr const char* kCharacterShader = "NewP/Character_ShowSpec";
constexpr const char* kShadowShader = "NewP/Character_ShowSpec_H";
constexpr int kParticlesOverWidgets = 4000;

// A null root gives an empty list, so callers can loop without a test. The argument true takes in
// inactive objects.
template <class T>
std::vector<T*> All(Transform* root) {
    return root ? root->Owner().GetAllBelow<T>(true) : std::vector<T*>();
}

void SetRenderQueue(Renderer& renderer, int render_queue) {
    for (engine::Material* material : renderer.GetMaterials())
        if (material) material->renderQueue = render_queue;
}

}  // namespace

void ReStartAnimtor(Transform* parent) {
    for (Animator* animator : All<Animator>(parent))
        animator->Replay();
}

float GetAnimtorLength(Transform* parent) {
    float longest = 0;
    for (const Animator* animator : All<Animator>(parent))
        longest = std::max(longest, animator->StateLength());
    for (const ParticleSystem* particles : All<ParticleSystem>(parent)) {
        // A looping system has no end, and one that doesn't emit shows nothing, so neither counts.
        if (!particles->emits || particles->loop) continue;
        // With a delay of 0.5, a duration of 5 and a lifetime of 2, a steady emission counts 5.5
        // seconds; at rate 0 only the lifetime counts, which makes 2.5.
        const float last = particles->emissionRate > 0
                               ? std::max(particles->duration, particles->startLifetime)
                               : particles->startLifetime;
        longest = std::max(longest, particles->startDelay + last);
    }
    return longest;
}

float GetAnimatorStateSpeed(const Animator& animator, std::string_view state_name) {
    if (!animator.Controller()) return 1;
    // The state "run" takes its speed from the parameter "run_speed". Blanks around the name are
    // ignored in the comparison, but the lookup needs the name as it is stored. Without such a
    // parameter the speed is 1.
    for (const engine::AnimatorParameter& parameter : animator.Controller()->parameters)
        if (Trim(parameter.name) == std::string(state_name) + "_speed")
            return animator.GetFloat(parameter.name);
    return 1;
}

float GetAnimationClipLength(const Animator* animator, std::string_view clip_name,
                             std::string_view state_name) {
    if (!animator || !animator->Controller()) return 0;
    float length = 0;
    // If several clips share the name, the last one counts; if none has it, the length stays 0.
    for (const engine::AnimationClip* clip : animator->Controller()->Clips())
        if (Trim(clip->name) == clip_name) length = clip->length;
    const float speed = GetAnimatorStateSpeed(*animator, state_name.empty() ? clip_name : state_name);
    // A clip of 2 seconds at speed 0.5 takes 4. Speed 0 or below gives the plain length, which
    // also avoids dividing by zero.
    return speed > 0 ? length / speed : length;
}

void SetLowProfile(SceneObject* object) {
    if (!object) return;
    for (Animator* animator : All<Animator>(&object->GetTransform()))
        animator->SetEnabled(false);
    for (ParticleSystem* particles : All<ParticleSystem>(&object->GetTransform()))
        engine::Scene::DestroyNow(particles);
}

void AdaptParticles(Transform* root) {
    const auto* ui = UI_root() ? UI_root()->Get<engine::UIRoot>() : nullptr;
    // Without a positive design height there is no scale to work out, and the particles are
    // neither changed nor started.
    if (!ui || ui->manualHeight <= 0) return;
    const float scale = static_cast<float>(ui->ActiveHeight()) / static_cast<float>(ui->manualHeight);
    std::vector<ParticleSystem*> all;
    GetAllWidget(root, all);
    for (ParticleSystem* particles : all) {
        if (Renderer* renderer = particles->GetRenderer()) SetRenderQueue(*renderer, kParticlesOverWidgets);
        // At an active height of 960 and a manual one of 640 the scale is 1.5, and sizes shrink to
        // two thirds. The size is changed in place, so a second call would shrink it again.
        particles->startSize.Scale(1 / scale);
        particles->Play();
    }
}

void RealAdjustSortingOrder(Transform* root, int sortingorder) {
    for (Renderer* renderer : All<Renderer>(root))
        renderer->sortingOrder = sortingorder;
    for (engine::UIPanel* panel : All<engine::UIPanel>(root))
        panel->sortingOrder = sortingorder;
}

void AdjustSortingOrder(Transform* root, int sortingorder) {
    // The whole subtree comes first, since it covers the marked parts too and would otherwise
    // overwrite their steps.
    RealAdjustSortingOrder(root, sortingorder);
    // With order 10 and a step of 3 the marked part gets 13. Steps of nested markers don't add up:
    // each starts from the same order, and the later one in the list wins.
    for (const ResetSortingOrder* marker : All<ResetSortingOrder>(root))
        RealAdjustSortingOrder(&marker->GetTransform(),
                               engine::BoundedSum(sortingorder, marker->m_sortorder));
}

void AdjustRenderQueue(Transform* root, int render_queue, int sorting_order) {
    std::vector<Renderer*> all;
    GetAllWidget(root, all);
    for (Renderer* renderer : all) {
        if (sorting_order != -1) renderer->sortingOrder = sorting_order;
        if (render_queue != -1) SetRenderQueue(*renderer, render_queue);
    }
}

engine::Shader* GetRealtimeShadowShader() {
    static engine::Ref<engine::Shader> s_shadow_shader;
    // Looked up again as long as the reference is empty, so a shader that wasn't found at first
    // can still turn up.
    if (!s_shadow_shader) s_shadow_shader = engine::Shader::Find(kShadowShader);
    return s_shadow_shader.Get();
}

void EnableCharacterRealtimeShadow(Transform* node) {
    engine::Shader* shadow = GetRealtimeShadowShader();
    if (!node || !shadow) return;
    for (Renderer* renderer : node->Owner().GetAllBelow<Renderer>()) {
        // The test reads the shared material; GetMaterial is called only for renderers whose
        // shader really changes.
        const engine::Material* shared = renderer->SharedMaterial();
        if (shared && shared->shader && shared->shader->name == kCharacterShader)
            renderer->GetMaterial()->shader = shadow;
    }
}

}  // namespace game::Util
