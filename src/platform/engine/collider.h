#pragma once

#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// A shape that rays can hit. It follows its transform; a shape scaled down to a line or a point isn't hit.
class Collider : public Component {
  public:
    bool isTrigger = false;

    // The box along the world's axes that holds the shape.
    virtual Bounds WorldBounds() const = 0;

    // Where a ray enters the shape from outside.
    struct Entry {
        float distance;  // in lengths of the ray's direction
        Vector3 normal;
        int face = 0;
    };
    virtual bool Meets(const Ray& ray, Entry& entry) const = 0;

    static const std::vector<Collider*>& All();  // that are switched on

    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    size_t m_place = 0;  // among those that are switched on
};

class BoxCollider : public Collider {
  public:
    Vector3 center;
    Vector3 size{1, 1, 1};  // one side may be 0: a rectangle

    Bounds WorldBounds() const override;
    bool Meets(const Ray& ray, Entry& entry) const override;
};

class CapsuleCollider : public Collider {
  public:
    Vector3 center;
    float radius = 0.5f;
    float height = 1;   // with both caps
    int direction = 1;  // along x 0, y 1, z 2

    Bounds WorldBounds() const override;
    bool Meets(const Ray& ray, Entry& entry) const override;

  private:
    bool Core(Vector3& low, Vector3& high, float& world_radius) const;
};

// Any surface of triangles, hit from the side from which they turn clockwise.
class MeshCollider : public Collider {
  public:
    std::vector<Vector3> vertices;
    std::vector<int> triangles;  // three vertices each

    Bounds WorldBounds() const override;
    bool Meets(const Ray& ray, Entry& entry) const override;
};

}  // namespace engine
