/// The way through a screen by keys: Tab leads from control to control, and Enter taps the one that is marked.
#pragma once

namespace engine::keyFocus {

/// To the next control that a finger could reach, in the order of the tree; `by` is 1 or -1. A field takes the focus,
/// any other control gets a ring. From nowhere it leads into the first field, if there is one.
void Move(int by);
/// False where no control is marked, or it is out of reach by now.
bool TapMarked();
void Drop();

}  // namespace engine::keyFocus
