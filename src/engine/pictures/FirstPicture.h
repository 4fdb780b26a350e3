#pragma once

namespace engine {

/// For a page that still hides the screen cameras: call it once a frame, and take the page away when it says true.
/// Their picture is then whole, in traced light and sharp. Without a display that is at once.
bool PrepareFirstPicture();

}  // namespace engine
