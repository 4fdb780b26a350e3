/// Records: plain structs that list their fields once. The list serves JSON, scene data and copies.
///
///     struct Offer {
///         std::string name;
///         int percent = 0;
///         std::optional<double> limit;
///         FIELDS(name, percent, limit)
///     };
///
/// One small table describes each type, and one piece of code (Json.h) reads and writes JSON by these tables,
/// whatever the record: that keeps the build quick.
#pragma once
#include "engine/base/Collections.h"

#include <memory>
#include <optional>
#include <type_traits>

namespace engine {

// ---- What is known of a type ----

class Asset;
class Object;

struct Field {
    std::string_view name;
    const struct Type* type;
    std::size_t offset;  ///< in bytes, from the start of the object
};

struct Items {
    const void* first;
    std::size_t count;
};

/// Each kind fills in what it has.
struct Type {
    enum Kind : std::uint8_t {
        Int,
        Int64,
        Float,
        Double,
        Bool,
        Text,
        Reference,
        AssetReference,
        Optional,
        List,
        Dictionary,
        Record
    };

    Kind kind = Record;
    std::size_t size = 0;                  ///< of one value, in bytes
    void (*clear)(void* value) = nullptr;  ///< makes it a fresh one
    void (*copy)(void* value, const void* from) = nullptr;
    const Type* item = nullptr;                                        ///< optional, list: what it holds
    void* (*add)(void* value) = nullptr;                               ///< optional, list: a fresh item at the end
    Items (*items)(const void* value) = nullptr;                       ///< optional, list
    const std::vector<Field>& (*fields)(const void* value) = nullptr;  ///< record; dictionary: its keys and its values
    void (*adopt)(void* value, bool fill) = nullptr;                   ///< dictionary: after its fields were filled
    bool (*isUsed)(const void* value, std::size_t slot) = nullptr;     ///< dictionary: not a freed slot
    bool (*refer)(void* value, Object* object) = nullptr;              ///< reference: false where the class is another
    Object* (*get)(const void* value) = nullptr;                       ///< reference
    void (*reindex)(void* value) = nullptr;                            ///< dictionary: after its keys were changed
    void (*unshare)(void* value) = nullptr;                            ///< shared record: a copy of its own
    bool (*setAsset)(void* value, const Shared<Asset>& asset) = nullptr;  ///< asset: false where the class is another
    Shared<Asset> (*getAsset)(const void* value) = nullptr;
    const std::type_info* assetClass = nullptr;
    std::string_view words = {};  ///< enum: what scene files call its values, as in "row, column"
};

/// For messages: "whole number", "text", ...
const char* KindOf(const Type& type);
inline void* At(const void* start, std::size_t offset) { return static_cast<char*>(const_cast<void*>(start)) + offset; }

/// Specialise it for a new kind of field.
template <class T> struct Describe;
template <class T> inline constexpr Type typeOf = Describe<T>::type;

/// Collects the fields of one object.
struct FieldList {
    const void* object;
    std::vector<Field> fields;

    /// `names` come as the macros spell them: "name, percent, limit".
    template <class... M> void Add(std::string_view names, const M&... members) {
        Append(names, {{&typeOf<M>, &members}...});
    }
    void Append(std::string_view names, std::initializer_list<std::pair<const Type*, const void*>> members);
};

/// Lists the fields of a plain struct. The names on its first line make the compiler refuse a list that leaves one out.
/// The function is a template (`auto`), so that a file which only includes the record does not pay for it.
#define FIELDS(...)                                             \
    void ListFields(auto& listing_) const {                     \
        {                                                       \
            [[maybe_unused]] const auto& [__VA_ARGS__] = *this; \
        }                                                       \
        listing_.Add(#__VA_ARGS__, __VA_ARGS__);                \
    }
/// Lists those fields of a class that data may set, after the fields of its base.
#define MORE_FIELDS(Base, ...)                   \
    void ListFields(auto& listing_) const {      \
        Base::ListFields(listing_);              \
        listing_.Add(#__VA_ARGS__, __VA_ARGS__); \
    }

// Made anew and not assigned: that compiles faster, as the constructors are there already.
template <class T> void ClearValue(void* value) {
    std::destroy_at(static_cast<T*>(value));
    std::construct_at(static_cast<T*>(value));
}
template <class T> void CopyValue(void* value, const void* from) {
    std::destroy_at(static_cast<T*>(value));
    std::construct_at(static_cast<T*>(value), *static_cast<const T*>(from));
}

/// Looks at the first object that comes; all others of its type have their fields in the same places.
template <class T> const std::vector<Field>& FieldsOf(const void* value) {
    static_assert(
        requires(const T& record, FieldList& list) { record.ListFields(list); },
        "a field of this type cannot be listed: give its struct a line FIELDS(...)");
    static const auto fields = [value] {
        FieldList list{value, {}};
        static_cast<const T*>(value)->ListFields(list);
        return list.fields;
    }();
    return fields;
}

template <class T> constexpr Type MakeType(Type::Kind kind, Type rest = {}) {
    rest.kind = kind, rest.size = sizeof(T), rest.clear = ClearValue<T>, rest.copy = CopyValue<T>;
    return rest;
}
template <class T, Type::Kind kind> struct Simple {
    static constexpr Type type = MakeType<T>(kind);
};
template <> struct Describe<int> : Simple<int, Type::Int> {};
template <> struct Describe<std::int64_t> : Simple<std::int64_t, Type::Int64> {};
template <> struct Describe<float> : Simple<float, Type::Float> {};
template <> struct Describe<double> : Simple<double, Type::Double> {};
template <> struct Describe<bool> : Simple<bool, Type::Bool> {};
template <> struct Describe<Flag> : Simple<Flag, Type::Bool> {};
template <> struct Describe<std::string> : Simple<std::string, Type::Text> {};

template <class T> struct RecordType {
    static constexpr Type type = MakeType<T>(Type::Record, {.fields = FieldsOf<T>});
};
/// An enum is stored as its number. Scene files may use words for it, where a function beside it gives them in order:
///
///     constexpr std::string_view WordsFor(Direction) { return "row, column"; }   // with `friend` inside a class
template <class T> struct EnumType {
    static_assert(sizeof(T) == sizeof(int), "an enum in a record is stored as an int");
    static constexpr Type type = [] {
        Type number = MakeType<T>(Type::Int);
        if constexpr (requires { WordsFor(T{}); }) number.words = WordsFor(T{});
        return number;
    }();
};
template <class T> struct Describe : std::conditional_t<std::is_enum_v<T>, EnumType<T>, RecordType<T>> {};
template <class T> struct Describe<T*> {
    static_assert(sizeof(T*) == 0, "a pointer cannot be listed as a field: use engine::Ref");
};

template <class T> void* AddTo(std::vector<T>& list) { return &list.emplace_back(); }
template <class T> void* AddTo(std::optional<T>& value) { return &value.emplace(); }
template <class T> void* AddTo(std::shared_ptr<T>& value) { return (value = std::make_shared<T>()).get(); }
template <class T> Items ItemsOf(const std::vector<T>& list) { return {list.data(), list.size()}; }
template <class T> Items ItemsOf(const std::optional<T>& value) { return {value ? &*value : nullptr, bool(value)}; }
template <class T> Items ItemsOf(const std::shared_ptr<T>& value) { return {value.get(), bool(value)}; }
template <class T, class Item, Type::Kind kind> struct Holder {
    static_assert(!std::is_same_v<T, std::vector<bool>>, "use engine::List<bool>");
    static void* Add(void* value) { return AddTo(*static_cast<T*>(value)); }
    static Items All(const void* value) { return ItemsOf(*static_cast<const T*>(value)); }
    static constexpr Type type = MakeType<T>(kind, {.item = &typeOf<Item>, .add = Add, .items = All});
};
template <class T> struct Describe<std::vector<T>> : Holder<std::vector<T>, T, Type::List> {};
template <class T> struct Describe<List<T>> : Holder<List<T>, typename List<T>::value_type, Type::List> {};
template <class T> struct Describe<std::optional<T>> : Holder<std::optional<T>, T, Type::Optional> {};
template <class T> struct SharedRecordType {
    static void Unshare(void* value) {
        auto& record = *static_cast<Shared<T>*>(value);
        if (record) record = std::make_shared<T>(*record);
    }
    static constexpr Type type = [] {
        Type shared = Holder<Shared<T>, T, Type::Optional>::type;
        shared.unshare = Unshare;
        return shared;
    }();
};

/// An asset is not part of what holds it: copies share it, and packs and scenes name it.
template <class T> struct AssetType {
    static bool Set(void* value, const Shared<Asset>& asset) {
        return bool(*static_cast<Shared<T>*>(value) = asset.template As<T>());
    }
    static Shared<Asset> Get(const void* value) { return *static_cast<const Shared<T>*>(value); }
    static constexpr Type type =
        MakeType<Shared<T>>(Type::AssetReference, {.setAsset = Set, .getAsset = Get, .assetClass = &typeid(T)});
};
template <class T>
struct Describe<Shared<T>> : std::conditional_t<std::is_base_of_v<Asset, T>, AssetType<T>, SharedRecordType<T>> {};

[[noreturn]] void ThrowUnpaired(std::size_t keys, std::size_t values);

template <class K, class V> struct Describe<Dictionary<K, V>> {
    static_assert(
        std::is_same_v<K, std::string> || std::is_same_v<K, int> || requires(K key) { key.Hash(); },
        "a dictionary in a record has text, int or Ref keys");
    using Map = Dictionary<K, V>;
    static void Adopt(void* value, bool fill) {
        auto& [slots, values] = *static_cast<Map*>(value);
        if (fill && values.size() < slots.keys.size()) values.resize(slots.keys.size());
        if (values.size() != slots.keys.size()) ThrowUnpaired(slots.keys.size(), values.size());
        slots.Adopt();
    }
    static void Reindex(void* value) { static_cast<Map*>(value)->slots.BuildIndex(); }
    static bool IsUsed(const void* value, std::size_t slot) {
        return static_cast<const Map*>(value)->slots.IsUsed(slot);
    }
    static constexpr Type type = MakeType<Map>(
        Type::Dictionary, {.fields = FieldsOf<Map>, .adopt = Adopt, .isUsed = IsUsed, .reindex = Reindex});
};

/// Calls `visit` for a value, and then for all that it holds, at any depth.
void Walk(void* value, const Type& type, const std::function<void(void* value, const Type& type)>& visit);

}  // namespace engine
