/*
 * Records the sizes at creation and later sets each transform to its recorded size times a factor.
 * Factors therefore don't build up: 2 and then 3 gives three times the size, not six.
 */
#include "audio_fx/motion/scale_particles.h"

#include "platform/drawing/particle_system.h"
#include "platform/engine/scene_object.h"

namespace game {

void ScaleParticles::Created() {
    engine::Transform* root = GetTransform().Find("scale_root");
    if (!root) return;
    m_trans_list.emplace_back(root);
    // If scale_root has a particle system itself, its transform is listed twice with the same
    // size, which does no harm to the result.
    for (const auto* system : root->Owner().GetAllBelow<engine::ParticleSystem>(true))
        m_trans_list.emplace_back(&system->GetTransform());
    for (const auto& scaled : m_trans_list)
        m_trans_scale_list.push_back(scaled->LocalScale());
}

void ScaleParticles::ScaleParticle(float factor) {
    // The two lists run in parallel, so a destroyed transform is skipped and not erased; erasing
    // it would pair the later ones with wrong sizes.
    for (size_t i = 0; i < m_trans_list.size(); ++i)
        if (m_trans_list[i]) m_trans_list[i]->SetLocalScale(m_trans_scale_list[i] * factor);
}

void ScaleParticles::Scale(const engine::SceneObject* object, float factor) {
    if (auto* scaled = object ? object->Get<ScaleParticles>() : nullptr) scaled->ScaleParticle(factor);
}

void ScaleParticles::AddScaleParticleComp(engine::SceneObject* object) {
    if (object) object->GetOrAdd<ScaleParticles>();
}

}  // namespace game
