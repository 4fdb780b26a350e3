#include "engine/physics/Physics.h"

#include "engine/physics/Collider.h"

namespace engine {

using physics::Beam, physics::Extent, physics::Solid;

namespace {

constinit std::array<LayerMask, 32> contacts{};  ///< by layer: those that it can touch

std::optional<RayHit> Hit(Collider& collider, const Beam& beam, double length) {
    if (!beam.Meets(collider.Around(), length)) return {};
    const auto& pose = collider.Owner().World();
    const glm::dmat3 back = glm::inverse(pose.axes);
    const auto entry = collider.Enter({back * (beam.from - pose.origin), back * beam.along}, length);
    if (!entry) return {};
    const Vector3 point(beam.from + beam.along * entry->distance), normal(glm::normalize(entry->face * back));
    return RayHit{point, normal, float(entry->distance), &collider, &collider.Owner()};
}

/// Those of the object `except` aside.
List<Ref<Collider>> Overlapping(const Solid& place, LayerMask layers, const GameObject* except) {
    const Extent around = place.Around();
    const Collider::Look isInTheWay = [&](const Solid& part) { return place.WayOutOf(part).has_value(); };
    List<Ref<Collider>> found;
    for (Collider* collider : Collider::All()) {
        const GameObject& owner = collider->Owner();
        if (&owner == except || !layers.Has(owner.layer) || !collider->Around().Meets(around)) continue;
        if (collider->AnyPart(place, isInTheWay)) found.push_back(collider);
    }
    return found;
}

}  // namespace

KnownContacts::KnownContacts(LayerMask some, LayerMask others) {
    for (int layer = 0; layer < int(contacts.size()); ++layer) {
        if (some.Has(layer)) contacts[layer] = contacts[layer] | others;
        if (others.Has(layer)) contacts[layer] = contacts[layer] | some;
    }
}

List<RayHit> RaycastAll(const Ray& ray, float length, LayerMask layers) {
    List<RayHit> hits;
    if (!(Length(ray.direction) > 0)) return hits;
    const Beam beam(ray.origin, glm::normalize(glm::dvec3(ray.direction)));
    for (Collider* collider : Collider::All()) {
        if (!layers.Has(collider->Owner().layer)) continue;
        if (const auto hit = Hit(*collider, beam, length))
            hits.insert(std::ranges::upper_bound(hits, hit->distance, {}, &RayHit::distance), *hit);
    }
    return hits;
}

std::optional<RayHit> Raycast(const Ray& ray, float length, LayerMask layers) {
    const auto hits = RaycastAll(ray, length, layers);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

std::optional<RayHit> Raycast(const Ray& ray, float length) { return Raycast(ray, length, LayerMask::All()); }

List<Ref<Collider>> OverlapBox(const Vector3& center, const Vector3& halfSize, const Quaternion& rotation,
                               LayerMask layers) {
    return Overlapping({{-halfSize, halfSize}, center, glm::mat3_cast(rotation)}, layers, nullptr);
}

List<Ref<Collider>> OverlapBox(const BoxCollider& box, LayerMask layers) {
    return Overlapping(box.Place(), layers, &box.Owner());
}

bool IsTouched(const GameObject& object) {
    const LayerMask layers = contacts.at(object.layer);
    return std::ranges::any_of(object.FindAll<BoxCollider>(),
                               [&](const auto& box) { return !OverlapBox(*box, layers).empty(); });
}

Vector3 Walk(const Vector3& from, const Vector3& by, LayerMask layers) {
    constexpr float longestStep = 0.05f;  // so short that he cannot get through a wall
    const Extent body{{-0.2, 0.3, -0.2}, {0.2, 1.7, 0.2}};
    const int steps = 1 + int(Length(by) / longestStep);

    glm::dvec3 at = from;
    const auto place = [&] { return Solid(body, at, glm::dmat3(1)); };
    const Collider::Look stepAside = [&](const Solid& part) {
        if (const auto way = place().WayOutOf(part, true)) at += *way;
        return false;
    };
    for (int step = 0; step < steps; ++step) {
        const glm::dvec3 before = at;
        const bool wasFree = Overlapping(place(), layers, nullptr).empty();
        at += glm::dvec3(by) / double(steps);
        for (const auto& collider : Overlapping(place(), layers, nullptr)) collider->AnyPart(place(), stepAside);
        // In a gap that narrows, one thing pushes him into the other.
        if (wasFree && !Overlapping(place(), layers, nullptr).empty()) return Vector3(before);
    }
    return Vector3(at);
}

}  // namespace engine
