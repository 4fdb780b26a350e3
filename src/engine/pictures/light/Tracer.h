#pragma once
#include "engine/pictures/light/Daylight.h"

#include <functional>
#include <span>

struct RTCSceneTy;

namespace engine {

/// How many rays each sample sends.
struct RayCount {
    int toOpening;  ///< to each of them
    int around;
};

/// Finds by rays what light reaches the samples of some bodies. Each pass adds one more bounce: a ray brings back what
/// the place that it hits had received in the pass before. One thread uses it at a time; a pass runs on all cores.
class Tracer {
public:
    Tracer();
    ~Tracer();

    /// What a change has made wrong.
    struct Change {
        std::vector<std::uint64_t> bodies;  ///< new, or at another place
        std::vector<Extent> places;         ///< where something that stops light came or went
        bool touchesAll = false;            ///< light gets everywhere a little differently

        float ShareAt(const glm::vec3& point) const;
    };
    /// Takes over the present state. Bodies that it knows keep their light; new ones begin with a guess. A piece of
    /// furniture that has moved counts as carried: nothing is in its shade until it is put down. It moves on while its
    /// light is worked out, and would leave a trail of shade behind.
    Change Set(std::vector<Body> bodies, Daylight day);
    bool CarriesAny() const;
    Change PutDown();

    static constexpr float reachOfShade = 0.7f;  ///< metres around a changed place that Mend renews

    /// Takes the shade away from the changed places at once and without rays, roughly. Says which bodies are lighter.
    std::vector<std::uint64_t> Lighten(const Change& change);

    using Stop = std::function<bool()>;
    /// Renews the light of the changed bodies, and of what is near the changed places. Says which bodies have other
    /// light now.
    std::vector<std::uint64_t> Mend(const Change& change, RayCount rays);
    /// Renews only the light that bodies throw on each other. False where it was stopped, and then nothing has changed.
    bool Bounce(RayCount rays, const Stop& stop = {});
    /// Renews the light of all.
    bool Gather(RayCount rays, const Stop& stop = {});

    /// By vertex.
    std::vector<PointLight> LightOf(std::uint64_t body) const;
    std::vector<glm::vec3> SunOn(std::uint64_t body) const;
    /// On a small face anywhere; none outside the room. `seed` turns the rays. Several threads may ask at once.
    std::optional<glm::vec3> Arriving(const glm::vec3& position, const glm::vec3& normal, RayCount rays,
                                      std::uint32_t seed) const;
    /// How bright it is in one direction. Several threads may ask at once.
    glm::vec3 Seen(const glm::vec3& origin, const glm::vec3& direction) const;

private:
    struct Lit;
    struct Found;
    struct Hit;
    struct Job;

    const Lit& LitOf(std::uint64_t body) const;
    void Place(Lit& lit) const;
    void BuildScenes();
    bool Run(std::vector<Job>& jobs, RayCount rays, bool isShown, const Stop& stop);
    void TakeOver(Job& job, RayCount rays, bool isShown) const;
    static std::vector<glm::mat2x4> Smoothed(const Job& job, const std::vector<float>& trusted, RayCount rays);
    Found Trace(RTCSceneTy* among, const glm::vec3& position, const glm::vec3& normal, const Coat& coat, RayCount rays,
                std::uint32_t seed) const;
    void AddFromOpenings(RTCSceneTy* among, Found& found, const glm::vec3& origin, const glm::vec3& normal, int rays,
                         const glm::vec2& shift) const;
    void AddFromAround(RTCSceneTy* among, Found& found, const glm::vec3& origin, const glm::vec3& normal, int rays,
                       const glm::vec2& shift) const;
    std::optional<Hit> Cast(RTCSceneTy* among, const glm::vec3& origin, const glm::vec3& direction) const;

    Daylight day;
    std::vector<std::unique_ptr<Lit>> all;  ///< in the order of the scenes' instances
    std::shared_ptr<RTCSceneTy> scene;
    std::shared_ptr<RTCSceneTy> standing;  ///< without what is carried
};

}  // namespace engine
