/*
 * Turns a model by drags in one of two ways: HandleDrag rotates, tilts and resizes the model
 * itself, while HandleDragUseCamera moves a camera around it. SetModel chooses the way and puts a
 * helper object at the model's centre, which both ways use as their pivot. In the first way a drag
 * begins with FindInitial, which compares the model with the state stored by the last drag, so
 * that moves by others in between are kept.
 */
#include "ui/models/model_controller.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/collider.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "ui/api/camera_calls.h"

namespace game {

using engine::kDegrees;
using engine::Scene;
using engine::SceneObject;

// Destroys both helper objects but keeps m_turned, so that a model attached again later still
// finds its original scale.
void ModelController::Reset() {
    if (modelCenter) Scene::Destroy(&modelCenter->Owner());
    if (camera) Scene::Destroy(&camera->Owner());
    model = modelCenter = nullptr;
    camera = nullptr;
    initialPosition = initialCenter = {};
    initialScale = Vector3::One();
    scale = angleX = angleY = 0;
    m_has_turned = false;
}

void ModelController::Destroyed() {
    Reset();
}

void ModelController::SetModel(Transform* trans, bool addCamera) {
    model = trans;
    if (!trans) return;
    if (modelCenter) Scene::Destroy(&modelCenter->Owner());
    modelCenter = &SceneObject::Create("ModelCenter")->GetTransform();
    const auto* collider = trans->Owner().Get<engine::Collider>();
    modelCenter->SetPosition(collider ? collider->WorldBounds().Center() : trans->Position());
    modelCenter->SetParent(trans, true);
    m_has_turned = false;
    if (addCamera) return AddCamera();
    initialPosition = trans->Position();
    FindInitial();
}

ModelController::Turned* ModelController::FindTurned() {
    const auto found = std::ranges::find(m_turned, model, &Turned::model);
    return found == m_turned.end() ? nullptr : &*found;
}

// Called for each drag: the screen may have slid in since the model was attached, or a script may have moved
// it.
void ModelController::FindInitial() {
    const Transform* parent = model->Parent();
    const Vector3 place = model->LocalPosition();
    const Vector3 size = engine::AtRest(*model, engine::kLocalScale);
    if (!m_has_turned) {
        // The centre is taken anew: a model at scale 0 had none.
        if (const auto* collider = model->Owner().Get<engine::Collider>())
            modelCenter->SetPosition(collider->WorldBounds().Center());
        const Vector3 center = modelCenter->Position();
        m_center = parent ? parent->PointToLocal(center) : center;
    } else {
        // Shifts the stored centre by what others moved the model since the last drag: from x 0 to
        // x 5 in its parent, the centre moves by 5 too.
        m_center += place - m_place;
    }
    // A model that still has the size of its last drag is zoomed already, so its original scale
    // comes from the record and the zoom from its tilt: 18 degrees at a ratio of 180 give -0.1.
    // Taking the present size instead would add one zoom to another.
    const Turned* before = m_has_turned ? nullptr : FindTurned();
    if (before && size == before->size && angleToScaleRatio > 0) {
        initialScale = before->initial_scale;
        scale = -Tilt() / angleToScaleRatio;
    } else if (!m_has_turned || size != m_size) {
        initialScale = size;
    }
    initialCenter = parent ? parent->PointToWorld(m_center) : m_center;
}

void ModelController::AddCamera() {
    SceneObject* holder = SceneObject::Create("ModelCamera", model.Get());
    camera = holder->Add<engine::Camera>();
    Transform& place = holder->GetTransform();
    place.SetPosition(modelCenter->Position());
    place.SetLocalZ(radius);
    camera->clear = engine::Camera::Clear::Nothing;
    // The camera draws this one layer, to which the model is moved below. The mask keeps the shift
    // within 0 to 31.
    camera->cullingMask = static_cast<int>(1u << (layer & 31));
    if (const engine::Camera* drawn_by = GetTransCamera(*model)) camera->depth = drawn_by->depth;
    model->Owner().SetLayer(layer);
    place.LookAt(modelCenter->Position());
}

void ModelController::OnDrag(Vector2 delta) {
    constexpr float kClearlyOneWay = 5;
    if (!IsEnabled() || !model || !modelCenter) return;
    // A nearly straight drag loses its smaller part: (11, 2) becomes (11, 0), while (8, 3) stays.
    if (std::fabs(delta.x) > kClearlyOneWay * std::fabs(delta.y))
        delta.y = 0;
    else if (std::fabs(delta.y) > kClearlyOneWay * std::fabs(delta.x))
        delta.x = 0;
    if (camera)
        HandleDragUseCamera(delta);
    else
        HandleDrag(delta);
}

float ModelController::PerUnit() const {
    return rotateSpeed * engine::Time::UnscaledDelta();  // models also turn in a pause
}

namespace {

// How far a direction leans forwards or backwards.
float AngleToUp(engine::Vector3 direction) {
    using engine::Vector3;
    return Vector3::Angle(Vector3::ProjectOnPlane(direction, Vector3::Right()), Vector3::Up());
}

}  // namespace

// Positive when the up axis leans towards negative z, which is the direction limited by
// rotateLimitUp.
float ModelController::Tilt() const {
    const Vector3 up = model->Up();
    return up.z > 0 ? -AngleToUp(up) : AngleToUp(up);
}

// The part of a wanted tilt that ends at the limit at most.
float ModelController::LimitTilt(float wanted) const {
    const float present = Tilt();
    const bool is_up = wanted > 0;
    if (is_up ? wanted + present <= rotateLimitUp : wanted == 0 || wanted + present >= -rotateLimitDown)
        return wanted;
    // Tilting about the x axis leaves the sideways part of the up axis unchanged, so the end is
    // worked out from that part and the height at the limit. With no sideways part, a limit of 30,
    // a present tilt of 25 and a wanted 10 give 5. The max keeps the root valid when the sideways
    // part leaves no room.
    const float sideways = std::cos(Vector3::Angle(model->Up(), Vector3::Right()) / kDegrees);
    const float upwards = std::cos((is_up ? rotateLimitUp : rotateLimitDown) / kDegrees);
    const float rest = std::sqrt(std::max(0.0f, 1 - sideways * sideways - upwards * upwards));
    const float end = AngleToUp({sideways, upwards, rest});
    return (is_up ? end : -end) - present;
}

void ModelController::HandleDrag(Vector2 delta) {
    FindInitial();
    model->RotateAround(modelCenter->Position(), model->Up(), -delta.x * PerUnit());

    const float range = std::max(0.0f, rotateLimitUp + rotateLimitDown);
    const float tilt = LimitTilt(std::clamp(-delta.y * PerUnit(), -range, range));
    model->RotateAround(initialCenter, {-1, 0, 0}, tilt);

    // Tilting up shrinks the model at half the rate at which tilting down enlarges it: at a ratio
    // of 180, 18 degrees up give a factor of 0.95 and 18 down give 1.1.
    if (angleToScaleRatio > 0)
        scale = std::min(std::max(scale - tilt / angleToScaleRatio, -rotateLimitUp / angleToScaleRatio),
                         rotateLimitDown / angleToScaleRatio);
    model->SetLocalScale(initialScale * (1 + (scale > 0 ? scale : scale / 2)));

    // The centre is a child of the model, so this distance is measured after the new scale is set.
    const float distance = Vector3::Distance(modelCenter->Position(), model->Position());
    model->SetPosition(initialCenter - model->Up() * distance);

    // Stored last, so that the next FindInitial doesn't take this drag's own changes for those of
    // others.
    m_has_turned = true;
    m_place = model->LocalPosition();
    m_size = engine::AtRest(*model, engine::kLocalScale);
    Turned* turned = FindTurned();
    if (!turned) {
        std::erase_if(m_turned, [](const Turned& other) { return !other.model; });
        turned = &m_turned.emplace_back(Turned{model, {}, {}});
    }
    turned->size = m_size;
    turned->initial_scale = initialScale;
}

void ModelController::HandleDragUseCamera(Vector2 delta) {
    angleX += delta.x * PerUnit();
    angleY = std::min(std::max(angleY + delta.y * PerUnit(), -rotateLimitUp), rotateLimitDown);
    // With a radius of 3 and a ratio of 180, an angleY of 18 brings the camera in to 2.7 and -18
    // takes it out to 3.3.
    const float away = angleToScaleRatio > 0 ? (1 - angleY / angleToScaleRatio) * radius : radius;
    const float height =
        rotateLimitUp > 0 ? radius / std::tan(rotateLimitUp / kDegrees) * (angleY / rotateLimitUp) : 0;
    Transform& place = camera->GetTransform();
    place.SetLocalPosition({away * std::sin(angleX / kDegrees), modelCenter->LocalPosition().y + height,
                            away * std::cos(angleX / kDegrees)});
    place.LookAt(modelCenter->Position());
}

}  // namespace game
