#pragma once
#include "engine/ui/Phrase.h"
#include "room/editing/Declarations.h"

/// Says in one line what the room alone does not show: why a new product is red, what the circles of the ceiling slots
/// are, and that a product is tapped before it is dragged. The last only a few times, and only until one was dragged.
class EditingHint : public engine::Component {
public:
    Ref<GameObject> line;
    Ref<engine::Text> label;
    engine::Phrase noRoom, tapFirst, chooseSlot;

    void OnLateUpdate() override;
    MORE_FIELDS(engine::Component, line, label, noRoom, tapFirst, chooseSlot)

private:
    void WatchForVainDrag();
    const engine::Phrase* Due() const;

    int remindersLeft = 3;
    double remindsUntil = 0;  ///< game time
};
