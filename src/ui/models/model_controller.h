#pragma once

#include <vector>

#include "platform/engine/camera.h"
#include "platform/engine/component.h"

namespace game {

// Lets the player turn and tilt a model by drags on this object. Tilting it also brings it nearer or further
// away. With a camera of its own it leaves the model alone and moves around it.
class ModelController : public engine::Component {
  public:
    using Transform = engine::Transform;
    using Vector2 = engine::Vector2;
    using Vector3 = engine::Vector3;

    float rotateSpeed = 10;  // degrees for each unit of drag, a second
    float rotateLimitUp = 0;
    float rotateLimitDown = 0;
    float angleToScaleRatio = 180;  // degrees of tilt for one unit of zoom
    int layer = 31;                 // of the model, when it has a camera of its own
    float radius = 3;               // the distance of that camera from the model

    engine::Ref<Transform> model;
    engine::Ref<Transform> modelCenter;
    engine::Ref<engine::Camera> camera;
    Vector3 initialCenter;
    Vector3 initialPosition;
    Vector3 initialScale{1, 1, 1};
    float scale = 0;
    float angleX = 0;
    float angleY = 0;

    // Forgets the model, which stays as it is.
    void Reset();
    void SetModel(Transform* trans, bool addCamera);

    void OnDrag(Vector2 delta);
    void HandleDrag(Vector2 delta);
    void HandleDragUseCamera(Vector2 delta);

    void Created() override { Reset(); }
    void Destroyed() override;

  private:
    void AddCamera();
    void FindInitial();
    float Tilt() const;
    float LimitTilt(float wanted) const;
    float PerUnit() const;

    // The model's centre, position and size in its parent after the last turn, to detect changes by others.
    bool m_has_turned = false;
    Vector3 m_center, m_place, m_size;
    // Remembers the original scale of models that the player has zoomed, for when they are attached again.
    struct Turned {
        engine::Ref<Transform> model;
        Vector3 size, initial_scale;
    };
    Turned* FindTurned();
    std::vector<Turned> m_turned;
};

}  // namespace game
