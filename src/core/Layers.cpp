#include "engine/objects/Layers.h"

#include "engine/physics/Physics.h"

using engine::LayerMask;

// Stored designs name layers, so a name here never changes; its number may.
static const engine::KnownLayers known{
    // The surfaces of a room that can be painted: at rest, in the plan or wall view that shows them, and stepped aside
    // in 3D.
    {8, "Wall"},
    {9, "CurrentWall"},
    {10, "TranparentWall"},
    {22, "Curtain"},

    // Products at rest. One that was hung in a wall view lies on that view's layer.
    {11, "Floor"},
    {12, "WallFurniture"},
    {13, "Ceiling"},
    {18, "Wall1"},
    {19, "Wall2"},
    {20, "Wall3"},
    {21, "Wall4"},

    // The selected product: in the plan and wall views, and by its kind in 3D.
    {14, "CurrentFur"},
    {15, "CurrentFur_floor"},
    {16, "CurrentFur_wall"},
    {17, "CurrentFur_ceil"},

    // Never drawn. Boxes that fill all that is not room; what products land on and slide over in 3D; and floor and
    // ceiling going on beyond the walls, because the ray through a tall product meets them far behind it.
    {24, "Solid"},
    {25, "FloorRay"},
    {26, "WallRay"},
    {27, "CeilingRay"},
    {28, "FloorSurround"},
    {29, "CeilingSurround"},

    {30, "Outdoors"},   // the garden: seen from within the room, and left out of the views from outside
    {31, "Overhead"},   // what would hide the ground floor from the plan: the body of a gallery
    {7, "Section"},     // what only the views from outside show: the frame round a wall, the daylight in a window
    {23, "OwnLayout"},  // elements that no layout record changes
};

static const LayerMask products =
    LayerMask::Of({"Floor", "WallFurniture", "Ceiling", "Wall1", "Wall2", "Wall3", "Wall4", "CurrentFur",
                   "CurrentFur_floor", "CurrentFur_wall", "CurrentFur_ceil"});
static const engine::KnownContacts contacts{products, products | LayerMask::Of({"Solid"})};
