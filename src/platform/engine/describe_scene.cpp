/*
 * Ties what a scene is made of to script names: cameras, colliders, bodies, renderers, materials,
 * animation, sound and video. The overloads follow one pattern, in which Base links a component to
 * the class it extends, Field gives direct access to a member, and the accessor calls route reads
 * and writes through functions. DescribeScene passes these classes to DescribeAll in three lists
 * and ends with DescribeDrawing. Object and Component are in none of the lists, although many
 * chains name Component as their base.
 */
#include "platform/engine/describe.h"

#include "platform/drawing/describe.h"
#include "platform/drawing/highlighter.h"
#include "platform/drawing/line_renderer.h"
#include "platform/drawing/mesh.h"
#include "platform/drawing/pixel_texture.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/engine/audio.h"
#include "platform/engine/camera.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/engine/physics.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/engine/video_player.h"

namespace engine {

void Describe(Class<Ray>& c) {
    c.Field("origin", &Ray::origin).Field("direction", &Ray::direction).ForScripts();
}

// There is no setter for any of these, so a script can look at a box but not move a single corner
// of it.
void Describe(Class<Bounds>& c) {
    c.ReadOnly("center", &Bounds::Center)
        .ReadOnly("size", &Bounds::Size)
        .ReadOnly("extents", [](const Bounds& bounds) { return bounds.Size() * 0.5f; })
        .ReadOnly("min", &Bounds::low)
        .ReadOnly("max", &Bounds::high)
        .ForScripts();
}

// A script can set the viewport and the clip distances, but aspect is only readable, since it
// comes from a function of the camera.
void Describe(Class<Camera>& c) {
    c.Base<Component>()
        .Field("depth", &Camera::depth)
        .Field("cullingMask", &Camera::cullingMask)
        .Field("eventMask", &Camera::eventMask)
        .Field("clear", &Camera::clear)
        .Field("backgroundColor", &Camera::backgroundColor)
        .Field("orthographic", &Camera::orthographic)
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("fieldOfView", &Camera::fieldOfView)
        .Field("nearClip", &Camera::nearClip)
        .Field("farClip", &Camera::farClip)
        .Field("viewport", &Camera::viewport)
        .Field("targetTexture", &Camera::targetTexture)
        .ReadOnly("aspect", &Camera::Aspect)
        .Method("WorldToScreen", &Camera::WorldToScreen)
        .Method("ScreenToWorld", &Camera::ScreenToWorld)
        .Method("WorldToViewport", &Camera::WorldToViewport)
        .Method("ViewportToWorld", &Camera::ViewportToWorld)
        .Method("ScreenToViewport", &Camera::ScreenToViewport)
        .Method("ScreenRay", &Camera::ScreenRay)
        .Static("All", &Camera::All)
        .Static("ForLayer", &Camera::ForLayer)
        .ForScripts();
}

// Every shape below names this class as its base, so a member that all shapes share belongs here
// and not in their own chains.
void Describe(Class<Collider>& c) {
    c.Base<Component>()
        .Field("isTrigger", &Collider::isTrigger)
        .ReadOnly("bounds", &Collider::WorldBounds)
        .ForScripts();
}

void Describe(Class<BoxCollider>& c) {
    c.Base<Collider>().Field("center", &BoxCollider::center).Field("size", &BoxCollider::size).ForScripts();
}

void Describe(Class<CapsuleCollider>& c) {
    c.Base<Collider>()
        .Field("center", &CapsuleCollider::center)
        .Field("radius", &CapsuleCollider::radius)
        .Field("height", &CapsuleCollider::height)
        .Field("direction", &CapsuleCollider::direction)
        .ForScripts();
}

void Describe(Class<MeshCollider>& c) {
    c.Base<Collider>()
        .Field("vertices", &MeshCollider::vertices)
        .Field("triangles", &MeshCollider::triangles)
        .ForScripts();
}

void Describe(Class<RayHit>& c) {
    c.Field("point", &RayHit::point)
        .Field("normal", &RayHit::normal)
        .Field("distance", &RayHit::distance)
        .Field("collider", &RayHit::collider)
        .Field("face", &RayHit::face)
        .ReadOnly("transform", &RayHit::GetTransform)
        .ForScripts();
}

// Physics::kFar is named rather than written as a number, so scripts follow when the constant
// changes.
void Describe(Class<Physics>& c) {
    c.StaticAccessor("automatic", &Physics::IsAutomatic, &Physics::SetAutomatic)
        .Static("RayCast", &Physics::RayCast, Defaults(Physics::kFar, -1))
        .Static("RayCastAll", &Physics::RayCastAll, Defaults(Physics::kFar, -1))
        .ForScripts();
}

void Describe(Class<Screen>& c) {
    c.StaticReadOnly("width", &Screen::Width)
        .StaticReadOnly("height", &Screen::Height)
        .Static("SetResolution", &Screen::SetResolution)
        .ForScripts();
}

// AddForce uses ForceMode::Force when a script names no mode. The default has to be given here
// because a member pointer does not carry one.
void Describe(Class<RigidBody>& c) {
    c.Base<Component>()
        .Field("isKinematic", &RigidBody::isKinematic)
        .Field("useGravity", &RigidBody::useGravity)
        .Field("mass", &RigidBody::mass)
        .Field("drag", &RigidBody::drag)
        .Field("angularDrag", &RigidBody::angularDrag)
        .Field("constraints", &RigidBody::constraints)
        .State("velocity", &RigidBody::velocity)
        .State("angularVelocity", &RigidBody::angularVelocity)
        .Method("AddForce", &RigidBody::AddForce, Defaults(RigidBody::ForceMode::Force))
        .ForScripts();
}

// A script cannot supply a template argument, so each type that Get is offered for has a name of
// its own; a further type needs another line here. Set manages with one name because it is a
// single function. The empty Constructor lets a script make a block itself, without asking a
// renderer for one.
void Describe(Class<MaterialPropertyBlock>& c) {
    c.Constructor<>()
        .Method("GetFloat", &MaterialPropertyBlock::Get<float>)
        .Method("GetColor", &MaterialPropertyBlock::Get<Color>)
        .Method("GetVector", &MaterialPropertyBlock::Get<Vector4>)
        .Method("Set", &MaterialPropertyBlock::Set)
        .Method("Clear", &MaterialPropertyBlock::Clear)
        .ForScripts();
}

// Three properties give access to the materials, but only the list sharedMaterials is registered
// as stored. material and sharedMaterial share the setter SetMaterial and differ in reading:
// GetMaterial is called on a renderer that is not const, so reading material may change the
// renderer, while sharedMaterial reads through a const one. A script that only wants to look
// should therefore use sharedMaterial. The getters are lambdas, which settle the exact call and
// the constness for the registration.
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

void Describe(Class<MeshRenderer>& c) {
    c.Base<Renderer>().ForScripts();
}

// The sorting and material members come from Renderer through Base, so only what is special to
// sprites is listed.
void Describe(Class<SpriteRenderer>& c) {
    c.Base<Renderer>()
        .Field("sprite", &SpriteRenderer::sprite)
        .Field("color", &SpriteRenderer::color)
        .Field("drawMode", &SpriteRenderer::drawMode)
        .Field("size", &SpriteRenderer::size)
        .ForScripts();
}

// These are static data members, so a script that assigns one changes it for the whole program at
// once, and no function runs to react to it.
void Describe(Class<Quality>& c) {
    c.StaticField("level", &Quality::level)
        .StaticField("anisotropicFiltering", &Quality::anisotropicFiltering)
        .ForScripts();
}

// stateName and normalizedTime only report. A script moves the animator with calls such as Play
// and SetTrigger.
void Describe(Class<Animator>& c) {
    c.Base<Component>()
        .Field("speed", &Animator::speed)
        .Field("updateMode", &Animator::updateMode)
        .StoredAccessor("controller", &Animator::Controller, &Animator::SetController)
        .ReadOnly("stateName", &Animator::StateName)
        .ReadOnly("normalizedTime", &Animator::NormalizedTime)
        .Method("Play", &Animator::Play, Defaults(0, 0))
        .Method("IsInState", &Animator::IsInState)
        .Method("HasParameter", &Animator::HasParameter)
        .Method("GetFloat", &Animator::GetFloat)
        .Method("SetFloat", &Animator::SetFloat)
        .Method("SetTrigger", &Animator::SetTrigger)
        .ForScripts();
}

void Describe(Class<AudioListener>& c) {
    c.Base<Component>().ForScripts();
}

void Describe(Class<AudioSource>& c) {
    c.Base<Component>()
        .Field("clip", &AudioSource::clip)
        .Field("loop", &AudioSource::loop)
        .StoredAccessor("volume", &AudioSource::Volume, &AudioSource::SetVolume)
        .ReadOnly("isPlaying", &AudioSource::IsPlaying)
        .Method("Play", &AudioSource::Play)
        .Method("Stop", &AudioSource::Stop)
        .ForScripts();
}

// url is written through SetUrl and loop directly, so only a change of url gives the player a
// chance to react.
void Describe(Class<VideoPlayer>& c) {
    c.Base<Component>()
        .Field("loop", &VideoPlayer::loop)
        .StoredAccessor("url", &VideoPlayer::Url, &VideoPlayer::SetUrl)
        .Event("prepared", &VideoPlayer::prepared)
        .Event("endReached", &VideoPlayer::endReached)
        .ReadOnly("isPlaying", &VideoPlayer::IsPlaying)
        .ReadOnly("time", &VideoPlayer::PlayedSeconds)
        .ReadOnly("frameCount", &VideoPlayer::FrameCount)
        .ReadOnly("frameRate", &VideoPlayer::FrameRate)
        .ReadOnly("texture", &VideoPlayer::GetTexture)
        .Method("Prepare", &VideoPlayer::Prepare)
        .Method("Play", &VideoPlayer::Play)
        .Method("Pause", &VideoPlayer::Pause)
        .ForScripts();
}

// Renderer stands before MeshRenderer and SpriteRenderer, and Collider before its shapes, so each
// of these bases is listed ahead of the classes built on it. Keep that order when a class is
// added. The split into three calls only groups the classes and does not change what is described.
void DescribeScene() {
    DescribeAll<Ray, Bounds, Camera, Collider, BoxCollider, CapsuleCollider, MeshCollider, RigidBody, RayHit,
                Physics, Screen, Quality>();
    DescribeAll<MaterialPropertyBlock, Renderer, MeshRenderer, SpriteRenderer, Highlighter, Animator,
                AudioListener, AudioSource, VideoPlayer>();
    DescribeAll<Mesh, MeshFilter, LineRenderer, PixelTexture>();
    DescribeDrawing();
}

}  // namespace engine
