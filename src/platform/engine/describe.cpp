/*
 * Ties the engine's value types, objects, components and static services to the names that scripts
 * use. Each Describe overload gets the builder of one class and chains calls that bind a name to a
 * member pointer or, where that does not fit, to a small lambda; ForScripts ends the chain.
 * DescribeEngine passes the classes to DescribeAll in lists and then hands over to the
 * descriptions of assets and drawing. The quoted names are the contract with scripts: a C++ member
 * can be renamed freely, its quoted name cannot.
 */
#include "platform/engine/describe.h"

#include "platform/drawing/describe.h"
#include "platform/engine/animator.h"
#include "platform/engine/asset.h"
#include "platform/engine/audio.h"
#include "platform/engine/camera.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/engine/loop.h"
#include "platform/engine/physics.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/engine/video_player.h"
#include "platform/system/clock.h"
#include "platform/system/log.h"
#include "platform/system/random.h"

namespace engine {

// Both constructor arguments have a default, so a script that passes only 3 gets (3, 0). The
// length comes from a function, so it can be read but not assigned.
void Describe(Class<Vector2>& c) {
    c.Field("x", &Vector2::x)
        .Field("y", &Vector2::y)
        .ConstructorBy(
            [](float x, float y) {
                return Vector2{x, y};
            },
            Defaults(0, 0))
        .ReadOnly("length", &Vector2::Length)
        .ForScripts();
}

// Operators have no name that a script could call, so lambdas lend them one. The left side is
// const and the result is a new value: mul on (1, 2, 3) with 2 gives (2, 4, 6) and leaves the
// original as it was. equals goes by the == of Vector3 itself, so scripts and C++ agree.
void Describe(Class<Vector3>& c) {
    c.Field("x", &Vector3::x)
        .Field("y", &Vector3::y)
        .Field("z", &Vector3::z)
        .ConstructorBy(
            [](float x, float y, float z) {
                return Vector3{x, y, z};
            },
            Defaults(0, 0, 0))
        .ReadOnly("length", &Vector3::Length)
        .ReadOnly("normalized", &Vector3::Normalized)
        .Method("add", [](const Vector3& a, Vector3 b) { return a + b; })
        .Method("sub", [](const Vector3& a, Vector3 b) { return a - b; })
        .Method("mul", [](const Vector3& a, float factor) { return a * factor; })
        .Method("equals", [](const Vector3& a, Vector3 b) { return a == b; })
        .Static("Distance", &Vector3::Distance)
        .Static("Angle", &Vector3::Angle)
        .Static("Dot", &Vector3::Dot)
        .Static("Cross", &Vector3::Cross)
        .Static("Lerp", &Vector3::Lerp)
        .ForScripts();
}

void Describe(Class<Vector4>& c) {
    c.Field("x", &Vector4::x)
        .Field("y", &Vector4::y)
        .Field("z", &Vector4::z)
        .Field("w", &Vector4::w)
        .ConstructorBy(
            [](float x, float y, float z, float w) {
                return Vector4{x, y, z, w};
            },
            Defaults(0, 0, 0, 0))
        .ForScripts();
}

// Defaults fill parameters from the end, so the single 1 belongs to a: a script that passes (0.5,
// 0, 0) gets (0.5, 0, 0, 1), while r, g and b have to be given.
void Describe(Class<Color>& c) {
    c.Field("r", &Color::r)
        .Field("g", &Color::g)
        .Field("b", &Color::b)
        .Field("a", &Color::a)
        .ConstructorBy(
            [](float r, float g, float b, float a) {
                return Color{r, g, b, a};
            },
            Defaults(1))
        .Static("Lerp", &Color::Lerp)
        .ForScripts();
}

void Describe(Class<Rectangle>& c) {
    c.Field("x", &Rectangle::x)
        .Field("y", &Rectangle::y)
        .Field("width", &Rectangle::width)
        .Field("height", &Rectangle::height)
        .ConstructorBy([](float x, float y, float width, float height) {
            return Rectangle{x, y, width, height};
        })
        .ForScripts();
}

// This chain has no constructor; static functions such as Euler and AngleAxis return a rotation
// instead. LookRotation takes Vector3::Up() as its last argument when a script leaves it out.
void Describe(Class<Quaternion>& c) {
    c.Field("x", &Quaternion::x)
        .Field("y", &Quaternion::y)
        .Field("z", &Quaternion::z)
        .Field("w", &Quaternion::w)
        .ReadOnly("angles", &Quaternion::ToEuler)
        .Static("Euler", [](float x, float y, float z) { return Quaternion::Euler(x, y, z); })
        .Static("AngleAxis", &Quaternion::AngleAxis)
        .Static("LookRotation", &Quaternion::LookRotation, Defaults(Vector3::Up()))
        .Static("Angle", &Quaternion::Angle)
        .ForScripts();
}

// className asks the object itself for its class, so it does not depend on the type through which
// a script got hold of it. Destroy and DestroyNow belong to Scene, but scripts reach them through
// Object.
void Describe(Class<Object>& c) {
    c.Method("GetInstanceId", &Object::InstanceId)
        .ReadOnly("className", [](const Object& object) { return object.Class().Name(); })
        .Static("Destroy", &Scene::Destroy, Defaults(0))
        .Static("DestroyNow", &Scene::DestroyNow)
        .ForScripts();
}

// The lambdas turn the references from Owner and GetTransform into pointers, so a script holds the
// object itself and not a copy of it.
void Describe(Class<Component>& c) {
    c.Base<Object>()
        .Accessor("enabled", &Component::IsEnabled, &Component::SetEnabled)
        .ReadOnly("object", [](const Component& component) { return &component.Owner(); })
        .ReadOnly("transform", [](const Component& component) { return &component.GetTransform(); })
        .ReadOnly("name", &Component::Name)
        .ForScripts();
}

// Only the local position, rotation and scale are registered as stored; the angles, the world
// values and the parent are plain accessors. The setter of parent needs a lambda because SetParent
// has a second parameter while an assignment supplies one value; the C++ default fills it. A
// member pointer carries no default arguments, so the SetParent method has to state its default
// anew in Defaults.
void Describe(Class<Transform>& c) {
    c.Base<Component>()
        .StoredAccessor("localPosition", &Transform::LocalPosition, &Transform::SetLocalPosition)
        .StoredAccessor("localRotation", &Transform::LocalRotation, &Transform::SetLocalRotation)
        .StoredAccessor("localScale", &Transform::LocalScale, &Transform::SetLocalScale)
        .Accessor("localAngles", &Transform::LocalAngles, &Transform::SetLocalAngles)
        .Accessor("position", &Transform::Position, &Transform::SetPosition)
        .Accessor("rotation", &Transform::Rotation, &Transform::SetRotation)
        .Accessor("angles", &Transform::Angles, &Transform::SetAngles)
        .Accessor("parent", &Transform::Parent,
                  [](Transform& own, Transform* parent) { own.SetParent(parent); })
        .ReadOnly("forward", &Transform::Forward)
        .ReadOnly("up", &Transform::Up)
        .ReadOnly("right", &Transform::Right)
        .ReadOnly("childCount", &Transform::ChildCount)
        .Method("SetParent", &Transform::SetParent, Defaults(false))
        .Method("GetChild", &Transform::GetChild)
        .Method("Find", &Transform::Find)
        .Method("GetSiblingIndex", &Transform::SiblingIndex)
        .Method("SetSiblingIndex", &Transform::SetSiblingIndex)
        .Method("SetAsLastSibling", &Transform::SetAsLastSibling)
        .Method("PointToWorld", &Transform::PointToWorld)
        .Method("PointToLocal", &Transform::PointToLocal)
        .Method("Rotate", &Transform::Rotate)
        .Method("LookAt", &Transform::LookAt)
        .ForScripts();
}

// activeSelf and active read two different functions and neither can be assigned; a script changes
// the state through SetActive.
void Describe(Class<SceneObject>& c) {
    c.Base<Object>()
        .Field("name", &SceneObject::name)
        .Field("tag", &SceneObject::tag)
        .Field("layer", &SceneObject::layer)
        .ReadOnly("transform", [](const SceneObject& object) { return &object.GetTransform(); })
        .ReadOnly("activeSelf", &SceneObject::IsActiveSelf)
        .ReadOnly("active", &SceneObject::IsActive)
        .Method("SetActive", &SceneObject::SetActive)
        .Method("GetComponent",
                [](const SceneObject& object, std::string_view name) -> Component* {
                    const ClassInfo* type = ClassInfo::Find(name);
                    // An unknown class name is logged and yields null instead of raising an error,
                    // so a script with a misspelt name runs on and has to cope with a null
                    // component.
                    if (!type)
                        Log::Write(LogLevel::Exception,
                                   "GetComponent: there is no component class \"" + std::string(name) + "\"");
                    return type ? object.Get(*type) : nullptr;
                })
        .Method("AddComponent", [](SceneObject& object, std::string_view name) { return object.Add(name); })
        .Static("Create", &SceneObject::Create, Defaults("", nullptr))
        .Static("Find", &Scene::Find)
        .Static(
            "Instantiate",
            [](const SceneObject& original, Transform* parent) {
                return Scene::Instantiate(original, parent);
            },
            Defaults(nullptr))
        .ForScripts();
}

// Everything is static, so scripts read it from the class without an object. Of the values, only
// timeScale and frameStep have setters.
void Describe(Class<Time>& c) {
    c.StaticReadOnly("time", &Time::Now)
        .StaticReadOnly("deltaTime", &Time::Delta)
        .StaticReadOnly("unscaledDeltaTime", &Time::UnscaledDelta)
        .StaticReadOnly("realtimeSinceStartup", &Time::RealSinceStart)
        .StaticReadOnly("frameCount", &Time::FrameCount)
        .StaticAccessor("timeScale", &Time::Scale, &Time::SetScale)
        .StaticAccessor("frameStep", &Time::FrameStep, &Time::SetFrameStep)
        .Static("StartReplay", &Time::StartReplay)
        .ForScripts();
}

// Two names keep the kinds of numbers apart: Range(0, 10) calls Random::Range with floats,
// RangeInt(0, 10) with ints. The parameter types of the lambdas make that choice.
void Describe(Class<Random>& c) {
    c.Static("Range", [](float low, float high) { return Random::Range(low, high); })
        .Static("RangeInt", [](int low, int high) { return Random::Range(low, high); })
        .Static("Seed", &Random::Seed)
        .ForScripts();
}

void Describe(Class<Matrix>& c) {
    c.Field("x", &Matrix::x)
        .Field("y", &Matrix::y)
        .Field("z", &Matrix::z)
        .Field("move", &Matrix::move)
        .Method("Point", &Matrix::Point)
        .ForScripts();
}

void Describe(Class<Ray>& c) {
    c.Field("origin", &Ray::origin).Field("direction", &Ray::direction).ForScripts();
}

// min and max are the script names of low and high. extents is half the size: a size of (4, 2, 6)
// reads as (2, 1, 3).
void Describe(Class<Bounds>& c) {
    c.ReadOnly("center", &Bounds::Center)
        .ReadOnly("size", &Bounds::Size)
        .ReadOnly("extents", [](const Bounds& bounds) { return bounds.Size() * 0.5f; })
        .ReadOnly("min", &Bounds::low)
        .ReadOnly("max", &Bounds::high)
        .ForScripts();
}

// The settings are bare fields with no setter in between, so the camera is not told when a script
// changes one and has to read them when it needs them. All and ForLayer are called on the class,
// for scripts that hold no camera yet.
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

// What is registered here, isTrigger and bounds, reaches the box, capsule and mesh colliders
// through Base<Collider>.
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

// Both casts take the same two trailing defaults, so a script can leave these out of either call.
// Change them in both lines together, or the two will cover different things.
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

// The two velocities are registered as State, apart from settings such as mass and drag, which are
// Fields. Decide which kind a new member is before adding it.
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

// An assignment to controller runs SetController, while speed and updateMode are written directly.
// The last two arguments of Play are 0 when a script leaves them out.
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

// Adds no members of its own, yet the entry is needed to make the class known to scripts, with all
// that it takes from Component.
void Describe(Class<AudioListener>& c) {
    c.Base<Component>().ForScripts();
}

// Assigning clip or loop calls no function of the source, while volume passes through SetVolume.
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

// prepared and endReached are registered as events, so scripts can listen to them instead of
// asking again and again. time reads PlayedSeconds and has no setter, so a script cannot seek by
// assigning it.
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

// Each base stands before the classes that extend it: Object before Component, Component before
// Transform, Collider before BoxCollider. Keep to that order. A new class needs an entry here as
// well as its Describe overload, since the overload alone does not put it on a list.
void DescribeEngine() {
    DescribeAll<Object, Component, Transform, SceneObject, Vector2, Vector3, Vector4, Color, Rectangle,
                Quaternion, Matrix, Time, Random>();
    DescribeAll<Ray, Bounds, Camera, Collider, BoxCollider, CapsuleCollider, MeshCollider, RigidBody, RayHit,
                Physics, Screen, Animator, AudioListener, AudioSource, VideoPlayer>();
    DescribeAssets();
    DescribeDrawing();
}

}  // namespace engine
