/// What packs hold: pictures, meshes, materials, object trees, scenes, texts and typed records.
///
///     class PromoteSO : public engine::Asset {
///     public:
///         List<Shared<engine::Sprite>> slides;              // other assets travel in the same pack
///         MORE_FIELDS(engine::Asset, slides)
///     };
///     static const engine::KnownAsset<PromoteSO> known;     // in its source file
#pragma once
#include "engine/base/Bytes.h"
#include "engine/records/Record.h"

namespace engine {

/// Held as `Shared<T>`, and there for as long as somebody holds it. It may be made and read on another thread.
class Asset {
public:
    std::string name;

    /// A class whose assets never change once they are read says true: packs that hold the same one then share it.
    static constexpr bool isImmutable = false;

    Asset() = default;
    Asset(const Asset&) = default;
    Asset& operator=(const Asset&) = default;
    virtual ~Asset() = default;

    /// Its bulk, beside the listed fields: pixels, vertices.
    virtual Bytes SavePayload() const { return {}; }
    /// Called after the listed fields are read, also without a payload. Throws for anything that is not in order.
    virtual void LoadPayload(ByteView /*payload*/) {}

    void ListFields(auto&) const {}  ///< MORE_FIELDS adds to it
};

/// What packs and scene files know of a class of assets.
struct AssetClass {
    std::string name;  ///< without its namespace
    Shared<Asset> (*create)();
    void* (*whole)(Asset& asset);  ///< what `type` describes
    const Type* type;
    bool isImmutable;

    // Each throws std::invalid_argument where there is none.
    static const AssetClass& Named(std::string_view name);
    static const AssetClass& Of(const std::type_info& type);

    static void Register(const std::type_info& type, AssetClass known);
};

/// One line in the source file of an asset class makes it known to packs.
template <class T> struct KnownAsset {
    KnownAsset() { AssetClass::Register(typeid(T), {"", Create, Whole, &type, T::isImmutable}); }

private:
    static Shared<Asset> Create() { return std::make_shared<T>(); }
    static void* Whole(Asset& asset) { return static_cast<T*>(&asset); }
    // Not cleared after an error, and never copied as a field: assets need no copy constructor.
    static constexpr Type type{.size = sizeof(T), .clear = [](void*) {}, .fields = FieldsOf<T>};
};

class TextAsset : public Asset {
public:
    std::string text;

    Bytes SavePayload() const override { return ToBytes(text); }
    void LoadPayload(ByteView payload) override { text = AsText(payload); }
};

}  // namespace engine
