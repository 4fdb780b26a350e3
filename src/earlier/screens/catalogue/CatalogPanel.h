#pragma once
#include "core/state/AppPanelController.h"

class CatalogController;

/// Holds the earlier catalogue of floor products and that of wall products. Each is made when it is first opened.
class CatalogPanel : public Component, public IPanelController {
public:
    Ref<GameObject> panelFloor, panelWall;  ///< each has a CatalogController

    /// That of the present view.
    void OpenCatalog();
    void OpenPanelFloor() { Open(panelFloor); }
    void OpenPanelWall() { Open(panelWall); }
    /// Back to the view that it was opened from.
    void BackToLMain();
    void Logout() override { Close(); }

    void OnStart() override;

    OPERATIONS(Component, OpenCatalog, BackToLMain)

private:
    void Open(Ref<GameObject>& panel);
    /// False in a view that has no catalogue.
    bool Close();
};

/// Leads from the room straight to the filter of its catalogue.
class FilterPanel : public Component {
public:
    Ref<GameObject> panelFloor, panelWall;  ///< those of the CatalogPanel, once they were opened from here

    void OpenFilter();
    void OpenPanelFloor();
    void OpenPanelWall();

    OPERATIONS(Component, OpenFilter)
};
