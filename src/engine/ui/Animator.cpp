#include "engine/ui/Animator.h"

#include "engine/ui/Image.h"
#include "engine/ui/Motion.h"

namespace engine {
namespace {

const Known<Animator> knownAnimator;
const KnownAsset<AnimatorController> knownController;

float ValueAt(const AnimationTrack& track, const AnimationState& state, double time) {
    const double turns = state.seconds > 0 ? (time - track.delay) / state.seconds : 1;
    const double part = state.loops ? turns - std::floor(turns) : std::clamp(turns, 0.0, 1.0);
    const double place = part * double(track.keys.size() - 1);
    const auto before = size_t(place), after = std::min(before + 1, track.keys.size() - 1);
    return std::lerp(track.keys[before], track.keys[after],
                     Eased(track.eases ? Ease::InOut : Ease::Linear, float(place - double(before))));
}

}  // namespace

void Animator::SetController(Shared<AnimatorController> value) {
    controller = std::move(value);
    playing = nullptr;
}

int Animator::GetInteger(const std::string& parameter) const {
    const int* value = parameters.Find(parameter);
    return value ? *value : 0;
}

const AnimationState* Animator::Wanted() const {
    const AnimationState* wanted = nullptr;
    for (const AnimationState& state : controller ? controller->states : states) {
        bool holds = true;
        for (const auto& [parameter, value] : state.when) holds = holds && GetInteger(parameter) == value;
        if (holds) wanted = &state;
    }
    return wanted;
}

void Animator::OnUpdate() {
    const AnimationState* wanted = Wanted();
    time = std::exchange(playing, wanted) == wanted ? time + DeltaTime() : 0;
    if (!playing) return;
    for (const AnimationTrack& track : playing->tracks) Show(track);
}

/// A track for an element that is not there does nothing: controllers come in packs of their own.
void Animator::Show(const AnimationTrack& track) const {
    Element* element = track.element.empty() ? &On() : On().FindElement(track.element);
    if (!element || track.keys.empty()) return;
    const float value = ValueAt(track, *playing, time);
    if (track.value == "alpha") element->SetAlpha(value);
    if (track.value == "x") element->SetShift({value, element->Shift().y});
    if (track.value == "y") element->SetShift({element->Shift().x, value});
    if (track.value == "scale") element->SetLocalScale({value, value, 1});
    if (track.value == "turn") element->SetLocalEulerAngles({0, 0, -value});
    if (track.value == "shown") element->SetActive(value >= .5f);
    if (track.value == "fill")
        if (const Ref<Image> image = element->Find<Image>()) image->SetFillAmount(value);
}

}  // namespace engine
