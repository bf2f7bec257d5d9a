/*
 * Moves a position along a line of points. SetPath adds up the lengths, and SetDistance keeps
 * m_distance and m_segment in step, from which Position and Tangent are read. Both MoveTo methods
 * turn a place into a distance and hand it to SetDistance. A valid path has at least two points,
 * so the point after m_segment exists.
 */
#include "platform/paths/path_interpolator.h"

#include <algorithm>
#include <cmath>

namespace engine {

void PathInterpolator::SetPath(const std::vector<Vector3>& points) {
    Clear();
    if (points.size() < 2) return;
    m_points = points;
    m_lengths.push_back(0);
    for (size_t i = 1; i < points.size(); ++i)
        m_lengths.push_back(m_lengths.back() + Vector3::Distance(points[i - 1], points[i]));
}

void PathInterpolator::Clear() {
    m_points.clear();
    m_lengths.clear();
    m_segment = 0;
    m_distance = 0;
}

void PathInterpolator::SetDistance(float distance) {
    if (!IsValid()) return;
    // clamp would let NaN through; here it leads to the start, as minus infinity does.
    m_distance = std::isfinite(distance) ? std::clamp(distance, 0.0f, m_lengths.back())
                 : distance > 0          ? m_lengths.back()
                                         : 0;
    // A distance right at a point belongs to the piece after it, except at the end: with lengths
    // 0, 3 and 5, 3 lies in piece 1, and so does 5.
    while (m_segment + 2 < m_points.size() && m_lengths[m_segment + 1] <= m_distance)
        ++m_segment;
    while (m_segment > 0 && m_lengths[m_segment] > m_distance)
        --m_segment;
}

Vector3 PathInterpolator::Position() const {
    if (!IsValid()) return {};
    float length = m_lengths[m_segment + 1] - m_lengths[m_segment];
    return Vector3::Lerp(m_points[m_segment], m_points[m_segment + 1],
                         length > 0 ? (m_distance - m_lengths[m_segment]) / length : 1);
}

Vector3 PathInterpolator::Tangent() const {
    if (!IsValid()) return {};
    // A piece without extent, such as the last one of a path that ends where it is, has the direction before.
    for (size_t segment = m_segment + 1; segment-- > 0;) {
        Vector3 tangent = (m_points[segment + 1] - m_points[segment]).Normalized();
        if (tangent.SquaredLength() > 0) return tangent;
    }
    return {};
}

void PathInterpolator::MoveToClosestPoint(Vector3 place) {
    float least = std::numeric_limits<float>::max();
    float distance = 0;
    for (size_t i = 0; i + 1 < m_points.size(); ++i) {
        Vector3 way = m_points[i + 1] - m_points[i];
        float length = way.SquaredLength();
        float part = length > 0 ? Clamp01(Vector3::Dot(place - m_points[i], way) / length) : 0;
        float apart = (m_points[i] + way * part - place).SquaredLength();
        if (apart >= least) continue;
        least = apart;
        distance = m_lengths[i] + part * (m_lengths[i + 1] - m_lengths[i]);
    }
    SetDistance(distance);
}

void PathInterpolator::MoveToCircleIntersection(Vector3 center, float radius) {
    if (!IsValid()) return;
    auto apart = [&](Vector3 place) { return std::hypot(place.x - center.x, place.z - center.z); };
    // From outside the circle the search begins at the closest point, which may lie behind the
    // present one.
    if (apart(Position()) > radius) MoveToClosestPoint(center);
    while (m_segment + 2 < m_points.size() && apart(m_points[m_segment + 1]) <= radius)
        SetDistance(m_lengths[m_segment + 1]);
    Vector3 from = m_points[m_segment], way = m_points[m_segment + 1] - from;
    // |from + part * way - centre| = radius, the later of both solutions.
    float a = way.x * way.x + way.z * way.z;
    // Half the usual factor, so the later solution is (sqrt(b * b - a * c) - b) / a: from the
    // centre along 10 with a radius of 4, that is 40 / 100 = 0.4.
    float b = (from.x - center.x) * way.x + (from.z - center.z) * way.z;
    float c = apart(from) * apart(from) - radius * radius;
    float inside = b * b - a * c;
    // A piece without extent seen from above, or whose line misses the circle, leaves the position
    // where it is.
    if (a <= 0 || inside < 0) return;
    // More than 1 when the path ends inside the circle: then its end is taken.
    float part = Clamp01((std::sqrt(inside) - b) / a);
    float length = m_lengths[m_segment + 1] - m_lengths[m_segment];
    SetDistance(std::max(m_distance, m_lengths[m_segment] + part * length));
}

}  // namespace engine
