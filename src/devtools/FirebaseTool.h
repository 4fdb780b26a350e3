#pragma once
#include "core/records/Catalogue.h"
#include "core/records/RoomAssets.h"
#include "engine/net/Database.h"

namespace engine {
class Text;
}

/// Maintains the test copy of the default designs, below "Beta/test_1": which products are still sold, and the keys of
/// the materials. Each side of a room is written by its own design. A refused write ends the operation there.
class FirebaseTool : public Component {
public:
    /// One side of one room.
    struct Design {
        std::string house, room, side;
        JsonDefaultValue value;
    };

    Shared<JsonDefaultSO> jsonDefaultSO;  ///< without one, the pack "default/rooms"
    Shared<PatchSO> patchSO;              ///< without one, the catalogue in use
    Ref<engine::Text> report;             ///< how the last operation went

    List<std::string> productEdit_sku;  ///< to be expired
    List<Design> dictionaryKey;         ///< the designs that hold one of them
    DictionaryOfStringAndJsonProduct productRelases, productExpire;

    /// SKUs with blanks or commas between them.
    void ListProducts(std::string skus);
    void UpdateKeyProduct();
    /// Expires what UpdateKeyProduct has found.
    Task<> UpdateFirebase() { return Reporting(ExpireFound()); }
    /// Gives every product its status, by whether the catalogue lists it.
    Task<> UpdateProductKey() { return Reporting(CheckProducts()); }
    Task<> AddMaterial() { return Reporting(NumberMaterials()); }

    void OnStart() override { Start(Reporting(Load())); }

    MORE_FIELDS(Component, jsonDefaultSO, patchSO, report)
    OPERATIONS(Component, ListProducts, UpdateKeyProduct, UpdateFirebase, UpdateProductKey, AddMaterial)

private:
    List<Design> Designs() const;
    Task<> Reporting(Task<std::string> operation);
    // Each yields its report.
    Task<std::string> Load();
    Task<std::string> ExpireFound();
    Task<std::string> CheckProducts();
    Task<std::string> NumberMaterials();

    List<std::string> found;  ///< `productEdit_sku` as it was for `dictionaryKey`
};
