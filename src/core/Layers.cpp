#include "engine/objects/Layers.h"

// Stored designs name layers, so a name here never changes; its number may. Objects on layer 23 keep their own layout.
static const engine::KnownLayers known{
    {8, "Wall"},       {9, "CurrentWall"}, {10, "TranparentWall"},   {11, "Floor"},           {12, "WallFurniture"},
    {13, "Ceiling"},   {14, "CurrentFur"}, {15, "CurrentFur_floor"}, {16, "CurrentFur_wall"}, {17, "CurrentFur_ceil"},
    {23, "OwnLayout"},
};
