#include "designs/PreviewController.h"

#include "core/helpers/Baht.h"
#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/AnimationManagement.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/FirebaseProgressManagement.h"
#include "designs/ProductController.h"
#include "designs/ProductListController.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/Text.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"
#include "ui/services/ZoomManagement.h"
#include "ui/widgets/DynamicSnapController.h"

#include <cmath>

namespace app = Zimbrel_Zaduv;

static const engine::Known<PreviewController> known;
static const engine::Known<PreviewImageInfo> knownPage;

void PreviewController::OnCreate() {
    app::RoomVisit::previewBegins.Add(this, [this] { SetDesignGuide(); });
    app::RoomVisit::previewTaken.Add(this, [this] { CreatePreviewImage(); });
}

void PreviewController::SetTitlename(const engine::Phrase& title) {
    title_text->SetPhrase(title);
    titled(title);
}

void PreviewController::SetDesignGuide() {
    const app::DataManagement& data = *app::DataManagement::instance;
    const JsonControlProject& catalogue = data.Projects();
    const AppDataKey& room = data.appDataKey;
    const engine::Phrase brand = NameIn(catalogue.dicJsonBrandProject, room.brandproject_key, "");
    titleProject = HelpTool::AddFontWeight(brand, "600");
    titleHouse = HelpTool::AddFontWeight(PlaceName(catalogue, room, ""), "500");
    products = app::ProductController::instance->GetJsonProductValue();
}

void PreviewController::CreatePreviewImage() {
    const CamerasController& cameras = *CamerasController::instance;
    dicPreview = {{"p1", cameras.rT1}, {"p2", cameras.rT2}, {"p3", cameras.rT3}, {"p4", cameras.rT4}};
    const Ref<GameObject> pattern =
        previewImage_prefab ? previewImage_prefab : app::ScreenController::instance->preview_image;

    List<Shared<engine::RenderTexture>> pictures;
    dynamicSnapController->ClearSimpleSnap();
    for (const std::string& key : cameras.PictureKeys()) {
        pictures.push_back(dicPreview[key]);
        dynamicSnapController->Add(pattern, key, dynamicSnapController->View().PageCount());
        const Ref<engine::Element> page = dynamicSnapController->View().Pages().back();
        page->name = key;
        PreviewImageInfo& info = *page->Find<PreviewImageInfo>();
        info.previewController = this;
        info.preview_key = key;
        info.preview_image->SetTexture(pictures.back());
    }

    if (imgTL) ShowSmall(pictures);
    price_text->SetText("");  // should it fail, that of the room before must not stand
    GetTotalEstimatePrice();
    price_text->SetPhrase(Baht(GetEstimatePrice(totalEstimatePrice, 100, 10'000), "THB"));
}

void PreviewController::GetTotalEstimatePrice() {
    totalEstimatePrice = app::ProductController::instance->GetEstimatePrice();
}

double PreviewController::GetEstimatePrice(double price, int range_a, int range_b) {
    // nearbyint takes a half to its even neighbour.
    if (price >= 0 && price <= range_a) return std::nearbyint(price);
    if (price >= range_a && price <= range_b) {
        const int step = range_b / 100, halfStep = range_b / 200;
        const double rounded = std::nearbyint(price / step) * step;
        return rounded < price ? rounded + halfStep : rounded;
    }
    return range_b > 9'999'999 ? 0 : GetEstimatePrice(price, range_b, range_b * 10);
}

void PreviewController::ClickDesignGuide() {
    ProductListController::instance->OpenList(titleProject, titleHouse,
                                              app::ScreenController::GetDicJsonProductEstimatePrice(products), false);
}

void PreviewController::GoToPicture(int index) { dynamicSnapController->GoToPanel(index); }

void PreviewController::SelectPreview(const std::string& preview_key) {
    ZoomManagement::instance->OpenZoom(dicPreview[preview_key]);
}

Task<> PreviewController::SendTask() {
    if (RoomController::instance->role == DesignRole::Awaited) co_return setback("loading.late");
    if (std::exchange(isOrdering, true)) co_return;
    const Finally end{[this] { isOrdering = false; }};
    if (const auto animations = AnimationManagement::instance; animations && animations->rendering)
        Start(animations->LoadAnimation(animations->rendering, "animation/rendering"));
    co_await app::FirebaseProgressManagement::instance->SendTask();
}

void PreviewController::BackToDesign() { app::RoomVisit::instance->RestoreView(); }

/// As still pictures: unlike what a camera draws into, these have smaller versions, so fine lines stay calm.
void PreviewController::ShowSmall(const List<Shared<engine::RenderTexture>>& pictures) {
    const List<Ref<engine::RawImage>> images{imgTL, imgTR, imgBL, imgBR};
    for (int index = 0; index < pictures.Count(); ++index)
        images[index]->SetTexture(engine::Sprite::FromPixels(pictures[index]->Pixels()));
}

// ---- The earlier screens ----

void PreviewController::SetPreviewImage() {
    const CamerasController& cameras = *CamerasController::instance;
    ShowSmall({cameras.rT1, cameras.rT2, cameras.rT3, cameras.rT4});
}

void PreviewController::Enlarge(Ref<engine::RawImage> image) { imgZoom->SetTexture(image->GetTexture()); }

void PreviewController::OpenZoom(int index) {
    const List<Ref<engine::RawImage>> images{imgTL, imgTR, imgBL, imgBR};
    if (index >= 0 && index < images.Count()) Enlarge(images[index]);
    panelImgZoom->SetActive(true);
    app::SettingApp::instance->SetMultiTouch(true);
}

void PreviewController::CloseZoom() {
    if (panelImgZoom) panelImgZoom->SetActive(false);
    app::SettingApp::instance->SetMultiTouch(false);
}

void PreviewController::OpenSideMenu() {
    CloseZoom();
    RoomScene::Of(*RoomSceneHost::Active()).OpenMainCam();
    RoomSceneHost::Active()->CallEvent("OpenSideMenu");
}
