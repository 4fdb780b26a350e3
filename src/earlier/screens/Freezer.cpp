/*
 * Shows or hides an overlay together with its label, through one helper for the dark and the white
 * pair.
 */
#include "earlier/screens/Freezer.h"
#include "engine/ui/Text.h"

static const engine::Known<ProcessPanelInfo> known;

static void Freeze(GameObject& overlay, engine::Text& label, bool freeze) {
    overlay.SetActive(freeze);
    label.Owner().SetActive(freeze);
    Log("Overlay : {}", engine::TrueFalse(freeze));
}

void Freezer::FreezeScreen(bool freeze) { Freeze(*overlay, *text, freeze); }

void Freezer::FreezeScreenWithText(bool freeze, const std::string& status) {
    // The text is set before the label appears, so an old status is not shown first. It is
    // replaced on unfreezing too.
    text->SetText(status);
    FreezeScreen(freeze);
}

void Freezer::FreezeScreenWhite(bool freeze) { Freeze(*overlay_white, *text_white, freeze); }

void Freezer::FreezeScreenWhiteWithText(bool freeze, const std::string& status) {
    text_white->SetText(status);
    FreezeScreenWhite(freeze);
}
