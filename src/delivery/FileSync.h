#pragma once
#include "core/records/Manifest.h"
#include "delivery/SaveFolder.h"
#include "delivery/UserSync.h"

/// A sync class whose records list files, and which knows those that the device has still to fetch.
class FileSync : public UserSync {
public:
    // By object key:
    DictionaryOfStringAndJsonAssetManifest dicFirebaseAssetManifest;
    DictionaryOfStringAndJsonAssetManifest dicFirebaseDownload;  ///< missing on the device, or uploaded anew

    /// Whether the bytes have the length of that file.
    bool CompleteFile(const std::string& file_key, const Bytes& data) const {
        return SaveFolder::IsComplete(data, file_key, dicFirebaseAssetManifest[file_key]);
    }
    /// The file is on the device now.
    virtual void UpdateAssetManifest(const std::string& key) { dicFirebaseDownload.Remove(key); }
};
