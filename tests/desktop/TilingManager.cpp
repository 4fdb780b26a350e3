#include "tests/desktop/TilingManager.h"

#include <X11/Xlib.h>

namespace test {

/// Wishes come to whoever asks for them, and this one does nothing with them.
TilingManager::TilingManager() : connection(XOpenDisplay(nullptr), [](void* to) { XCloseDisplay((Display*)to); }) {
    auto* const display = static_cast<Display*>(connection.get());
    XSelectInput(display, DefaultRootWindow(display), SubstructureRedirectMask);
    XSync(display, False);
}

}  // namespace test
