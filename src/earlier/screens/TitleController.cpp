/*
 * Follows Title::changed: a title fills the texts and the logo and is shown, and none hides the
 * panel. Apart from that, the drawer with the details is opened and closed by its own methods,
 * which also set how strongly the title text shows.
 */
#include "earlier/screens/TitleController.h"
#include "core/state/Title.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

static const engine::Known<TitleController> known;

static constexpr float titleHeight = 240;

void TitleController::OnCreate() {
    Title::changed.Add(this, [this](const std::optional<Title>& title) {
        // The old texts and logo stay in place, hidden, until the next title replaces them.
        if (!title) return HideDrawer();
        OpenDrawer();
        SetDrawer(title->text, title->logo, title->detail);
    });
}

void TitleController::SetDrawer(const engine::Phrase& title, Shared<engine::Sprite> sprite,
                                const engine::Phrase& text) {
    title_text->SetPhrase(title);
    logo->SetSprite(std::move(sprite));
    detail_text->SetPhrase(text);
}

void TitleController::ShowTitle(bool isShown) {
    title_panel->SetActive(isShown);
    engine::Element& content = engine::ElementOf(*content_panel);
    // The top edge of the screen below moves down by 240 while the title is shown and returns to 0
    // without it; the right edge keeps its offset.
    content.SetOffsetMax({content.OffsetMax().x, isShown ? -titleHeight : 0});
}

void TitleController::OpenTitle() {
    ActiveText(false);
    uiDrawer->Open();
}

void TitleController::CloseTitle() {
    ActiveText(true);
    uiDrawer->Close();
}

void TitleController::ToggleTitle() {
    // Asks the drawer itself, so no separate flag can fall out of step with it.
    if (uiDrawer->IsClosed()) OpenTitle();
    else CloseTitle();
}

void TitleController::ActiveText(bool active) {
    // Starts from the present colour, so only the opacity changes.
    engine::Color color = title_text->GetColor();
    color.a = active ? 1 : 0.2f;
    title_text->SetColor(color);
}
