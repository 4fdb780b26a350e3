/*
 * Lays out the ground and the plants of a garden from its entry: four flat grounds, then turf,
 * single plants, hedges and groves. LayOut hands kinds and places to a Planter, which grows a few
 * plants of a kind as they are needed, adds them to the OpenAir and places them again by their
 * number. Both draw from one Dice with a fixed seed, so one roll more or less changes everything
 * that is placed after it.
 */
#include "content/tool/rooms/Planting.h"

#include <glm/gtc/matrix_transform.hpp>

namespace content {

using glm::vec2, glm::vec3;
using Pattern = Plant::Stuff::Pattern;

namespace {

constexpr float lawnLevel = -0.2f, terraceLevel = -0.07f;
constexpr int differing = 3;  ///< plants of a kind; more would not be told apart

/// A flat piece of ground around the origin, with a rim down to the next.
Plant Ground(const vec2& half, const Plant::Stuff& stuff) {
    Plant ground{{{stuff}}};
    auto& [own, vertices, triangles] = ground.parts.front();
    // Each face has four vertices of its own, so the edge between top and rim stays sharp. The
    // normal is v × u: for the top, z × x looks up.
    const auto add = [&](const vec3& corner, const vec3& u, const vec3& v) {
        const auto first = std::uint32_t(vertices.size());
        for (const vec3& at : {corner, corner + u, corner + v, corner + u + v})
            vertices.push_back({at, glm::normalize(glm::cross(v, u)), {0, 0}});
        triangles.push_back({first, first + 1, first + 2}), triangles.push_back({first + 1, first + 3, first + 2});
    };
    const vec3 x(2 * half.x, 0, 0), z(0, 0, 2 * half.y), down(0, -0.15f, 0), corner(-half.x, 0, -half.y);
    add(corner, x, z);
    add(corner, x, down), add(corner + z, x, down), add(corner, z, down), add(corner + x, z, down);
    return ground;
}

// The second number is z for a size, and the upper end for the ranges "ring" and "height".
vec2 PointOf(const Entry& entry, const std::string& key) {
    const std::vector<float> numbers = entry[key].Numbers(2);
    return {numbers[0], numbers[1]};
}

}  // namespace

void Planter::Put(const std::string& kind, const vec2& at, float height, float turn) {
    auto& known = kinds[kind];
    // Roll stays below 1, so this is 0, 1 or 2. A call grows one plant at most, with the next free
    // seed: a first roll of 2 grows seed 0 and places that.
    const auto number = std::size_t(dice.Roll() * differing);
    if (known.size() <= number) {
        const Plant plant = Plant::Named(kind, std::uint32_t(known.size()));
        known.push_back({0, plant.height});
        known.back().first = garden.Add(plant);
    }
    const auto& [plant, natural] = known[std::min(number, known.size() - 1)];
    glm::mat4 place = glm::translate(glm::mat4(1), vec3(at.x, ground, at.y));
    place = glm::rotate(place, glm::radians(turn), vec3(0, 1, 0));
    garden.Place(plant, glm::scale(place, vec3(height > 0 ? height / natural : 1)), dice.Between(0.85f, 1.15f));
}

void Planter::PutHedge(const vec2& from, const vec2& to, float height) {
    constexpr float length = 0.97f, natural = 1.96f;  // of one piece
    const vec2 way = to - from;
    // 5 m at 0.97 m a piece gives five, with their middles 1 m apart from 0.5 m on. A given height
    // scales a piece in length too; 0.85 is less than that length, so the pieces overlap.
    const int pieces = std::max(1, int(glm::length(way) / (height > 0 ? 0.85f * height / natural : length)));
    for (int i = 0; i < pieces; ++i)
        Put("hedge", from + way * ((float(i) + 0.5f) / float(pieces)), height,
            glm::degrees(std::atan2(-way.y, way.x)) + (dice.Roll() < 0.5f ? 180 : 0));
}

void LayOut(OpenAir& garden, const Entry& file) {
    file.Allow({"terrace", "lawn", "beds", "plants", "hedges", "groves"});
    Dice dice(1);
    Planter planter(garden, dice, lawnLevel);
    const vec2 terrace = PointOf(file, "terrace") / 2.0f, lawn = PointOf(file, "lawn") / 2.0f,
               beds = PointOf(file, "beds") / 2.0f;
    const auto lay = [&](const vec2& half, float level, const vec3& colour, Pattern pattern) {
        garden.Place(garden.Add(Ground(half, {.colour = colour, .pattern = pattern})),
                     glm::translate(glm::mat4(1), vec3(0, level, 0)), 1);
    };
    // Each ground lies at least 1 cm above the one before, so that no two share a plane where they
    // overlap. The terrace's rim ends at -0.22, level with this widest turf.
    lay(vec2(300), lawnLevel - 0.02f, {0.08f, 0.115f, 0.035f}, Pattern::Turf);
    lay(beds, lawnLevel - 0.01f, {0.085f, 0.06f, 0.042f}, Pattern::Soil);
    lay(lawn, lawnLevel, {0.045f, 0.06f, 0.02f}, Pattern::Turf);
    lay(terrace, terraceLevel, {0.30f, 0.28f, 0.25f}, Pattern::Paving);

    constexpr float turfSize = Planter::turfSize;
    // Centres begin half a square inside the lawn's edge. A square is left out when its centre
    // lies more than 0.2 m inside the terrace.
    for (float x = turfSize / 2 - lawn.x; x < lawn.x; x += turfSize)
        for (float z = turfSize / 2 - lawn.y; z < lawn.y; z += turfSize)
            if (std::abs(x) > terrace.x - 0.2f || std::abs(z) > terrace.y - 0.2f)
                planter.Put("turf", {x, z}, 0, 90 * std::floor(dice.Between(0, 4)));

    const auto put = [&](const Entry& kind, const vec2& at, float height) {
        try {
            planter.Put(kind.Text(), at, height, dice.Between(0, 360));
        } catch (const std::invalid_argument& mistake) {
            kind.Fail(mistake.what());
        }
    };
    for (const Entry& plant : file.Items("plants")) {
        const std::vector<Entry> words = plant.Items();
        if (words.size() != 4) plant.Fail("a plant has a kind, a place and a height");
        put(words[0], {words[1].Number(), words[2].Number()}, float(words[3].Number()));
    }
    for (const Entry& hedge : file.Items("hedges")) {
        const std::vector<float> ends = hedge.Numbers(4);
        planter.PutHedge({ends[0], ends[1]}, {ends[2], ends[3]}, 0);
    }
    for (const Entry& grove : file.Items("groves")) {
        grove.Allow({"of", "count", "ring", "height"});
        const std::vector<Entry> kinds = grove["of"].Items();
        const vec2 ring = PointOf(grove, "ring"), height = PointOf(grove, "height");
        const int count = int(grove["count"].Number());
        // Shifts of up to 0.35 of a step leave neighbours at least 0.3 of a step apart in angle.
        for (int i = 0; i < count; ++i) {
            // Round a square, as the garden is one.
            const float angle = (float(i) + dice.Between(-0.35f, 0.35f)) / float(count) * 6.2832f;
            vec2 at(std::cos(angle), std::sin(angle));
            // Dividing by the larger coordinate makes the circle a square: at 45 degrees a
            // distance of 20 gives (20, 20).
            at *= dice.Between(ring.x, ring.y) / std::max(std::abs(at.x), std::abs(at.y));
            const Entry& kind = kinds[std::size_t(dice.Roll() * float(kinds.size()))];
            put(kind, at, dice.Between(height.x, height.y));
        }
    }
}

}  // namespace content
