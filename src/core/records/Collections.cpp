#include "core/records/Collections.h"
#include "core/records/Catalogue.h"
#include "core/state/DataManagement.h"

namespace {

const JsonZimbrel& Catalogue() { return Zimbrel_Zaduv::DataManagement::instance->patch->jsonZimbrel; }
bool IsInspiration(const JsonCollectionData& entry) { return entry.view_key == "inspiration"; }

}  // namespace

bool JsonCollectionData::RemoveKey(const JsonCollectionData& entry) {
    if (IsInspiration(entry)) return !Catalogue().jsonControlProject.dicJsonInspiration.ContainsKey(entry.json_key);
    return !Catalogue().jsonControlProduct.dicProduct.ContainsKey(entry.json_key);
}

void JsonCollectionData::UpdateImageKey(JsonCollectionData& entry) {
    entry.image_keys = IsInspiration(entry)
                           ? Catalogue().jsonControlProject.dicJsonInspiration[entry.json_key].ImageKeys()
                           : Catalogue().jsonControlProduct.dicProduct[entry.json_key].ImageKeys();
}

JsonCollection JsonCollection::CreateFromJSON(std::string_view text) {
    auto collection = engine::Read<JsonCollection>(text, engine::Form::Database);
    List<std::string> dropped;
    for (auto [key, entry] : collection.dicJsonCollectionData) {
        if (JsonCollectionData::RemoveKey(entry)) dropped.push_back(key);
        else JsonCollectionData::UpdateImageKey(entry);
    }
    for (const std::string& key : dropped) collection.dicJsonCollectionData.Remove(key);
    return collection;
}
