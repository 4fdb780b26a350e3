#pragma once
#include "core/Common.h"

/// Says "Not saved yet", on whatever screen, for as long as the server lacks something that the user has done.
class SaveNotice : public Component {
public:
    Ref<GameObject> notice;

    void OnUpdate() override;

    MORE_FIELDS(Component, notice)
};
