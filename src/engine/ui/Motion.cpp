/*
 * Runs animations as coroutines that show one step per frame, with at most one live per owner and
 * value name. Starting another flags the older one in the shared list, and that one ends itself
 * when it next resumes.
 */
#include "engine/ui/Motion.h"

#include <list>

namespace engine {
namespace {

struct Running {
    Ref<Object> owner;
    std::string value;
    bool isStopped = false;
};

/// Never destroyed: animations that are still waiting when the program ends take themselves out.
std::list<Running>& running = *new std::list<Running>;
bool areSkipped = false;

}  // namespace

bool AreTransitionsSkipped() { return areSkipped; }
void SkipTransitions(bool skip) { areSkipped = skip; }
double TransitionTime() { return areSkipped ? 0 : .2; }

// Halfway, Out has reached .875, while InOut and the plain course are at .5.
float Eased(Ease ease, float part) {
    if (ease == Ease::Out) return 1 - (1 - part) * (1 - part) * (1 - part);
    return ease == Ease::InOut ? part * part * (3 - 2 * part) : part;
}

// The older run must be stopped before this one is listed, or it would stop itself. With 0 seconds
// the loop is skipped and the end state shows at once.
Task<bool> Animate(Ref<Object> owner, std::string value, double seconds, std::function<void(float)> show, Ease ease) {
    StopAnimation(owner, value);
    const auto own = running.insert(running.end(), {owner, std::move(value)});
    const Finally leave{[own] { running.erase(own); }};
    for (double passed = 0; passed < seconds; passed += DeltaTime()) {
        show(Eased(ease, float(passed / seconds)));
        co_await NextFrame();
        // Checked before the next `show`, whose callback may hold a reference to the owner.
        if (own->isStopped || !owner) co_return false;
    }
    show(1);
    co_return true;
}

void StopAnimation(Ref<Object> owner, const std::string& value) {
    for (Running& each : running)
        if (each.owner == owner && each.value == value) each.isStopped = true;
}

bool IsAnimating() { return !running.empty(); }

void AnimateColor(Graphic& graphic, Color to, double seconds) {
    Start(Animate(&graphic, "color", seconds,
                  [&graphic, from = graphic.GetColor(), to](float part) { graphic.SetColor(Lerp(from, to, part)); }));
}

void AnimateAnchoredX(Element& element, float to, double seconds) {
    const float from = element.Place().anchoredPosition.x;
    Start(Animate(&element, "anchored x", seconds, [&element, from, to](float part) {
        // The y is read afresh at each step, so other code may move it meanwhile.
        element.SetAnchoredPosition({std::lerp(from, to, part), element.Place().anchoredPosition.y});
    }));
}

}  // namespace engine
