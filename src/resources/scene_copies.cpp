/*
 * Puts copies of loaded templates into the scene. AddChildCallBack wraps an instance handler into
 * an object handler that a load can call when its object arrives; ResMgr::AddChild then makes the
 * copy and the wrapped handler receives its transform. PlaceCopy does the bare placing, and
 * AdaptParticles is a separate pass over a copy that already hangs under a UI root.
 */
#include "resources/scene_copies.h"

#include "platform/drawing/particle_system.h"
#include "platform/engine/scene.h"
#include "platform/system/log.h"
#include "platform/toolkit/ui_root.h"

namespace game {

using engine::Object;
using engine::SceneObject;
using engine::Transform;
using engine::Value;

// Without a parent the copy keeps the place and layer that Instantiate gave it; with one, its
// local transform is reset and the parent's layer taken over.
SceneObject* PlaceCopy(Object* object, SceneObject* parent) {
    const auto* original = dynamic_cast<SceneObject*>(object);
    if (!original) return nullptr;
    SceneObject* copy = engine::Scene::Instantiate(*original, parent ? &parent->GetTransform() : nullptr);
    if (!parent) return copy;
    Transform& place = copy->GetTransform();
    place.ResetLocal();
    copy->SetLayer(parent->layer);
    return copy;
}

ResMgr::ObjectHandler AddChildCallBack(std::string_view pool_key, std::string_view bundle,
                                       SceneObject* parent, const Value& parameter,
                                       const ResMgr::InstanceHandler& handler) {
    // The handler would never run, and whoever waits for it would never learn why.
    if (!parent)
        engine::Log::Write(engine::LogLevel::Exception,
                           "\"" + std::string(bundle) + "\" is not loaded: its copy needs a parent");
    // The closure owns copies of both strings, because the views passed in may not outlive the
    // call.
    return [pool_key = std::string(pool_key), bundle = std::string(bundle),
            parent = engine::Ref<SceneObject>(parent), parameter, handler](Object* object) {
        // The parent can go away while the load runs, so it is tested again here. The handler
        // isn't called then, nor when AddChild gives no copy.
        if (!parent) return;
        if (SceneObject* copy = ResMgr::AddChild(pool_key, bundle, parent.Get(), object))
            handler(parameter, &copy->GetTransform());
    };
}

void AdaptParticles(Transform& root) {
    const auto* screen = root.Owner().GetAbove<engine::UIRoot>();
    if (!screen || screen->ActiveHeight() <= 0) return;
    // A design height of 720 on an active height of 1440 gives 0.5. The casts keep the fraction,
    // which an integer division would drop.
    const float scale = static_cast<float>(screen->manualHeight) / static_cast<float>(screen->ActiveHeight());
    for (engine::ParticleSystem* particles : root.Owner().GetAllBelow<engine::ParticleSystem>(true)) {
        particles->startSize.Scale(scale);
        particles->Play();
    }
}

}  // namespace game
