/// Which files there are, on the device and in object storage, and which versions the server offers.
#pragma once
#include "core/records/SerializableDictionary.h"

/// One stored file.
struct JsonAssetManifest {
    std::string assetName;                     ///< a pack's published name, or an upload's object key
    std::string assetHash;                     ///< only ever compared; empty for uploads
    std::int64_t assetByteLength = 0;          ///< a local file of another length counts as missing
    std::optional<std::string> s3Bucket_name;  ///< of an upload; the manifest file tells null from ""
    bool isUpdated = false;                    ///< a saved design's picture was uploaded anew: fetch it again
    FIELDS(assetName, assetHash, assetByteLength, s3Bucket_name, isUpdated)
};
using DictionaryOfStringAndJsonAssetManifest = SerializableDictionary<std::string, JsonAssetManifest>;

/// The text of the file "AssetManifest.manifest": one plain JSON object, by asset key. Reading anything else throws.
DictionaryOfStringAndJsonAssetManifest ReadManifestText(std::string_view text);
std::string WriteManifestText(const DictionaryOfStringAndJsonAssetManifest& manifest);

/// The packs of the device, by asset key.
struct JsonControlAsset {
    DictionaryOfStringAndJsonAssetManifest dicAssetManifest;  ///< those it holds
    DictionaryOfStringAndJsonAssetManifest dicAssetDelete;
    DictionaryOfStringAndJsonAssetManifest dicAssetDownload;  ///< an entry moves to the manifest once its file is saved

    bool Lists(std::string_view key) const {
        return dicAssetManifest.ContainsKey(key) || dicAssetDownload.ContainsKey(key);
    }
    FIELDS(dicAssetManifest, dicAssetDelete, dicAssetDownload)
};

struct JsonDeleteAsset {
    List<std::string> listAssets;
    FIELDS(listAssets)
};

struct JsonDownloadAsset {
    List<std::string> listAssets;
    FIELDS(listAssets)
};

struct JsonVersion {
    std::string current;  ///< of a platform: the store's version, "v1.2.3"; of the assets: what that version uses
    std::string update;   ///< of the assets: what an application newer than the store's uses
    std::string status, message;
    int async = 0;  ///< of a platform: how many downloads run at once

    static JsonVersion CreateFromJSON(std::string_view text);
    FIELDS(current, update, status, message, async)
};

/// The database's "version" node.
struct JsonAllVersion {
    JsonVersion android, ios, window, asset;

    static JsonAllVersion CreateFromJSON(std::string_view text);
    FIELDS(android, ios, window, asset)
};
