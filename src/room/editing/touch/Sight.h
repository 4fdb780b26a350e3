#pragma once
#include "room/editing/Declarations.h"

/// What of the room is see-through: whatever the present view or tool is not for. It cannot be picked then, but it is
/// still in the way of all that is placed.
namespace sight {

enum class View { Plan, Wall, Room };
enum class Tool { Furniture, Lamps, Paint };
enum class Kind { Floor, Wall, Ceiling };  ///< what a product stands on or hangs from

// Scenes, both generations of screens and the render station keep these in variables of their own. They are read here.
View PresentView();
Tool PresentTool();
std::optional<Kind> ChosenKind();
Kind KindOf(const FurnitureGameObject& product);

/// For all products of a kind.
bool IsSeeThrough(Kind kind, View view, Tool tool, std::optional<Kind> chosen);

}  // namespace sight
