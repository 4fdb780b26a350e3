/// The screen as the product sees it: counted in layout units from its lower left corner, whatever the window is.
#pragma once
#include "engine/Engine.h"

namespace engine {

enum class Orientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

/// Without a window it is a phone held upright, until Resize makes it something else.
class Screen {
public:
    static constexpr float phoneUnits = 1080;   ///< along the short side
    static constexpr float tabletUnits = 1536;  ///< along the short side
    static constexpr float phoneRatio = 1.77f;  ///< long side by short side; what is squarer is a tablet

    Vector2 Size() const { return {float(pixelWidth) / Scale(), float(pixelHeight) / Scale()}; }
    int Width() const { return int(std::lround(Size().x)); }
    int Height() const { return int(std::lround(Size().y)); }
    bool IsTablet() const;
    bool IsSideways() const { return pixelWidth >= pixelHeight; }
    Layout GetLayout() const;
    float Dpi() const;  ///< layout units an inch of the device that the window stands for

    // Only drawing needs these.
    int PixelWidth() const { return pixelWidth; }
    int PixelHeight() const { return pixelHeight; }
    float Scale() const;  ///< pixels a layout unit

    /// In pixels. Loaded scenes take the layout that fits; a size without an area is ignored.
    void Resize(int width, int height);
    Event<> resized;

    /// How it is held now; never AutoRotation.
    Orientation GetOrientation() const;
    /// Turns the screen and holds it so. AutoRotation lets the user turn it again, as far as that is allowed.
    void SetOrientation(Orientation wanted);
    void AllowRotation(Orientation to, bool isAllowed);
    bool IsRotationAllowed(Orientation to) const;
    /// The user turns the device by a quarter. False where that is not allowed.
    bool Turn();

private:
    int pixelWidth = 1080, pixelHeight = 2160;
    Orientation mode = Orientation::AutoRotation;
    std::array<bool, 4> allowed{true, true, true, true};  ///< by Orientation
};

extern Screen screen;

}  // namespace engine
