/*
 * Holds only the static object for a component whose fields stand in its header.
 */
#include "room/editing/surfaces/MaterialManagement.h"

#include "engine/pictures/Material.h"

static const engine::Known<MaterialManagement> known;
