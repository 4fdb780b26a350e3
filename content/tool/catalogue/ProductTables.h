#pragma once

#include "core/records/Catalogue.h"

namespace content {

struct Range;

/// The records of all articles, and every index over them.
JsonControlProduct MakeProductTables(const Range& range);

/// Holds every index against the products' own records, and so against all others.
/// Gives a line for each entry that leads nowhere, and for each product that is filed wrongly or not at all.
std::vector<std::string> CheckProductTables(const JsonControlProduct& tables);

/// Adds `item` to the list under `key`, unless it is there.
void File(DictionaryOfStringAndListString& index, const std::string& key, const std::string& item);

}  // namespace content
