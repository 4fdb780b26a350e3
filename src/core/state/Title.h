#pragma once
#include "core/Common.h"
#include "engine/ui/Phrase.h"

/// What stands above the earlier selection screens.
struct Title {
    engine::Phrase text;
    Shared<engine::Sprite> logo;
    engine::Phrase detail;

    /// The phase has another title, or none. A scene may do without anybody who shows it.
    static inline engine::Event<std::optional<Title>> changed;
};
