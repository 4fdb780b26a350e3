/*
 * Describes records by their fields and visits the values inside them. FieldList::Append pairs
 * names with members, and Walk uses the resulting offsets to reach each field.
 */
#include "engine/records/Record.h"

#include <fmt/format.h>

namespace engine {

void FieldList::Append(std::string_view names, std::initializer_list<std::pair<const Type*, const void*>> members) {
    for (auto [type, place] : members) {
        // For "id, name" the first round takes "id" and leaves "name"; the last has no comma and
        // leaves nothing. The names are views, so the text behind them must outlive the fields.
        const auto name = names.substr(0, names.find(','));
        names.remove_prefix(std::min(names.size(), name.size() + 2));  // the comma and a space
        fields.push_back({name, type, std::size_t(static_cast<const char*>(place) - static_cast<const char*>(object))});
    }
}

const char* KindOf(const Type& type) {
    // Indexed by kind, so the order must match the enum. Optional has no name, because the reader
    // steps into it before it checks a kind.
    static constexpr const char* kinds[]{
        "whole number",      "whole number",     "number", "number", "true or false", "text",
        "name of an object", "name of an asset", "",       "list",   "dictionary",    "record"};
    return kinds[type.kind];
}

void ThrowUnpaired(std::size_t keys, std::size_t values) {
    throw std::invalid_argument(
        fmt::format("there are {} keys and {} values after deserialization. Make sure that both key and value types "
                    "are serializable.",
                    keys, values));
}

void Walk(void* value, const Type& type, const std::function<void(void*, const Type&)>& visit) {
    visit(value, type);
    if (type.fields)
        for (const Field& field : type.fields(value)) Walk(At(value, field.offset), *field.type, visit);
    if (type.reindex) type.reindex(value);  // the visit may have changed its keys
    // Items that are numbers, flags or texts are not visited one by one, though fields of these
    // kinds are.
    if (!type.items || type.item->kind <= Type::Text) return;
    // Read once, after the visit to the container. Visiting an item must therefore not add to or
    // remove from the list that holds it.
    const auto [first, count] = type.items(value);
    for (std::size_t i = 0; i < count; i++) Walk(At(first, i * type.item->size), *type.item, visit);
}

}  // namespace engine
