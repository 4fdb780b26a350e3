/// The screen as the product sees it: counted in layout units from its lower left corner, whatever the window is.
#pragma once
#include "engine/Engine.h"
#include "engine/scenes/Layout.h"

namespace engine {

enum class Orientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

/// Without a window it is a phone held upright, until Resize makes it something else.
///
/// The window stands for how the user holds the device, and only the user changes it. Where the screen may not lie that
/// way, it stands crosswise in the window's middle.
class Screen {
public:
    Vector2 Size() const;
    int Width() const { return int(std::lround(Size().x)); }
    int Height() const { return int(std::lround(Size().y)); }
    bool IsTablet() const;
    bool IsSideways() const { return Size().x >= Size().y; }
    Layout GetLayout() const;
    float Dpi() const;  ///< layout units an inch of the device that the window stands for

    /// In pixels, whichever ways are allowed. Loaded scenes take the layout that fits; a size without an area is
    /// ignored.
    void Resize(int width, int height);
    /// Takes over a size that the display was given otherwise. The loop calls it.
    void FollowDisplay();
    /// Lies as the window does if it may, and else crosswise.
    void FollowWindow();

    /// How it is held now; never AutoRotation.
    Orientation GetOrientation() const;
    /// Turns the screen and holds it so. AutoRotation lets the user turn it again, as far as that is allowed.
    void SetOrientation(Orientation wanted);
    void AllowRotation(Orientation to, bool isAllowed);
    bool IsRotationAllowed(Orientation to) const;
    /// The user turns the device by a quarter. False where that is not allowed.
    bool Turn();
    /// While it is held, it fills the window whatever is allowed: for looking at a screen in a chosen layout.
    void Hold(bool value) { isHeld = value; }
    bool IsHeld() const { return isHeld; }

private:
    bool MayStand(bool sideways) const;

    bool isHeld = false;
    bool hasNewRules = false;  ///< followed in the next frame: they are set one by one
    Vector2 followed;          ///< the size that scenes and elements know
    Orientation mode = Orientation::AutoRotation;
    std::array<bool, 4> allowed{true, true, true, true};  ///< by Orientation
};

extern Screen screen;

}  // namespace engine
