#include "room/scene/earlier/RoomInfo.h"

static const engine::Known<RoomInfo> known;
