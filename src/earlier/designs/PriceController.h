#pragma once
#include "core/records/Orders.h"
#include "delivery/Stored.h"
#include "engine/scenes/Action.h"

namespace engine {
class Drawer;
class Image;
class ScrollView;
class Text;
}  // namespace engine

/// The open room for the earlier screens: as a design to store, as a render order, and as pages of prices in a drawer.
/// The snapshot is that of the ProductController, since both generations share the default designs.
class PriceController : public Component {
public:
    static inline Ref<PriceController> instance;
    using Prices = DictionaryOfStringAndJsonProductPrice;

    Ref<engine::Drawer> uiDrawer, uiDrawer_SaveDefault;
    Ref<engine::ScrollView> scrollRect;  ///< its content holds the pages
    Ref<engine::Text> page_text;
    Ref<GameObject> next_button, previous_button;
    float pageScale = 1;       ///< layout units for one point of a page
    engine::Action listEnded;  ///< when the drawer closes, or has nothing to open with

    List<Ref<GameObject>> panels;                             ///< the pages
    Ref<GameObject> current_page_panel, price_product_panel;  ///< the page that is being filled, and its rows' panel
    int currect_page = 0;                                     ///< the one that is shown
    bool guide_open = false;
    Prices dicJsonProductPrice;  ///< what the pages show

    // ---- The design. These throw where no room is shown. ----

    /// As JSON, without the selection's keys.
    std::string GetJsonDefault() const;
    /// A new order with what the order form holds, as JSON. Posts the analytics event too.
    std::string GetJsonRender() const;
    /// The products that have a price, without their names.
    static Prices GetDicJsonProductPrice();

    // ---- Saving. Nothing is written for a guest. ----

    /// The user's copy of the room, and its card.
    Task<Stored> SaveUserValue();
    /// The room's default design for everybody, left and right. Only from the left variant.
    Task<> SaveDefaultValue();
    Task<> SaveDefaultL() { return SaveDefault("L"); }
    Task<> SaveDefaultR() { return SaveDefault("R"); }
    /// Makes the room a favourite, or no longer one, as the heart says.
    Task<Stored> FavoriteUserValue();
    void LastVisitedValue();
    static std::string GetLogKey(const JsonCardInfo& json);

    // ---- The drawer ----

    void OpenListPrice();
    /// Builds the pages and opens it. A room without prices is told of instead.
    void CreateListPrice();
    void CloseListPrice();
    void DestroyListPrice();
    void NextPage() { ShowPage(currect_page + 1); }
    void PreviousPage() { ShowPage(currect_page - 1); }
    void SetPriceTitle(Ref<GameObject> price_title) const;
    static void SetPriceProduct(Ref<GameObject> price_product, const JsonProductPrice& jsonProductPrice);

    MORE_FIELDS(Component, uiDrawer, uiDrawer_SaveDefault, scrollRect, page_text, next_button, previous_button,
                pageScale, listEnded)
    OPERATIONS(Component, SaveDefaultValue, OpenListPrice, CloseListPrice, NextPage, PreviousPage)

private:
    JsonDefaultValue GetDefault() const;
    Task<> SaveDefault(std::string side);
    /// Gives the top of its first row, in points below that of the rows' panel.
    float AddPage();
    Ref<GameObject> AddRow(const GameObject& pattern, float middle, float height) const;
    Ref<GameObject> Add(const GameObject& pattern, GameObject& parent, float middle, float height) const;
    void ShowPage(int index);
};

// What the templates of the pages hold.

class PricePanelInfo : public Component {
public:
    Ref<GameObject> panel;  ///< parent of the header, the rows' panel and the footnote
    MORE_FIELDS(Component, panel)
};

class PriceProductPanelInfo : public Component {
public:
    Ref<GameObject> panel;  ///< parent of the rows
    MORE_FIELDS(Component, panel)
};

class PriceProductInfo : public Component {
public:
    Ref<engine::Image> product_image;
    Ref<engine::Text> detail_text, estimatedPrice_text, amount_text, totalPrice_text;
    MORE_FIELDS(Component, product_image, detail_text, estimatedPrice_text, amount_text, totalPrice_text)
};

class PriceSumaryInfo : public Component {
public:
    Ref<engine::Text> sumaryPrice_text;
    MORE_FIELDS(Component, sumaryPrice_text)
};

class PriceTitleInfo : public Component {
public:
    Ref<engine::Text> ref_text, email_text, project_text, house_text, room_text;
    MORE_FIELDS(Component, ref_text, email_text, project_text, house_text, room_text)
};
