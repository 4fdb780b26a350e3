/// A render order on its way from the device to a station and back, and what the stations tell of themselves.
#pragma once
#include "core/records/Designs.h"

/// One line of a price list, in baht.
struct JsonProductPrice {
    std::string product_name, brand_name, original_sku, zimbrel_sku;
    float estimated_price = 0;  ///< of one piece: its own price, or else its sub-category's estimate
    int amount = 0;
    float total_price = 0;
    FIELDS(product_name, brand_name, original_sku, zimbrel_sku, estimated_price, amount, total_price)
};
/// By product key, in the order in which the design first names them.
using DictionaryOfStringAndJsonProductPrice = SerializableDictionary<std::string, JsonProductPrice>;

/// What to render, and where to send it.
struct JsonRenderInfo {
    AppDataKey data_key;
    bool onProp = false;  ///< with the accessories on the furniture
    std::string send_email;
    List<std::string> cc_emails;
    List<bool> camera_toggle;  ///< for each render camera, whether its picture is wanted
    FIELDS(data_key, onProp, send_email, cc_emails, camera_toggle)
};

/// The uploaded files of one kind, by object key.
struct JsonRenderAsset {
    DictionaryOfStringAndJsonAssetManifest dicAssetManifest;

    /// The kinds, in the order in which an order lists them.
    static constexpr std::array<std::string_view, 5> groups{"HQ", "LQ", "360", "PDF", "SQ"};
    /// The one of them that a result file belongs to.
    static std::string_view GroupOf(std::string_view fileName);
    FIELDS(dicAssetManifest)
};
using DictionaryOfStringAndJsonRenderAsset = SerializableDictionary<std::string, JsonRenderAsset>;

struct JsonRender {
    std::string status;  ///< "new", "Doing" at a station, "Done", "Read" once the user has opened it
    std::string user_key;
    std::string user_token;  ///< for the push notification to the ordering device
    UserJson user_data;      ///< always UserJson::WithoutPassword
    JsonRenderInfo info;
    DictionaryOfStringAndJsonProductPrice dicProductEstimatePrice;  ///< every placed product
    DictionaryOfStringAndJsonProductPrice dicProductPrice;          ///< those with a price of their own
    DictionaryOfStringAndJsonRenderAsset dicRenderAsset;            ///< filled by the station
    List<JsonMaterialValue> materials;
    List<JsonProductValue> products;
    std::string finished_at;
    std::string distributed_at;  ///< when it was placed; in the shared queue, when a station got it

    static JsonRender CreateFromJSON(std::string_view text);
    FIELDS(status, user_key, user_token, user_data, info, dicProductEstimatePrice, dicProductPrice, dicRenderAsset,
           materials, products, finished_at, distributed_at)
};

/// An order with its push key. The sync and the screens hold the same one and change it in place.
struct JsonTaskRender {
    std::string keyTask;
    JsonRender jsonRender;
    FIELDS(keyTask, jsonRender)
};
using DictionaryOfStringAndJsonTaskRender = SerializableDictionary<std::string, Shared<JsonTaskRender>>;

struct JsonRenderSorting {
    std::string task_dateTime;  ///< distributed_at while the order waits, finished_at once it is "Done" or "Read"
    std::string task_key;
    FIELDS(task_dateTime, task_key)
};
using DictionaryOfStringAndJsonRenderSorting = SerializableDictionary<std::string, JsonRenderSorting>;

struct JsonTaskPrice {
    DictionaryOfStringAndJsonProductPrice dicJsonProductPrice;
    FIELDS(dicJsonProductPrice)
};

struct JsonPdfExport {
    UserJson user_data;
    DictionaryOfStringAndJsonProductPrice dicProductEstimatePrice;

    static JsonPdfExport CreateFromJSON(std::string_view text);
    FIELDS(user_data, dicProductEstimatePrice)
};

struct JsonTransaction {
    JsonRender jsonRender;

    static JsonTransaction CreateFromJSON(std::string_view text);
    std::string ToString() const;
    FIELDS(jsonRender)
};

struct ProductTransaction {
    int productId = 0, product_key = 0, count = 0;

    static ProductTransaction CreateFromJSON(std::string_view text);
    FIELDS(productId, product_key, count)
};

/// A render station as the dispatcher sees it.
struct JsonServerProcessInfo {
    std::string serverKey;  ///< the key of its node, filled in by the reader
    int processId = 0;
    std::string status;  ///< "Ready", "Working" or "Removing"; "Doing" in the dispatcher's own copy
    float time = 0;      ///< the dispatcher's timer for it
    bool isEditor = false;
    std::string username;
    std::string online;      ///< its last heartbeat
    bool isTimeout = false;  ///< the dispatcher's mark: the heartbeat has stopped

    static JsonServerProcessInfo CreateFromJSON(std::string_view text);
    FIELDS(serverKey, processId, status, time, isEditor, username, online, isTimeout)
};
using DictionaryOfStringAndJsonServerProcessInfo = SerializableDictionary<std::string, JsonServerProcessInfo>;
