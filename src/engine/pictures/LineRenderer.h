#pragma once
#include "engine/pictures/Listed.h"

namespace engine {

/// A line through points of the world, for measuring: equally wide at any distance, and hidden by nothing.
/// The screen cameras that see its object's layer draw it.
class LineRenderer : public Listed<LineRenderer> {
public:
    List<Vector3> positions{Vector3(), Vector3()};
    float width = 5;  ///< layout units
    Color color{1, 1, 1, 1};

    void SetPosition(int index, const Vector3& to) { positions[index] = to; }

    MORE_FIELDS(Component, positions, width, color)
};

}  // namespace engine
