#include "engine/pictures/traced/Skin.h"

#include "engine/pictures/gpu/Fingerprint.h"

namespace engine {
namespace {

constexpr float leastBend = 0.00012f;  // metres
struct Limits {
    float mostBend, longestBent;  ///< metres
    float leastLikeness;          ///< of the normals at an edge's ends, as a cosine
    bool isCurved;                ///< all over, and not only at its edges
};
constexpr Limits board{0.004f, 0.13f, 0.5f, false}, leaf{0.002f, 0.1f, 0.5f, true}, cloth{0.005f, 0.2f, -0.2f, true};

const Limits& LimitsFor(Skin::Form form) {
    return form == Skin::Form::Cloth ? cloth : form == Skin::Form::Leaf ? leaf : board;
}

/// From the middle of an edge to the arc that it stands for.
glm::vec3 BendOf(const Skin::Vertex& a, const Skin::Vertex& b, const Limits& limits) {
    const glm::vec3 edge = b.position - a.position;
    const float atA = -glm::dot(edge, a.normal), atB = glm::dot(edge, b.normal);
    if (!(atA * atB > 0 && glm::dot(a.normal, b.normal) > limits.leastLikeness &&
          glm::length(edge) < limits.longestBent))
        return glm::vec3(0);
    // A flat face between two bevels has normals that lean at its corners only, so there the end that leans less
    // decides. Cloth and leaves take the mean, which leaves no corner where two arcs meet.
    const auto [less, more] =
        std::minmax(atA, atB, [](float one, float other) { return std::abs(one) < std::abs(other); });
    const float evenness = limits.isCurved ? glm::smoothstep(0.0f, 0.5f, less / more) : 0;
    const float bend = glm::mix(less, (less + more) / 2, evenness) / 4;
    return glm::normalize(a.normal + b.normal) * std::clamp(bend, -limits.mostBend, limits.mostBend);
}

/// In the middle of the arc. The mean of those at its ends would lean where one of them leans more.
glm::vec3 NormalBetween(const Skin::Vertex& a, const Skin::Vertex& b) {
    constexpr float trust = 0.5f;  // in normals that come from few and uneven triangles
    const glm::vec3 edge = b.position - a.position, mean = a.normal + b.normal;
    const glm::vec3 along = edge + (a.normal * glm::dot(edge, a.normal) + b.normal * glm::dot(edge, b.normal)) / 4.0f;
    const glm::vec3 normal = mean - along * (trust * glm::dot(along, mean) / std::max(glm::dot(along, along), 1e-12f));
    return glm::length(normal) > 0.01f ? glm::normalize(normal) : a.normal;
}

class Rounder {
public:
    explicit Rounder(Skin& skin) : vertices(skin.vertices) {
        for (const Skin::Vertex& vertex : vertices) places.push_back(Fingerprint(vertex.position + 0.0f));
        for (std::size_t slot = 0; slot < skin.slots.size(); ++slot) {
            const Limits& limits = LimitsFor(slot < skin.forms.size() ? skin.forms[slot] : Skin::Form::Board);
            for (const Skin::Triangle& corners : skin.slots[slot])
                for (int i = 0; i < 3; ++i) Note(corners[i], corners[(i + 1) % 3], limits);
        }
    }

    void Divide(Skin::Triangle corners, std::vector<Skin::Triangle>& into) {
        std::array<std::optional<std::uint32_t>, 3> middle;
        for (int i = 0; i < 3; ++i) middle[i] = MiddleOf(corners[i], corners[(i + 1) % 3]);
        if (!middle[0] && !middle[1] && !middle[2]) return into.push_back(corners);
        while (!middle[0] || (middle[2] && !middle[1])) {
            std::ranges::rotate(corners, corners.begin() + 1);
            std::ranges::rotate(middle, middle.begin() + 1);
        }
        const auto [a, b, c] = corners;
        const std::uint32_t ab = *middle[0], bc = middle[1].value_or(c), ca = middle[2].value_or(c);
        into.insert(into.end(), {{a, ab, ca}, {ab, b, bc}});
        if (middle[1]) into.push_back({ab, bc, ca});
        if (middle[2]) into.push_back({ca, bc, c});
    }

private:
    /// By places and not by vertices: the two sides of a seam or a rim must bend alike, or a crack would open.
    void Note(std::uint32_t a, std::uint32_t b, const Limits& limits) {
        const glm::vec3 bend = BendOf(vertices[a], vertices[b], limits);
        if (glm::length(bend) < leastBend) return;
        glm::vec3& known = bends.try_emplace(places[a] + places[b], 0).first->second;
        if (glm::length(bend) > glm::length(known)) known = bend;
    }

    std::optional<std::uint32_t> MiddleOf(std::uint32_t a, std::uint32_t b) {
        const auto bend = bends.find(places[a] + places[b]);
        if (bend == bends.end()) return {};
        const auto [middle, isNew] =
            middles.try_emplace(std::uint64_t(std::min(a, b)) << 32 | std::max(a, b), std::uint32_t(vertices.size()));
        if (!isNew) return middle->second;
        const Skin::Vertex one = vertices[a], other = vertices[b];
        vertices.push_back({(one.position + other.position) / 2.0f + bend->second, NormalBetween(one, other),
                            (one.uv + other.uv) / 2.0f, (one.arriving + other.arriving) / 2.0f,
                            (one.received + other.received) / 2.0f});
        return middle->second;
    }

    std::vector<Skin::Vertex>& vertices;
    std::vector<std::uint64_t> places;  ///< by vertex
    std::unordered_map<std::uint64_t, glm::vec3> bends;
    std::unordered_map<std::uint64_t, std::uint32_t> middles;
};

}  // namespace

Skin Skin::Of(const Body& body) {
    const Shape& shape = *body.shape;
    const glm::mat3 forNormals = glm::transpose(glm::inverse(glm::mat3(body.toWorld)));
    Skin skin;
    for (std::size_t i = 0; i < shape.positions.size(); ++i)
        skin.vertices.push_back({body.toWorld * glm::vec4(shape.positions[i], 1),
                                 glm::normalize(forNormals * shape.normals[i]),
                                 shape.uvs[i],
                                 {},
                                 {}});
    for (const Shape::Slot& slot : shape.slots) {
        auto& triangles = skin.slots.emplace_back();
        for (std::uint32_t i = slot.fine.first; i < slot.fine.first + slot.fine.count; i += 3)
            triangles.push_back({shape.indices[i], shape.indices[i + 1], shape.indices[i + 2]});
    }
    return skin;
}

void Skin::Round() {
    Rounder rounder(*this);
    for (auto& triangles : slots)
        for (const Triangle& corners : std::exchange(triangles, {})) rounder.Divide(corners, triangles);
}

}  // namespace engine
