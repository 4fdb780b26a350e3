/// Files that people write.
#pragma once
#include "engine/base/Files.h"
#include "engine/records/Json.h"

namespace engine {

/// Logs each key that no field has, for it may be a slip: "timezone", or "mail.too" in a record of the record.
void NameUnknownKeys(std::string_view json, const Type& type, const void* value, const std::filesystem::path& file);

template <class T> T ReadSettings(const std::filesystem::path& file) {
    const std::string json = files::ReadText(file);
    const T settings = Read<T>(json);
    NameUnknownKeys(json, typeOf<T>, &settings, file);
    return settings;
}

}  // namespace engine
