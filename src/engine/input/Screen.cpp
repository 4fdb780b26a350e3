#include "engine/input/Screen.h"

#include "engine/pictures/Display.h"
#include "engine/ui/Element.h"

namespace engine {

Screen screen;

static constexpr float phoneUnits = 1080;  ///< along the short side
static constexpr float phoneDpi = 420, tabletDpi = 264;

static bool IsWindowSideways() { return display.WindowWidth() >= display.WindowHeight(); }

Vector2 Screen::Size() const { return display.Size(); }

bool Screen::IsTablet() const { return std::min(Size().x, Size().y) > phoneUnits + 1; }

Layout Screen::GetLayout() const {
    if (IsTablet()) return IsSideways() ? Layout::TabletSideways : Layout::TabletUpright;
    return IsSideways() ? Layout::PhoneSideways : Layout::PhoneUpright;
}

float Screen::Dpi() const { return IsTablet() ? tabletDpi : phoneDpi; }

void Screen::Resize(int width, int height) {
    if (width <= 0 || height <= 0) return;
    display.Resize(width, height);
    hasNewRules = false;
    FollowDisplay();
}

void Screen::FollowDisplay() {
    if (std::exchange(hasNewRules, false)) FollowWindow();
    if (std::exchange(followed, Size()) == Size()) return;
    Element::ChangedEverywhere();
    SetLayout(GetLayout());
}

Orientation Screen::GetOrientation() const {
    if (IsSideways()) return mode == Orientation::LandscapeRight ? mode : Orientation::LandscapeLeft;
    return mode == Orientation::PortraitUpsideDown ? mode : Orientation::Portrait;
}

void Screen::SetOrientation(Orientation wanted) {
    mode = wanted;
    hasNewRules = true;
    if (wanted != Orientation::AutoRotation) FollowDisplay();
}

void Screen::AllowRotation(Orientation to, bool isAllowed) {
    allowed.at(size_t(to)) = isAllowed;
    hasNewRules = true;
}

bool Screen::IsRotationAllowed(Orientation to) const { return allowed.at(size_t(to)); }

bool Screen::MayStand(bool sideways) const {
    using enum Orientation;
    const auto may = [&](Orientation way) { return mode == AutoRotation ? IsRotationAllowed(way) : mode == way; };
    return sideways ? may(LandscapeLeft) || may(LandscapeRight) : may(Portrait) || may(PortraitUpsideDown);
}

void Screen::FollowWindow() {
    const bool way = IsWindowSideways();
    if (!isHeld && (MayStand(way) || MayStand(!way))) display.SetCrosswise(!MayStand(way));
}

bool Screen::Turn() {
    if (!MayStand(!IsWindowSideways())) return false;
    display.TurnWindow();
    FollowDisplay();
    return true;
}

}  // namespace engine
