/*
 * Fills a drawer with one page for each picture, copied from a template, and leafs through them.
 * The first opening loads the pictures and the texts and makes the pages; later ones only open the
 * drawer, on the page where it was left. Page changes go through ShowPage, which keeps caption,
 * count and arrows in step.
 */
#include "earlier/tours/TutorialController.h"

#include "core/hub/Attend.h"
#include "core/records/PageAssets.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/TutorialManagement.h"
#include "earlier/screens/Packs.h"
#include "earlier/tours/TourPanel.h"
#include "earlier/tours/TutorialPanel.h"
#include "engine/input/Input.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Text.h"

static const engine::Known<TutorialInfo> knownPage;
static const engine::Known<TutorialController> known;

/// None where the builder's own pictures have no words.
static engine::Phrase CaptionOf(int page) {
    constexpr const char* panel = "pictures";
    const auto dictionary = TutorialManagement::instance->tutorialDicSO;
    const auto* captions = dictionary ? dictionary->dicJsonTutorialDic.Find(panel) : nullptr;
    const std::string key = std::to_string(page + 1);
    // TourText throws for a missing text, so the key is checked first. Page 0 has the key "1".
    return captions && captions->dicString.ContainsKey(key) ? TourText(panel, key) : engine::Phrase();
}

Task<> TutorialController::CreateToturial() {
    if (!tutorialCreated) {
        const auto record =
            co_await Attend(engine::Say("tours.not-loaded"), earlier::LoadRecord<TutorialSO>("tutorial/function"));
        // tutorialCreated is still false here, so the next opening tries to load again.
        if (!record) co_return;
        tutorial_images = (*record)->tutorial_images;
        co_await TutorialPanel::LoadTexts();
        MakePages();
    }
    engine::input.SetMultiTouch(true);
    uiDrawer->Open();
}

void TutorialController::MakePages() {
    DestroyTutorial();  // those of an opening that was quicker
    for (const auto& picture : tutorial_images) {
        panels.push_back(template_->Copy(*template_->Parent()));
        panels.back()->Find<TutorialInfo>()->image->SetSprite(picture);
    }
    ShowPage(0);
    tutorialCreated = true;
}

void TutorialController::ShowPage(int page) {
    const int count = int(panels.size());
    // Stops NextPage and PreviousPage at the ends, and keeps an empty list from being indexed.
    if (page < 0 || page >= count) return;
    // Hiding comes before showing, because both can be the same page, as with the first one after
    // MakePages.
    panels[currect_page]->SetActive(false);
    panels[page]->SetActive(true);
    currect_page = page;
    caption->SetPhrase(CaptionOf(page));
    page_text->SetText(fmt::format("{}/{}", page + 1, count));
    previous_button->SetActive(page > 0);
    next_button->SetActive(page + 1 < count);
}

void TutorialController::CloseTutoial() {
    const STATE_APP phase = DataManagement::instance->state_app;
    // Opening allowed multi-touch everywhere; closing keeps it for these two states alone.
    engine::input.SetMultiTouch(phase == STATE_APP::room_main || phase == STATE_APP::room_wall);
    uiDrawer->Close();
}

void TutorialController::DestroyTutorial() {
    for (const auto page : std::exchange(panels, {})) page->Destroy();
    tutorialCreated = false;
    // Keeps the index valid for the next set of pages, which may be shorter.
    currect_page = 0;
}
