/*
 * Registers the drawing classes under text names, with their bases, fields, accessors and methods.
 * Each Describe overload fills in the Class object for one type through a chain of calls, and
 * DescribeDrawing is the entry point that goes through the types in three groups. The quoted names
 * are independent of the C++ ones: renaming a member in C++ leaves its registered name as it was,
 * and changing the string changes what users of the registration have to ask for.
 */
#include "platform/drawing/describe.h"

#include "platform/drawing/highlighter.h"
#include "platform/drawing/light.h"
#include "platform/drawing/line_renderer.h"
#include "platform/drawing/mesh.h"
#include "platform/drawing/particle_system.h"
#include "platform/drawing/pixel_texture.h"
#include "platform/drawing/post_processing.h"
#include "platform/drawing/render_settings.h"
#include "platform/drawing/renderer.h"
#include "platform/drawing/skeleton_animation.h"
#include "platform/engine/class_builder.h"

namespace engine {

// Get is a template, so each result type is registered as a method with a name of its own. The
// other methods are passed by plain address, which works while each has a single overload; a
// second Set would leave it open which one is meant.
void Describe(Class<MaterialPropertyBlock>& c) {
    c.Constructor<>()
        .Method("GetFloat", &MaterialPropertyBlock::Get<float>)
        .Method("GetColor", &MaterialPropertyBlock::Get<Color>)
        .Method("GetVector", &MaterialPropertyBlock::Get<Vector4>)
        .Method("Set", &MaterialPropertyBlock::Set)
        .Method("Clear", &MaterialPropertyBlock::Clear)
        .ForScripts();
}

// Reading material calls GetMaterial on a renderer that may be changed, while reading
// sharedMaterial calls SharedMaterial on a const one; both are written through SetMaterial. The
// lambdas fix which call is made and with which arguments. isVisible has no setter, so it can only
// be read.
void Describe(Class<Renderer>& c) {
    c.Base<Component>()
        .Field("sortingOrder", &Renderer::sortingOrder)
        .Field("sortingLayerName", &Renderer::sortingLayerName)
        .Field("lightmapIndex", &Renderer::lightmapIndex)
        .Field("lightmapScaleOffset", &Renderer::lightmapScaleOffset)
        .ReadOnly("isVisible", &Renderer::IsVisible)
        .StoredAccessor("sharedMaterials", &Renderer::SharedMaterials, &Renderer::SetMaterials)
        .Accessor(
            "material", [](Renderer& renderer) { return renderer.GetMaterial(); }, &Renderer::SetMaterial)
        .Accessor(
            "sharedMaterial", [](const Renderer& renderer) { return renderer.SharedMaterial(); },
            &Renderer::SetMaterial)
        .Method("GetMaterials", &Renderer::GetMaterials)
        .Method("GetPropertyBlock", &Renderer::GetPropertyBlock)
        .Method("SetPropertyBlock", &Renderer::SetPropertyBlock)
        .ForScripts();
}

// Adds no members, but names Renderer as the base, which ties the type to what is registered
// there.
void Describe(Class<MeshRenderer>& c) {
    c.Base<Renderer>().ForScripts();
}

void Describe(Class<SpriteRenderer>& c) {
    c.Base<Renderer>()
        .Field("sprite", &SpriteRenderer::sprite)
        .Field("color", &SpriteRenderer::color)
        .Field("drawMode", &SpriteRenderer::drawMode)
        .Field("size", &SpriteRenderer::size)
        .ForScripts();
}

// Both entries are static, so they are reached through the class and need no object.
void Describe(Class<Quality>& c) {
    c.StaticField("level", &Quality::level)
        .StaticField("anisotropicFiltering", &Quality::anisotropicFiltering)
        .ForScripts();
}

// The fields are registered side by side as plain members: setting one, mode included, does not
// change the others.
void Describe(Class<ParticleValue>& c) {
    c.Field("mode", &ParticleValue::mode)
        .Field("constant", &ParticleValue::constant)
        .Field("constantMin", &ParticleValue::constantMin)
        .Field("curve", &ParticleValue::curve)
        .Field("curveMin", &ParticleValue::curveMin)
        .Field("curveMultiplier", &ParticleValue::curveMultiplier)
        .ForScripts();
}

void Describe(Class<ParticleVector>& c) {
    c.Field("x", &ParticleVector::x)
        .Field("y", &ParticleVector::y)
        .Field("z", &ParticleVector::z)
        .ForScripts();
}

void Describe(Class<ParticleColor>& c) {
    c.Field("mode", &ParticleColor::mode)
        .Field("color", &ParticleColor::color)
        .Field("colorMin", &ParticleColor::colorMin)
        .Field("gradient", &ParticleColor::gradient)
        .ForScripts();
}

void Describe(Class<ParticleShape>& c) {
    c.Field("angle", &ParticleShape::angle)
        .Field("radius", &ParticleShape::radius)
        .Field("length", &ParticleShape::length)
        .Field("scale", &ParticleShape::scale)
        .ForScripts();
}

// Based on Renderer, not on ParticleSystem: the particle settings and the way they are drawn are
// registered as two separate classes.
void Describe(Class<ParticleRenderer>& c) {
    c.Base<Renderer>()
        .Field("mode", &ParticleRenderer::mode)
        .Field("lengthScale", &ParticleRenderer::lengthScale)
        .Field("velocityScale", &ParticleRenderer::velocityScale)
        .Field("cameraVelocityScale", &ParticleRenderer::cameraVelocityScale)
        .ForScripts();
}

// The settings can be written directly, with no setter to react to a change. What results from
// playing, namely isPlaying, playedSeconds and particleCount, is read-only and is influenced
// through the methods.
void Describe(Class<ParticleSystem>& c) {
    c.Base<Component>()
        .Field("duration", &ParticleSystem::duration)
        .Field("loop", &ParticleSystem::loop)
        .Field("playOnAwake", &ParticleSystem::playOnAwake)
        .Field("startDelay", &ParticleSystem::startDelay)
        .Field("startLifetime", &ParticleSystem::startLifetime)
        .Field("startSize", &ParticleSystem::startSize)
        .Field("startSpeed", &ParticleSystem::startSpeed)
        .Field("gravityModifier", &ParticleSystem::gravityModifier)
        .Field("velocityOverLifetime", &ParticleSystem::velocityOverLifetime)
        .Field("forceOverLifetime", &ParticleSystem::forceOverLifetime)
        .Field("startColor", &ParticleSystem::startColor)
        .Field("shape", &ParticleSystem::shape)
        .Field("emits", &ParticleSystem::emits)
        .Field("emissionRate", &ParticleSystem::emissionRate)
        .Field("playbackSpeed", &ParticleSystem::playbackSpeed)
        .Field("useUnscaledTime", &ParticleSystem::useUnscaledTime)
        .ReadOnly("isPlaying", &ParticleSystem::IsPlaying)
        .ReadOnly("playedSeconds", &ParticleSystem::PlayedSeconds)
        .ReadOnly("particleCount", &ParticleSystem::ParticleCount)
        .Method("Play", &ParticleSystem::Play)
        .Method("Stop", &ParticleSystem::Stop)
        .Method("Clear", &ParticleSystem::Clear)
        .Method("Simulate", &ParticleSystem::Simulate)
        .ForScripts();
}

void Describe(Class<SkinnedMeshRenderer>& c) {
    c.Base<Renderer>().ForScripts();
}

void Describe(Class<Light>& c) {
    c.Base<Component>()
        .Field("type", &Light::type)
        .Field("color", &Light::color)
        .Field("intensity", &Light::intensity)
        .Field("range", &Light::range)
        .Field("cullingMask", &Light::cullingMask)
        .ForScripts();
}

// Has no base: it is a plain value, which RenderSettings holds as its static fog field.
void Describe(Class<Fog>& c) {
    c.Field("enabled", &Fog::enabled)
        .Field("color", &Fog::color)
        .Field("density", &Fog::density)
        .Field("mode", &Fog::mode)
        .Field("start", &Fog::start)
        .Field("end", &Fog::end)
        .ForScripts();
}

void Describe(Class<RenderSettings>& c) {
    c.StaticField("fog", &RenderSettings::fog)
        .StaticField("lightmaps", &RenderSettings::lightmaps)
        .ForScripts();
}

// Based on Asset, whereas PostProcessing below is a Component that refers to a profile through its
// field.
void Describe(Class<PostProcessingProfile>& c) {
    c.Base<Asset>().Field("settings", &PostProcessingProfile::settings).ForScripts();
}

void Describe(Class<PostProcessing>& c) {
    c.Base<Component>().Field("profile", &PostProcessing::profile).ForScripts();
}

// animationName goes through a getter and a setter, so a change runs SetAnimationName; loop is
// written directly to its member.
void Describe(Class<SkeletonAnimation>& c) {
    c.Base<Component>()
        .Field("loop", &SkeletonAnimation::loop)
        .StoredAccessor("animationName", &SkeletonAnimation::AnimationName,
                        &SkeletonAnimation::SetAnimationName)
        .ReadOnly("playedSeconds", &SkeletonAnimation::PlayedSeconds)
        .ForScripts();
}

// A class that gets a new Describe overload must also be added to one of these lists, or this
// function passes it over. Types stand after those they build on: Renderer before MeshRenderer and
// SpriteRenderer, the particle value types before ParticleSystem, Fog before RenderSettings. Keep
// to that order when adding one.
void DescribeDrawing() {
    DescribeAll<MaterialPropertyBlock, Renderer, MeshRenderer, SpriteRenderer, Quality, Highlighter, Mesh,
                MeshFilter, LineRenderer, PixelTexture>();
    // ParticleRenderer relies on the first group as well, since its base Renderer is listed there.
    DescribeAll<ParticleValue, ParticleVector, ParticleColor, ParticleShape, ParticleRenderer,
                ParticleSystem>();
    DescribeAll<SkinnedMeshRenderer, Light, Fog, RenderSettings, PostProcessingProfile, PostProcessing,
                SkeletonAnimation>();
}

}  // namespace engine
