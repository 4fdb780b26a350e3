#pragma once
#include "room/editing/Declarations.h"

/// A place in the ceiling where one lamp can hang: where its object is. The WallsController leads the choice among
/// them.
class CeilingGameObject : public engine::Component {
public:
    Ref<WallsController> wallsController;
    Ref<CeilingUI> ceilingUI;  ///< its marker
    std::string ceiling_key;   ///< "pendant-left-1" for the object "Pendant_Left_1"

    Ref<GameObject> ceilingFurniture_save;     ///< the lamp that hung here when last looked
    Ref<GameObject> ceilingFurniture_current;  ///< the one tried here in the open choice

    /// Shows this lamp here, in place of the one that hangs here and of those in its way that hang in no slot.
    void Selected(Ref<GameObject> furniture);
    /// The choice moves on: what made way comes back.
    void Unselected();
    /// The choice is closed: the lamp tried here stays.
    void SaveCeiling();
    /// Hangs a lamp of a stored design here.
    void CreateFurniture(Ref<GameObject> furniture);
    void ClickUI();

    MORE_FIELDS(engine::Component, wallsController, ceilingUI, ceiling_key)

private:
    Ref<GameObject> Occupant() const;
    void Hang(Ref<GameObject> furniture);

    List<Ref<GameObject>> madeWay;  ///< for the one tried here
};

/// The marker of a ceiling slot in the plan.
class CeilingUI : public engine::Component {
public:
    Ref<CeilingGameObject> ceilingGameObject;
    Ref<engine::Image> bg, outline;
    Color bg_selected, bg_unselected, outline_selected, outline_unselected;

    void ActiveUI(bool isActive);
    void Selected();
    void Unselected();
    void ClickUI();

    MORE_FIELDS(engine::Component, ceilingGameObject, bg, outline, bg_selected, bg_unselected, outline_selected,
                outline_unselected)
    OPERATIONS(engine::Component, ClickUI)
};

/// Marks the object that a room's ceiling slots stand below.
class CeilingController : public engine::Component {};
