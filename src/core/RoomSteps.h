#pragma once

/// Adds a step to the scripts that drive the program (engine/ui/Script.h):
///
///     room HOUSE ROOM [L|R]
///
/// It waits for the sign-in, opens that room in its house's first setting, and ends when the room is furnished.
void AddRoomSteps();
