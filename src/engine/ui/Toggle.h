#pragma once
#include "engine/ui/Button.h"

namespace engine {

class ToggleGroup;

/// On or off, with a look for each. Reports when its state changes, by code too.
class Toggle : public Control, public IPressHandler, public ITapHandler {
public:
    Ref<Element> on, off;    ///< the looks; either may be missing
    Ref<ToggleGroup> group;  ///< none: that of its parent, if the parent has one
    Action changed;          ///< gets the new state
    Action chosen;           ///< when it goes on
    Event<bool> valueChanged;

    bool IsOn() const { return isOn; }
    void SetOn(bool value);
    void SetOnSilently(bool value);  ///< reports nothing and leaves its group alone

    void OnPointerDown(const PointerEvent&) override { ShowPressed(true); }
    void OnPointerUp(const PointerEvent&) override { ShowPressed(false); }
    void OnTap(const PointerEvent& event) override;
    void OnCreate() override { SetOnSilently(isOn); }
    MORE_FIELDS(Control, isOn, on, off, group, changed, chosen)
    OPERATIONS(Control, SetOn)

private:
    friend class ToggleGroup;
    Ref<ToggleGroup> ItsGroup() const;
    bool isOn = false;
};

/// Of its toggles at most one is on.
class ToggleGroup : public Component {
public:
    bool allowsNone = false;  ///< a tap may switch off the one that is on

    List<Ref<Toggle>> Toggles() const;
    Ref<Toggle> Chosen() const;
    MORE_FIELDS(Component, allowsNone)
};

}  // namespace engine
