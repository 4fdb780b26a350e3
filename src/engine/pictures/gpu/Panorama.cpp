#include "engine/pictures/gpu/Panorama.h"

#include "engine/pictures/light/Parallel.h"

#include <numbers>

namespace engine {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

/// `at` is in pixels from the top left.
void Blend(const Picture& face, glm::vec2 at, std::uint8_t* to) {
    at = glm::clamp(at - 0.5f, 0.0f, float(face.Width()) - 1.001f);
    const glm::vec2 share = glm::fract(at);
    const std::size_t row = std::size_t(face.Width()) * 4;
    const std::uint8_t* from = &face.Rgba()[std::size_t(at.y) * row + std::size_t(at.x) * 4];
    for (std::size_t i = 0; i < 4; ++i)
        to[i] = std::uint8_t(std::lerp(std::lerp(from[i], from[i + 4], share.x),
                                       std::lerp(from[row + i], from[row + i + 4], share.x), share.y) +
                             0.5);
}

}  // namespace

Picture PanoramaAround(const Lens& ahead, int width, const std::function<Picture(const Lens&, int)>& photograph) {
    if (width < 16) throw std::invalid_argument("a panorama is 16 pixels wide at least");
    Picture panorama(width, width / 2);
    const float heading = ToEuler(glm::quat_cast(glm::dmat3(ahead.axes))).y;
    // Light is averaged over many pixels. Were a face to end at its edge, that would show as a seam.
    const int inner = width / 4, overlap = std::min(40, inner / 8), size = inner + 2 * overlap;
    const glm::vec2 reach(float(size) / float(inner));

    std::vector<Lens> lenses;
    std::vector<Picture> faces;
    for (const Vector2 turn : {Vector2{0, 0}, {0, 90}, {0, 180}, {0, 270}, {90, 0}, {-90, 0}}) {
        const glm::mat3 axes = glm::mat3_cast(FromEuler({turn.x, heading + turn.y, 0}));
        const float near = std::clamp(ahead.near, 0.01f, 0.1f);  // a farther one would cut differently in each face
        lenses.push_back(
            {.eye = ahead.eye, .axes = axes, .low = -reach, .high = reach, .near = near, .far = ahead.far});
        faces.push_back(photograph(lenses.back(), size));
    }

    InParallel(std::size_t(panorama.Height()), [&](std::size_t y) {
        const float height = (0.5f - (float(y) + 0.5f) / float(panorama.Height())) * pi;
        for (int x = 0; x < width; ++x) {
            const float around = ((float(x) + 0.5f) / float(width) - 0.5f) * 2 * pi + glm::radians(heading);
            const glm::vec3 direction(std::sin(around) * std::cos(height), std::sin(height),
                                      std::cos(around) * std::cos(height));
            const auto lens = std::ranges::max_element(
                lenses, {}, [&](const Lens& each) { return glm::dot(each.axes[2], direction); });
            const glm::vec2 place = lens->PlaceOf(direction * lens->axes);
            Blend(faces[std::size_t(lens - lenses.begin())], glm::vec2(place.x, 1 - place.y) * float(size),
                  &panorama.Rgba()[(y * std::size_t(width) + std::size_t(x)) * 4]);
        }
    });
    return panorama;
}

}  // namespace engine
