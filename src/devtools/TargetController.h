#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}

/// Says which surface of the open room stored designs mean by a key: the chosen one gets a line around it.
class TargetController : public Component {
public:
    Ref<GameObject> panel;
    Ref<engine::Text> report;                           ///< the surface's key, and that of its finish
    Ref<GameObject> floor, wall1, wall2, wall3, wall4;  ///< of the room in which the panel was opened
    Ref<GameObject> currentTarget;

    /// Begins with the floor.
    void OpenPanel();
    void ClosePanel();
    /// "0" is the floor, "1" to "4" are the walls; any other text changes nothing.
    void ChangeTarget(const std::string& index);

    MORE_FIELDS(Component, panel, report)
    OPERATIONS(Component, OpenPanel, ClosePanel, ChangeTarget)

private:
    void HideOutline();
};
