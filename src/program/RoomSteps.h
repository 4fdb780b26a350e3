#pragma once

/// Adds what the scripts that drive the program (engine/ui/Script.h) need of a room. Two steps:
///
///     room HOUSE ROOM [L|R]    waits for the sign-in, opens the room in its first setting, ends when it is furnished
///     design FILE              writes what the room holds
///
/// And two targets: `product:SKU`, and `place:X,Y,Z` in metres.
void AddRoomSteps();
