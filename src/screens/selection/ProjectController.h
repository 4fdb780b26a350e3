#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// The way back from the list of projects.
class ProjectController : public Component {
public:
    void BackToSelectBrandProject();

    OPERATIONS(Component, BackToSelectBrandProject)
};

}  // namespace Zimbrel_Zaduv
