/*
 * Hands out the headset in use: the installed one, or else a default that never starts.
 */
#include "engine/device/Headset.h"

namespace engine {

static std::unique_ptr<Headset> chosen;

Headset& Headset::Current() {
    static Headset none;
    return chosen ? *chosen : none;
}

void Headset::Use(std::unique_ptr<Headset> instead) { chosen = std::move(instead); }

}  // namespace engine
