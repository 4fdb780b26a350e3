/*
 * Makes HousePlanInfo known to the engine; the component holds data only.
 */
#include "screens/earlier/HousePlanInfo.h"

#include "engine/pictures/Texture.h"

static const engine::Known<HousePlanInfo> known;
