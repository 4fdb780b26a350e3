#pragma once
#include "engine/pictures/Picture.h"
#include "engine/print/Table.h"

namespace engine::print {

/// One line of text on a pill of this colour, as a picture of just that size: a point is a pixel. Any thread may call.
Picture Label(Fonts fonts, const std::vector<Run>& line, const Color& ground, Vector2 padding);

}  // namespace engine::print
