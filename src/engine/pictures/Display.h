#pragma once
#include "engine/Engine.h"

union SDL_Event;
struct SDL_Window;

namespace engine {

class Picture;

/// Says in a sentence for the user why nothing can be shown.
struct NoDisplay : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Where pictures go: a window, or memory. Until it is opened it only has a size, and nothing is drawn: so run most
/// tests.
class Display {
public:
    /// Every event of the window, in the input step of the frame. A new size has been taken over by then.
    Event<const SDL_Event&> events;

    /// Whether this machine has a screen that a window could be opened on.
    static bool HasScreen();
    /// Connects the library that opens windows. False where it cannot open any.
    static bool StartVideo();
    /// A window of this many pixels, which the user may resize. Throws NoDisplay.
    void OpenWindow(const std::string& title, int width, int height);
    /// For the desktop's lists of windows. Off-screen it does nothing.
    void SetIcon(Picture icon);
    /// Draws into memory. On a machine without a screen it starts a hidden one (Xvfb) for itself. Throws NoDisplay.
    /// Where it is open already, only the size changes.
    void OpenOffScreen(int width, int height);
    void Hide();  ///< what ends the program may take longer
    void Close();
    bool IsOpen() const { return isOpen; }
    SDL_Window* Window() const { return window; }  ///< none off-screen

    int WindowWidth() const { return windowWidth; }  ///< in pixels, never below 1
    int WindowHeight() const { return windowHeight; }
    std::optional<std::pair<int, int>> PointerInWindow() const;  ///< pixels from its upper left corner, as of now
    /// In pixels; also while it is not open. The screen then fills the window.
    void Resize(int width, int height);
    /// Swaps the window's sides, if the window manager lets it. It stays on its monitor, and is smaller for as long as
    /// it would not fit.
    void TurnWindow();

    /// An upright screen in a sideways window, or the reverse: of the window's shape but no narrower than a phone or,
    /// where the window is no phone's, a tablet. As large as fits, in its middle.
    void SetCrosswise(bool value);
    bool IsCrosswise() const { return isCrosswise; }
    int PixelWidth() const { return pixelWidth; }  ///< of the screen, never below 1
    int PixelHeight() const { return pixelHeight; }
    int PixelsLeft() const { return (windowWidth - pixelWidth) / 2; }  ///< of the window, beside the screen
    int PixelsBelow() const { return (windowHeight - pixelHeight) / 2; }
    /// In layout units: the short side has 1080 where the shape is a phone's, and 1536 where it is a tablet's.
    Vector2 Size() const;
    float PixelsPerUnit() const;
    /// Another number whenever the window has lost its picture: it was opened, resized or uncovered.
    std::uint64_t Exposures() const { return exposures; }

private:
    void Open(void* nativeWindow);
    void TakeSize(int width, int height);
    void TakeRealSize();
    void TakeEvents();
    void FitScreen();
    bool IsPhone() const;  ///< by the window's shape

    SDL_Window* window = nullptr;
    int windowWidth = 540, windowHeight = 1080;
    int pixelWidth = windowWidth, pixelHeight = windowHeight;
    int chosenLength = windowHeight;  ///< of the window's longer side, before turning made it smaller
    std::uint64_t exposures = 0;
    bool isOpen = false, isCrosswise = false;
    Subscription eachFrame;
};

extern Display display;

}  // namespace engine
