#pragma once
#include "engine/pictures/light/Reflections.h"
#include "engine/pictures/light/Tracer.h"

#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

namespace engine {

/// Keeps the light of a set of bodies up to date on threads of low priority. No call but Reach waits for it.
class LightWorker {
public:
    /// How far the light has come since the last change.
    enum class Progress {
        Stale,
        Carried,   ///< furniture is on the move: it has rough new light, and its shade is nowhere
        Mended,    ///< what changed and its surroundings have rough new light
        Settled,   ///< everything has new light; here it stops by itself
        Finished,  ///< with many more rays; only when somebody waits for it
    };
    struct Order {
        std::vector<Body> bodies;
        Daylight day;
        std::optional<glm::vec3> reflectionPoint;  ///< none: only the sky is mirrored
        float brightestReflection = Reflections::brightest;

        bool operator==(const Order&) const = default;
    };
    struct Results {
        std::map<std::uint64_t, std::vector<PointLight>> light;  ///< by body, then by vertex
        std::optional<Reflections> reflections;
        std::vector<Extent> around;  ///< the new light lies within these,
        bool isEverywhere = false;   ///< unless this is set
    };

    LightWorker();
    ~LightWorker();

    void Set(Order order);
    /// What has come since the last call.
    Results Take();
    /// True when it has nothing to do and all results were taken.
    bool IsIdle();
    bool HasReached(Progress wanted);
    /// Returns when the light has come so far.
    void Reach(Progress wanted);
    /// While it is paused it begins nothing, and leaves the cores to others.
    void SetPaused(bool isPaused);

private:
    void Work();
    bool HasWork() const { return waiting || progress < Progress::Settled; }
    void Step(std::unique_lock<std::mutex>& lock, Progress goal);
    /// One step towards the goal. Says how far the light is after it.
    Progress Advance(std::optional<Order> order, Progress from, Progress to, Results& made);
    void AddReflections(Results& made) const;
    void AddLightOf(const std::vector<std::uint64_t>& bodies, Results& made) const;
    void HandOver(Results made);

    // These belong to whoever is stepping.
    Tracer tracer;
    Order current;

    std::mutex mutex;  ///< guards what follows
    std::condition_variable changed;
    std::optional<Order> waiting;
    Results results;
    Progress progress = Progress::Finished;
    bool isStepping = false, isTakenOver = false, isQuitting = false;
    std::atomic<bool> shallStop = false;  ///< the pass that is running is of no more use

    std::thread thread;
};

}  // namespace engine
