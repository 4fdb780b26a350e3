#pragma once
#include "core/records/Orders.h"
#include "engine/ui/Phrase.h"

namespace engine {
class Drawer;
class Image;
class Text;
}  // namespace engine

class ProductListAdapter;

/// The drawer that lists a design's products with their prices. For a finished render it also offers to share the
/// design guide, and to order the render again.
class ProductListController : public Component {
public:
    static inline Ref<ProductListController> instance;
    using Lines = DictionaryOfStringAndJsonProductPrice;

    Ref<engine::Drawer> uiDrawer;
    Ref<ProductListAdapter> productListAdapter;
    Ref<engine::Text> title1_text, title2_text;
    Ref<GameObject> null_panel;          ///< shown for a design without products
    Ref<GameObject> button_panel;        ///< the list reaches down as far as this leaves room
    Ref<GameObject> share_button;        ///< gone for a render that has no guide
    Ref<engine::Drawer> rerender_panel;  ///< asks whether to order again

    Shared<JsonTaskRender> jsonTaskRender;  ///< the render that it was last opened for

    void OpenList(const engine::Phrase& title1, const engine::Phrase& title2, Lines lines, bool isOpenButton);
    /// For a render of the user's list. That list finds the render by its key, so `item_index` is not needed.
    void OpenList(const engine::Phrase& title1, const engine::Phrase& title2, Lines lines, int item_index,
                  Shared<JsonTaskRender> jsonTaskRender, bool isOpenButton);
    void CloseList();
    void OpenReRenderOption();
    /// Places the order anew, beside the old one.
    Task<> ReRendering();
    /// A render without a guide can only be ordered again.
    Task<> SharePDF();

    void OnCreate() override;

    MORE_FIELDS(Component, uiDrawer, productListAdapter, title1_text, title2_text, null_panel, button_panel,
                share_button, rerender_panel)
    OPERATIONS(Component, CloseList, OpenReRenderOption, ReRendering, SharePDF)
};

/// One product of the list, with what a piece costs.
class ProductListInfo : public Component {
public:
    Ref<engine::Image> product_image;
    Ref<engine::Text> productName_text, productBrand_text, productPrice_text;
    Ref<GameObject> productItem_icon;  ///< shown for two pieces or more
    Ref<engine::Text> productItem_text;

    /// A product that has left the catalogue is shown as its line names it.
    void SetText(const JsonProductPrice& line);

    MORE_FIELDS(Component, product_image, productName_text, productBrand_text, productPrice_text, productItem_icon,
                productItem_text)
};
