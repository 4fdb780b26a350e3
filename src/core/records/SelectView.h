/// What the project and house selection screen remembers while the user looks around.
#pragma once
#include "core/records/Projects.h"

/// The projects of one brand project within one house type.
struct BrandProjectStructure {
    DictionaryOfStringAndInt dicProjectIndex;  ///< project SKU to its place in the two lists
    ListStringForDictionary projectDropdown;   ///< a label for each: "Name(SKU)"
    ListStringForDictionary projectSku;
    int current_index = 0;  ///< of the project chosen last
    FIELDS(dicProjectIndex, projectDropdown, projectSku, current_index)
};
using DictionaryOfStringAndBrandProjectStructure = SerializableDictionary<std::string, BrandProjectStructure>;

/// The houses shown for one project.
struct ProjectStructure {
    ListStringForDictionary houseSku;
    FIELDS(houseSku)
};
using DictionaryOfStringAndProjectStructure = SerializableDictionary<std::string, ProjectStructure>;

/// The first structure built for a key stays.
struct SelectViewStructure {
    DictionaryOfStringAndBrandProjectStructure dicBrandProjectStructure;  ///< by house type-brand project
    DictionaryOfStringAndProjectStructure dicProjectStructure;            ///< by house type-brand project-project

    // Every cell made and every house shown so far.
    DictionaryOfStringAndGameObject brandProjects, projectTypes, brandProjects_logo, projects, houses;
    DictionaryOfStringAndJsonHouse jsonHouses;

    // Those shown now.
    DictionaryOfStringAndGameObject current_brandProjects_logo, current_projects, current_houses;
    DictionaryOfStringAndJsonHouse current_jsonHouses;

    FIELDS(dicBrandProjectStructure, dicProjectStructure, brandProjects, projectTypes, brandProjects_logo, projects,
           houses, jsonHouses, current_brandProjects_logo, current_projects, current_houses, current_jsonHouses)
};
