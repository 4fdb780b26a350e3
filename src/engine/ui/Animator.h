#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// One value of one element over the time of a state.
struct AnimationTrack {
    std::string element;  ///< a path below the animator; empty: its own
    std::string value;  ///< alpha, x, y (shifts in units), scale, turn (degrees, clockwise), fill (of its image), shown
    List<float> keys;   ///< evenly spread from the start to the end
    float delay = 0;    ///< seconds by which it lags behind the state
    bool eases = true;  ///< between each two keys
    FIELDS(element, value, keys, delay, eases)
};

struct AnimationState {
    std::string name;
    Dictionary<std::string, int> when;  ///< values of parameters; yes is 1
    float seconds = 1;
    bool loops = false;
    List<AnimationTrack> tracks;
    FIELDS(name, when, seconds, loops, tracks)
};

/// What an animator can play: always the last of its states whose parameters all have their values.
class AnimatorController : public Asset {
public:
    List<AnimationState> states;
    MORE_FIELDS(Asset, states)
};

class Animator : public Widget {
public:
    const Shared<AnimatorController>& Controller() const { return controller; }
    void SetController(Shared<AnimatorController> value);  ///< none: its own states play, if it has any

    int GetInteger(const std::string& parameter) const;  ///< 0 until it is set
    void SetInteger(const std::string& parameter, int value) { parameters.Set(parameter, value); }
    void SetBool(const std::string& parameter, bool value) { SetInteger(parameter, value); }

    void OnEnable() override { playing = nullptr; }  ///< begins anew
    void OnUpdate() override;
    MORE_FIELDS(Widget, controller, states, parameters)

private:
    const AnimationState* Wanted() const;
    void Show(const AnimationTrack& track) const;

    Shared<AnimatorController> controller;
    List<AnimationState> states;  ///< for a small animation that needs no pack
    Dictionary<std::string, int> parameters;
    const AnimationState* playing = nullptr;
    double time = 0;  ///< in that state
};

}  // namespace engine
