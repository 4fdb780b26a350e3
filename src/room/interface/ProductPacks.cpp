/*
 * Gives access to the catalogue and loads models and materials out of packs. Both loaders go
 * through Load, which differs for them only in the asset type and the key's prefix: the sku "A1"
 * becomes "product/qp/model/A1" or "material/A1".
 */
#include "room/interface/ProductPacks.h"

#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "delivery/AssetManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "engine/pictures/Material.h"
#include "engine/ui/Phrase.h"

namespace products {
namespace {

void ReportFailure() {
    const engine::Phrase title{"", "Could not load", "โหลดไม่สำเร็จ"};
    const engine::Phrase advice{"", "Check your connection and try again.", "โปรดตรวจสอบการเชื่อมต่อแล้วลองอีกครั้ง"};
    PopupManagement::instance->ShowResultPopup(title.InLanguage(), advice.InLanguage());
}

// The key is taken by value because the coroutine outlives the caller's expression while it waits.
// A missing pack, a pack without a T and an exception all end in one popup and a null result, so
// callers must check for null.
template <class T> Task<Shared<T>> Load(std::string key) {
    const auto indicator = Zimbrel_Zaduv::ProgressBarManagement::instance->progress_panel;
    indicator->ShowProgress();
    // Hides the indicator on whichever way the coroutine ends. The panel is checked again because
    // time has passed since ShowProgress.
    const Finally end{[indicator] {
        if (indicator) indicator->HideProgress();
    }};
    try {
        const auto store = Zimbrel_Zaduv::AssetManagement::instance;
        const auto pack = co_await store->GetAssetLocal(store->PathOf(key));
        if (auto asset = pack ? co_await pack->template FirstAsync<T>() : nullptr) co_return asset;
        LogError("Nothing to take from the pack {}", key);
    } catch (const std::exception& error) {
        LogError("Cannot load {}: {}", key, error.what());
    }
    ReportFailure();
    co_return nullptr;
}

}  // namespace

const JsonControlProduct& Catalogue() {
    return Zimbrel_Zaduv::DataManagement::instance->patch->jsonZimbrel.jsonControlProduct;
}

Task<Shared<engine::Prefab>> LoadModel(std::string sku) { return Load<engine::Prefab>("product/qp/model/" + sku); }

Task<Shared<engine::Material>> LoadMaterial(std::string sku) { return Load<engine::Material>("material/" + sku); }

}  // namespace products
