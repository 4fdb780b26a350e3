#pragma once
#include "room/scene/Declarations.h"

/// The buttons that choose how the room is seen: in 3D, from above, or wall by wall. They follow the room, whoever changes
/// its view, and offer only what this room has.
class RoomViewSwitch : public Component {
public:
    Ref<engine::Toggle> perspective, plan, walls;
    Ref<GameObject> wallChoice;   ///< its children are the toggles of the walls 1 to 4
    Ref<GameObject> levelChoice;  ///< and these those of the floor levels

    /// Where it is shown already, the camera goes back to where it began.
    void Show3D();
    void ShowPlan();
    void ShowWalls();
    void ShowWall(int number);
    void ShowLevel(int index);

    void OnLateUpdate() override;

    MORE_FIELDS(Component, perspective, plan, walls, wallChoice, levelChoice)
    OPERATIONS(Component, Show3D, ShowPlan, ShowWalls, ShowWall, ShowLevel)

private:
    /// 0 is the plan.
    static void ShowFlat(int view);
};
