#include "screens/home/feed/HomeTrendingController.h"

#include "core/helpers/HelpTool.h"
#include "core/records/Designs.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"

using engine::Lower, engine::Upper;
using Zimbrel_Zaduv::Projects;

static const engine::Known<HomeTrendingInfo> knownCard;
static const engine::Known<TrendingGridAdapter> knownGrid;
static const engine::Known<HomeTrendingController> known;

std::string HomeTrendingInfo::GetAssetKey() const { return selection::PackKey("house", json.houseSku, "image"); }

void HomeTrendingInfo::SetName() {
    products::ShowName(title_text, NameOf(json), "600");
    const engine::Phrase type = HelpTool::AddFontWeight(selection::HouseTypeName(json.houseType), "500");
    detail_text->SetPhrase(engine::Phrase{.en = "{0}-{1}"}.With(json.houseSku, type));
}

void HomeTrendingInfo::SelectTrending() {
    // "B-1-P1": a brand project's SKU has one dash of its own.
    const List<std::string> pieces = engine::Split(json.dicProject.Keys().front(), "-");
    const std::string brandProjectKey = pieces[0] + "-" + pieces[1];
    Log("{}", brandProjectKey);
    const JsonBrandProject& brandProject = Projects().dicJsonBrandProject[Upper(brandProjectKey)];
    const JsonProject& project = Projects().dicJsonProject[Upper(pieces[2])];
    products::SelectHouse(brandProject, project, json);

    JsonCardInfo card;
    card.data_key.brandproject_key = Lower(brandProject.brandProjectSku);
    card.data_key.project_key = Lower(project.projectSku);
    card.data_key.house_key = Lower(json.houseSku);
    homeTrendingController->selectViewController->SelectHouseByTrending(card);
}

List<JsonHouse> TrendingGridAdapter::FetchItems() {
    List<std::string> skus;
    for (const std::string& key : listTrending) skus.push_back(Upper(key));
    return LookUp(skus, Projects().dicJsonHouse);
}

void TrendingGridAdapter::BindCell(HomeTrendingInfo& cell, JsonHouse& house, int) {
    cell.homeTrendingController = homeTrendingController;
    cell.json = house;
    products::ShowPicture(cell.image, cell.GetAssetKey());
    cell.SetName();
}

void HomeTrendingController::CreatePanel(List<std::string> houses) {
    trendingGridAdapter->listTrending = listTrending = std::move(houses);
    trendingGridAdapter->homeTrendingController = this;
    trendingGridAdapter->CreateTrending();
}
