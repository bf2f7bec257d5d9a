#include "platform/engine/describe.h"

#include "platform/engine/asset.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"

namespace engine {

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

void Describe(Class<Object>& c) {
    c.Method("GetInstanceId", &Object::InstanceId)
        .ReadOnly("className", [](const Object& object) { return object.Class().Name(); })
        .Static("Destroy", &Scene::Destroy, Defaults(0))
        .Static("DestroyNow", &Scene::DestroyNow)
        .ForScripts();
}

void Describe(Class<Component>& c) {
    c.Base<Object>()
        .Accessor("enabled", &Component::IsEnabled, &Component::SetEnabled)
        .ReadOnly("object", [](const Component& component) { return &component.Owner(); })
        .ReadOnly("transform", [](const Component& component) { return &component.GetTransform(); })
        .ReadOnly("name", &Component::Name)
        .ForScripts();
}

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

void Describe(Class<Random>& c) {
    c.Static("Range", [](float low, float high) { return Random::Range(low, high); })
        .Static("RangeInt", [](int low, int high) { return Random::Range(low, high); })
        .Static("Seed", &Random::Seed)
        .ForScripts();
}

void DescribeEngine() {
    DescribeAll<Object, Component, Transform, SceneObject, Vector2, Vector3, Vector4, Color, Rectangle,
                Quaternion, Time, Random>();
    DescribeAssets();
    DescribeScene();
}

}  // namespace engine
