#pragma once
#include "earlier/tours/TourPanel.h"

class CatalogController;
class CatalogPanel;

enum class RoomCatalogTourStep { start, category_button, filter_button, furniture_button, end };

/// The tour of the earlier catalogue: choose a category, open and close the filter, place a product.
class RoomCatalogTutorialPanel : public Tour<RoomCatalogTourStep> {
public:
    static inline Ref<RoomCatalogTutorialPanel> instance;

    Ref<CatalogPanel> catalog_panel;

    Task<> CategoryButton();
    /// The filter's drawer goes on from here when it closes.
    void FilterButton();
    Task<> FurnitureButton();

    MORE_FIELDS(Component, catalog_panel)

private:
    void Advance() override;
    bool WaitsForPage() const override { return true; }
    Ref<CatalogController> Catalogue() const;
    Task<> LetItSettle();
};
