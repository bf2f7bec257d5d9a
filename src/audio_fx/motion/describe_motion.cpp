/*
 * Describes the motion components to the engine: each Describe overload names the base class and
 * the members to be known by name, and DescribeMotion passes all the types on together. The quoted
 * names are separate from the C++ identifiers, so renaming a member leaves its described name as
 * it was. State that a component rebuilds for itself is mostly left out.
 */
#include "audio_fx/describe_audio_fx.h"
#include "audio_fx/motion/animation_random.h"
#include "audio_fx/motion/animator_action_ignore_time_scale.h"
#include "audio_fx/motion/animator_trans_loop_active.h"
#include "audio_fx/motion/attach_prefab.h"
#include "audio_fx/motion/follow.h"
#include "audio_fx/motion/optimize_animator.h"
#include "audio_fx/motion/particle_ignore_time_scale.h"
#include "audio_fx/motion/particle_system_unscaled_time.h"
#include "audio_fx/motion/rotation_controller.h"
#include "audio_fx/motion/scale_particles.h"
#include "audio_fx/motion/texture_offset_animation.h"
#include "audio_fx/motion/water_plane.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Class;
using engine::Component;

// go is described besides the settings because it is copied along with the object: a clone that
// arrives with go set doesn't put up a second copy. timer is left out.
void Describe(Class<AttachPrefab>& c) {
    c.Base<Component>()
        .Field("prefab", &AttachPrefab::prefab)
        .Field("delaytime", &AttachPrefab::delaytime)
        .Field("lifetime", &AttachPrefab::lifetime)
        .Field("isStartKey", &AttachPrefab::isStartKey)
        .Field("go", &AttachPrefab::go);
}

void Describe(Class<Follow>& c) {
    c.Base<Component>().Field("Target", &Follow::Target);
}

void Describe(Class<RotationController>& c) {
    c.Base<Component>()
        .Field("speedX", &RotationController::speedX)
        .Field("speedY", &RotationController::speedY)
        .Field("speedZ", &RotationController::speedZ);
}

// The multiplier is a private field, so it is reached through its getter and setter but keeps the
// field's name.
void Describe(Class<TextureOffsetAnimation>& c) {
    c.Base<Component>()
        .Field("TilingXInit", &TextureOffsetAnimation::TilingXInit)
        .StoredAccessor("m_tiling_x_mul", &TextureOffsetAnimation::TilingXMultiplier,
                        &TextureOffsetAnimation::SetTilingXMultiplier);
}

void Describe(Class<WaterPlane>& c) {
    c.Base<Component>()
        .Field("scale", &WaterPlane::scale)
        .Field("sinSpeedX", &WaterPlane::sinSpeedX)
        .Field("sinSpeedZ", &WaterPlane::sinSpeedZ)
        .Field("perlinSpeedX", &WaterPlane::perlinSpeedX)
        .Field("perlinSpeedZ", &WaterPlane::perlinSpeedZ)
        .Field("isSin", &WaterPlane::isSin)
        .Field("isPerlin", &WaterPlane::isPerlin)
        .Field("recalculateNormals", &WaterPlane::recalculateNormals)
        .Field("baseVertices", &WaterPlane::baseVertices);
}

// The list of particle systems isn't described, as Created collects it for each instance.
void Describe(Class<ParticleIgnoreTimeScale>& c) {
    c.Base<Component>();
}

// Both values go through setters that also pass them on to the collected particles and animators.
// Before Created those lists are empty, so a setter then just stores its value, and the Refresh in
// SwitchedOn applies it.
void Describe(Class<ParticleSystemUnscaledTime>& c) {
    c.Base<Component>()
        .StoredAccessor("m_speed", &ParticleSystemUnscaledTime::Speed, &ParticleSystemUnscaledTime::SetSpeed)
        .StoredAccessor("m_use_unscaled_time", &ParticleSystemUnscaledTime::UseUnscaledTime,
                        &ParticleSystemUnscaledTime::SetUseUnscaledTime);
}

// ani is left out because Started looks it up again.
void Describe(Class<AnimatorActionIgnoreTimeScale>& c) {
    c.Base<Component>().Field("ApplyToAllAction", &AnimatorActionIgnoreTimeScale::ApplyToAllAction);
}

// Besides its one setting, this class describes methods. Init is among them, so the animators can
// be collected again by name after the objects below have changed.
void Describe(Class<OptimizeAnimator>& c) {
    c.Base<Component>()
        .Field("UpdateIntervalFrame", &OptimizeAnimator::UpdateIntervalFrame)
        .Method("Init", &OptimizeAnimator::Init)
        .Method("Clear", &OptimizeAnimator::Clear)
        .Method("UpdateAnimator", &OptimizeAnimator::UpdateAnimator)
        .ForScripts();
}

// There is nothing to describe: the offsets go straight to the animators and aren't kept.
void Describe(Class<AnimationRandom>& c) {
    c.Base<Component>();
}

void Describe(Class<AnimatorTransLoopActive>& c) {
    c.Base<Component>();
}

// The transforms and their sizes are left out because Created records them from the object itself.
void Describe(Class<ScaleParticles>& c) {
    c.Base<Component>();
}

// A new motion component needs a place in this list as well as its own Describe overload above.
void DescribeMotion() {
    engine::DescribeAll<AttachPrefab, Follow, RotationController, TextureOffsetAnimation, WaterPlane,
                        ParticleIgnoreTimeScale, ParticleSystemUnscaledTime, AnimatorActionIgnoreTimeScale,
                        OptimizeAnimator, AnimationRandom, AnimatorTransLoopActive, ScaleParticles>();
}

}  // namespace game
