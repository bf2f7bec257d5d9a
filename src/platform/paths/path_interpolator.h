#pragma once

#include <vector>

#include "platform/engine/math.h"

namespace engine {

// Walks along a line of points by distance.
class PathInterpolator {
  public:
    void SetPath(const std::vector<Vector3>& points);  // fewer than two: none
    void Clear();
    bool IsValid() const { return !m_points.empty(); }

    float Distance() const { return m_distance; }
    void SetDistance(float distance);  // between start and end
    float RemainingDistance() const { return IsValid() ? m_lengths.back() - m_distance : 0; }
    void SetRemainingDistance(float distance) {
        if (IsValid()) SetDistance(m_lengths.back() - distance);
    }

    Vector3 Position() const;
    Vector3 Tangent() const;  // of length 1; none on a line without extent
    Vector3 EndPoint() const { return IsValid() ? m_points.back() : Vector3(); }

    void MoveToClosestPoint(Vector3 place);
    // To where the line, from here on, leaves the circle (seen from above) around a place.
    void MoveToCircleIntersection(Vector3 center, float radius);

  private:
    std::vector<Vector3> m_points;
    std::vector<float> m_lengths;  // from the start to each point
    size_t m_segment = 0;          // the one that holds the distance
    float m_distance = 0;
};

}  // namespace engine
