/*
 * Parses the settings text once more and walks it beside the field tables of the record, to log
 * keys without a field.
 */
#include "engine/records/Settings.h"

#include "engine/base/Log.h"

#include <algorithm>
#include <boost/json.hpp>

namespace engine {

static void NameUnknown(const boost::json::value& json, const Type& type, const void* value, const std::string& place,
                        const std::filesystem::path& file) {
    // Lists, optionals and dictionaries end the walk here, so the keys of records inside them are
    // not looked at.
    if (type.kind != Type::Record || !json.is_object()) return;
    const auto& fields = type.fields(value);
    for (const auto& [key, child] : json.get_object()) {
        const std::string name = place + std::string(key);
        const auto field = std::ranges::find(fields, std::string_view(key), &Field::name);
        if (field == fields.end()) LogError("There is no setting {:?}, which {} has", name, file.string());
        else NameUnknown(child, *field->type, At(value, field->offset), name + '.', file);
    }
}

void NameUnknownKeys(std::string_view json, const Type& type, const void* value, const std::filesystem::path& file) {
    NameUnknown(boost::json::parse(json), type, value, "", file);
}

}  // namespace engine
