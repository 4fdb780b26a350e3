#include "engine/pictures/light/LightWorker.h"

#include "engine/Engine.h"

#include <sys/resource.h>
#include <unistd.h>

namespace engine {
namespace {

constexpr RayCount firstRays{8, 16}, mendingRays{12, 24}, bouncingRays{4, 10}, settlingRays{40, 112},
    finishingRays{128, 448};
constexpr auto quietBeforePuttingDown = std::chrono::milliseconds(150),
               quietBeforeSettling = std::chrono::milliseconds(300);

std::vector<Extent> SurroundingsOf(const Tracer::Change& change, const std::vector<Body>& bodies) {
    std::vector<Extent> around;
    for (const Extent& place : change.places)
        around.push_back({place.low - Tracer::reachOfShade, place.high + Tracer::reachOfShade});
    for (const Body& body : bodies)
        if (std::ranges::count(change.bodies, body.id) > 0) around.push_back(body.Bounds());
    return around;
}

}  // namespace

LightWorker::LightWorker() : thread([this] { Work(); }) {}

LightWorker::~LightWorker() {
    {
        const std::lock_guard lock(mutex);
        isQuitting = shallStop = true;
    }
    changed.notify_all();
    thread.join();
}

void LightWorker::Set(Order order) {
    const std::lock_guard lock(mutex);
    waiting = std::move(order);
    shallStop = true;
    changed.notify_all();
}

LightWorker::Results LightWorker::Take() {
    const std::lock_guard lock(mutex);
    return std::exchange(results, {});
}

bool LightWorker::IsIdle() {
    const std::lock_guard lock(mutex);
    return !HasWork() && results.light.empty() && !results.reflections;
}

bool LightWorker::HasReached(Progress wanted) {
    const std::lock_guard lock(mutex);
    return !waiting && progress >= wanted;
}

void LightWorker::Reach(Progress wanted) {
    std::unique_lock lock(mutex);
    if (!waiting && progress >= wanted) return;
    // The caller does it itself: threads of low priority could keep it waiting for long on a busy machine.
    isTakenOver = shallStop = true;
    changed.wait(lock, [&] { return !isStepping; });
    while (waiting || progress < wanted) Step(lock, wanted);
    isTakenOver = false;
    changed.notify_all();
}

void LightWorker::SetPaused(bool isPaused) {
    const std::lock_guard lock(mutex);
    isTakenOver = isPaused;
    if (isPaused) shallStop = true;
    changed.notify_all();
}

void LightWorker::Work() {
    setpriority(PRIO_PROCESS, id_t(gettid()),
                getpriority(PRIO_PROCESS, 0) + 5);  // its helpers too: drawing comes first
    std::unique_lock lock(mutex);
    const auto mayWork = [&] { return HasWork() && !isTakenOver; };
    while (true) {
        changed.wait(lock, [&] { return isQuitting || mayWork(); });
        // For a piece on the move the long pass would only be begun and dropped again and again.
        changed.wait_for(lock, progress == Progress::Carried ? quietBeforePuttingDown : quietBeforeSettling,
                         [&] { return isQuitting || waiting; });
        if (isQuitting) return;
        if (mayWork()) Step(lock, Progress::Settled);
    }
}

void LightWorker::Step(std::unique_lock<std::mutex>& lock, Progress goal) {
    auto order = std::exchange(waiting, {});
    const Progress from = progress;
    if (order) progress = Progress::Stale;
    isStepping = true;
    shallStop = false;
    lock.unlock();
    Results made;
    Progress reached = Progress::Finished;  // after an error it is not tried again and again
    try {
        reached = Advance(std::move(order), from, goal, made);
    } catch (const std::exception& error) {
        Post([text = std::string(error.what())] { LogError("The light could not be worked out: {}", text); });
    }
    HandOver(std::move(made));
    lock.lock();
    isStepping = false;
    progress = reached;
    changed.notify_all();
}

void LightWorker::HandOver(Results made) {
    const std::lock_guard lock(mutex);
    for (auto& [body, light] : made.light) results.light[body] = std::move(light);
    if (made.reflections) results.reflections = std::move(made.reflections);
    results.around.insert(results.around.end(), made.around.begin(), made.around.end());
    results.isEverywhere |= made.isEverywhere;
}

LightWorker::Progress LightWorker::Advance(std::optional<Order> order, Progress from, Progress to, Results& made) {
    if (order) {
        const bool areReflectionsWrong = order->day != current.day ||
                                         order->reflectionPoint != current.reflectionPoint ||
                                         order->brightestReflection != current.brightestReflection;
        current = std::move(*order);
        const Tracer::Change change = tracer.Set(current.bodies, current.day);
        made.around = SurroundingsOf(change, current.bodies);
        if (tracer.CarriesAny() && !change.places.empty()) {
            Results lighter;
            lighter.around = made.around;
            AddLightOf(tracer.Lighten(change), lighter);
            HandOver(std::move(lighter));
        }
        // A room that is new waits behind the loading page for this pass.
        AddLightOf(tracer.Mend(change, change.bodies.size() == current.bodies.size() ? firstRays : mendingRays), made);
        if (areReflectionsWrong) AddReflections(made);
        if (!change.touchesAll && change.bodies.empty()) return from;
        return tracer.CarriesAny() ? Progress::Carried : Progress::Mended;
    }
    if (from == Progress::Carried) {
        const Tracer::Change change = tracer.PutDown();
        made.around = SurroundingsOf(change, current.bodies);
        AddLightOf(tracer.Mend(change, mendingRays), made);
        return Progress::Mended;
    }

    const Tracer::Stop stop = [this] { return shallStop.load(); };
    const bool isFinal = to == Progress::Finished;
    for (int bounce = 0; bounce < (isFinal ? 3 : 1); ++bounce)
        if (!tracer.Bounce(isFinal ? mendingRays : bouncingRays, stop)) return from;
    if (!tracer.Gather(isFinal ? finishingRays : settlingRays, stop)) return from;
    for (const Body& body : current.bodies) made.light[body.id] = tracer.LightOf(body.id);
    AddReflections(made);
    return to;
}

void LightWorker::AddLightOf(const std::vector<std::uint64_t>& bodies, Results& made) const {
    for (const std::uint64_t body : bodies) made.light[body] = tracer.LightOf(body);
}

void LightWorker::AddReflections(Results& made) const {
    made.isEverywhere = true;
    made.reflections = Reflections::Of([this](const glm::vec3& direction) {
        constexpr float beyondAll = 200;
        const glm::vec3 seen = tracer.Seen(current.reflectionPoint.value_or(direction * beyondAll), direction);
        return glm::min(seen, current.brightestReflection);
    });
}

}  // namespace engine
