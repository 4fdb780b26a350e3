/// Small values that records, scenes and screens share. x right, y up, z forward (left-handed); metres, degrees.
#pragma once
#include "engine/records/Record.h"

#include <fmt/format.h>

#include <cmath>
#include <glm/gtc/quaternion.hpp>

namespace engine {

/// Vectors and colours whose squared distance is below this are equal.
inline constexpr float squaredTolerance = 9.99999944e-11f;

/// What is read and written back must stay the same to the last bit, however often: an undone move restores the stored
/// design. So places are kept as doubles, and what arithmetic leaves in their last digits is rounded off when they
/// are read.
inline double Tidy(double value) {
    constexpr double step = 0x1p-36;
    return std::nearbyint(value / step) * step + 0.0;  // never -0
}

/// Halves go to the even neighbour.
inline int RoundToInt(double value) { return int(std::lrint(value)); }

enum Axis { X, Y };

struct Vector2 {
    float x = 0, y = 0;
    FIELDS(x, y)

    float& operator[](int axis) { return axis == X ? x : y; }
    float operator[](int axis) const { return axis == X ? x : y; }
    Vector2 operator-() const { return {-x, -y}; }
    Vector2 operator+(Vector2 to) const { return {x + to.x, y + to.y}; }
    Vector2 operator-(Vector2 to) const { return {x - to.x, y - to.y}; }
    Vector2 operator*(float by) const { return {x * by, y * by}; }
    Vector2 operator/(float by) const { return {x / by, y / by}; }
    Vector2& operator+=(Vector2 to) { return *this = *this + to; }
    Vector2& operator-=(Vector2 to) { return *this = *this - to; }
    bool operator==(const Vector2& to) const;  ///< so close that nobody could tell them apart
};

struct Vector3 {
    float x = 0, y = 0, z = 0;
    FIELDS(x, y, z)

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z) : x(x), y(y), z(z) {}
    explicit Vector3(const glm::dvec3& from) : x(float(Tidy(from.x))), y(float(Tidy(from.y))), z(float(Tidy(from.z))) {}
    operator glm::dvec3() const { return {x, y, z}; }

    float& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    Vector3 operator-() const { return {-x, -y, -z}; }
    Vector3 operator+(const Vector3& to) const { return {x + to.x, y + to.y, z + to.z}; }
    Vector3 operator-(const Vector3& to) const { return {x - to.x, y - to.y, z - to.z}; }
    Vector3 operator*(float by) const { return {x * by, y * by, z * by}; }
    Vector3 operator/(float by) const { return {x / by, y / by, z / by}; }
    Vector3& operator+=(const Vector3& to) { return *this = *this + to; }
    Vector3& operator-=(const Vector3& to) { return *this = *this - to; }
    bool operator==(const Vector3& to) const;  ///< so close that nobody could tell them apart
};

inline float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
inline float Length(Vector2 of) { return std::sqrt(Dot(of, of)); }
inline float Distance(Vector2 a, Vector2 b) { return Length(a - b); }
inline Vector2 Normalized(Vector2 of) { return Length(of) > 1e-5f ? of / Length(of) : Vector2(); }
inline Vector2 Lerp(Vector2 a, Vector2 b, float part) { return a + (b - a) * part; }
inline bool Vector2::operator==(const Vector2& to) const { return Dot(*this - to, *this - to) < squaredTolerance; }

inline float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vector3 Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Length(const Vector3& of) { return std::sqrt(Dot(of, of)); }
inline float Distance(const Vector3& a, const Vector3& b) { return Length(a - b); }
/// Of length 1, or 0 where it is too short to have a direction.
inline Vector3 Normalized(const Vector3& of) { return Length(of) > 1e-5f ? of / Length(of) : Vector3(); }
inline Vector3 Lerp(const Vector3& a, const Vector3& b, float part) { return a + (b - a) * part; }
inline bool Vector3::operator==(const Vector3& to) const { return Dot(*this - to, *this - to) < squaredTolerance; }
/// In degrees, 0 to 180.
float Angle(const Vector3& a, const Vector3& b);

using Quaternion = glm::dquat;

/// Yaw, then pitch, then roll. Positive pitch looks down, positive yaw turns clockwise seen from above.
Quaternion FromEuler(const Vector3& angles);
/// Each from 0 to below 360. Close to straight up or down yaw and roll are the same turn: all of it is given to yaw.
Vector3 ToEuler(const Quaternion& rotation);
/// Looks along `forward`, its head towards `up`.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = {0, 1, 0});
inline Vector3 Rotate(const Quaternion& by, const Vector3& vector) { return Vector3(by * glm::dvec3(vector)); }

/// As a screen shows it (sRGB), each part from 0 to 1.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;
    FIELDS(r, g, b, a)

    /// As in 0x003768.
    static constexpr Color Hex(std::uint32_t rgb, float alpha = 1) {
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
    }
    /// "#003768", or with alpha "#00376880".
    static std::optional<Color> Parse(std::string_view text);
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    bool operator==(const Color& to) const;  ///< so close that nobody could tell them apart
};
Color Lerp(const Color& a, const Color& b, float part);

}  // namespace engine

/// "(1.00, 2.50)"
template <> struct fmt::formatter<engine::Vector2> : fmt::formatter<fmt::string_view> {
    auto format(const engine::Vector2& v, auto& to) const {
        return fmt::format_to(to.out(), "({:.2f}, {:.2f})", v.x, v.y);
    }
};
/// "(1.00, 2.50, 0.00)"
template <> struct fmt::formatter<engine::Vector3> : fmt::formatter<fmt::string_view> {
    auto format(const engine::Vector3& v, auto& to) const {
        return fmt::format_to(to.out(), "({:.2f}, {:.2f}, {:.2f})", v.x, v.y, v.z);
    }
};
