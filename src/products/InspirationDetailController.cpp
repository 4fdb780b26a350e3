#include "products/InspirationDetailController.h"

#include "core/state/UserManagement.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "ui/widgets/DynamicSnapController.h"

static const engine::Known<InspirationDetailImageInfo> knownPage;
static const engine::Known<InspirationDetailController> known;

void InspirationDetailImageInfo::SeeContent() {
    if (!std::exchange(isSeen, true)) LoadAsset();
}

void InspirationDetailImageInfo::LoadAsset() {
    products::ShowPicture(image,
                          fmt::format("inspiration/image/{0}/{0}-{1}", engine::Lower(inspiration_key), image_index));
}

void InspirationDetailController::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        drawer->CloseAtOnce();
        json = {};  // the catalogue may be another one by now
    });
}

void InspirationDetailController::OpenInspirationDetail() { drawer->Open(); }
void InspirationDetailController::CloseInspirationDetail() { drawer->Close(); }

void InspirationDetailController::CreateInspirationImage(const JsonInspiration& inspiration, bool isStartDesign) {
    OpenInspirationDetail();
    const bool offersDesign = isStartDesign && engine::Lower(inspiration.isReadyDesign) == "yes";
    startDesign_panel->SetActive(offersDesign);
    startDesign_tag->SetActive(offersDesign);
    if (inspiration.inspirationSku == json.inspirationSku) return;

    json = inspiration;
    SetEntry(JsonCollectionData::Of(json));
    ShowTexts();
    MakePages();
    for (const auto& scroll : Owner().FindAllInChildren<engine::ScrollView>()) scroll->ScrollToStart();
}

void InspirationDetailController::ShowTexts() {
    const JsonRoom& room = json.masterRoom;
    const JsonRoomStyle style = room.roomStyles.empty() ? JsonRoomStyle{} : room.roomStyles[0];
    products::ShowName(titleName_text, NameOf(room.masterBrandProject), "600");
    products::ShowName(detailName_text,
                       Joined({NameOf(room.masterProject), NameOf(room.masterHouse), NameOf(room)}, " / "), "500");
    products::ShowName(titleStyle_text, NameOf(style), "500");
    products::ShowName(detailStyle_text, engine::Phrase{.en = style.roomDetail, .th = style.roomDetailTH}, "500");
}

void InspirationDetailController::MakePages() {
    dynamicSnapController->ClearSimpleSnap();
    for (int number = 1; number <= json.amountImage; ++number) {
        const std::string name = fmt::format("{}-{}", json.inspirationSku, number);
        dynamicSnapController->Add(inspiration_image, name, number - 1);
        GameObject& page = *dynamicSnapController->View().Pages().back();
        page.name = name;
        InspirationDetailImageInfo& info = *page.Find<InspirationDetailImageInfo>();
        info.inspiration_key = json.inspirationSku;
        info.image_index = number;
    }
    noPicture_panel->SetActive(json.amountImage <= 0);
    SeePage(dynamicSnapController->View().CurrentPage());
}

void InspirationDetailController::SeePage(int index) {
    const auto pages = dynamicSnapController->View().Pages();
    if (index >= 0 && index < pages.Count()) pages[index]->Find<InspirationDetailImageInfo>()->SeeContent();
}

void InspirationDetailController::OnPanelSelecting() {
    const int page = dynamicSnapController->View().TargetPage();
    Log("OnPanelSelecting : {}", page);
    for (int near = page - 1; near <= page + 1; ++near) SeePage(near);
}

void InspirationDetailController::OnPanelChanged() {
    const int page = dynamicSnapController->View().CurrentPage();
    Log("OnPanelChanged : {}", page);
    SeePage(page);
}

void InspirationDetailController::StartDesign() {
    const JsonRoom& room = json.masterRoom;
    products::SelectHouse(room.masterBrandProject, room.masterProject, room.masterHouse);
    designBegins(json);
    CloseInspirationDetail();
}
