#pragma once
#include "engine/Engine.h"

namespace content {

/// An ingredient of every product's pack. Raise it with each change of RigProduct or FitBoxes.
inline constexpr int riggingVersion = 3;

enum class Mounting { Floor, Wall, Ceiling };

/// A rug's box lies this far below the floor and not above it, in metres: furniture stands on a rug, but no other rug.
inline constexpr float rugDepth = 0.004f;

/// Makes a model a product that can be placed in a room: gives `product` its furniture component, its layer, its box
/// colliders and the markers of its footprint.
///
/// The front faces +z, and the origin of `product` is where it meets the room: the middle of its foot, of its back or
/// of its top. `mesh` is the child with the MeshRenderer. `props`, the child with the accessories, takes up no room.
void RigProduct(engine::GameObject& product, Mounting mounting, engine::GameObject& mesh,
                engine::GameObject* props = nullptr);

}  // namespace content
