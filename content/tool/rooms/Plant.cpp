/*
 * Grows the triangle mesh of a plant from the name of its kind and a seed. Named sets up one
 * Grower and calls the one method that suits the plant's habit, which adds a part for each
 * material, fills the parts and ends in Done. Apart from turf, whose blades are written straight
 * into triangles, all is made of two pieces: a folded, bending leaf and a tapering tube. Shoots,
 * branches and fronds combine these, and the habits place them. The plant being built and the dice
 * are shared by all steps, so one more or one fewer draw changes whatever is drawn later.
 */
#include "content/tool/rooms/Plant.h"

#include <fmt/format.h>
#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <stdexcept>
#include <string>

namespace content {

using glm::vec2, glm::vec3;

namespace {

constexpr vec3 up(0, 1, 0);
// About 137.5 degrees. Turning by it from one leaf or stem to the next spreads any number of them
// evenly, without rows that line up.
constexpr float goldenAngle = 2.39996f;

// Callers copy a form and vary the copy for each leaf. widest must lie between 0 and 1, both
// excluded, because Leaf divides by its logarithm, and fewer than 2 steps give no triangles at
// all.
struct LeafForm {
    float length, width;
    float fold = 0.35f;    ///< how far its halves are raised, in radians
    float droop = 0.6f;    ///< how far it bends down along its length
    float widest = 0.42f;  ///< where, as a share of its length
    int steps = 3;
};

// The counts multiply, so a small change costs much: 11 limbs, 8 branches, 9 twigs and 9 shoots
// make 7128 shoots, and with 9 leaves on each 64152 leaves. At 3 steps a leaf has 8 triangles,
// over half a million together.
struct TreeForm {
    float height;
    float bare;                                  ///< the share of the trunk that has no limbs
    int limbs, branches, twigs, shoots, leaves;  ///< of each that bears them
    float angle;                                 ///< between a branch and what bears it, in radians
    float lift;                                  ///< how far branches turn upwards
    float spread;                                ///< the length of a limb, as a share of the trunk's
};

struct TuftForm {
    int leaves;
    float spread;     ///< of the roots, metres
    float stalk = 0;  ///< the length of what carries each leaf
    int flowers = 0;
};

Plant::Stuff Leaves(const vec3& colour, const vec3& young, float gloss) {
    // What shines through is yellower than what is thrown back.
    return {colour, young, colour * vec3(1.0f, 1.0f, 0.5f), gloss, Plant::Stuff::Pattern::Leaf};
}
// The black third colour means that no light shines through wood.
Plant::Stuff Bark(const vec3& colour) { return {colour, colour * 1.3f, vec3(0), 0, Plant::Stuff::Pattern::Bark}; }

// Gives a unit vector at right angles to direction, turned round it by angle; direction must have
// length 1. Near the vertical it measures from the x axis instead of up, because the cross product
// of two almost parallel vectors is close to zero and cannot be normalized well.
vec3 Aside(const vec3& direction, float angle) {
    const vec3 x = glm::normalize(glm::cross(direction, std::abs(direction.y) < 0.9f ? up : vec3(1, 0, 0)));
    return x * std::cos(angle) + glm::cross(direction, x) * std::sin(angle);
}

// Builds a single plant. A habit first calls Add for its materials, then passes the indices it got
// down to the steps that append vertices and triangles. Done moves the plant out, so a Grower must
// not be used again after that.
class Grower {
public:
    explicit Grower(std::uint32_t seed) : dice(seed) {}

    // Hands out an index, as a reference to a part need not survive the next Add. The index holds
    // until Done, which may remove parts.
    std::size_t Add(const Plant::Stuff& stuff) {
        plant.parts.push_back({stuff});
        return plant.parts.size() - 1;
    }

    /// Its face looks towards `face` as far as its direction lets it.
    void Leaf(std::size_t part, vec3 at, vec3 along, const vec3& face, const LeafForm& form, float age) {
        // Walks from the base to the tip in equal strides and sets down four vertices a row:
        // midrib and edge for the one half, then the same for the other. The midrib is doubled
        // because the two halves are tilted apart and need normals of their own. along must have
        // length 1, or the leaf's length is wrong.
        auto& [stuff, vertices, triangles] = plant.parts[part];
        // If the leaf points straight at face, the cross product is zero; the tiny push along x
        // then still gives a direction to normalize.
        const vec3 side = glm::normalize(glm::cross(along, face) + vec3(1e-5f, 0, 0));
        vec3 normal = glm::cross(side, along);
        // power bends the sine below so that it peaks at widest: for 0.42 it is about 0.8, and
        // 0.42 to that power is 0.5, where the sine of half a turn's share is 1. The droop is
        // shared out over the rows, 0.6 over 3 steps being 0.2 radians each.
        const float bend = form.droop / float(form.steps), power = std::log(0.5f) / std::log(form.widest);
        for (int row = 0; row <= form.steps; ++row) {
            const float share = float(row) / float(form.steps);
            const float half =
                form.width / 2 * std::pow(std::sin(glm::pi<float>() * std::pow(share, power)), 0.8f) + 1e-5f;
            for (const float hand : {-1.0f, 1.0f}) {
                const vec3 out = side * (hand * std::cos(form.fold)) + normal * std::sin(form.fold);
                const vec3 facing = normal * std::cos(form.fold) - side * (hand * std::sin(form.fold));
                vertices.push_back({at, facing, {0, share}, age});
                vertices.push_back({at + out * half, facing, {hand, share}, age});
            }
            for (const std::uint32_t hand : {0u, 2u}) {
                // Points to this half's midrib vertex, and to the same one a row earlier. In row 0
                // the subtraction may wrap round, which does no harm as the conditions below leave
                // that row out.
                const auto here = std::uint32_t(vertices.size() - 4 + hand), before = here - 4;
                // The base and the tip are single points on the midrib, so the first and last
                // strips have one triangle and those between have two. That makes 2 * steps - 2
                // for each half.
                if (row > 1) triangles.push_back({before, before + 1, here});
                if (row > 0 && row < form.steps) triangles.push_back({row > 1 ? before + 1 : before, here + 1, here});
            }
            at += along * (form.length / float(form.steps));
            // The turn of normal needs the direction from before the bend, which the next line
            // overwrites. Turning both by the same angle keeps them at right angles.
            const vec3 before = along;
            along = along * std::cos(bend) - normal * std::sin(bend);
            normal = normal * std::cos(bend) + before * std::sin(bend);
        }
    }

    // Sets a ring of vertices round each point and joins it to the ring before. It needs at least
    // two points, and neighbours must differ, since their difference is normalized. The radius
    // goes from thick to thin by the number of the point, not by distance, and the ends stay open.
    void Tube(std::size_t part, const std::vector<vec3>& points, float thick, float thin, int sides) {
        auto& [stuff, vertices, triangles] = plant.parts[part];
        float along = 0;
        vec3 x = Aside(glm::normalize(points[1] - points[0]), 0);
        for (std::size_t row = 0; row < points.size(); ++row) {
            const vec3 way = glm::normalize(points[std::min(row + 1, points.size() - 1)] - points[row ? row - 1 : 0]);
            // Carries the last ring's x over and only straightens it against the new direction.
            // Choosing a fresh x for each ring could make it jump and twist the tube.
            x = glm::normalize(x - way * glm::dot(x, way));
            const vec3 y = glm::cross(way, x);
            const float share = float(row) / float(points.size() - 1), radius = glm::mix(thick, thin, share);
            if (row > 0) along += glm::distance(points[row], points[row - 1]);
            // Runs to sides inclusive, so the first and last vertex of a ring share a place. Only
            // so can the coordinate round the tube run on to the full girth instead of falling
            // back to 0 within one face.
            for (int side = 0; side <= sides; ++side) {
                const float angle = 2 * glm::pi<float>() * float(side) / float(sides);
                const vec3 out = x * std::cos(angle) + y * std::sin(angle);
                vertices.push_back({points[row] + out * radius, out, {angle * thick, along}, 0});
                if (row == 0 || side == 0) continue;
                // A ring has sides + 1 vertices, so that is the distance to the one below. With 3
                // sides, vertex 5 of a fresh part lies above vertex 1, and the face becomes 0, 1,
                // 5 and 0, 5, 4.
                const auto here = std::uint32_t(vertices.size() - 1), below = here - std::uint32_t(sides) - 1;
                triangles.push_back({below - 1, below, here});
                triangles.push_back({below - 1, here, here - 1});
            }
        }
    }

    /// A thin stem with its leaves all round, the youngest at the tip.
    void Shoot(std::size_t wood, std::size_t leaves, const vec3& from, const vec3& along, float length, int count,
               const LeafForm& form, float youngest = 1) {
        Tube(wood, {from, from + along * length}, 0.0025f, 0.001f, 3);
        const float start = dice.Between(0, 6);
        for (int i = 0; i < count; ++i) {
            // Keeps leaves off both ends of the stem: 9 of them sit from 0.07 to 0.96 of its
            // length.
            const float share = (float(i) + 0.6f) / float(count);
            const vec3 out = Aside(along, start + goldenAngle * float(i));
            // The weight of along grows towards the tip, so lower leaves stand out sideways and
            // upper ones point ahead.
            const vec3 way = glm::normalize(along * glm::mix(0.35f, 1.1f, share) + out + dice.Around() * 0.25f);
            LeafForm own = form;
            own.length *= glm::mix(1.1f, 0.6f, share * share) * dice.Between(0.75f, 1.15f);
            own.width *= glm::mix(1.1f, 0.6f, share * share) * dice.Between(0.85f, 1.1f);
            own.droop *= dice.Between(0.3f, 1.6f);
            Leaf(leaves, from + along * (length * share), way, up + along * 0.5f + dice.Around() * 0.55f, own,
                 glm::clamp(youngest * share * share + dice.Between(-0.15f, 0.2f), 0.0f, 1.0f));
        }
    }

    // Calls itself from the trunk at level 4 down to level 1, whose children are shoots with
    // leaves. level must stay from 1 to 4, as it picks the number of children out of the array
    // below, which is in reverse order: 4 reads limbs, 1 reads shoots.
    void Branch(std::size_t wood, std::size_t leaves, vec3 at, vec3 along, float length, float radius, int level,
                const TreeForm& form, const LeafForm& leaf) {
        const int steps = std::max(3, int(length / 0.35f));
        std::vector<vec3> points{at};
        for (int i = 0; i < steps; ++i) {
            // The lift is divided by the number of steps, so a long branch with many steps turns
            // up about as far as a short one. The trunk gets none.
            along = glm::normalize(along + dice.Around() * 0.17f + up * (level < 4 ? form.lift / float(steps) : 0));
            points.push_back(at += along * (length / float(steps)));
        }
        Tube(wood, points, radius, radius * (level ? 0.5f : 0.4f), level > 2 ? 12 : level > 1 ? 6 : 3);
        const int count = std::array{form.shoots, form.twigs, form.branches, form.limbs}[std::size_t(level - 1)];
        for (int i = 0; i < count; ++i) {
            // Each child falls at random within its own slot of the length, which avoids both
            // regular spacing and large holes. On the trunk the slots begin above the bare part.
            const float share = glm::mix(level == 4 ? form.bare : 0.22f, 1.0f, (float(i) + dice.Roll()) / float(count));
            // The factor keeps place under steps, so that the point after below exists. With 14
            // steps a share of 1 gives 13.986, hence points 13 and 14, the last one.
            const float place = share * float(steps) * 0.999f;
            const auto below = std::size_t(place);
            const vec3 from = glm::mix(points[below], points[below + 1], place - float(below)),
                       ahead = glm::normalize(points[below + 1] - points[below]);
            // Branches stand out less the nearer they are to the tip: the last factor falls from
            // 1.04 at a share of 0.22 to 0.65 at the end.
            const float angle = form.angle * dice.Between(0.7f, 1.25f) * (1.15f - 0.5f * share);
            const vec3 way = glm::normalize(ahead * std::cos(angle) +
                                            Aside(ahead, goldenAngle * float(i) + dice.Roll()) * std::sin(angle));
            const float own = length * dice.Between(0.8f, 1.15f);
            // Children near the base are longer, by 1.25 - 0.55 * share, which gives a crown that
            // narrows upwards. Each level has 0.42 of the radius before it: a trunk of 0.144 m
            // bears limbs of 0.06 m and these branches of 0.025 m.
            if (level > 1)
                Branch(wood, leaves, from, way, own * (level == 4 ? form.spread : 0.52f) * (1.25f - 0.55f * share),
                       radius * 0.42f, level - 1, form, leaf);
            else
                Shoot(wood, leaves, from, way, std::max(leaf.length * 1.3f, own * 0.35f), form.leaves, leaf,
                      dice.Between(0.2f, 1));
        }
    }

    Plant Tree(const TreeForm& form, const LeafForm& leaf, const Plant::Stuff& foliage, const Plant::Stuff& bark) {
        const std::size_t wood = Add(bark), leaves = Add(foliage);
        // The trunk starts 0.1 m under the ground, so its open end stays hidden. It is only 0.62
        // of the height, leaving the rest to the limbs: 8 m gives a trunk of 4.96 m. The height is
        // thus a target, and Done measures the real one.
        Branch(wood, leaves, vec3(0, -0.1f, 0), up, form.height * 0.62f, form.height * 0.018f, 4, form, leaf);
        return Done();
    }

    /// One metre of it, along x.
    Plant Hedge(const LeafForm& form, const Plant::Stuff& foliage) {
        const std::size_t wood = Add(Bark({0.07f, 0.055f, 0.04f})), leaves = Add(foliage);
        constexpr vec3 half(0.5f, 0.98f, 0.38f);
        for (int i = 0; i < 7; ++i) {
            vec3 at(dice.Between(-0.5f, 0.5f), 0, dice.Between(-0.12f, 0.12f));
            std::vector<vec3> points{at};
            for (int step = 0; step < 6; ++step)
                points.push_back(at += vec3(dice.Between(-0.1f, 0.1f), 0.3f, dice.Between(-0.08f, 0.08f)));
            Tube(wood, points, dice.Between(0.012f, 0.025f), 0.006f, 5);
        }
        // So much old wood and shade is within it that no light comes through.
        const std::size_t core = Add({.colour = vec3(0.012f, 0.014f, 0.008f)});
        Tube(core, {vec3(-0.52f, 1, 0), vec3(0.52f, 1, 0)}, 0.9f, 0.9f, 12);
        for (Plant::Vertex& vertex : plant.parts[core].vertices) vertex.position.z *= 0.14f;
        for (int i = 0; i < 4300; ++i) {
            // Of its surface, the top is a sixth.
            vec3 tip(dice.Between(-half.x, half.x), 0, 0), out;
            // The top has 0.76 of the 4.68 square metres that top and two sides make up, or 0.16,
            // so shoots are about equally dense on both.
            if (dice.Roll() < 0.17f) tip.y = 2 * half.y, tip.z = dice.Between(-half.z, half.z), out = up;
            else {
                tip.y = 2 * half.y * std::pow(dice.Roll(), 0.85f);
                out = vec3(0, 0, dice.Roll() < 0.5f ? -1 : 1), tip.z = out.z * half.z;
            }
            // Along x both waves complete whole turns in a metre, two and one, so the surface at
            // one end meets that of the next piece. Other factors of x would show a step at each
            // joint.
            const float wave =
                0.035f * std::sin(tip.x * 6.283f * 2 + tip.y * 5) + 0.03f * std::sin(tip.y * 11 + tip.x * 6.283f);
            // The power gathers shoots near the surface: a roll of 0.5 gives a depth of 0.066 m,
            // not 0.1.
            const float depth = std::pow(dice.Roll(), 1.6f) * 0.2f;
            tip += out * (wave - depth + (dice.Roll() < 0.06f ? dice.Between(0, 0.09f) : 0));
            const vec3 way = glm::normalize(out * 0.8f + up * 0.55f + dice.Around() * 0.75f);
            const float length = dice.Between(0.07f, 0.13f);
            // The shoot is placed back from its tip, so it is the tips that form the clipped face.
            // Those 0.1 m or more inside count as old.
            Shoot(wood, leaves, tip - way * length, way, length, 7, form,
                  std::max(0.0f, 0.9f - depth * 9) * dice.Between(0.3f, 1.1f));
        }
        return Done();
    }

    /// A dome of shoots; some end in a cluster of petals.
    Plant Shrub(const vec3& size, int shoots, const LeafForm& form, const Plant::Stuff& foliage,
                const Plant::Stuff& petals = {}, float flowering = 0) {
        // The petals' part is added even for a shrub without flowers; Done drops it if it stays
        // empty.
        const std::size_t wood = Add(Bark({0.09f, 0.07f, 0.05f})), leaves = Add(foliage), flowers = Add(petals);
        const float lumps = dice.Between(0, 6);
        for (int i = 0; i < 9; ++i) {
            const vec3 way = glm::normalize(vec3(dice.Between(-0.6f, 0.6f), 1, dice.Between(-0.6f, 0.6f)));
            Tube(wood, {vec3(0), way * size.y * 0.4f, way * size.y * 0.75f + up * 0.05f}, 0.014f, 0.005f, 5);
        }
        for (int i = 0; i < shoots; ++i) {
            // Equal bands of height on a sphere have equal areas, so an even draw of the height
            // spreads the shoots evenly instead of crowding them at the top.
            const float high = dice.Between(-0.35f, 1), angle = dice.Between(0, 6.2832f),
                        flat = std::sqrt(1 - high * high);
            const vec3 out(flat * std::cos(angle), high, flat * std::sin(angle));
            // The angle is multiplied by whole numbers, so the bumps close up after a full turn.
            // They change the radius by 0.19 at most, and lumps shifts them from plant to plant.
            const float bump = 1 + 0.12f * std::sin(angle * 3 + lumps) * std::cos(high * 4 + lumps) +
                               0.07f * std::sin(angle * 7 + high * 9);
            const float depth = std::pow(dice.Roll(), 1.5f) * 0.45f;
            // The dome is centred at 0.38 of the height with a radius of 0.62, which together
            // reach size.y at the top; sideways it reaches half of size.x and size.z, before bumps
            // and depth.
            vec3 tip = (out * vec3(0.5f, 0.62f, 0.5f) * (bump - depth) + vec3(0, 0.38f, 0)) * size;
            tip.y = std::max(tip.y, 0.03f);
            const vec3 way = glm::normalize(out + up * 0.5f + dice.Around() * 0.6f);
            const float length = form.length * dice.Between(1.2f, 2.2f);
            Shoot(wood, leaves, tip - way * length, way, length, 8, form, std::max(0.0f, 1 - depth * 3.5f));
            // Only shoots near the surface can flower, as clusters further in would hardly show.
            // Of those, flowering is the share that does.
            if (depth > 0.12f || dice.Roll() > flowering) continue;
            for (int petal = 0; petal < 26; ++petal) {
                const vec3 aside = glm::normalize(dice.Around() + way * 1.1f);
                Leaf(flowers, tip + aside * dice.Between(0.012f, 0.035f), glm::normalize(aside + dice.Around() * 0.8f),
                     way + dice.Around() * 0.6f, {0.022f, 0.016f, 0.2f, 0.5f, 0.5f, 2}, dice.Roll());
            }
        }
        return Done();
    }

    // Bends a stem under its own weight, then sets leaflets on it in pairs. along must have length
    // 1, since the stem grows by it in equal steps.
    void Frond(std::size_t wood, std::size_t leaves, vec3 at, vec3 along, float length, int pairs,
               const LeafForm& leaflet, float weight) {
        constexpr int steps = 14;
        std::vector<vec3> points{at};
        for (int i = 0; i < steps; ++i) {
            const float share = float(i) / steps;
            // The downward pull grows with share, so the frond leaves its base fairly straight and
            // arches more towards the tip.
            along = glm::normalize(along - up * (weight * (0.3f + share) / steps * 2) + dice.Around() * 0.015f);
            points.push_back(at += along * (length / steps));
        }
        Tube(wood, points, length * 0.008f, 0.002f, 5);
        const float age = dice.Between(0, 0.8f);
        for (int i = 0; i < pairs; ++i) {
            // The first 0.16 of the stem stays bare as a stalk.
            const float share = glm::mix(0.16f, 0.995f, float(i) / float(pairs)), place = share * steps;
            const auto below = std::min(std::size_t(place), std::size_t(steps - 1));
            const vec3 from = glm::mix(points[below], points[below + 1], place - float(below)),
                       ahead = glm::normalize(points[below + 1] - points[below]);
            const vec3 side = glm::normalize(glm::cross(ahead, up) + vec3(1e-4f, 0, 0)), top = glm::cross(side, ahead);
            LeafForm own = leaflet;
            // Leaflets are longest a little before the middle, at a share of about 0.46. The range
            // from 0.14 to 0.93 keeps the sine above zero, so neither end shrinks to nothing.
            own.length *=
                std::pow(std::sin(glm::pi<float>() * glm::mix(0.14f, 0.93f, share)), 0.7f) * dice.Between(0.9f, 1.08f);
            own.droop *= dice.Between(0.6f, 1.4f);
            for (const float hand : {-1.0f, 1.0f})
                Leaf(leaves, from,
                     glm::normalize(ahead * glm::mix(0.45f, 1.1f, share) + side * hand +
                                    top * dice.Between(0.1f, 0.4f) + dice.Around() * 0.07f),
                     top + dice.Around() * 0.2f, own, glm::clamp(age + dice.Between(-0.1f, 0.1f), 0.0f, 1.0f));
        }
    }

    Plant Palm(float height, float trunk, int fronds, float length, const LeafForm& leaflet,
               const Plant::Stuff& foliage) {
        const std::size_t wood = Add(Bark({0.20f, 0.17f, 0.13f})), leaves = Add(foliage),
                          stalks = Add({{0.13f, 0.17f, 0.05f}, {0.2f, 0.2f, 0.07f}, vec3(0), 0.5f});
        const float lean = dice.Between(0.03f, 0.12f), towards = dice.Between(0, 6);
        std::vector<vec3> points;
        for (int i = 0; i <= 12; ++i) {
            // The lean grows with the square of the share, so the trunk rises upright and curves
            // off higher up. At most its top is 0.12 of the height to the side, 0.78 m for 6.5 m.
            const float share = float(i) / 12;
            points.push_back(vec3(std::cos(towards), 0, std::sin(towards)) * (lean * height * share * share) +
                             up * (height * share));
        }
        Tube(wood, points, trunk * 1.25f, trunk * 0.85f, 14);
        for (int i = 0; i < fronds; ++i) {
            // The first fronds stand almost upright, at 1.45 radians, and the last hang just below
            // level. Later ones are also fixed slightly lower on the trunk, so the crown opens
            // from the inside out.
            const float share = (float(i) + 0.5f) / float(fronds),
                        rise = glm::mix(1.45f, -0.15f, std::pow(share, 0.8f)) + dice.Between(-0.1f, 0.1f);
            const float angle = goldenAngle * float(i) + dice.Between(-0.2f, 0.2f);
            const vec3 way(std::cos(rise) * std::cos(angle), std::sin(rise), std::cos(rise) * std::sin(angle));
            Frond(stalks, leaves, points.back() - up * (0.12f * share), way,
                  length * dice.Between(0.85f, 1.08f) * (0.75f + 0.25f * std::sin(3 * share)), 62, leaflet, 0.75f);
        }
        return Done();
    }

    /// Many thin stems out of one root, each with some fronds.
    Plant Clump(float height, int stems, const LeafForm& leaflet, const Plant::Stuff& foliage) {
        const std::size_t
            wood = Add({{0.16f, 0.19f, 0.07f}, {0.2f, 0.22f, 0.08f}, vec3(0), 0.4f, Plant::Stuff::Pattern::Bark}),
            leaves = Add(foliage);
        for (int i = 0; i < stems; ++i) {
            // With the golden angle, the square root gives every stem about the same ground: 11
            // stems fill a disc of 0.28 m radius. Stem 0 stands in the middle and, having no root
            // offset, goes straight up.
            const float angle = goldenAngle * float(i), out = 0.09f * std::sqrt(float(i));
            const vec3 root(std::cos(angle) * out, 0, std::sin(angle) * out);
            const float own = height * dice.Between(0.25f, 0.62f);
            const vec3 top = root + vec3(root.x * 1.6f, own, root.z * 1.6f);
            Tube(wood, {root, glm::mix(root, top, 0.5f) + vec3(root.x, 0, root.z) * 0.1f, top}, 0.03f, 0.022f, 8);
            const float start = dice.Between(0, 6);
            for (int frond = 0; frond < 7; ++frond) {
                const float rise = glm::mix(1.42f, 0.45f, float(frond) / 6), turn = start + goldenAngle * float(frond);
                const vec3 way = glm::normalize(
                    vec3(std::cos(rise) * std::cos(turn), std::sin(rise), std::cos(rise) * std::sin(turn)) +
                    root * 0.8f);
                // Stems take up only 0.25 to 0.62 of the height because the fronds add theirs on
                // top. Their stalks go into the same part as the stems.
                Frond(wood, leaves, top, way, height * dice.Between(0.36f, 0.48f), 38, leaflet, 0.85f);
            }
        }
        return Done();
    }

    Plant Bamboo(float height, int stems, const Plant::Stuff& foliage) {
        const std::size_t wood = Add(
                              {{0.17f, 0.2f, 0.06f}, {0.3f, 0.28f, 0.1f}, vec3(0), 0.6f, Plant::Stuff::Pattern::Bark}),
                          leaves = Add(foliage);
        for (int i = 0; i < stems; ++i) {
            const float angle = goldenAngle * float(i), out = 0.1f * std::sqrt(float(i)),
                        own = height * dice.Between(0.65f, 1.05f);
            vec3 at(std::cos(angle) * out, 0, std::sin(angle) * out),
                along = glm::normalize(up + at * 0.35f + dice.Around() * 0.05f);
            // Stem 0 stands at the origin and has no outward direction, so the small push along x
            // helps to keep this from being a zero vector.
            const vec3 lean =
                glm::normalize(vec3(at.x, 0, at.z) + vec3(dice.Around()) * vec3(0.1f, 0, 0.1f) + vec3(1e-3f, 0, 0));
            constexpr int nodes = 22;
            std::vector<vec3> points{at};
            for (int node = 1; node <= nodes; ++node) {
                const float share = float(node) / nodes;
                // The cube keeps the lower half nearly straight, with 0.035 at mid height against
                // 0.28 at the top, where the stem nods outwards.
                along = glm::normalize(along + (lean * 0.9f - up * 0.35f) * (share * share * share * 0.28f));
                points.push_back(at += along * (own / nodes));
                // Twigs start at node 7 of 22. The 16 nodes left bear 4 twigs with 4 shoots of 5
                // leaves, which is 1280 leaves a stem.
                if (share < 0.28f) continue;
                for (int twig = 0; twig < 4; ++twig) {
                    const vec3 way =
                        glm::normalize(along * 0.8f + Aside(along, dice.Between(0, 6.28f)) + dice.Around() * 0.2f);
                    const float length =
                        0.5f * std::sin(glm::pi<float>() * glm::mix(0.2f, 0.85f, share)) * dice.Between(0.6f, 1.2f);
                    const vec3 middle = at + way * length * 0.6f,
                               tip = middle + glm::normalize(way - up * 0.5f) * length * 0.4f;
                    Tube(wood, {at, middle, tip}, 0.003f, 0.001f, 3);
                    for (const vec3& from : {glm::mix(at, middle, 0.5f), middle, glm::mix(middle, tip, 0.5f), tip})
                        Shoot(wood, leaves, from, glm::normalize(way - up * 0.35f + dice.Around() * 0.6f), 0.1f, 5,
                              {0.13f, 0.017f, 0.2f, 0.9f, 0.3f, 3}, 0.7f);
                }
            }
            Tube(wood, points, 0.024f, 0.005f, 8);
        }
        return Done();
    }

    /// Long leaves that rise from the ground; some stalks end in a flower.
    Plant Tuft(const TuftForm& form, const LeafForm& leaf, const Plant::Stuff& foliage,
               const Plant::Stuff& petals = {}) {
        const std::size_t wood = Add({foliage.colour * 1.2f, foliage.colour * 1.5f, vec3(0), 0.4f}),
                          leaves = Add(foliage), bracts = Add(petals);
        // Flowers are counted on after the leaves, so they continue the same spiral. Their share
        // passes 1, hence the limit where the direction is chosen.
        for (int i = 0; i < form.leaves + form.flowers; ++i) {
            const float share = (float(i) + 0.5f) / float(form.leaves), angle = goldenAngle * float(i),
                        out = form.spread * std::sqrt(dice.Roll());
            const vec3 from(std::cos(angle * 1.7f) * out, 0, std::sin(angle * 1.7f) * out),
                way =
                    glm::normalize(vec3(std::cos(angle), glm::mix(4.5f, 1.3f, std::min(share, 1.0f)), std::sin(angle)) +
                                   dice.Around() * 0.2f);
            const vec3 top = from + way * (form.stalk * dice.Between(0.6f, 1.15f));
            // Without a stalk, top equals from, and Tube would have no direction to normalize.
            if (form.stalk > 0) Tube(wood, {from, top}, 0.02f * leaf.length, 0.008f * leaf.length, 6);
            if (i >= form.leaves) {
                // Seven bracts stacked 0.035 m apart, pointing to either side by turns; the
                // negative droop curves them upwards.
                for (int petal = 0; petal < 7; ++petal)
                    Leaf(bracts, top + up * (0.035f * float(petal)),
                         glm::normalize(vec3(petal % 2 ? 1 : -1, 0.7f, 0) * 0.8f + dice.Around() * 0.2f), up,
                         {0.11f, 0.04f, 0.7f, -0.3f, 0.3f, 4}, 0.5f);
                continue;
            }
            LeafForm own = leaf;
            own.length *= dice.Between(0.7f, 1.15f), own.droop *= dice.Between(0.5f, 1.4f);
            Leaf(leaves, top, way, up - way * 0.3f + vec3(dice.Around()) * 0.25f, own, dice.Roll());
        }
        return Done();
    }

    /// Half a metre square of mown grass.
    Plant Turf(int blades) {
        const std::size_t grass = Add({{0.075f, 0.125f, 0.028f},
                                       {0.17f, 0.19f, 0.065f},
                                       {0.07f, 0.13f, 0.018f},
                                       0.25f,
                                       Plant::Stuff::Pattern::Turf});
        auto& [stuff, vertices, triangles] = plant.parts[grass];
        for (int i = 0; i < blades; ++i) {
            const vec3 root(dice.Between(-0.25f, 0.25f), -0.004f, dice.Between(-0.25f, 0.25f));
            const float angle = dice.Between(0, 6.2832f), length = dice.Between(0.022f, 0.055f),
                        wide = dice.Between(0.0015f, 0.0028f);
            const vec3 lean(std::cos(angle), 0, std::sin(angle)), side(-lean.z, 0, lean.x);
            const vec3 knee = root + glm::normalize(up + lean * dice.Between(0.1f, 0.7f)) * (length * 0.55f),
                       tip = knee + glm::normalize(up * dice.Between(-0.1f, 0.9f) + lean) * (length * 0.5f);
            // One mostly upward normal serves the whole blade, so a lawn is lit as a surface and
            // not as thousands of separate slivers.
            const vec3 normal = glm::normalize(up * 1.2f - lean * 0.5f);
            const float age = dice.Roll() < 0.1f ? 1 : dice.Between(0, 0.55f);
            const auto first = std::uint32_t(vertices.size());
            // Two vertices at the root, two at the knee and one at the tip give three triangles.
            // At 9000 blades that is 45000 vertices and 27000 triangles.
            for (const vec3& at : {root - side * wide, root + side * wide, knee - side * wide, knee + side * wide, tip})
                vertices.push_back({at, normal, {0, 0}, age});
            for (const Plant::Triangle& each : {Plant::Triangle{0, 1, 2}, {1, 3, 2}, {2, 3, 4}})
                triangles.push_back({first + each[0], first + each[1], first + each[2]});
        }
        return Done();
    }

private:
    // Removes parts that got no triangles, after which indices from Add may no longer fit. The
    // height is that of the highest vertex and is never below 0. A member is not moved by a plain
    // return, so the move is written out to avoid copying the whole mesh.
    Plant Done() {
        std::erase_if(plant.parts, [](const Plant::Part& part) { return part.triangles.empty(); });
        plant.height = 0;
        for (const Plant::Part& part : plant.parts)
            for (const Plant::Vertex& vertex : part.vertices) plant.height = std::max(plant.height, vertex.position.y);
        return std::move(plant);
    }

    Plant plant;
    Dice dice;
};

}  // namespace

// Names must match exactly, in lower case. Forms given without field names are read in the order
// of their fields, so reordering TreeForm would silently change every tree.
Plant Plant::Named(std::string_view kind, std::uint32_t seed) {
    Grower grower(seed);
    if (kind == "turf") return grower.Turf(9000);
    if (kind == "hedge")
        return grower.Hedge({.length = 0.052f, .width = 0.026f, .droop = 0.5f, .widest = 0.5f},
                            Leaves({0.045f, 0.090f, 0.022f}, {0.15f, 0.23f, 0.045f}, 0.8f));

    // Trees
    if (kind == "tree")
        return grower.Tree({8, 0.34f, 11, 8, 9, 9, 9, 1.15f, 0.12f, 0.66f},
                           {.length = 0.115f, .width = 0.05f, .fold = 0.3f, .droop = 0.7f, .widest = 0.45f},
                           Leaves({0.050f, 0.095f, 0.024f}, {0.13f, 0.20f, 0.05f}, 0.7f), Bark({0.16f, 0.13f, 0.10f}));
    if (kind == "mango")
        return grower.Tree({7, 0.24f, 12, 8, 8, 8, 10, 1.2f, 0.1f, 0.66f},
                           {.length = 0.17f, .width = 0.045f, .fold = 0.25f, .droop = 1.1f, .widest = 0.5f, .steps = 4},
                           Leaves({0.032f, 0.068f, 0.020f}, {0.13f, 0.13f, 0.04f}, 0.9f), Bark({0.11f, 0.095f, 0.08f}));
    // Its leaves are the smallest of the three trees, so 2 steps are enough: 57024 leaves of 4
    // triangles, fewer than half the triangles of the first tree.
    if (kind == "airy")
        return grower.Tree({6, 0.3f, 9, 8, 8, 9, 11, 0.95f, 0.3f, 0.62f},
                           {.length = 0.06f, .width = 0.028f, .fold = 0.2f, .droop = 0.4f, .widest = 0.5f, .steps = 2},
                           Leaves({0.075f, 0.13f, 0.030f}, {0.17f, 0.25f, 0.055f}, 0.4f), Bark({0.24f, 0.21f, 0.17f}));

    // Palms and what grows like them
    if (kind == "coconut")
        return grower.Palm(6.5f, 0.15f, 24, 3.3f,
                           {.length = 0.75f, .width = 0.05f, .droop = 1.1f, .widest = 0.25f, .steps = 5},
                           Leaves({0.055f, 0.10f, 0.024f}, {0.14f, 0.18f, 0.045f}, 0.8f));
    if (kind == "cycad")
        return grower.Palm(1.7f, 0.08f, 10, 2.1f,
                           {.length = 0.36f, .width = 0.075f, .fold = 0.1f, .widest = 0.4f, .steps = 4},
                           Leaves({0.075f, 0.145f, 0.030f}, {0.14f, 0.22f, 0.045f}, 0.7f));
    if (kind == "areca")
        return grower.Clump(3.6f, 11,
                            {.length = 0.42f, .width = 0.032f, .fold = 0.3f, .droop = 0.7f, .widest = 0.3f, .steps = 4},
                            Leaves({0.065f, 0.125f, 0.028f}, {0.17f, 0.22f, 0.05f}, 0.7f));
    if (kind == "bamboo") return grower.Bamboo(6, 22, Leaves({0.070f, 0.125f, 0.030f}, {0.17f, 0.22f, 0.06f}, 0.4f));

    // Shrubs
    if (kind == "shrub")
        return grower.Shrub({1.3f, 1.1f, 1.3f}, 1500, {.length = 0.075f, .width = 0.034f},
                            Leaves({0.050f, 0.105f, 0.026f}, {0.15f, 0.24f, 0.05f}, 0.7f));
    if (kind == "ixora")
        return grower.Shrub({1.2f, 1, 1.2f}, 1500, {.length = 0.07f, .width = 0.034f},
                            Leaves({0.042f, 0.085f, 0.022f}, {0.12f, 0.17f, 0.04f}, 0.8f),
                            {{0.55f, 0.06f, 0.03f}, {0.62f, 0.14f, 0.05f}, {0.2f, 0.02f, 0.01f}}, 0.35f);
    if (kind == "bougainvillea")
        return grower.Shrub({1.9f, 1.7f, 1.7f}, 2300, {.length = 0.055f, .width = 0.032f},
                            Leaves({0.055f, 0.11f, 0.030f}, {0.14f, 0.22f, 0.05f}, 0.4f),
                            {{0.55f, 0.04f, 0.20f}, {0.62f, 0.12f, 0.30f}, {0.3f, 0.02f, 0.10f}}, 0.6f);

    // Perennials
    if (kind == "heliconia")
        return grower.Tuft({.leaves = 34, .spread = 0.4f, .stalk = 0.6f, .flowers = 7},
                           {.length = 0.75f, .width = 0.19f, .fold = 0.3f, .droop = 0.8f, .steps = 8},
                           Leaves({0.052f, 0.11f, 0.026f}, {0.11f, 0.19f, 0.04f}, 0.8f),
                           {{0.60f, 0.09f, 0.03f}, {0.65f, 0.2f, 0.04f}, {0.2f, 0.03f, 0.01f}, 0.6f});
    // No stalk and no flowers are given, so the leaves spring straight from the ground and the
    // parts for stalks and petals stay empty until Done drops them.
    if (kind == "lily")
        return grower.Tuft({.leaves = 48, .spread = 0.1f},
                           {.length = 0.55f, .width = 0.035f, .fold = 0.3f, .droop = 1.5f, .widest = 0.35f, .steps = 7},
                           Leaves({0.050f, 0.105f, 0.028f}, {0.11f, 0.19f, 0.045f}, 0.7f));
    // Any other name ends here, an empty one too, so a caller gets an exception and not an empty
    // plant.
    throw std::invalid_argument(fmt::format("there is no plant '{}'", kind));
}

}  // namespace content
