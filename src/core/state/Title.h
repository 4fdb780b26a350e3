#pragma once
#include "core/Common.h"

/// What stands above the earlier selection screens.
struct Title {
    std::string text;
    Shared<engine::Sprite> logo;
    std::string detail;

    /// The phase has another title, or none. A scene may do without anybody who shows it.
    static inline engine::Event<std::optional<Title>> changed;
};
