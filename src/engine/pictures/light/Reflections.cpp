#include "engine/pictures/light/Reflections.h"

#include "engine/pictures/light/Parallel.h"

namespace engine {
namespace {

struct Cube {
    int size;
    std::vector<glm::vec3> pixels;

    Cube(int size, const std::function<glm::vec3(const glm::vec3&)>& seen)
        : size(size), pixels(std::size_t(6 * size * size)) {
        InParallel(6, [&](std::size_t face) {
            for (int y = 0; y < size; ++y)
                for (int x = 0; x < size; ++x) pixels[Index(int(face), x, y)] = seen(DirectionOf(int(face), x, y));
        });
    }

    std::size_t Index(int face, int x, int y) const { return std::size_t((face * size + y) * size + x); }

    glm::vec3 DirectionOf(int face, int x, int y) const {
        const float u = float(2 * x + 1) / float(size) - 1, v = float(2 * y + 1) / float(size) - 1;
        const glm::vec3 directions[] = {{1, -v, -u}, {-1, -v, u}, {u, 1, v}, {u, -1, -v}, {u, -v, 1}, {-u, -v, -1}};
        return glm::normalize(directions[face]);
    }

    glm::vec3 At(const glm::vec3& direction) const {
        const glm::vec3 length = glm::abs(direction);
        const int axis = length.x >= std::max(length.y, length.z) ? 0 : length.y >= length.z ? 1 : 2;
        const int face = axis * 2 + (direction[axis] < 0);
        const glm::vec3 d = direction / length[axis];
        const glm::vec2 places[] = {{-d.z, -d.y}, {d.z, -d.y}, {d.x, d.z}, {d.x, -d.z}, {d.x, -d.y}, {-d.x, -d.y}};
        const glm::ivec2 pixel = glm::clamp(glm::ivec2((places[face] + 1.0f) / 2.0f * float(size)), 0, size - 1);
        return pixels[Index(face, pixel.x, pixel.y)];
    }

    /// Half as large, each pixel the mean of a disc of about three of its own across.
    Cube Blurred() const {
        const int taps = size > 32 ? 12 : 48;
        std::vector<glm::vec2> disc;
        for (int i = 0; i < taps; ++i) {
            const float radius = std::sqrt((float(i) + 0.5f) / float(taps)) * 7 / float(size),
                        angle = float(i) * 2.399963f;
            disc.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
        }
        return Cube(size / 2, [&](const glm::vec3& direction) {
            const glm::vec3 x = glm::normalize(
                glm::cross(std::abs(direction.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0), direction));
            const glm::vec3 y = glm::cross(direction, x);
            glm::vec3 sum(0);
            for (const glm::vec2& tap : disc) sum += At(direction + x * tap.x + y * tap.y);
            return sum / float(taps);
        });
    }

    std::vector<std::uint8_t> Encoded() const {
        std::vector<std::uint8_t> bytes;
        bytes.reserve(pixels.size() * 4);
        for (const glm::vec3& pixel : pixels) {
            const glm::vec3 root = glm::sqrt(glm::clamp(pixel / Reflections::brightest, 0.0f, 1.0f)) * 255.0f + 0.5f;
            bytes.insert(bytes.end(), {std::uint8_t(root.r), std::uint8_t(root.g), std::uint8_t(root.b), 255});
        }
        return bytes;
    }
};

}  // namespace

Reflections Reflections::Even(float brightness) {
    Reflections even;
    for (int side = size; even.levels.size() < levelCount; side /= 2)
        even.levels.emplace_back(6 * side * side * 4, std::uint8_t(std::sqrt(brightness / brightest) * 255));
    return even;
}

Reflections Reflections::Of(const std::function<glm::vec3(const glm::vec3&)>& seen) {
    Cube cube(size, seen);
    Reflections reflections{{cube.Encoded()}};
    while (reflections.levels.size() < levelCount) {
        cube = cube.Blurred();
        reflections.levels.push_back(cube.Encoded());
    }
    return reflections;
}

}  // namespace engine
