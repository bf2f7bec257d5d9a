// Whole effects: their size, their colour, and where in their run they are.
#include "ui/api/particle_calls.h"

#include "platform/drawing/particle_system.h"
#include "platform/engine/class_builder.h"
#include "platform/toolkit/ui_root.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

using engine::ParticleSystem;
using engine::Transform;

// To the scale of the widgets around them.
void AdaptParticles(const Transform& target) {
    const auto* root = target.Owner().GetAbove<engine::UIRoot>();
    // Both heights are divisors, one in the ratio and one in its inverse below, so neither may be
    // 0.
    if (!root || root->manualHeight <= 0 || root->ActiveHeight() <= 0) return;
    // With 1000 active and 1250 manual the scale is 0.8, so sizes grow by 1 / 0.8 = 1.25. The
    // casts avoid a whole-number division, which would give 0 here.
    const float scale = static_cast<float>(root->ActiveHeight()) / static_cast<float>(root->manualHeight);
    for (ParticleSystem* system : target.Owner().GetAllBelow<ParticleSystem>(true)) {
        // Works on the current size, so another call scales it once more.
        system->startSize.Scale(1 / scale);
        system->Play();
    }
}

void StopAll(const Transform& target) {
    for (ParticleSystem* system : target.Owner().GetAllBelow<ParticleSystem>()) {
        // Stop ends the emission and Clear removes the particles still in the air. In this order
        // nothing new appears after the clearing.
        system->Stop();
        system->Clear();
    }
}

// Progress is a share of each system's own duration: 0.5 puts one of 4 seconds at 2 and one of 2
// seconds at 1, so the parts of an effect stay in step.
void SetProgress(const Transform& target, float progress) {
    for (ParticleSystem* system : target.Owner().GetAllBelow<ParticleSystem>(true)) {
        // A delay would shift the simulated point. It is not put back, so later runs start without
        // it too.
        system->startDelay = 0;
        system->Simulate(progress * system->duration, true);
        // Lets the system run on from the point just simulated.
        system->Play();
    }
}

void SetStartColor(ParticleSystem& system, const std::string& color) {
    // Replaces the whole start value, so a gradient or range set before is lost.
    system.startColor = {.color = UiUtil::IntToColor(color)};
}

}  // namespace

void ScaleEffects(float scale_ratio, const Transform& target) {
    for (ParticleSystem* system : target.Owner().GetAllBelow<ParticleSystem>()) {
        // Speed and gravity grow along with size; otherwise an effect of twice the size would fly
        // only half as far in proportion. A ratio of 2 is undone by 0.5, but after 0 nothing can
        // bring the values back.
        for (engine::ParticleValue* value :
             {&system->startSize, &system->startSpeed, &system->gravityModifier})
            value->Scale(scale_ratio);
        system->velocityOverLifetime.Scale(scale_ratio);
        system->forceOverLifetime.Scale(scale_ratio);
        system->shape.Scale(scale_ratio);
        engine::ParticleRenderer* renderer = system->GetRenderer();
        // The three lengths below matter only to stretched particles, so other modes keep theirs.
        if (renderer && renderer->mode == engine::ParticleRenderer::Mode::Stretched)
            for (float* scale :
                 {&renderer->lengthScale, &renderer->cameraVelocityScale, &renderer->velocityScale})
                *scale *= scale_ratio;
        system->Clear();  // those of the old size
    }
}

void DescribeParticleCalls(engine::Class<ZRUI>& c) {
    c.Static("ScaleParticles", OnTarget<"ScaleParticles trans null">([](Transform& target, float ratio) {
                 ScaleEffects(ratio, target);
             }),
             NoPath())
        .Static("AdaptParticles",
                OnTarget<"AdaptParticles trans null">([](Transform& target) { AdaptParticles(target); }),
                NoPath())
        .Static("StopAllParticles",
                OnTarget<"StopAllParticles trans null">([](Transform& target) { StopAll(target); }), NoPath())
        .Static("SetParticleProgress",
                OnTarget<"SetParticleProgress trans null">(
                    [](Transform& target, float progress) { SetProgress(target, progress); }),
                NoPath())
        .Static("SetParticlesColor",
                OnComponent<ParticleSystem, "SetParticlesColor trans null">(
                    [](ParticleSystem& system, const std::string& color) { SetStartColor(system, color); }),
                NoPath())
        .Static("SetAllParticlesColor",
                OnTarget<"SetAllParticlesColor trans null">([](Transform& target, const std::string& color) {
                    // Colours every system found in the subtree, where SetParticlesColor changes
                    // one component.
                    for (ParticleSystem* system : target.Owner().GetAllBelow<ParticleSystem>())
                        SetStartColor(*system, color);
                }),
                NoPath());
}

}  // namespace game
