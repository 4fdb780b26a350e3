#pragma once
#include "content/tool/rooms/RoomPlan.h"

class HouseUISO;

namespace content {

/// A room of a house, for its plan.
struct PlannedRoom {
    std::string name;
    std::string floor;  ///< "floor1"
    RoomPlan plan;
};

/// The plan of each floor, drawn from its rooms' own measures, with a spot for each room. The rooms of a floor stand
/// in a row, from the garden side on. `isMirrored` draws the right-hand house.
engine::Shared<HouseUISO> DrawFloorPlans(const std::vector<PlannedRoom>& rooms, bool isMirrored);

}  // namespace content
