#include "tests/screens/selection/SelectionTest.h"

#include "engine/assets/Pack.h"
#include "engine/device/Device.h"
#include "engine/input/Desktop.h"
#include "engine/ui/View.h"

namespace test {

namespace files = engine::files;
using engine::Lower;

SelectionTest::SelectionTest() : CoreTest(Screens::Real) {
    const engine::Path packs = engine::device::ShareFolder() / "seed/zimbrel/Asset/Production/1.0/Linux";
    data->patch = engine::Pack::Open(packs / "patch")->First<PatchSO>();
    data->jsonControlAsset->dicAssetDownload = ReadManifestText(files::ReadText(packs / "AssetManifest.manifest"));
    data->appDataKey.ResetValue();

    services.hold = [this](const engine::HttpRequest& request) { return !held.empty() && request.url.ends_with(held); };
    services.intercept = [this, packs, folder = settings->appInfo->awsUrl + "/"](const engine::HttpRequest& request) {
        std::optional<engine::TransferEnd> end = answer ? answer(request) : std::nullopt;
        if (!end && request.url.starts_with(folder))
            end = MemoryServices::Reply(200, files::ReadText(packs / request.url.substr(folder.size())));
        return end;
    };
    engine::addressOpener = [this](const std::string& address) { return opened.push_back(address), true; };
    Step(2);
}

SelectionTest::~SelectionTest() { engine::addressOpener = nullptr; }

bool SelectionTest::IsShown(std::string_view view) { return engine::View::Named(view)->IsShown(); }

void SelectionTest::Tap(std::string_view path) {
    engine::hand::Tap(path);
    Pass(0.8);
}

JsonCardInfo SelectionTest::CardOf(const std::string& house_sku) {
    const JsonHouse& house = Projects().dicJsonHouse[house_sku];
    JsonCardInfo card;
    card.data_key.brandproject_key = Lower(house.masterBrandProject.brandProjectSku);
    card.data_key.project_key = Lower(house.masterProject.projectSku);
    card.data_key.house_key = data->appDataKey.house_key = Lower(house_sku);
    data->appDataName.house_name = house.houseNameEN;
    return card;
}

void SelectionTest::OpenHouse(const std::string& house_sku) {
    Hub().SelectHouseByRecommend(CardOf(house_sku));
    Pass(0.3);
}

}  // namespace test
