#pragma once
#include "engine/ui/Phrase.h"
#include "room/editing/Declarations.h"

class TouchController;

/// Says in one line what the room alone does not show: why a product is red or has gone, what the circles of the
/// ceiling slots are, and that a product is tapped before it is dragged. The last only a few times, and only until one
/// was dragged.
class EditingHint : public engine::Component {
public:
    static inline Ref<EditingHint> instance;

    Ref<GameObject> line;
    Ref<engine::Text> label;
    engine::Phrase noRoom, tapFirst, chooseSlot, takenOut;

    /// Says one of its phrases for a moment, as soon as the room is open.
    static void Tell(engine::Phrase EditingHint::* phrase);

    void OnLateUpdate() override;
    MORE_FIELDS(engine::Component, line, label, noRoom, tapFirst, chooseSlot, takenOut)

private:
    void WatchForVainDrag();
    const engine::Phrase* Due() const;

    int remindersLeft = 3;
    double remindsUntil = 0;  ///< game time
    engine::Phrase EditingHint::* told = nullptr;
    Ref<TouchController> toldIn;  ///< the room that it is about
    double toldFor = 0;           ///< seconds
};
