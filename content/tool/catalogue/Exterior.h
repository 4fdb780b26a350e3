#pragma once

#include "content/tool/catalogue/Workshop.h"
#include "engine/pictures/Picture.h"

namespace content {

/// A house of exteriors.yaml in its street.
class Exterior {
public:
    /// `file` is the whole of exteriors.yaml. Throws where it has no such house.
    Exterior(const Entry& file, const std::string& sku);

    /// `distance` is a multiple of the camera's usual one: from further away the street shows.
    engine::Picture Photograph(Workshop& workshop, float distance) const;
    Recipe RecipeOf(const Workshop& workshop) const;

private:
    Model House(Workshop& workshop) const;

    Entry street, house;
};

}  // namespace content
