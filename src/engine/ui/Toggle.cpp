#include "engine/ui/Toggle.h"

namespace engine {

static const Known<Toggle> knownToggle;
static const Known<ToggleGroup> knownGroup;

Ref<ToggleGroup> Toggle::ItsGroup() const {
    if (group || !Owner().Parent()) return group;
    return Owner().Parent()->Find<ToggleGroup>();
}

void Toggle::SetOnSilently(bool value) {
    isOn = value;
    if (on) on->SetActive(isOn);
    if (off) off->SetActive(!isOn);
}

void Toggle::SetOn(bool value) {
    if (isOn == value) return;
    SetOnSilently(value);
    if (const Ref<ToggleGroup> its = ItsGroup(); its && value)
        for (const Ref<Toggle>& other : its->Toggles())
            if (other && other.Get() != this) other->SetOn(false);
    changed.Start(Owner(), value);
    if (value) chosen.Start(Owner());
    valueChanged(value);
}

void Toggle::OnTap(const PointerEvent&) {
    const Ref<ToggleGroup> its = ItsGroup();
    SetOn(!isOn || (its && !its->allowsNone));
}

List<Ref<Toggle>> ToggleGroup::Toggles() const {
    List<Ref<Toggle>> toggles = world.FindAll<Toggle>(Hidden::Include);
    std::erase_if(toggles, [this](const Ref<Toggle>& toggle) { return toggle->ItsGroup().Get() != this; });
    return toggles;
}

Ref<Toggle> ToggleGroup::Chosen() const {
    for (const Ref<Toggle>& toggle : Toggles())
        if (toggle->IsOn()) return toggle;
    return nullptr;
}

}  // namespace engine
