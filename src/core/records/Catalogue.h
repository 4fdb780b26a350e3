/// The whole catalogue with its indexes, as it arrives in the pack "patch". Nothing changes it once it is loaded.
/// The keys of the indexes are English names or upper-case SKUs, joined with "-".
#pragma once
#include "core/records/Products.h"

/// Product keys, with the lowest and the highest price among them.
struct JsonDicListString {
    float minPrice = 0, maxPrice = 0;
    ListStringForDictionary listData;
    FIELDS(minPrice, maxPrice, listData)
};
using DictionaryOfStringAndJsonDicListString = SerializableDictionary<std::string, JsonDicListString>;

/// An index's name gives the parts of its key, and after "_" what it lists.
struct JsonControlProduct {
    DictionaryOfStringAndJsonProduct dicProduct;                     ///< by the first variant's productSkuOriginal
    DictionaryOfStringAndJsonDicListString dicProductCategory;       ///< by view-category
    DictionaryOfStringAndJsonDicListString dicProductBrand;          ///< by view-brand
    DictionaryOfStringAndJsonDicListString dicProductCategoryBrand;  ///< by view-category-brand
    DictionaryOfStringAndJsonSubCategory dicSubCategory;
    DictionaryOfStringAndListString dicPiorityView_category;  ///< in the order in which they are shown
    DictionaryOfStringAndListString dicPiorityViewCategory_subCategory;
    DictionaryOfStringAndListString dicViewCategory;  ///< categories by view
    DictionaryOfStringAndListString dicViewCategory_subCategory;
    DictionaryOfStringAndJsonDicListString dicViewCategorySubCategory_product;
    DictionaryOfStringAndListString dicViewCategorySubCategorySub_brand;
    DictionaryOfStringAndJsonDicListString dicViewCategorySubCategorySubBrand_product;
    DictionaryOfStringAndListString dicBrandView;  ///< views by brand
    DictionaryOfStringAndListString dicBrandView_category;
    DictionaryOfStringAndListString dicBrandViewCategory_subCategory;
    DictionaryOfStringAndJsonDicListString dicBrandViewCategorySubCategory_product;
    DictionaryOfStringAndListString dicViewCategory_brand;
    DictionaryOfStringAndJsonDicListString dicViewCategoryBrandSubCategory_product;
    DictionaryOfStringAndListString dicViewStyle;                    ///< styles by view
    DictionaryOfStringAndJsonDicListString dicProductStyle;          ///< by view-style
    DictionaryOfStringAndJsonDicListString dicProductCategoryStyle;  ///< by view-category-style

    FIELDS(dicProduct, dicProductCategory, dicProductBrand, dicProductCategoryBrand, dicSubCategory,
           dicPiorityView_category, dicPiorityViewCategory_subCategory, dicViewCategory, dicViewCategory_subCategory,
           dicViewCategorySubCategory_product, dicViewCategorySubCategorySub_brand,
           dicViewCategorySubCategorySubBrand_product, dicBrandView, dicBrandView_category,
           dicBrandViewCategory_subCategory, dicBrandViewCategorySubCategory_product, dicViewCategory_brand,
           dicViewCategoryBrandSubCategory_product, dicViewStyle, dicProductStyle, dicProductCategoryStyle)
};

struct JsonBrandProjectStructure {
    DictionaryOfStringAndListString dicProjectStructure;  ///< project SKUs by brand project
    FIELDS(dicProjectStructure)
};
using DictionaryOfStringAndJsonBrandProjectStructure = SerializableDictionary<std::string, JsonBrandProjectStructure>;

struct JsonProjectStructure {
    DictionaryOfStringAndListString dicHouseStructure;  ///< house SKUs by brand project-project
    FIELDS(dicHouseStructure)
};
using DictionaryOfStringAndJsonProjectStructure = SerializableDictionary<std::string, JsonProjectStructure>;

struct JsonHouseStructure {
    DictionaryOfStringAndListString dicRoomStructure;  ///< room keys by brand project-project-house
    FIELDS(dicRoomStructure)
};
using DictionaryOfStringAndJsonHouseStructure = SerializableDictionary<std::string, JsonHouseStructure>;

struct JsonRoomStructure {
    std::string roomKey;
    FIELDS(roomKey)
};
using DictionaryOfStringAndJsonRoomStructure = SerializableDictionary<std::string, JsonRoomStructure>;

struct JsonHouseTypeStructure {
    DictionaryOfStringAndListString dicBrandProjectStructure;  ///< brand-project SKUs by house type
    FIELDS(dicBrandProjectStructure)
};

/// The catalogue's tree for each house type: here every key begins with the type.
struct JsonTypeStructure {
    JsonHouseTypeStructure jsonHouseTypeStructure;
    JsonBrandProjectStructure jsonBrandProjectStructure;
    JsonProjectStructure jsonProjectStructure;
    FIELDS(jsonHouseTypeStructure, jsonBrandProjectStructure, jsonProjectStructure)
};

struct JsonZoneStructure {
    DictionaryOfStringAndListString dicProjectStructure;  ///< project SKUs by zone
    FIELDS(dicProjectStructure)
};

struct JsonControlProject {
    DictionaryOfStringAndJsonBrandProject dicJsonBrandProject;
    DictionaryOfStringAndJsonProject dicJsonProject;
    DictionaryOfStringAndJsonHouse dicJsonHouse;
    DictionaryOfStringAndJsonRoom dicJsonRoom;            ///< by RoomKey
    DictionaryOfStringAndJsonRoomStyle dicJsonRoomStyle;  ///< the screens leave "RS-0" out
    DictionaryOfStringAndJsonInspiration dicJsonInspiration;
    DictionaryOfStringAndJsonZone dicJsonZone;
    DictionaryOfStringAndListString dicReadyProjectStyleRoom_inspiration;  ///< by the four tags of the filter
    JsonBrandProjectStructure jsonBrandProjectStructure;
    JsonProjectStructure jsonProjectStructure;
    JsonHouseStructure jsonHouseStructure;
    JsonTypeStructure jsonTypeStructure;
    JsonZoneStructure jsonZoneStructure;

    /// "HOUSE-room", whatever the case of the two.
    static std::string RoomKey(std::string_view house_key, std::string_view room_key);

    FIELDS(dicJsonBrandProject, dicJsonProject, dicJsonHouse, dicJsonRoom, dicJsonRoomStyle, dicJsonInspiration,
           dicJsonZone, dicReadyProjectStyleRoom_inspiration, jsonBrandProjectStructure, jsonProjectStructure,
           jsonHouseStructure, jsonTypeStructure, jsonZoneStructure)
};

struct JsonZimbrel {
    std::string updateDate;  ///< when it was published: of two catalogues the newer one is kept
    JsonControlProduct jsonControlProduct;
    JsonControlProject jsonControlProject;
    FIELDS(updateDate, jsonControlProduct, jsonControlProject)
};

class PatchSO : public engine::Asset {
public:
    JsonZimbrel jsonZimbrel;
    MORE_FIELDS(engine::Asset, jsonZimbrel)
};

/// The brand project that "Start design" opens.
inline constexpr const char* ownBrandProject = "B-1";

/// Something that a screen needs of every catalogue, and that this one lacks.
struct UnmetDemand {
    std::string sku;  ///< of the record in question, which may be missing
    std::string what;
};
List<UnmetDemand> UnmetDemands(const JsonZimbrel& catalogue);
