#pragma once

#include "core/records/Catalogue.h"

namespace content {

class Entry;

/// A room that can be entered, as a house's plan names it.
struct RoomOfHouse {
    std::string key, file, floor;  ///< "bedroom1", "town/bedroom1", "floor2"
};
/// `house` is its entry in houses.yaml.
std::vector<RoomOfHouse> RoomsOf(const Entry& house);

/// The records of houses.yaml, and the lists that join them. Throws for a mistake in it.
JsonControlProject MakeProjectTables(const Entry& houses);

/// A line for each key in the lists that has no record, and for each room whose links don't match its house's settings.
std::vector<std::string> CheckProjectTables(const JsonControlProject& tables);

}  // namespace content
