#pragma once
#include "core/Common.h"
#include "core/records/Designs.h"
#include "core/records/Orders.h"
#include "delivery/OpenDesign.h"
#include "engine/net/Database.h"

struct AppInformation;

namespace Zimbrel_Zaduv {

/// Reads the open room as a design, prices it, and stores it with the user's activity cards.
///
/// Nothing is kept between calls: each looks at the room as it is shown at that moment, mirrored or not. Where no room
/// is shown they throw before anything is written. What the room has not shown whole is never stored.
class ProductController : public OpenDesign {
public:
    static inline Ref<ProductController> instance;
    using Prices = DictionaryOfStringAndJsonProductPrice;

    engine::DatabaseReference reference;  ///< the root
    Shared<AppInformation> appInfo;

    /// Binds it to the database. Needed before any save.
    void Setup() override;

    // ---- The design ----

    /// The open room, wherever the selection has moved since; without one, the selected room.
    static const AppDataKey& Room();
    static List<JsonProductValue> GetJsonProductValue();
    /// The curtains, then the surfaces.
    static List<JsonMaterialValue> GetJsonMaterialValue();
    /// With the items that could not be loaded; without its user and the selection's keys.
    static JsonDefaultValue Snapshot();
    /// The snapshot with its user.
    JsonDefaultValue GetDefault() const;
    /// As JSON, with the selection's keys.
    std::string GetJsonDefault() const;
    /// A new render order of the room, as JSON. Posts the analytics event too.
    std::string GetJsonRender() const override;
    /// The user as she is called now, and this device, which hears when the order is done.
    static void NameSender(JsonRender& order);

    // ---- Prices, in baht, by product key. A product that the catalogue lacks fails the whole list. ----

    /// Only the products that have a price.
    Prices GetDicJsonProductPrice() const;
    /// All; those without a price at the estimate of their sub-category.
    Prices GetDicJsonProductEstimatePrice() const;
    /// All at their catalogue price, 0 included.
    Prices GetDicJsonProductNoPrice() const;
    float GetTotalPrice() const;
    float GetEstimatePrice() const;
    /// How many placed products have no price.
    int GetNoEstimateProduct() const;

    // ---- Saving ----

    /// The user's saved copy of the room, and its card.
    Task<Stored> SaveUserValue() override;
    /// What was changed since the last time goes into the copy with which the room opens again.
    void SaveLatestUserValue() override;
    /// The room's default design for everybody, left and right. Only from the left variant.
    Task<Stored> SaveDefaultValue();
    void SaveDefaultL();
    void SaveDefaultR();
    /// Makes the room a favourite, or no longer one.
    void FavoriteUserValue();
    static bool IsFavorite(const AppDataKey& room);
    void LastVisitedValue() override;
    /// The card of the room's named designs; it goes with the last of them. Without a room, the selected one.
    /// It ends when the server has it, however long that takes, and throws at a refusal: the dialog tells the user.
    /// With the tag of the card that was read: false, and nothing written, where that has changed since.
    Task<bool> SaveAsValue(JsonDicTaskSaveAs jsonDicTaskSaveAs, std::optional<AppDataKey> room = {},
                           std::string tag = {}) override;

    // These change a list of cards, here at once. At the limit the oldest card makes room.
    static Task<> LogSaveUser(const std::string& key, JsonCardInfo json);
    static Task<> LogFavoriteUser(const std::string& key, JsonCardInfo json);
    static Task<> LogLastVisited(const std::string& key, JsonCardInfo json);
    static Task<> LogSaveAs(const std::string& key, JsonCardInfo json);
    static std::string GetLogKey(const JsonCardInfo& json);

    void OnCreate() override;

    OPERATIONS(OpenDesign, SaveUserValue, SaveDefaultValue, FavoriteUserValue, LastVisitedValue)

private:
    Shared<JsonDefaultValue> DesignOfRoom() const;
    void SaveDefault(const std::string& side);
    static Task<> CopyToFeed(engine::DatabaseReference node, JsonCardInfo copied);
};

}  // namespace Zimbrel_Zaduv
