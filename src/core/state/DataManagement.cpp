#include "core/state/DataManagement.h"
#include "core/helpers/HelpTool.h"
#include "core/state/FontManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/AssetManagement.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Image.h"
#include "ui/widgets/ImageInfo.h"

namespace Zimbrel_Zaduv {

static const engine::Known<DataManagement> known;

namespace {

using engine::Image, engine::Sprite;

/// Stored files have no blanks in their names, but for the packs of a house whose SKU has one.
std::string FileKey(const std::string& key) {
    return DataManagement::instance->jsonControlAsset->Lists(key) ? key : engine::Replace(key, " ", "");
}

std::string PathOf(Shelf shelf, const std::string& key) { return PlaceOf(shelf).folder.Folder() + "/" + key; }

}  // namespace

bool DataManagement::IsSpriteLoading(const std::string& sprite_key, Shelf shelf) {
    DictionaryOfStringAndSprite& pool = PlaceOf(shelf).pool;
    if (pool.ContainsKey(sprite_key)) return true;
    pool.Add(sprite_key);
    return false;
}

void DataManagement::AddSpriteToDictionary(const std::string& sprite_key, Shared<Sprite> sprite, Shelf shelf) {
    PlaceOf(shelf).pool.Set(sprite_key, std::move(sprite));
}

void DataManagement::LoadSpriteToPool(Ref<Image>, std::string asset_key, Shelf shelf) {
    const char* kind = shelf == Shelf::Packs ? "" : shelf == Shelf::Results ? "task " : "save ";
    asset_key = FileKey(asset_key);
    Log("Load : {} to {}asset pool!!", asset_key, kind);
    Start(AssetManagement::instance->FillPool(shelf, PathOf(shelf, asset_key), asset_key));
}

void DataManagement::LoadSpriteToImage(Ref<Image> image, std::string asset_key, Shelf shelf) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to image!!", asset_key);
    Start(AssetManagement::instance->FillImage(shelf, image, PathOf(shelf, asset_key),
                                               {.hasSpinner = true, .refits = true}));
}

void DataManagement::SetImage(Ref<Image> image, const std::string& asset_key, Shelf shelf) {
    image->SetEnabled(false);
    ImageInfo& cell = *image->Owner().Find<ImageInfo>();
    cell.image_key = FileKey(asset_key);  // as the loaders enter it
    cell.image_type = shelf;
    cell.isSeen = false;

    DictionaryOfStringAndSprite& pool = PlaceOf(shelf).pool;
    const Shared<Sprite>* pooled = pool.Find(cell.image_key);
    const Shared<Sprite> sprite = pooled ? *pooled : Shared<Sprite>();
    // The stand-in tells of one failed load, and the cause may have passed.
    const bool hasFailed = sprite && sprite == default_image;
    if (hasFailed) pool.Remove(cell.image_key);
    cell.isWaiting = !sprite || hasFailed;
    if (!cell.isWaiting) cell.SetImage(sprite);
}

void DataManagement::ClearUnusedSprite() {
    appDataSprite.dicSprite = {};
    appDataSprite.dicTaskSprite = {};
    appDataSprite.dicSaveSprite = {};
}

void DataManagement::OnLowMemory() {
    LogError("On Low Memory : UnloadUnusedAssets");
    ClearUnusedSprite();  // a picture goes with its last holder
}

void DataManagement::ApplyUserInformation() {
    SettingApp::instance->renderNoti_isOn = jsonUserInformation.renderNoti_isOn;
    const std::string key = engine::Lower(jsonUserInformation.language_key);
    if (key != "en" && key != "th") return;
    const auto language = key == "th" ? FontManagement::language::TH : FontManagement::language::EN;
    FontManagement::instance->ChangeLanguage(HelpTool::PrintLanguage(key), language);
}

}  // namespace Zimbrel_Zaduv
