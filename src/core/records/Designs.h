/// A room's design, the designs that a user saved by name, and the cards that lead back to them.
/// Dates are "yyyy-MM-dd HH:mm:ss" in the local time of the device that wrote them.
#pragma once
#include "core/records/Manifest.h"
#include "core/records/Selection.h"
#include "core/records/User.h"

#include <functional>
#include <set>

/// What one surface wears.
struct JsonMaterialValue {
    std::string object_key;    ///< the surface in the room's scene
    std::string object_type;   ///< HelpTool::CheckTypeMesh of that key, or "curtain"
    std::string material_key;  ///< the pack "material/" + key; "default" or "" for a material of the surface's set
    int index = 0;             ///< its place in the floor, wall or curtain set
    FIELDS(object_key, object_type, material_key, index)
};

/// One placed product.
struct JsonProductValue {
    std::string original_sku;  ///< its key in the catalogue, which also names its model pack
    std::string zimbrel_sku;
    Vector3 position;          ///< in the world
    Vector3 eulerAngles;       ///< degrees
    std::string defaultLayer;  ///< the layer that it is placed on: "Ceiling", ...
    std::string ceiling_key;   ///< its ceiling slot's name, in lower case and with "-" for "_"
    int floorIndex = 0;        ///< of the surface that it stands on
    std::string name = {};     ///< this very piece has it on every device, wherever it goes
    FIELDS(original_sku, zimbrel_sku, position, eulerAngles, defaultLayer, ceiling_key, floorIndex, name)
};

/// A snapshot of a room's design.
struct JsonDefaultValue {
    std::string updated_date;
    std::string user_key;
    UserJson user_data;  ///< always UserJson::WithoutPassword
    AppDataKey data_key;
    List<JsonMaterialValue> materials;
    List<JsonProductValue> products;
    List<std::string> edits = {};  ///< the keys of the last edits that are in it, or that it has replaced

    /// With a name for each product. One that comes from before there were edits lists what it looks like as one.
    static JsonDefaultValue CreateFromJSON(std::string_view text);
    FIELDS(updated_date, user_key, user_data, data_key, materials, products, edits)
};

// The pieces of a design are its products and what its surfaces wear. What several devices have done is joined by their
// names: a surface has its key, a lamp that of the slot that it hangs in, and any other product a name of its own.

const std::string& NameOf(const JsonMaterialValue& surface);
const std::string& NameOf(const JsonProductValue& product);
/// Gives those products a name that come from before there were names: on every device the same.
void NameProducts(JsonDefaultValue& design);
/// The names of the pieces that differ, or are only in one of the two.
std::set<std::string> Differences(const JsonDefaultValue& a, const JsonDefaultValue& b);
/// `ours`, but only these pieces of it. The others are as `stored` has them.
JsonDefaultValue JoinDesigns(const JsonDefaultValue& stored, const JsonDefaultValue& ours,
                             const std::function<bool(const std::string& name)>& isOurs);
/// Equal for designs that show the same room, whoever made them and when, and after a stay in the database too. Names
/// do not count. A field that changes what is shown belongs in here.
std::string Fingerprint(const JsonDefaultValue& design);

/// By database path. An entry without a design remembers that there is none.
using DictionaryOfStringAndJsonDefaultValue = SerializableDictionary<std::string, Shared<JsonDefaultValue>>;

struct JsonSaveValue {
    std::string updated_date;
    List<JsonMaterialValue> materials;
    List<JsonProductValue> products;

    static JsonSaveValue CreateFromJSON(std::string_view text);
    FIELDS(updated_date, materials, products)
};

struct JsonTaskDefaultValue {
    JsonDefaultValue jsonDefaultValue;
    FIELDS(jsonDefaultValue)
};

/// A design saved by name.
struct JsonSaveAs {
    std::string saveAs_name;  ///< as the user typed it
    std::string saveAs_type;  ///< "saveas"
    std::string created_at, updated_at, distributed_at;
    DictionaryOfStringAndJsonAssetManifest dicAssetManifest;  ///< its uploaded picture, by object key
    JsonDefaultValue jsonDefaultValue;

    static JsonSaveAs CreateFromJSON(std::string_view text);
    FIELDS(saveAs_name, saveAs_type, created_at, updated_at, distributed_at, dicAssetManifest, jsonDefaultValue)
};

struct JsonTaskSaveAs {
    std::string keyTask;  ///< the save key: a push key of the database
    JsonSaveAs jsonSaveAs;

    static JsonTaskSaveAs CreateFromJSON(std::string_view text);
    FIELDS(keyTask, jsonSaveAs)
};
using DictionaryOfStringAndJsonTaskSaveAs = SerializableDictionary<std::string, JsonTaskSaveAs>;
using DictionaryOfStringAndListJsonTaskSaveAs = SerializableDictionary<std::string, List<JsonTaskSaveAs>>;

/// All named designs of one room, by save key.
struct JsonDicTaskSaveAs {
    DictionaryOfStringAndJsonTaskSaveAs dicJsonTaskSaveAs;

    static JsonDicTaskSaveAs CreateFromJSON(std::string_view text);
    FIELDS(dicJsonTaskSaveAs)
};

struct JsonSaveAsSorting {
    std::string task_dateTime, task_key;
    FIELDS(task_dateTime, task_key)
};
using DictionaryOfStringAndJsonSaveAsSorting = SerializableDictionary<std::string, JsonSaveAsSorting>;

/// A room on the home feed.
struct JsonCardInfo {
    AppDataKey data_key;
    JsonDicTaskSaveAs jsonDicTaskSaveAs;  ///< filled in the cards of saved designs
    std::string updated_date;

    static JsonCardInfo CreateFromJSON(std::string_view text);
    FIELDS(data_key, jsonDicTaskSaveAs, updated_date)
};
/// By HelpTool::GetCardKey.
using DictionaryOfStringAndJsonCardInfo = SerializableDictionary<std::string, JsonCardInfo>;

/// A user's node "user_log". Each list is also written alone, as the node of its own name.
struct JsonUserValue {
    DictionaryOfStringAndJsonCardInfo dicJsonCard_favorite;
    DictionaryOfStringAndJsonCardInfo dicJsonCard_save;
    DictionaryOfStringAndJsonCardInfo dicJsonCard_saveas;
    DictionaryOfStringAndJsonCardInfo dicJsonCard_lastvisited;

    static JsonUserValue CreateFromJSON(std::string_view text);
    FIELDS(dicJsonCard_favorite, dicJsonCard_save, dicJsonCard_saveas, dicJsonCard_lastvisited)
};
