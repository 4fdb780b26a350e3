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

bool Reserve(DictionaryOfStringAndSprite& pool, const std::string& key) {
    if (pool.ContainsKey(key)) return true;
    pool.Add(key);
    return false;
}

/// Stored files have no blanks in their names.
std::string FileKey(const std::string& key) { return engine::Replace(key, " ", ""); }

std::string PathOf(std::string_view folder, const std::string& key) {
    return fmt::format("{}/{}/{}", SettingApp::instance->appInfo->saveUrl, folder, key);
}

void Bind(Image& image, const std::string& key, const char* type, DictionaryOfStringAndSprite& pool) {
    image.SetEnabled(false);
    ImageInfo& cell = *image.Owner().Find<ImageInfo>();
    cell.image_key = FileKey(key);  // as the loaders enter it
    cell.image_type = type;
    cell.isSeen = false;

    const Shared<Sprite>* pooled = pool.Find(cell.image_key);
    const Shared<Sprite> sprite = pooled ? *pooled : Shared<Sprite>();
    // The stand-in tells of one failed load, and the cause may have passed.
    const bool hasFailed = sprite && sprite == DataManagement::instance->default_image;
    if (hasFailed) pool.Remove(cell.image_key);
    cell.isWaiting = !sprite || hasFailed;
    if (!cell.isWaiting) cell.SetImage(sprite);
}

}  // namespace

bool DataManagement::IsSpriteLoading(const std::string& sprite_key) {
    return Reserve(appDataSprite.dicSprite, sprite_key);
}

bool DataManagement::IsTaskSpriteLoading(const std::string& sprite_key) {
    return Reserve(appDataSprite.dicTaskSprite, sprite_key);
}

bool DataManagement::IsSaveSpriteLoading(const std::string& sprite_key) {
    return Reserve(appDataSprite.dicSaveSprite, sprite_key);
}

void DataManagement::AddSpriteToDictionary(const std::string& sprite_key, Shared<Sprite> sprite) {
    appDataSprite.dicSprite.Set(sprite_key, std::move(sprite));
}

void DataManagement::AddTaskSpriteToDictionary(const std::string& sprite_key, Shared<Sprite> sprite) {
    appDataSprite.dicTaskSprite.Set(sprite_key, std::move(sprite));
}

void DataManagement::AddSaveSpriteToDictionary(const std::string& sprite_key, Shared<Sprite> sprite) {
    appDataSprite.dicSaveSprite.Set(sprite_key, std::move(sprite));
}

void DataManagement::LoadSpriteToPool(Ref<Image> image, std::string asset_key) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to asset pool!!", asset_key);
    AssetManagement::instance->LoadAssetImageToPool(image, PathOf("Asset", asset_key), asset_key);
}

void DataManagement::LoadTaskSpriteToPool(Ref<Image> image, std::string asset_key) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to task asset pool!!", asset_key);
    AssetManagement::instance->LoadTaskImageToPool(image, PathOf("Task", asset_key), asset_key);
}

void DataManagement::LoadSaveSpriteToPool(Ref<Image> image, std::string asset_key) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to save asset pool!!", asset_key);
    AssetManagement::instance->LoadSaveImageToPool(image, PathOf("Save", asset_key), asset_key);
}

void DataManagement::LoadSpriteToImage(Ref<Image> image, std::string asset_key) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to image!!", asset_key);
    AssetManagement::instance->LoadAssetImageToImage(image, PathOf("Asset", asset_key), asset_key, true);
}

void DataManagement::LoadTaskSpriteToImage(Ref<Image> image, std::string asset_key) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to image!!", asset_key);
    AssetManagement::instance->LoadTaskImageToImage(image, PathOf("Task", asset_key), asset_key, true);
}

void DataManagement::LoadSaveSpriteToImage(Ref<Image> image, std::string asset_key) {
    asset_key = FileKey(asset_key);
    Log("Load : {} to image!!", asset_key);
    AssetManagement::instance->LoadSaveImageToImage(image, PathOf("Save", asset_key), asset_key, true);
}

void DataManagement::SetImage(Ref<Image> image, const std::string& asset_key) {
    Bind(*image, asset_key, "asset", appDataSprite.dicSprite);
}

void DataManagement::SetTaskImage(Ref<Image> image, const std::string& asset_key) {
    Bind(*image, asset_key, "task", appDataSprite.dicTaskSprite);
}

void DataManagement::SetSaveImage(Ref<Image> image, const std::string& asset_key) {
    Bind(*image, asset_key, "save", appDataSprite.dicSaveSprite);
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
