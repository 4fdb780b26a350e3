#include "engine/pictures/light/LightWorker.h"

#include "engine/Engine.h"

#include <sys/resource.h>
#include <unistd.h>

namespace engine {
namespace {

constexpr RayCount mendingRays{12, 24}, bouncingRays{4, 10}, settlingRays{40, 112}, finishingRays{128, 448};
constexpr auto quietBeforeSettling = std::chrono::milliseconds(300);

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
    goal = Progress::Settled;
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

void LightWorker::WaitFor(Progress wanted) {
    std::unique_lock lock(mutex);
    goal = std::max(goal, wanted);
    isAwaited = true;
    changed.notify_all();
    changed.wait(lock, [&] { return !waiting && progress >= wanted; });
    isAwaited = false;
}

void LightWorker::Work() {
    setpriority(PRIO_PROCESS, id_t(gettid()),
                getpriority(PRIO_PROCESS, 0) + 8);  // this thread and its helpers; drawing comes first
    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [&] { return isQuitting || HasWork(); });
        // A piece on the move would only have the long pass begun and dropped again and again.
        changed.wait_for(lock, quietBeforeSettling, [&] { return isQuitting || waiting || isAwaited; });
        if (isQuitting) return;

        auto order = std::exchange(waiting, {});
        const Progress from = progress, to = goal;
        if (order) progress = Progress::Stale;
        shallStop = false;
        lock.unlock();
        Results made;
        Progress reached = Progress::Finished;  // after an error nobody is left waiting
        try {
            reached = Advance(std::move(order), from, to, made);
        } catch (const std::exception& error) {
            Post([text = std::string(error.what())] { LogError("The light could not be worked out: {}", text); });
        }
        lock.lock();

        progress = reached;
        for (auto& [body, light] : made.light) results.light[body] = std::move(light);
        if (made.reflections) results.reflections = std::move(made.reflections);
        changed.notify_all();
    }
}

LightWorker::Progress LightWorker::Advance(std::optional<Order> order, Progress from, Progress to, Results& made) {
    if (order) {
        const bool areReflectionsWrong = order->day != current.day ||
                                         order->reflectionPoint != current.reflectionPoint ||
                                         order->brightestReflection != current.brightestReflection;
        current = std::move(*order);
        const Tracer::Change change = tracer.Set(current.bodies, current.day);
        for (const std::uint64_t body : tracer.Mend(change, mendingRays)) made.light[body] = tracer.LightOf(body);
        if (areReflectionsWrong) AddReflections(made);
        return change.touchesAll || !change.bodies.empty() ? Progress::Mended : from;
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

void LightWorker::AddReflections(Results& made) const {
    made.reflections = Reflections::Of([this](const glm::vec3& direction) {
        constexpr float beyondAll = 200;
        const glm::vec3 seen = tracer.Seen(current.reflectionPoint.value_or(direction * beyondAll), direction);
        return glm::min(seen, current.brightestReflection);
    });
}

}  // namespace engine
