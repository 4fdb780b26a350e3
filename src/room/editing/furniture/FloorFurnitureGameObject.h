#pragma once
#include "room/editing/furniture/FurnitureGameObject.h"

/// A product that stands on a floor. Its pivot is the middle of its foot.
class FloorFurnitureGameObject : public FurnitureGameObject {};
