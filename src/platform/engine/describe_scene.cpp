#include "platform/engine/describe.h"

#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"

namespace engine {

void Describe(Class<Ray>& c) {
    c.Field("origin", &Ray::origin).Field("direction", &Ray::direction).ForScripts();
}

void Describe(Class<Bounds>& c) {
    c.ReadOnly("center", &Bounds::Center)
        .ReadOnly("size", &Bounds::Size)
        .ReadOnly("extents", [](const Bounds& bounds) { return bounds.Size() * 0.5f; })
        .ReadOnly("min", &Bounds::low)
        .ReadOnly("max", &Bounds::high)
        .ForScripts();
}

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

void DescribeScene() {
    DescribeAll<Ray, Bounds, Camera, Collider, BoxCollider, CapsuleCollider, MeshCollider, RayHit, Physics,
                Screen>();
}

}  // namespace engine
