/*
 * Small value types for geometry and colour, passed by copy, with the short operations inline.
 * Matrices and bounds are built from vectors, and rotations become matrix columns in Matrix::Of.
 * Quaternion operations expect length 1, which the functions that build or blend rotations restore
 * where needed. Comparison differs by type: Vector2, Vector3 and Quaternion allow a small
 * tolerance, which Matrix, Bounds and Ray inherit through their members, while Vector4, Color and
 * Rectangle compare exactly.
 */
#pragma once

#include <cmath>

namespace engine {

// Left-handed, y up, z forward. Angles in degrees.

struct Vector2 {
    float x = 0, y = 0;
    friend Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
    float Length() const { return std::sqrt(x * x + y * y); }
    // Equal within a tolerance, so a == b and b == c don't guarantee a == c. Don't build hash keys
    // on it.
    friend bool operator==(Vector2 a, Vector2 b) { return (a - b).Length() < 1e-5f; }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;
    Vector3() = default;
    Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // Deliberately implicit: a Vector2 can go wherever a Vector3 is expected, with z = 0.
    Vector3(Vector2 v) : x(v.x), y(v.y) {}

    friend Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
    friend Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
    friend Vector3 operator*(float f, Vector3 a) { return a * f; }
    friend Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
    Vector3& operator+=(Vector3 b) { return *this = *this + b; }
    Vector3& operator-=(Vector3 b) { return *this = *this - b; }
    // Vectors nearer than 0.00001 are the same place.
    friend bool operator==(Vector3 a, Vector3 b) { return (a - b).SquaredLength() < 1e-10f; }

    // Enough for comparing lengths, and saves the root.
    float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector3 Normalized() const {
        float length = Length();
        // Vectors too short to have a direction become exactly zero. Quaternion::LookRotation
        // tests for that zero.
        return length > 1e-5f ? *this / length : Vector3();
    }
    static float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    static Vector3 Cross(Vector3 a, Vector3 b) {
        // The order matters, as swapping a and b flips the sign. Cross(Up(), Forward()) is
        // Right(), which LookRotation uses to find the sideways axis.
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static Vector3 Scale(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    static float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
    static float Angle(Vector3 a, Vector3 b);
    static Vector3 Lerp(Vector3 a, Vector3 b, float part) {
        // The part is held between 0 and 1, so the result stays between a and b.
        return a + (b - a) * (part < 0 ? 0 : part > 1 ? 1 : part);
    }
    static Vector3 MoveTowards(Vector3 from, Vector3 to, float distance);
    static Vector3 ProjectOnPlane(Vector3 vector, Vector3 normal);
    static Vector3 One() { return {1, 1, 1}; }
    static Vector3 Up() { return {0, 1, 0}; }
    static Vector3 Right() { return {1, 0, 0}; }
    static Vector3 Forward() { return {0, 0, 1}; }
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    friend bool operator==(Vector4 a, Vector4 b) = default;
};

struct Color {
    // Opaque black unless told otherwise.
    float r = 0, g = 0, b = 0, a = 1;
    friend bool operator==(Color a, Color b) = default;
    static Color White() { return {1, 1, 1, 1}; }
    static Color Lerp(Color a, Color b, float part);
};

struct Rectangle {
    float x = 0, y = 0, width = 0, height = 0;
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    // The left and lower edges belong to the rectangle, the right and upper ones don't. A point on
    // the edge between two neighbours is therefore in just one of them, and a rectangle without
    // width or height contains nothing.
    bool Contains(Vector2 p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
    friend bool operator==(Rectangle a, Rectangle b) = default;
};

struct Quaternion {
    // The default is no turn at all, not four zeros, which would be no rotation.
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion Euler(Vector3 degrees);  // turns about z, then x, then y
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up());  // identity for no direction
    static Quaternion FromTo(Vector3 from, Vector3 to);
    static Quaternion Lerp(Quaternion a, Quaternion b, float part);  // normalised linear blend, the short way
    static Quaternion Slerp(Quaternion a, Quaternion b, float part);  // at a steady pace, the short way
    static float Angle(Quaternion a, Quaternion b);

    Vector3 ToEuler() const;  // each angle from 0 to 360
    // Only the conjugate, which is the inverse as long as the length is 1. Normalise first after
    // any arithmetic of your own.
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;
    friend Quaternion operator*(Quaternion a, Quaternion b);
    friend Vector3 operator*(Quaternion q, Vector3 v);
    friend bool operator==(Quaternion a, Quaternion b) {
        // The absolute value makes q and -q equal, as they turn alike. The limit lets rotations up
        // to about 0.16 degrees apart pass as the same.
        return std::fabs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w) > 0.999999f;
    }
};

// Turns, scales and moves points: the columns of the upper 3 by 4 part.
struct Matrix {
    // Starts as the identity: unit axes and no move.
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, move;

    static Matrix Of(Vector3 position, Quaternion rotation, Vector3 scale);
    // Leaves move out, as directions and sizes have no place. Point adds it.
    Vector3 Direction(Vector3 v) const { return x * v.x + y * v.y + z * v.z; }
    Vector3 Point(Vector3 p) const { return Direction(p) + move; }
    friend Matrix operator*(const Matrix& a, const Matrix& b) {
        // Applies b first, then a. The move of b is a place in a's space, so it goes through
        // Point, while the axes go through Direction.
        return {a.Direction(b.x), a.Direction(b.y), a.Direction(b.z), a.Point(b.move)};
    }
    friend bool operator==(const Matrix&, const Matrix&) = default;
    // Axes without extent stay without extent: a scale of 0 is legal.
    Matrix Inverse() const;
};

struct Bounds {
    // A low above high marks empty bounds, and IsEmpty looks at x alone. Code that sets the
    // corners directly must keep low.x at or below high.x.
    Vector3 low{1, 1, 1}, high{-1, -1, -1};  // none yet
    bool IsEmpty() const { return low.x > high.x; }
    void Add(Vector3 point);
    void Add(const Bounds& other);
    friend bool operator==(const Bounds&, const Bounds&) = default;
    // Empty bounds answer zero here and in Size, so check IsEmpty where a real point at the origin
    // would mean something else.
    Vector3 Center() const { return IsEmpty() ? Vector3() : (low + high) * 0.5f; }
    Vector3 Size() const { return IsEmpty() ? Vector3() : high - low; }
};

struct Ray {
    Vector3 origin, direction;
    friend bool operator==(const Ray&, const Ray&) = default;
};

// Multiply radians by it to get degrees, divide degrees by it to get radians.
inline constexpr float kDegrees = 57.29577951308232f;  // in one radian

float Clamp01(float value);
// Halves go to the even neighbour.
float RoundHalfEven(float value);

// "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" and the common names; false for any other text.
bool ParseColor(const char* text, Color& color);

}  // namespace engine
