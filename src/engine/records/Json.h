/// Records to and from JSON.
///
///     auto offer = engine::Read<Offer>(json);
///     json = engine::Write(offer);
///
/// Keys are the field names in declared order. Unknown keys are ignored and missing ones keep their default. Null
/// leaves a number or a flag as it is and makes anything else a fresh one; an empty optional is written as null.
#pragma once
#include "engine/records/Record.h"

namespace engine {

enum class Form {
    Record,    ///< dictionaries as `keys` and `values`
    Plain,     ///< dictionaries as objects
    Database,  ///< as Record, and mends what the database drops: empty values, and lists that have become objects
};

/// How references to objects and assets stand in a text. Without them a reference is written as null.
struct Links {
    std::function<Object*(std::string_view name)> findObject;
    std::function<Shared<Asset>(std::string_view name)> findAsset;
    std::function<std::string(const Object& object)> nameObject;
    std::function<std::string(const Shared<Asset>& asset)> nameAsset;
};

/// A text that is no JSON, or does not fit the record. Its message ends with the place in both.
struct JsonError : std::runtime_error {
    JsonError(const std::string& reason, const std::string& place)
        : std::runtime_error(reason + " (" + place + ")"), reason(reason) {}
    std::string reason;
};

/// Throws JsonError; `value` is a fresh one then.
void ReadInto(void* value, const Type& type, std::string_view json, Form form, const Links& links = {});
/// Appends to `json`.
void WriteTo(std::string& json, const void* value, const Type& type, Form form, const Links& links = {});

template <class T> T Read(std::string_view json, Form form = Form::Record) {
    T record{};
    ReadInto(&record, typeOf<T>, json, form);
    return record;
}
template <class T> std::string Write(const T& record, Form form = Form::Record) {
    std::string json;
    WriteTo(json, &record, typeOf<T>, form);
    return json;
}

}  // namespace engine
