/// A user's collections of products and inspirations.
#pragma once
#include "core/records/SerializableDictionary.h"

struct JsonInspiration;
struct JsonProduct;
struct JsonZimbrel;

/// One entry of a collection.
struct JsonCollectionData {
    std::string data_key;  ///< type_key + "-" + json_key in lower case: its key in the collection
    std::string json_key;  ///< its key in the catalogue
    std::string type_key;  ///< "product" or "inspiration"
    std::string view_key;  ///< a product's view, or "inspiration"
    List<std::string> image_keys;

    /// Whether the catalogue has dropped it.
    static bool RemoveKey(const JsonCollectionData& entry, const JsonZimbrel& catalogue);
    /// Gives it the pictures that the catalogue has for it.
    static void UpdateImageKey(JsonCollectionData& entry, const JsonZimbrel& catalogue);
    static JsonCollectionData Of(const JsonProduct& product);
    static JsonCollectionData Of(const JsonInspiration& inspiration);
    FIELDS(data_key, json_key, type_key, view_key, image_keys)
};
using DictionaryOfStringAndJsonCollectionData = SerializableDictionary<std::string, JsonCollectionData>;

using JsonSaveAsData = JsonCollectionData;
using DictionaryOfStringAndJsonSaveAsData = SerializableDictionary<std::string, JsonSaveAsData>;

struct JsonCollection {
    std::string collection_name;  ///< "Bookmark" for the built-in one
    std::string collection_type;  ///< "bookmark" or "collection"
    std::string created_at, updated_at, distributed_at;
    DictionaryOfStringAndJsonCollectionData dicJsonCollectionData;

    bool IsBookmarks() const { return collection_type == "bookmark"; }
    /// Leaves out what the catalogue has dropped, and takes the pictures of the others from there.
    static JsonCollection CreateFromJSON(std::string_view text, const JsonZimbrel& catalogue);
    FIELDS(collection_name, collection_type, created_at, updated_at, distributed_at, dicJsonCollectionData)
};

/// A collection with the key of its node. The sync and the screens hold the same one and change it in place.
struct JsonTaskCollection {
    std::string keyTask;
    JsonCollection jsonCollection;
    FIELDS(keyTask, jsonCollection)
};
using DictionaryOfStringAndJsonTaskCollection = SerializableDictionary<std::string, Shared<JsonTaskCollection>>;

struct JsonCollectionSorting {
    std::string task_dateTime;  ///< when the collection was created
    std::string task_key;
    FIELDS(task_dateTime, task_key)
};
using DictionaryOfStringAndJsonCollectionSorting = SerializableDictionary<std::string, JsonCollectionSorting>;
