/// How long the program bears a server's silence: the seconds for HttpRequest::longestSilence, all in one table.
///
/// They count from the moment in which a byte could have come. Each one that the other side sends or confirms begins
/// them anew, so a slow line is no silence, and an upload takes as long as it takes.
#pragma once

namespace engine::silence {

// clang-format off
inline constexpr double
    ofDatabase   = 8,    ///< reads, writes, and a stream's first word; what is lost goes out again on a new connection
    ofEvents     = 70,   ///< between two words of a stream, which says something every 30
    ofPacks      = 8,    ///< somebody at a screen waits, and there may be a copy on the device
    ofMapTiles   = 15,
    ofWebApi     = 30,   ///< also sign-in providers and place details; passwords queue for 25
    ofStorage    = 60,
    ofMailServer = 100;
// clang-format on

}  // namespace engine::silence
