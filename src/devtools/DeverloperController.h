#pragma once
#include "core/Common.h"

/// Developer mode, in which staff see SKUs and further tools. It is on while the preference "access_dev" is 1.
class DeverloperController : public Component {
public:
    static void OffDeverloperMode();
};
