#pragma once

#include <limits>
#include <vector>

#include "platform/engine/collider.h"

namespace engine {

// What a ray met. Without a collider: nothing, and every field is zero.
struct RayHit {
    Vector3 point;
    Vector3 normal;
    float distance = 0;
    Ref<Collider> collider;
    int face = 0;
    Transform* GetTransform() const { return collider ? &collider->GetTransform() : nullptr; }
};

// Rays see every object where it is now. Layers are a mask of bits; unlimited by default.
class Physics {
  public:
    static constexpr float kFar = std::numeric_limits<float>::max();

    static RayHit RayCast(const Ray& ray, float length = kFar, int layers = -1);
    // Sorted by distance.
    static std::vector<RayHit> RayCastAll(const Ray& ray, float length = kFar, int layers = -1);

    // Whether bodies are moved by the engine from frame to frame.
    static bool IsAutomatic() { return s_automatic; }
    static void SetAutomatic(bool automatic) { s_automatic = automatic; }

    // For the frame loop. Triggers tell also while bodies rest.
    static void Advance(float seconds);
    static void TellTriggers();

  private:
    static inline bool s_automatic = true;
};

}  // namespace engine
