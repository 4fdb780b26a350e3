#pragma once

/// Adds what the scripts that drive the program (engine/ui/Script.h) need of a room. Three steps:
///
///     room HOUSE ROOM [L|R]    waits for the sign-in, opens the room in its first setting, ends when it is furnished
///     design FILE              writes what the room holds
///     furnish FILE             loads what such a file holds
///
/// Three targets: `product:SKU`, `place:X,Y,Z` in metres, and `through:ELEMENT` for one that lets taps through.
void AddRoomSteps();
