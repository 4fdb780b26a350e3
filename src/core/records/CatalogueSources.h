/// The lists from which a catalogue may also be compiled, as other programs write them. The application reads only the
/// result: Catalogue.h.
#pragma once
#include "core/records/Products.h"

template <class Item> struct JsonAll {
    int total = 0;
    List<Item> data;

    static JsonAll CreateFromJSON(std::string_view text) { return engine::Read<JsonAll>(text); }
    static std::string JsonToString(const JsonAll& record) { return engine::Write(record); }
    FIELDS(total, data)
};
using JsonAllBrandProject = JsonAll<JsonBrandProject>;
using JsonAllProject = JsonAll<JsonProject>;
using JsonAllHouse = JsonAll<JsonHouse>;
using JsonAllRoom = JsonAll<JsonRoom>;
using JsonAllRoomStyle = JsonAll<JsonRoomStyle>;
using JsonAllInspiration = JsonAll<JsonInspiration>;
using JsonAllProduct = JsonAll<JsonProduct>;
using JsonAllSubCategory = JsonAll<JsonSubCategory>;
using JsonAllZone = JsonAll<JsonZone>;
using JsonAllCategory = NoFields;
using JsonAllView = NoFields;
using JsonCategory = NoFields;
using JsonView = NoFields;

/// One such list with the address that it came from.
template <class Item> struct JsonSource {
    std::string url, type, rawJson;
    JsonAll<Item> patch, json;
    FIELDS(url, type, rawJson, patch, json)
};
using JsonBrandProjectAsset = JsonSource<JsonBrandProject>;
using JsonProjectAsset = JsonSource<JsonProject>;
using JsonHouseAsset = JsonSource<JsonHouse>;
using JsonRoomAsset = JsonSource<JsonRoom>;

struct ProductObject {
    JsonProduct json;
    int index = 0;
    FIELDS(json, index)
};
using DictionaryOfStringAndProductObject = SerializableDictionary<std::string, ProductObject>;

struct ProductCategory {
    std::string name;
    DictionaryOfStringAndProductObject dicProductObject;
    FIELDS(name, dicProductObject)
};
using DictionaryOfStringAndProductCategory = SerializableDictionary<std::string, ProductCategory>;

struct ViewCategory {
    std::string name;
    DictionaryOfStringAndProductCategory dicProductCategory;
    FIELDS(name, dicProductCategory)
};
using DictionaryOfStringAndViewCategory = SerializableDictionary<std::string, ViewCategory>;

/// Where a product stands in the lists.
struct JsonProductPiority {
    std::string productSku, productView, productCategory;
    int productIndex_all = 0, productIndex_category = 0, categoryIndex_all = 0;

    static JsonProductPiority CreateFromJSON(std::string_view text);
    FIELDS(productSku, productView, productCategory, productIndex_all, productIndex_category, categoryIndex_all)
};
