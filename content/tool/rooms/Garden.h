#pragma once
#include "content/tool/Recipe.h"
#include "content/tool/catalogue/Entry.h"
#include "engine/Engine.h"

namespace content {

class Workshop;

/// What the windows look out on, as content/rooms/garden.yaml describes it. The house stands at its origin.
class Garden {
public:
    /// `content` is the content folder.
    explicit Garden(const engine::Path& content);

    /// Adds the lawn and every plant, as seen from that storey (0 is the ground floor). Far too many triangles for a
    /// room that is walked through: that gets the backdrop.
    void Plant(engine::GameObject& parent, Workshop& workshop, int storey) const;
    /// A JPEG of the band round the horizon that the backdrop shows. Only for makers.
    engine::Bytes Panorama(Workshop& workshop, int storey) const;
    /// One object with one mesh: that picture all round, and the ground inside it.
    std::unique_ptr<engine::GameObject> Backdrop(engine::Bytes panorama, Workshop& workshop, int storey) const;

    Recipe RecipeOf(const Workshop& workshop) const;

private:
    Entry file, plants;
};

}  // namespace content
