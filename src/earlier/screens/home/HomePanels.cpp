#include "earlier/screens/home/HomePanels.h"

#include "core/AllKnown.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/home/DataCardInfo.h"
#include "earlier/screens/home/HomeController.h"
#include "earlier/screens/home/HomeMenuController.h"
#include "earlier/screens/home/UserCards.h"
#include "earlier/ui/SwipeMenu.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

static const AllKnown<HomeButtonInfo, HomePromotePanel, HomeFavoritePanel, HomeSavePanel, FavoritePanel, SavePanel>
    known;

namespace {

constexpr float rowHeight = 500;  ///< of the lists on HomeController

JsonUserValue& Lists() { return DataManagement::instance->jsonUserValue; }

/// The newest first, without those whose room has left the catalogue.
List<JsonCardInfo> ToShow(const UserCards::Cards& cards) {
    List<JsonCardInfo> shown;
    for (const JsonCardInfo& card : UserCards::NewestFirst(cards)) {
        if (DataCardInfo::CanShow(card)) shown.push_back(card);
        else Log("The catalogue has no room for the card {}", UserCards::KeyOf(card.data_key));
    }
    return shown;
}

/// Replaces the objects in `contents` by a copy of the box for each card.
void MakeCards(List<Ref<GameObject>>& contents, const UserCards::Cards& cards, const GameObject& box,
               GameObject& parent, const Shared<DictionaryOfStringAndSprite>& pool) {
    for (const Ref<GameObject> old : std::exchange(contents, {})) old->DestroyNow();
    for (const JsonCardInfo& card : ToShow(cards)) {
        const Ref<GameObject> object = contents.emplace_back(box.Copy(parent));
        object->SetActive(true);
        object->Find<DataCardInfo>()->Show(card, pool);
    }
}

}  // namespace

void HomeButtonInfo::OnSelect() {
    for (const auto& other : Owner().Parent()->FindAllInChildren<HomeButtonInfo>(engine::Hidden::Include))
        other->UnSelect();
    Tint(on_color);
}

void HomeButtonInfo::Tint(Color color) {
    icon->SetColor(color);
    text->SetColor(color);
}

// ---- The tabs of HomeController ----

void IHomePanelInfo::ClosePanel() {
    button->UnSelect();
    Owner().SetActive(false);
}

void IHomePanelInfo::OpenPanel() {
    button->OnSelect();
    Owner().SetActive(true);
    scrollRect->ScrollToStart();
}

void HomePromotePanel::UpdatePanel() {
    if (samples.empty()) samples = {card_1->json, card_2->json};
    const List<JsonCardInfo> visits = ToShow(Lists().dicJsonCard_lastvisited);
    for (int slot = 0; const Ref<DataCardInfo> card : {card_1, card_2}) {
        const JsonCardInfo& shown = slot < visits.Count() ? visits[slot] : samples[slot];
        card->Owner().SetActive(DataCardInfo::CanShow(shown));
        if (card->Owner().IsActive()) card->Show(shown, HomeController::instance->dicSprite);
        ++slot;
    }
}

void HomeListPanel::UpdatePanel() {
    CheckListCard();
    engine::Element& rows = *scrollRect->content;
    MakeCards(contents, Cards(), *ScreenController::instance->data_card_box, rows, HomeController::instance->dicSprite);
    for (int index = 0; index < contents.Count(); ++index) {
        engine::ElementOf(*contents[index]).SetAnchoredPosition({0, -rowHeight * (float(index) + .5f)});
        engine::ElementOf(*contents[index]).SetSizeDelta({0, rowHeight});
    }
    ActiveStatusPanel(contents.empty());
}

/// Another layout places the content anew, without the height that its rows need.
void HomeListPanel::OnUpdate() { scrollRect->content->SetSize(engine::Y, rowHeight * float(contents.Count())); }

void HomeListPanel::CheckListCard() { UserCards::Trim(Cards(), UserManagement::instance->cardInfo_limit); }

UserCards::Cards& HomeFavoritePanel::Cards() const { return Lists().dicJsonCard_favorite; }
UserCards::Cards& HomeSavePanel::Cards() const { return Lists().dicJsonCard_save; }

// ---- The lists of HomeMenuController ----

void MenuListPanel::OpenStatusPanel(const std::string& status) {
    status_text->SetText(status);
    status_panel->SetActive(true);
}

void MenuListPanel::Fill(const UserCards::Cards& cards, const std::string& ifEmpty) {
    MakeCards(contents, cards, *ScreenController::instance->card_fav_box, *content_panel,
              HomeMenuController::instance->dicSprite);
    if (contents.empty()) OpenStatusPanel(ifEmpty);
    else CloseStatusPanel();
}

void FavoritePanel::CreatePanel() { Fill(Lists().dicJsonCard_favorite, engine::Say("earlier.no-favorite")); }
void SavePanel::CreatePanel() { Fill(Lists().dicJsonCard_save, engine::Say("earlier.no-save")); }
