#include "engine/input/Screen.h"

#include "engine/pictures/Display.h"
#include "engine/ui/Element.h"

namespace engine {

Screen screen;

static constexpr float phoneUnits = 1080;  ///< along the short side
static constexpr float phoneDpi = 420, tabletDpi = 264;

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
    FollowDisplay();
}

void Screen::FollowDisplay() {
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
    const bool wantsSideways = wanted == Orientation::LandscapeLeft || wanted == Orientation::LandscapeRight;
    if (wanted != Orientation::AutoRotation && wantsSideways != IsSideways() && !isHeld) SwapSides();
}

void Screen::AllowRotation(Orientation to, bool isAllowed) { allowed.at(size_t(to)) = isAllowed; }

bool Screen::IsRotationAllowed(Orientation to) const { return allowed.at(size_t(to)); }

bool Screen::Turn() {
    using enum Orientation;
    const auto either = [&](Orientation one, Orientation other) {
        return IsRotationAllowed(one) || IsRotationAllowed(other);
    };
    const bool mayTurn = mode == AutoRotation &&
                         (IsSideways() ? either(Portrait, PortraitUpsideDown) : either(LandscapeLeft, LandscapeRight));
    if (mayTurn) SwapSides();
    return mayTurn;
}

void Screen::SwapSides() { Resize(display.PixelHeight(), display.PixelWidth()); }

}  // namespace engine
