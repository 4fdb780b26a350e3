#pragma once
#include "engine/Engine.h"

union SDL_Event;
struct SDL_Window;

namespace engine {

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
    /// A window of this many pixels, which the user may resize. Throws NoDisplay.
    void OpenWindow(const std::string& title, int width, int height);
    /// Draws into memory. On a machine without a screen it starts a hidden one (Xvfb) for itself. Throws NoDisplay.
    /// Where it is open already, only the size changes.
    void OpenOffScreen(int width, int height);
    void Close();
    bool IsOpen() const { return isOpen; }
    SDL_Window* Window() const { return window; }  ///< none off-screen

    int PixelWidth() const { return pixelWidth; }  ///< never below 1
    int PixelHeight() const { return pixelHeight; }
    void Resize(int width, int height);  ///< in pixels; also while it is not open
    /// In layout units: the short side has 1080 where the shape is a phone's, and 1536 where it is a tablet's.
    Vector2 Size() const;
    float PixelsPerUnit() const;
    /// Another number whenever the window has lost its picture: it was opened, resized or uncovered.
    std::uint64_t Exposures() const { return exposures; }

private:
    void Open(void* nativeWindow);
    void TakeSize(int width, int height);
    void TakeEvents();

    SDL_Window* window = nullptr;
    int pixelWidth = 540, pixelHeight = 1080;
    std::uint64_t exposures = 0;
    bool isOpen = false;
    Subscription eachFrame;
};

extern Display display;

}  // namespace engine
