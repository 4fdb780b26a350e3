#pragma once
#include "room/scene/Declarations.h"

/// Names the groups of objects in a room scene.
class RoomInfo : public Component {
public:
    Ref<GameObject> staticObject, lighting, mix_lighting, optional;

    void SetActiveObject(bool active) { optional->SetActive(active); }

    MORE_FIELDS(Component, staticObject, lighting, mix_lighting, optional)
    OPERATIONS(Component, SetActiveObject)
};
