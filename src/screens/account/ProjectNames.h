#pragma once
#include "core/helpers/CatalogueNames.h"
#include "core/state/DataManagement.h"

/// The builder's projects for a drop-down, by key and in the catalogue's order.
inline SerializableDictionary<std::string, engine::Phrase> ProjectNames() {
    SerializableDictionary<std::string, engine::Phrase> names;
    for (const auto [key, project] : Zimbrel_Zaduv::Projects().dicJsonProject) names.Add(key, NameOf(project));
    return names;
}
