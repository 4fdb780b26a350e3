/*
 * Fills a catalogue drawer on behalf of the button in featureFurnitureButton, which must be set
 * before cells are bound or BackToMenu is called. Category cells are destroyed and copied afresh,
 * while product cells are kept in a pool and bound again from its front. Contents of product cells
 * are asked for in OnLateUpdate and not in ShowProducts, so a long list does not request them all
 * together.
 */
#include "room/interface/FeatureProductPanelController.h"

#include "engine/ui/ScrollView.h"
#include "room/interface/CatalogueCells.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/ProductPacks.h"

using Zimbrel_Zaduv::FeatureFurnitureCategoryInfo, Zimbrel_Zaduv::FeatureFurnitureProductInfo;

static const engine::Known<FeatureProductPanelController> known;

void FeatureProductPanelController::ClearCategories() {
    category_scroll->content->DestroyChildren();
    category_scroll->ScrollToStart();
}

Ref<FeatureFurnitureCategoryInfo> FeatureProductPanelController::AddCategory(const std::string& key,
                                                                             const List<std::string>& products) {
    const auto object = category_prefab->Copy(*category_scroll->content);
    object->name = key;
    // The prefab is hidden, and so would its copy be.
    object->SetActive(true);
    const auto cell = object->Find<FeatureFurnitureCategoryInfo>();
    cell->Bind(featureFurnitureButton, key, products);
    return cell;
}

// The pool grows but does not shrink. With 10 cells and 12 keys, one of them not in the catalogue,
// 11 cells are bound and one is added; a list of 4 after that hides the other 7. Unknown keys take
// no cell, so a list of nothing else shows empty_panel.
void FeatureProductPanelController::ShowProducts(const List<std::string>& skus) {
    std::size_t count = 0;
    for (const std::string& sku : skus) {
        if (!products::Catalogue().dicProduct.ContainsKey(sku)) continue;
        if (count == cells.size())
            cells.push_back(product_prefab->Copy(*product_scroll->content)->Find<FeatureFurnitureProductInfo>());
        cells[count++]->Bind(featureFurnitureButton, sku);
    }
    for (std::size_t i = 0; i < cells.size(); ++i) cells[i]->Owner().SetActive(i < count);
    product_scroll->ScrollToStart();
    empty_panel->SetActive(count == 0);
}

void FeatureProductPanelController::MarkProduct(const std::string& sku) {
    for (const auto& cell : cells) {
        if (cell->product_sku == sku) cell->ActiveButton();
        else cell->InactiveButton();
    }
}

void FeatureProductPanelController::BackToMenu() { featureFurnitureButton->BackToMenu(); }

/// Pictures are fetched as their cells come near the window.
void FeatureProductPanelController::OnLateUpdate() {
    const engine::Element& window = product_scroll->Viewport();
    // Reach is measured from the window's position. For a window 800 high it is 1200, so cells are
    // asked for their content somewhat before they scroll into sight.
    const float middle = window.Position().y, reach = 1.5f * window.Size().y;
    for (const auto& cell : cells)
        if (cell->IsActive() && !cell->isSeen && std::abs(cell->Owner().Position().y - middle) < reach)
            cell->SeeContent();
}
