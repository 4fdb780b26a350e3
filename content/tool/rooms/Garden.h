#pragma once
#include "content/tool/Entry.h"
#include "content/tool/Recipe.h"
#include "engine/Engine.h"

namespace content {

class Build;
struct RoomShell;

/// What the windows look out on, as content/rooms/garden.yaml describes it. The house stands at its origin.
/// Its plants have far too many triangles for a room that is walked through, so rooms get a picture of them.
class Garden {
public:
    static constexpr float radius = 11;  ///< metres from the middle of the room to what is seen: no room may be larger
    static constexpr int storeys = 2;    ///< from which it is drawn; those above have the view of the highest

    /// `content` is the content folder.
    explicit Garden(const engine::Path& content);

    /// One object with one mesh: the picture all round as seen from that storey (0 is the ground floor), on the ground
    /// and on a wall round it. Only for makers.
    std::unique_ptr<engine::GameObject> Backdrop(const Build& build, int storey) const;

    /// The views from outside leave the garden out. For them this gives each window a picture of it. Only for makers.
    void Glaze(RoomShell& shell, const Build& build) const;

    Recipe RecipeOf() const;

private:
    /// A JPEG of the band round the horizon.
    engine::Bytes Panorama(int storey) const;
    engine::Bytes KeptPanorama(const Build& build, int storey) const;

    Entry file;
};

}  // namespace content
