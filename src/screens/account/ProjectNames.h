#pragma once
#include "core/state/DataManagement.h"

/// The builder's projects for a drop-down: English names by key, in the catalogue's order.
inline DictionaryOfStringAndString ProjectNames() {
    DictionaryOfStringAndString names;
    for (const auto [key, project] :
         Zimbrel_Zaduv::DataManagement::instance->patch->jsonZimbrel.jsonControlProject.dicJsonProject)
        names.Add(key, project.projectNameEN);
    return names;
}
