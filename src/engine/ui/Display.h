#pragma once
#include "engine/Engine.h"

namespace engine {

struct DisplaySettings {
    std::string title;
    int width = 0, height = 0;  ///< pixels; 0: a phone held upright that fits the desktop
};

/// The window with the user interface in it, and mouse, fingers and keys from it. Make one before the first frame and keep it
/// until the loop ends; closing the window ends the loop. Without one, everything but drawing still works.
class Display {
public:
    explicit Display(const DisplaySettings& settings);  ///< throws with a clear message where there is no display
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    static Display* Current();  ///< none without a window
    /// What the window shows now, as a PNG file.
    void SavePicture(const std::string& file);
    int FramesDrawn() const;

private:
    class Workings;
    std::unique_ptr<Workings> workings;
};

}  // namespace engine
