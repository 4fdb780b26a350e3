/*
 * Converts between angles, directions and rotations, working in doubles, and parses, compares and
 * blends colours.
 */
#include "engine/records/Values.h"

#include <charconv>

namespace engine {

float Angle(const Vector3& a, const Vector3& b) {
    const glm::dvec3 from = a, to = b;
    // Neither vector needs length 1, and atan2 stays precise near 0 and 180, where acos would lose
    // digits.
    return float(glm::degrees(std::atan2(glm::length(glm::cross(from, to)), glm::dot(from, to))));
}

Quaternion FromEuler(const Vector3& angles) {
    const auto turn = [](double degrees, const glm::dvec3& axis) {
        return glm::angleAxis(glm::radians(degrees), axis);
    };
    // The rightmost turn acts on a vector first, so the order matters.
    return turn(angles.y, {0, 1, 0}) * turn(angles.x, {1, 0, 0}) * turn(angles.z, {0, 0, 1});
}

Vector3 ToEuler(const Quaternion& rotation) {
    const auto degrees = [](double y, double x) {
        const double angle = Tidy(glm::degrees(std::atan2(y, x)));
        const float positive = float(angle < 0 ? angle + 360 : angle);
        // -0.00000001 becomes 359.99999999, which as a float is 360, and so is given as 0.
        return positive < 360 ? positive : 0;
    };
    const glm::dmat3 axes = glm::mat3_cast(rotation);
    const glm::dvec3 &right = axes[0], &up = axes[1], &forward = axes[2];
    const float pitch = degrees(-forward.y, std::hypot(forward.x, forward.z));
    // Within about 0.8 degrees of vertical, forward.x and forward.z are too small to give a yaw,
    // so right gives it.
    if (std::abs(forward.y) > 0.9999) return {pitch, degrees(-right.z, right.x), 0};
    return {pitch, degrees(forward.x, forward.z), degrees(right.y, up.y)};
}

Quaternion LookRotation(const Vector3& forward, const Vector3& up) {
    const double length = glm::length(glm::dvec3(forward));
    if (length < 1e-6) return {1, 0, 0, 0};
    const glm::dvec3 z = glm::dvec3(forward) / length;
    glm::dvec3 x = glm::cross(glm::dvec3(up), z);
    // Here up runs along z or is near zero, and normalising x would divide by almost nothing.
    if (glm::length(x) < 1e-6) x = std::abs(z.y) > 0.5 ? glm::dvec3(1, 0, 0) : glm::cross(glm::dvec3(0, 1, 0), z);
    x = glm::normalize(x);
    return glm::quat_cast(glm::dmat3(x, glm::cross(z, x), z));
}

std::optional<Color> Color::Parse(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    std::uint32_t digits = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, digits, 16).ptr != end) return {};
    // "#00376880" shifted by 8 is 0x003768, and its low byte, 128, becomes alpha 0.502.
    return text.size() == 7 ? Hex(digits) : Hex(digits >> 8, float(digits & 255) / 255);
}

bool Color::operator==(const Color& to) const {
    // One step of an 8-bit channel is about 0.0039, far above the 0.00001 tolerated here.
    const glm::vec4 apart(r - to.r, g - to.g, b - to.b, a - to.a);
    return glm::dot(apart, apart) < squaredTolerance;
}

Color Lerp(const Color& a, const Color& b, float part) {
    return {std::lerp(a.r, b.r, part), std::lerp(a.g, b.g, part), std::lerp(a.b, b.b, part), std::lerp(a.a, b.a, part)};
}

}  // namespace engine
