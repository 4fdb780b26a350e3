#pragma once

#include "core/records/Catalogue.h"

namespace content {

class Entry;

/// The records of houses.yaml, and the lists that join them. Throws for a mistake in it.
JsonControlProject MakeProjectTables(const Entry& houses);

/// A line for each key in the lists that has no record, and for each room whose links don't match its house's settings.
std::vector<std::string> CheckProjectTables(const JsonControlProject& tables);

}  // namespace content
