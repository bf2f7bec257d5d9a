/*
 * Does the geometry and colour arithmetic that is too long for the header. Rotations are
 * quaternions built from axes and angles, and composing them applies the right-hand one first, an
 * order that the conversions to and from Euler angles depend on. Functions work on values and keep
 * no state. Degenerate input, such as a vector without length or a matrix without volume, gets a
 * defined result instead of a division by zero.
 */
#include "platform/engine/math.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string>

namespace engine {

float Clamp01(float value) {
    // A value that isn't a number fails the comparison and becomes 0.
    return value > 0 ? std::min(value, 1.0f) : 0;
}

float RoundHalfEven(float value) {
    // Relies on the default rounding mode: 2.5 gives 2 and 3.5 gives 4.
    return std::nearbyint(value);
}

float Vector3::Angle(Vector3 a, Vector3 b) {
    float lengths = std::sqrt(a.SquaredLength() * b.SquaredLength());
    if (lengths < 1e-15f) return 0;
    // Rounding can push the quotient slightly beyond 1, for which acos has no answer.
    return std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * kDegrees;
}

// Doesn't overshoot: from x = 0 to x = 10 a distance of 4 gives 4, and a distance of 12 gives
// exactly 10. The test for length 0 matters for a negative distance, which would otherwise divide
// by zero.
Vector3 Vector3::MoveTowards(Vector3 from, Vector3 to, float distance) {
    Vector3 way = to - from;
    float length = way.Length();
    return length <= distance || length == 0 ? to : from + way * (distance / length);
}

// The normal needn't have length 1, as the division by its square makes up for it. Without a
// usable normal the vector comes back unchanged.
Vector3 Vector3::ProjectOnPlane(Vector3 vector, Vector3 normal) {
    float square = normal.SquaredLength();
    return square < 1e-12f ? vector : vector - normal * (Dot(vector, normal) / square);
}

Color Color::Lerp(Color a, Color b, float part) {
    part = Clamp01(part);
    return {a.r + (b.r - a.r) * part, a.g + (b.g - a.g) * part, a.b + (b.b - a.b) * part,
            a.a + (b.a - a.a) * part};
}

// The product turns by b first and then by a, so (a * b) * v equals a * (b * v). Swapping the
// operands gives another rotation.
Quaternion operator*(Quaternion a, Quaternion b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

// Equals q * v * inverse(q) with fewer multiplications, and needs a q of length 1. The factor 2 is
// already in turn, so both later terms contain it.
Vector3 operator*(Quaternion q, Vector3 v) {
    Vector3 axis{q.x, q.y, q.z};
    Vector3 turn = Vector3::Cross(axis, v) * 2.0f;
    return v + turn * q.w + Vector3::Cross(axis, turn);
}

Quaternion Quaternion::Normalized() const {
    float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length > 1e-12f ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    axis = axis.Normalized();
    // Dividing by kDegrees gives radians. A quaternion holds half the angle: 90 degrees become
    // 0.785, with sine and cosine 0.707.
    float half = degrees / kDegrees / 2, sine = std::sin(half);
    return {axis.x * sine, axis.y * sine, axis.z * sine, std::cos(half)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    return AngleAxis(degrees.y, Vector3::Up()) * AngleAxis(degrees.x, Vector3::Right()) *
           AngleAxis(degrees.z, Vector3::Forward());
}

// Undoes Euler by looking at where the axes end up. The turn about z comes first and leaves
// forward alone, so pitch and yaw can be read from forward, and roll from the heights of right and
// up. Pitch stays within 90 degrees of level, so (120, 0, 0) returns as the equal turn (60, 180,
// 180).
Vector3 Quaternion::ToEuler() const {
    Vector3 forward = *this * Vector3::Forward(), up = *this * Vector3::Up(),
            right = *this * Vector3::Right();
    float pitch = std::asin(std::clamp(-forward.y, -1.0f, 1.0f));
    float yaw, roll;
    // Beyond this, about 89.7 degrees of pitch, forward.x and forward.z are too small to give a
    // direction.
    if (std::fabs(forward.y) < 0.99999f) {
        yaw = std::atan2(forward.x, forward.z);
        roll = std::atan2(right.y, up.y);
    } else {  // looking straight up or down: all turning is yaw
        yaw = std::atan2(-right.z, right.x);
        roll = 0;
    }
    auto positive = [](float radians) {
        float degrees = radians * kDegrees;
        // Turns rounding noise into 0; a tiny negative angle would otherwise show as almost 360.
        if (std::fabs(degrees) < 1e-4f) return 0.0f;
        return degrees < 0 ? degrees + 360 : degrees;
    };
    return {positive(pitch), positive(yaw), positive(roll)};
}

// Builds three perpendicular axes, right, up and forward, and converts them into a quaternion.
Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    Vector3 z = forward.Normalized();
    if (z.SquaredLength() == 0) return {};
    Vector3 x = Vector3::Cross(up, z).Normalized();
    // With up along the view there is no sideways direction to derive, so the shortest turn from
    // forward is taken.
    if (x.SquaredLength() == 0) return FromTo(Vector3::Forward(), z);
    Vector3 y = Vector3::Cross(z, x);
    float trace = x.x + y.y + z.z;
    Quaternion q;
    // Each branch computes one component from a root and divides by it, with s as four times that
    // component. Choosing a large one avoids dividing by nearly 0. Unturned axes have trace 3, so
    // s = 4 and w = 1.
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        q = {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    } else if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        q = {s / 4, (x.y + y.x) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    } else if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        q = {(x.y + y.x) / s, s / 4, (y.z + z.y) / s, (z.x - x.z) / s};
    } else {
        float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
        q = {(z.x + x.z) / s, (y.z + z.y) / s, s / 4, (x.y - y.x) / s};
    }
    return q.Normalized();
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to) {
    from = from.Normalized();
    to = to.Normalized();
    float dot = Vector3::Dot(from, to);
    // For opposite directions the cross product and 1 + dot both vanish. Any perpendicular axis
    // will do for the half turn; Right steps in when from is itself vertical.
    if (dot < -0.99999f) {
        Vector3 axis = Vector3::Cross(Vector3::Up(), from);
        if (axis.SquaredLength() < 1e-6f) axis = Vector3::Right();
        return AngleAxis(180, axis);
    }
    Vector3 axis = Vector3::Cross(from, to);
    // Normalising this sum halves the angle without trigonometry: at 90 degrees the axis has
    // length 1 and w is 1, and both become 0.707.
    return Quaternion{axis.x, axis.y, axis.z, 1 + dot}.Normalized();
}

Quaternion Quaternion::Lerp(Quaternion a, Quaternion b, float part) {
    part = Clamp01(part);
    // q and -q are the same rotation. Flipping b when the dot product is negative takes the
    // shorter way.
    float sign = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w < 0 ? -1.0f : 1.0f;
    auto blend = [&](float from, float to) { return from * (1 - part) + to * sign * part; };
    return Quaternion{blend(a.x, b.x), blend(a.y, b.y), blend(a.z, b.z), blend(a.w, b.w)}.Normalized();
}

Quaternion Quaternion::Slerp(Quaternion a, Quaternion b, float part) {
    float half = Angle(a, b) / 2 / kDegrees;
    float sine = std::sin(half);
    // Nearly equal rotations would divide by almost 0, and there the linear blend is just as good.
    if (sine < 1e-4f) return Lerp(a, b, part);
    float sign = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w < 0 ? -1.0f : 1.0f;
    float from = std::sin((1 - part) * half) / sine, to = std::sin(part * half) / sine * sign;
    return Quaternion{a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to,
                      a.w * from + b.w * to}
        .Normalized();
}

// The absolute value treats q and -q alike, so the result lies between 0 and 180. The cut to 0
// uses the same limit as the comparison of quaternions.
float Quaternion::Angle(Quaternion a, Quaternion b) {
    float dot = std::min(std::fabs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w), 1.0f);
    return dot > 0.999999f ? 0 : 2 * std::acos(dot) * kDegrees;
}

Matrix Matrix::Of(Vector3 position, Quaternion rotation, Vector3 scale) {
    // Most things, and nearly all on a screen, aren't turned.
    if (rotation.x == 0 && rotation.y == 0 && rotation.z == 0)
        return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
    // Each column is a scaled axis after turning: points are scaled first, then turned, then
    // moved.
    return {rotation * Vector3(scale.x, 0, 0), rotation * Vector3(0, scale.y, 0),
            rotation * Vector3(0, 0, scale.z), position};
}

Matrix Matrix::Inverse() const {
    float volume = Vector3::Dot(x, Vector3::Cross(y, z));
    Matrix result;
    // The volume is the determinant. Dividing the cross products by it gives the rows of the
    // inverse, which are then laid out as columns.
    if (std::fabs(volume) > 1e-20f) {
        Vector3 a = Vector3::Cross(y, z) / volume, b = Vector3::Cross(z, x) / volume,
                c = Vector3::Cross(x, y) / volume;
        result = {{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {}};
    } else {
        // A flat space: measure along each axis that has an extent.
        auto row = [](Vector3 axis) {
            // Dividing by the squared length undoes the scale: an axis (2, 0, 0) gives the row
            // (0.5, 0, 0), and their product is 1. An axis of length 0 gives a row of zeros.
            return axis.SquaredLength() > 1e-20f ? axis / axis.SquaredLength() : Vector3();
        };
        Vector3 a = row(x), b = row(y), c = row(z);
        result = {{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {}};
    }
    // Must come after the axes are set, because the old move has to pass through the inverted
    // axes.
    result.move = -result.Direction(move);
    return result;
}

void Bounds::Add(Vector3 p) {
    if (IsEmpty()) {
        low = high = p;
        return;
    }
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
}

void Bounds::Add(const Bounds& other) {
    // The corners of empty bounds are only markers and would otherwise be added as real points.
    if (other.IsEmpty()) return;
    Add(other.low);
    Add(other.high);
}

// Writes to color only on success, so a caller can keep a default there. Names and hex digits may
// be in either case.
bool ParseColor(const char* text, Color& color) {
    if (!text) return false;
    if (*text != '#') {
        static constexpr struct {
            const char* name;
            unsigned rgb;
        } kNames[] = {{"red", 0xFF0000},    {"green", 0x008000},  {"blue", 0x0000FF},   {"white", 0xFFFFFF},
                      {"black", 0x000000},  {"yellow", 0xFFFF00}, {"cyan", 0x00FFFF},   {"magenta", 0xFF00FF},
                      {"grey", 0x808080},   {"gray", 0x808080},   {"orange", 0xFFA500}, {"purple", 0x800080},
                      {"brown", 0xA52A2A},  {"silver", 0xC0C0C0}, {"lime", 0x00FF00},   {"navy", 0x000080},
                      {"maroon", 0x800000}, {"olive", 0x808000},  {"teal", 0x008080},   {"aqua", 0x00FFFF}};
        std::string lower(text);
        for (char& c : lower)
            c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
        for (const auto& entry : kNames) {
            if (lower != entry.name) continue;
            // Orange, 0xFFA500, becomes 1, 165 / 255 = 0.647 and 0. Names are always opaque.
            color = {static_cast<float>(entry.rgb >> 16) / 255,
                     static_cast<float>(entry.rgb >> 8 & 255) / 255,
                     static_cast<float>(entry.rgb & 255) / 255, 1};
            return true;
        }
        return false;
    }
    ++text;
    size_t length = std::strlen(text);
    // Also keeps the loop below within the eight digits.
    if (length != 3 && length != 4 && length != 6 && length != 8) return false;
    int digits[8];
    for (size_t i = 0; i < length; ++i) {
        char c = static_cast<char>(std::tolower(static_cast<unsigned char>(text[i])));
        if (!std::isxdigit(static_cast<unsigned char>(c))) return false;
        digits[i] = c <= '9' ? c - '0' : c - 'a' + 10;
    }
    float parts[4] = {0, 0, 0, 1};
    // A single digit stands for itself doubled, hence 17: f gives 255 and 8 gives 136, as 88
    // would. With three or six digits the loop ends before alpha, which stays 1.
    for (size_t i = 0; i < (length <= 4 ? length : length / 2); ++i)
        parts[i] =
            static_cast<float>(length <= 4 ? digits[i] * 17 : digits[2 * i] * 16 + digits[2 * i + 1]) / 255;
    color = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

}  // namespace engine
