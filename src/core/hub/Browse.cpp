/*
 * Hands an address to the browser, with a popup as the fallback.
 */
#include "core/hub/Browse.h"

#include "core/hub/PopupManagement.h"
#include "engine/input/Desktop.h"
#include "engine/ui/Phrase.h"

void Browse(const std::string& address) {
    // An empty address ends here too, without a popup.
    if (address.empty() || engine::OpenAddress(address)) return;
    PopupManagement::instance->ShowResultPopup(engine::Say("menu.no-browser"), address);
}
