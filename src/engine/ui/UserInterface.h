#pragma once
#include "engine/pictures/Picture.h"

namespace engine {

class Compositor;

struct WindowSettings {
    std::string title;
    Path icon;                  ///< a picture
    int width = 0, height = 0;  ///< pixels; 0: a phone held upright that fits the desktop
    bool isOffScreen = false;   ///< draws into memory; also on a machine without a screen
};

/// The window with the user interface in it, and mouse, fingers and keys from it. Make one before the first frame and
/// keep it until the loop ends; closing the window ends the loop. Without one, everything but drawing still works.
class UserInterface {
public:
    explicit UserInterface(const WindowSettings& settings);  ///< throws NoDisplay, with a sentence for the user
    ~UserInterface();
    UserInterface(const UserInterface&) = delete;

    static UserInterface* Current();  ///< none without a display
    Picture Capture();                ///< what the window shows now
    void SavePicture(const std::string& file) { files::Write(file, Capture().ToPng()); }
    int FramesDrawn() const;

private:
    std::unique_ptr<Compositor> compositor;
    Subscription drawing, events, closing;
    bool hasOpenedDisplay;
};

}  // namespace engine
