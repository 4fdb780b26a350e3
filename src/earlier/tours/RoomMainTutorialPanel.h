#pragma once
#include "earlier/tours/TourPanel.h"

class FurnitureGameObject;

enum class RoomMainTourStep {
    start,
    select_furniture,
    drag_furniture,
    rotate_furniture,
    info_furniture,
    delete_furniture,
    floor_color,
    prop_button,
    undo_button,
    redo_button,
    catalog_button,
    menu_button,
    end
};

/// The first part of the guided tour: select the bed, drag it, turn it, paint the floor, open the menu.
/// InfoFurniture and PropButton each begin a side way: the chosen product's other tools, and the catalogue.
class RoomMainTutorialPanel : public Tour<RoomMainTourStep> {
public:
    static inline Ref<RoomMainTutorialPanel> instance;

    Ref<GameObject> rotate_button, floor_button, info_button, delete_button, prop_button, undo_button, redo_button;
    Ref<GameObject> catalog_button, menu_button;
    Ref<FurnitureGameObject> target_fur;

    Task<> SelectFurniture();
    Task<> DragFurniture();
    Task<> RotateFurniture();
    void InfoFurniture();
    void DeleteFurniture();
    Task<> FloorColor();
    Task<> PropButton();
    void UndoButton();
    void RedoButton();
    Task<> CatalogButton();
    Task<> MenuButton();
    void Reset() override;

    MORE_FIELDS(Component, rotate_button, floor_button, info_button, delete_button, prop_button, undo_button,
                redo_button, catalog_button, menu_button)

private:
    void Advance() override;
    bool WaitsForPage() const override { return true; }
    void SpotlightTarget(const std::string& step_key, Gesture gesture);
};
