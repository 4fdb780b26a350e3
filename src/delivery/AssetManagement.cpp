#include "delivery/AssetManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/SaveFolder.h"
#include "engine/device/Device.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "screens/account/welcome/SuggestInfo.h"

using engine::Image, engine::Sprite;

namespace Zimbrel_Zaduv {

static const engine::Known<AssetManagement> known;

namespace {

constexpr double retryAfter = 10;  ///< seconds, for a picture whose download has failed

Task<> SpinUntilShown(Ref<Image> image) {
    const Ref<GameObject> spinner = ScreenController::instance->loading_anim->Copy(image->Owner());
    spinner->SetActive(true);
    co_await Until([image] { return !image || image->IsEnabled(); });
    if (spinner) spinner->Destroy();
}

bool IsResultListed(const std::string& key) {
    return FirebaseProgressManagement::instance->dicFirebaseDownload.ContainsKey(key);
}

bool IsPictureListed(const std::string& key) {
    return FirebaseSaveAsManagement::instance->dicFirebaseDownload.ContainsKey(key);
}

Task<Bytes> ReadInBackground(std::string path) {
    co_return co_await engine::InBackground([path] { return engine::files::Read(path); });
}

}  // namespace

void AssetManagement::OnCreate() { appInfo = SettingApp::instance->appInfo; }

void AssetManagement::OnUpdate() {
    if (network) isNetworkActive = network->networkActive;
}

void AssetManagement::SetNetwork(engine::Owned<NetworkManagement> queue) {
    ownQueue = std::move(queue);
    network = ownQueue.get();
}

AppState& AssetManagement::State() const { return *DataManagement::instance; }

std::string AssetManagement::KeyOf(const std::string& pathAsset) const {
    return engine::Lower(AssetStore::KeyOf(pathAsset));
}

// ---- Files ----

Task<Bytes> AssetManagement::GetTextureTaskLocal(std::string pathAsset) {
    const SaveFolder folder = SaveFolder::Tasks(*appInfo);
    const std::string key = folder.KeyOf(pathAsset), path = folder.PathOf(key);
    if (!IsResultListed(key)) co_return co_await ReadInBackground(path);
    co_return co_await LoadAndSaveThenGetTextureTaskLocal(appInfo->awsUrl_upload + "/" + key, path);
}

Task<Bytes> AssetManagement::GetTextureSaveLocal(std::string pathAsset) {
    const SaveFolder folder = SaveFolder::Saves(*appInfo);
    const std::string key = folder.KeyOf(pathAsset), path = folder.PathOf(key);
    if (!IsPictureListed(key)) co_return co_await ReadInBackground(path);
    co_return co_await LoadAndSaveThenGetTextureSaveLocal(appInfo->awsUrl_upload + "/" + key, path);
}

Task<Bytes> AssetManagement::LoadAndSaveThenGetTextureTaskLocal(std::string pathLoad, std::string pathSave) {
    co_await network->DownloadTaskData(pathLoad, pathSave);
    co_return co_await ReadInBackground(pathSave);
}

Task<Bytes> AssetManagement::LoadAndSaveThenGetTextureSaveLocal(std::string pathLoad, std::string pathSave) {
    co_await network->DownloadSaveData(pathLoad, pathSave);
    co_return co_await ReadInBackground(pathSave);
}

void AssetManagement::LoadTaskFile(std::string pathLoad, const std::string&) {
    Start(EnsureTaskFile(std::move(pathLoad)));
}

Task<> AssetManagement::EnsureTaskFile(std::string pathAsset) {
    try {
        const std::string key = SaveFolder::Tasks(*appInfo).KeyOf(pathAsset);
        if (IsResultListed(key)) co_await network->DownloadTaskData(appInfo->awsUrl_upload + "/" + key, pathAsset);
        if (!engine::files::Exists(pathAsset)) throw std::runtime_error(pathAsset + " is neither there nor listed");
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
}

// ---- Pictures ----

Task<Shared<Sprite>> AssetManagement::ReadSprite(Source source, std::string pathLoad) {
    if (source == Source::Task) co_return Sprite::FromFile(co_await GetTextureTaskLocal(pathLoad));
    if (source == Source::Save) co_return Sprite::FromFile(co_await GetTextureSaveLocal(pathLoad));
    const Shared<engine::Pack> pack = co_await GetAssetLocal(pathLoad);
    if (!pack) co_return {};
    co_return co_await pack->FirstAsync<Sprite>();
}

/// None after a failure, which is logged.
Task<Shared<Sprite>> AssetManagement::TryReadSprite(Source source, std::string pathLoad) {
    try {
        if (auto sprite = co_await ReadSprite(source, pathLoad)) co_return sprite;
        LogError("Try Catch : {} holds no picture", pathLoad);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
    co_return {};
}

/// The server has the file, so a failure to fetch it may pass.
bool AssetManagement::IsOnServer(Source source, const std::string& pathLoad) const {
    if (source == Source::Task) return IsResultListed(SaveFolder::Tasks(*appInfo).KeyOf(pathLoad));
    if (source == Source::Save) return IsPictureListed(SaveFolder::Saves(*appInfo).KeyOf(pathLoad));
    return State().jsonControlAsset->dicAssetDownload.ContainsKey(KeyOf(pathLoad));
}

Task<> AssetManagement::FillPool(Source source, std::string pathLoad, std::string key) {
    const Ref<DataManagement> data = DataManagement::instance;
    const bool isKnown = source == Source::Asset  ? data->IsSpriteLoading(key)
                         : source == Source::Task ? data->IsTaskSpriteLoading(key)
                                                  : data->IsSaveSpriteLoading(key);
    if (isKnown) co_return;
    if (source == Source::Task) Log("GetTextureTaskLocal...");
    const Shared<Sprite> read = co_await TryReadSprite(source, pathLoad), sprite = read ? read : data->default_image;
    switch (source) {
        case Source::Asset: data->AddSpriteToDictionary(key, sprite); break;
        case Source::Save: data->AddSaveSpriteToDictionary(key, sprite); break;
        case Source::Task:
            if (read) Log("Add Task Image to TaskSpriteDictionary...");
            else Log("Add Default Image to TaskSpriteDictionary...");
            data->AddTaskSpriteToDictionary(key, sprite);
    }
    if (!read && IsOnServer(source, pathLoad)) co_await ExpireStandIn(source, key);
}

/// The images that show it then ask again, as soon as they are in view.
Task<> AssetManagement::ExpireStandIn(Source source, std::string key) {
    const Ref<DataManagement> data = DataManagement::instance;
    co_await Seconds(retryAfter);
    if (!data) co_return;
    AppDataSprite& pools = data->appDataSprite;
    auto& pool = source == Source::Asset  ? pools.dicSprite
                 : source == Source::Task ? pools.dicTaskSprite
                                          : pools.dicSaveSprite;
    if (const Shared<Sprite>* pooled = pool.Find(key); pooled && *pooled == data->default_image) pool.Remove(key);
}

/// A cell that is used again asks for its next picture before the first has come, and the slower load must not win.
Task<> AssetManagement::FillImage(Source source, Ref<Image> image, std::string pathLoad, Look look) {
    const Image* const target = &*image;
    const bool isLoading = latestLoad.ContainsKey(target) && !image->IsEnabled();
    const std::uint64_t load = latestLoad.Set(target, ++loads);
    if (!isLoading) LoadingAnimation(image, look.hasSpinner);

    const auto isLatest = [&] {
        const std::uint64_t* latest = latestLoad.Find(target);
        return latest && *latest == load;
    };
    const auto isWanted = [&] { return image && isLatest(); };
    do {
        const Shared<Sprite> sprite = co_await TryReadSprite(source, pathLoad);
        if (!isWanted()) break;
        image->SetSprite(sprite ? sprite : DataManagement::instance->default_image);
        image->SetEnabled(true);
        if (look.refits) HelpTool::UpdateAspectRatio(image, image->Owner().Parent()->Find<engine::AspectFitter>());
        if (sprite || !IsOnServer(source, pathLoad)) break;
        co_await Seconds(retryAfter);
        co_await Until([&] { return !isWanted() || image->Owner().IsActiveInTree(); });
    } while (isWanted() && image->GetSprite() == DataManagement::instance->default_image);
    if (isLatest()) latestLoad.Remove(target);
}

void AssetManagement::LoadingAnimation(Ref<Image> image, bool isLoading_anim) {
    image->SetEnabled(false);
    if (isLoading_anim) Start(SpinUntilShown(image));
}

void AssetManagement::LoadAssetImageToPool(Ref<Image>, std::string pathLoad, std::string asset_key) {
    Start(FillPool(Source::Asset, std::move(pathLoad), std::move(asset_key)));
}
void AssetManagement::LoadTaskImageToPool(Ref<Image>, std::string pathLoad, std::string asset_key) {
    Start(FillPool(Source::Task, std::move(pathLoad), std::move(asset_key)));
}
void AssetManagement::LoadSaveImageToPool(Ref<Image>, std::string pathLoad, std::string asset_key) {
    Start(FillPool(Source::Save, std::move(pathLoad), std::move(asset_key)));
}

void AssetManagement::LoadAssetImage(Ref<Image> image, std::string pathLoad, const std::string&, bool isLoading_anim) {
    Start(FillImage(Source::Asset, image, std::move(pathLoad), {.hasSpinner = isLoading_anim, .refits = false}));
}
void AssetManagement::LoadTaskImage(Ref<Image> image, std::string pathLoad, const std::string&, bool isLoading_anim) {
    Start(FillImage(Source::Task, image, std::move(pathLoad), {.hasSpinner = isLoading_anim, .refits = false}));
}
void AssetManagement::LoadSaveImage(Ref<Image> image, std::string pathLoad, const std::string&, bool isLoading_anim) {
    Start(FillImage(Source::Save, image, std::move(pathLoad), {.hasSpinner = isLoading_anim, .refits = false}));
}

void AssetManagement::LoadAssetImageToImage(Ref<Image> image, std::string pathLoad, const std::string&,
                                            bool isLoading_anim) {
    Start(FillImage(Source::Asset, image, std::move(pathLoad), {.hasSpinner = isLoading_anim, .refits = true}));
}
void AssetManagement::LoadTaskImageToImage(Ref<Image> image, std::string pathLoad, const std::string&,
                                           bool isLoading_anim) {
    Start(FillImage(Source::Task, image, std::move(pathLoad), {.hasSpinner = isLoading_anim, .refits = true}));
}
void AssetManagement::LoadSaveImageToImage(Ref<Image> image, std::string pathLoad, const std::string&,
                                           bool isLoading_anim) {
    Start(FillImage(Source::Save, image, std::move(pathLoad), {.hasSpinner = isLoading_anim, .refits = true}));
}

void AssetManagement::DownloadTaskImageToDevice(std::string pathLoad, std::string albumname, std::string filename,
                                                Ref<ILoadable> loadable) {
    Start(SaveToGallery(std::move(pathLoad), std::move(albumname), std::move(filename), loadable));
}

Task<> AssetManagement::SaveToGallery(std::string pathLoad, std::string album, std::string name,
                                      Ref<ILoadable> loadable) {
    loadable->Loading();
    std::string savedAt;
    try {
        savedAt = engine::device::SaveToGallery(co_await GetTextureTaskLocal(pathLoad), album, name);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
    ShowProgressDownload(!savedAt.empty(), savedAt, loadable);
}

void AssetManagement::ShowProgressDownload(bool isSuccess, const std::string& pathLoad, Ref<ILoadable> loadable) {
    if (loadable) loadable->Done(isSuccess, pathLoad);
}

// ---- Objects ----

void AssetManagement::LoadSuggestAsset(Ref<SuggestInfo> info, Ref<GameObject> parent, std::string pathLoad,
                                       const std::string&) {
    Start(BuildSlide(info, parent, std::move(pathLoad)));
}

Task<> AssetManagement::BuildSlide(Ref<SuggestInfo> info, Ref<GameObject> parent, std::string pathLoad) {
    const Ref<GameObject> picture = co_await Build(pathLoad, parent);
    if (!picture || !info) co_return;
    info->image_animation = picture;
    info->ApplySuggest();
    info->isCreated = true;
}

}  // namespace Zimbrel_Zaduv
