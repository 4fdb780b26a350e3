#pragma once
#include "room/scene/Declarations.h"

/// The two materials whose shaders a room knows. A pack's material with one of them is copied whole.
class MaterialManagement : public Component {
public:
    static inline Ref<MaterialManagement> instance;
    Shared<engine::Material> base_standard, base_avp;
    MORE_FIELDS(Component, base_standard, base_avp)
};
