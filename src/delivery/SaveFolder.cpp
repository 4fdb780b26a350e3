#include "delivery/SaveFolder.h"

#include "core/records/AppInformation.h"
#include "engine/tasks/Background.h"

namespace {

std::string Checked(std::string_view key) {
    if (!engine::files::IsSafeKey(key))
        throw std::invalid_argument(fmt::format("{:?} is no key of a stored file", key));
    return std::string(key);
}

}  // namespace

SaveFolder SaveFolder::Assets(const AppInformation& appInfo) { return SaveFolder(appInfo.saveUrl + "/Asset/"); }
SaveFolder SaveFolder::Tasks(const AppInformation& appInfo) { return SaveFolder(appInfo.saveUrl + "/Task/"); }
SaveFolder SaveFolder::Saves(const AppInformation& appInfo) { return SaveFolder(appInfo.saveUrl + "/Save/"); }

Task<> SaveFolder::Forget(const AppInformation& appInfo, int user) {
    return engine::OnDisk([store = appInfo.saveUrl, user] {  // after what is still on its way there
        for (const char* folder : {"Task", "Save", "unsent/Production", "unsent/Beta"})
            engine::files::RemoveFolder(fmt::format("{}/{}/user/{}", store, folder, user));
    });
}

bool SaveFolder::Accepts(std::string_view key) {
    if (engine::files::IsSafeKey(key)) return true;
    LogError("{:?} is no key of a stored file: left out", key);
    return false;
}

DictionaryOfStringAndJsonAssetManifest SaveFolder::ReadManifest(const Bytes& file) {
    DictionaryOfStringAndJsonAssetManifest checked;
    for (const auto [key, entry] : ReadManifestText(engine::AsText(file)))
        if (key != manifestKey && Accepts(key)) checked.Add(key, entry);
    return checked;
}

bool SaveFolder::IsComplete(const Bytes& data, std::string_view key, const JsonAssetManifest& entry) {
    Log("{} : {} == {}", key, entry.assetByteLength, data.size());
    return std::ssize(data) == entry.assetByteLength;
}

std::string SaveFolder::PathOf(std::string_view key) const { return prefix + Checked(key); }

std::string SaveFolder::KeyOf(std::string_view path) const {
    return Checked(path.starts_with(prefix) ? path.substr(prefix.size()) : path);
}

bool SaveFolder::Holds(std::string_view key, const JsonAssetManifest& entry) const {
    const std::string path = PathOf(key);
    if (!engine::files::Exists(path)) {
        Log("File not exist --> {}", path);
        return false;
    }
    const std::int64_t length = engine::files::Length(path);
    if (length != entry.assetByteLength)
        LogError("File not exist --> {} = {} : {}", path, entry.assetByteLength, length);
    return length == entry.assetByteLength;
}
