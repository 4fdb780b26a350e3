#include "render/results/RenderResult.h"

#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/hub/Attend.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/AssetManagement.h"
#include "delivery/Protocol.h"
#include "delivery/SaveFolder.h"
#include "engine/ui/RichText.h"
#include "ui/services/ShareSheet.h"

using namespace Zimbrel_Zaduv;

namespace render_result {

State StateOf(const JsonRender& order) {
    if (order_status::IsFailure(order.status)) return State::Failed;
    if (!order_status::IsFinished(order.status)) return State::Pending;
    return KeysOf(order, "LQ").empty() ? State::Failed : State::Finished;
}

List<std::string> KeysOf(const JsonRender& order, std::string_view kind) {
    const JsonRenderAsset* group = order.dicRenderAsset.Find(kind);
    List<std::string> keys = group ? group->dicAssetManifest.Keys() : List<std::string>();
    std::erase_if(keys, std::not_fn(engine::files::IsSafeKey));
    return keys;
}

std::string PathOf(const std::string& key) { return SaveFolder::Tasks(*SettingApp::instance->appInfo).PathOf(key); }

std::string Link360(const JsonRender& order) {
    const List<std::string> keys = KeysOf(order, "360");
    return keys.empty() ? "" : SettingApp::instance->appInfo->awsUrl_360 + "/" + keys.front();
}

engine::Phrase BrandOf(const JsonRender& order) {
    const std::string& key = order.info.data_key.brandproject_key;
    return engine::Literal(NameIn(Projects().dicJsonBrandProject, key, engine::Upper(key)));
}

engine::Phrase PlaceOf(const JsonRender& order) { return engine::Literal(PlaceName(Projects(), order.info.data_key)); }

engine::Phrase CompletedAt(const JsonRender& order) {
    if (SortingDate(order.finished_at) == engine::DateTime()) return {};
    return engine::PhraseOf("renders.completed").With(ShownDate(order.finished_at));
}

std::string PictureName(const JsonRender& order, int number) {
    const engine::DateTime date = SortingDate(order.finished_at);
    const engine::Culture culture = engine::MachineCulture();
    const std::string& house = order.info.data_key.house_key;
    return AsFileName(fmt::format("Zimbrel-Perspective-{}-{}-{}-{}-{}.jpg", date.Format("dd-MM-yy", culture),
                                  engine::Upper(order.info.data_key.project_key),
                                  NameIn(Projects().dicJsonHouse, house, engine::Upper(house)).en,
                                  date.Format("HH:mm", culture), number));
}

Task<> SharePictures(JsonTaskRender order) {
    Log("Share : {}", order.keyTask);
    List<std::string> keys = KeysOf(order.jsonRender, "SQ");
    if (keys.empty()) keys = KeysOf(order.jsonRender, "LQ");
    List<engine::Path> files;
    Log("Download File HQ : {}", order.keyTask);
    std::vector<Task<>> downloads;
    for (const std::string& key : keys)
        downloads.push_back(AssetManagement::instance->EnsureTaskFile(files.emplace_back(PathOf(key))));
    // Without a network nothing will come: the sheet says how many are missing.
    const bool isWaiting = TransferQueue::CanReach(SettingApp::instance->appInfo->awsUrl_upload);
    if (isWaiting && !co_await Attend(engine::Say("renders.not-shared"), engine::All(std::move(downloads)))) co_return;
    Log("Share File HQ : {}", order.keyTask);
    co_await ShareSheet::instance->Share(files);
}

}  // namespace render_result
