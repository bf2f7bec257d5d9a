/*
 * Loads a shader from a fixed path and puts it on the shared material of a renderer found through
 * the transform. The two public functions differ only in the kind of renderer and the path.
 */
#include "audio_fx/light/shader_util.h"

#include "platform/drawing/renderer.h"
#include "platform/engine/assets.h"
#include "platform/engine/scene_object.h"

namespace game {
namespace {

template <class Kind>
bool GiveShader(const engine::Transform* trans, const char* path) {
    const auto* renderer = trans ? trans->Owner().GetBelow<Kind>() : nullptr;
    if (!renderer) return false;
    auto* shader = engine::Assets::Load<engine::Shader>(path);
    // A missing material or shader leaves the model as it is and the result still true, since that
    // only tells whether a renderer was found.
    if (engine::Material* material = renderer->SharedMaterial(); material && shader)
        material->shader = shader;
    return true;
}

}  // namespace

bool ShaderUtil::FixDragonModel(engine::Transform* trans) {
    return GiveShader<engine::SkinnedMeshRenderer>(trans, "Shader/Dragon-shader/vix-Dragon-meterials05");
}

bool ShaderUtil::FixDragonFence(engine::Transform* trans) {
    return GiveShader<engine::MeshRenderer>(trans, "Shader/Dragon-shader/vix-Dragon-scene01");
}

}  // namespace game
