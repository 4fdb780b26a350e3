#pragma once
#include "room/scene/Declarations.h"

/// The buttons that choose how the room is seen: in 3D, from above, or wall by wall. They follow the room, whoever
/// changes its view, and offer only what this room has.
class RoomViewSwitch : public Component {
public:
    Ref<GameObject> perspective, plan, walls;
    Ref<GameObject> wallChoice;      ///< its children are the buttons of the walls 1 to 4
    Ref<GameObject> levelChoice;     ///< its children are the buttons of the floor levels
    Ref<GameObject> planOnly;        ///< shown with the plan
    Color chosen, chosenText, text;  ///< the fill and the words of a chosen button, and the words of the others

    /// Where it is shown already, the camera goes back to where it began.
    void Show3D();
    void ShowPlan();
    void ShowWalls();
    void ShowWall(int number);
    void ShowLevel(int index);
    /// Goes to the 3D view, where the room has one, and begins its lesson.
    void ShowLesson();

    void OnLateUpdate() override;

    MORE_FIELDS(Component, perspective, plan, walls, wallChoice, levelChoice, planOnly, chosen, chosenText, text)
    OPERATIONS(Component, Show3D, ShowPlan, ShowWalls, ShowWall, ShowLevel, ShowLesson)

private:
    /// 0 is the plan.
    static void ShowFlat(int view);
    void Mark(GameObject& button, bool isChosen) const;
    void MarkOneOf(GameObject& row, bool isShown, int index) const;
};
