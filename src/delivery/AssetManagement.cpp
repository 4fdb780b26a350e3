#include "delivery/AssetManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/SignedInUser.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/Stored.h"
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

Task<Bytes> ReadInBackground(std::string path) {
    co_return co_await engine::InBackground([path] { return engine::files::Read(path); });
}

}  // namespace

Place PlaceOf(Shelf shelf) {
    const AppInformation& settings = *SettingApp::instance->appInfo;
    AppDataSprite& pools = DataManagement::instance->appDataSprite;
    if (shelf == Shelf::Packs) return {SaveFolder::Assets(settings), pools.dicSprite, nullptr};
    if (shelf == Shelf::Results)
        return {SaveFolder::Tasks(settings), pools.dicTaskSprite, FirebaseProgressManagement::instance};
    return {SaveFolder::Saves(settings), pools.dicSaveSprite, FirebaseSaveAsManagement::instance};
}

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

Task<Bytes> AssetManagement::GetFile(Shelf shelf, std::string path) {
    const SaveFolder folder = PlaceOf(shelf).folder;
    const std::string key = folder.KeyOf(path);
    if (!IsToFetch(shelf, key)) co_return co_await ReadInBackground(folder.PathOf(key));
    co_return co_await FetchFile(shelf, appInfo->awsUrl_upload + "/" + key, folder.PathOf(key));
}

Task<Bytes> AssetManagement::FetchFile(Shelf shelf, std::string pathLoad, std::string pathSave) {
    co_await network->Download(shelf, pathLoad, pathSave);
    co_return co_await ReadInBackground(pathSave);
}

Task<> AssetManagement::EnsureTaskFile(std::string path) {
    try {
        co_await GetTaskFileLocal(path);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
}

// ---- Pictures ----

Task<Shared<Sprite>> AssetManagement::ReadSprite(Shelf shelf, std::string path) {
    if (shelf != Shelf::Packs) co_return Sprite::FromFile(co_await GetFile(shelf, path));
    const Shared<engine::Pack> pack = co_await GetAssetLocal(path);
    if (!pack) co_return {};
    co_return co_await pack->FirstAsync<Sprite>();
}

/// None after a failure, which is logged.
Task<Shared<Sprite>> AssetManagement::TryReadSprite(Shelf shelf, std::string path) {
    try {
        if (auto sprite = co_await ReadSprite(shelf, path)) co_return sprite;
        LogError("Try Catch : {} holds no picture", path);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
    co_return {};
}

/// The server has it, so a failure to fetch it may pass.
bool AssetManagement::IsToFetch(Shelf shelf, const std::string& path) const {
    if (shelf == Shelf::Packs) return State().jsonControlAsset->dicAssetDownload.ContainsKey(KeyOf(path));
    const Place place = PlaceOf(shelf);
    return place.sync->dicFirebaseDownload.ContainsKey(place.folder.KeyOf(path));
}

Task<> AssetManagement::FillPool(Shelf shelf, std::string path, std::string key) {
    const Ref<DataManagement> data = DataManagement::instance;
    if (data->IsSpriteLoading(key, shelf)) co_return;
    if (shelf == Shelf::Results) Log("GetTextureTaskLocal...");
    const Shared<Sprite> read = co_await TryReadSprite(shelf, path), sprite = read ? read : data->default_image;
    if (shelf == Shelf::Results) Log("Add {} Image to TaskSpriteDictionary...", read ? "Task" : "Default");
    data->AddSpriteToDictionary(key, sprite, shelf);
    if (!read && IsToFetch(shelf, path)) co_await ExpireStandIn(shelf, key);
}

/// The images that show it then ask again, as soon as they are in view.
Task<> AssetManagement::ExpireStandIn(Shelf shelf, std::string key) {
    const Ref<DataManagement> data = DataManagement::instance;
    co_await Seconds(retryAfter);
    if (!data) co_return;
    DictionaryOfStringAndSprite& pool = PlaceOf(shelf).pool;
    if (const Shared<Sprite>* pooled = pool.Find(key); pooled && *pooled == data->default_image) pool.Remove(key);
}

Task<> AssetManagement::FillImage(Shelf shelf, Ref<Image> image, std::string path, Look look) {
    const bool hasBegun = IsLoading(*image) && !image->IsEnabled();
    const ImageLoad load(*this, image);
    if (!hasBegun) LoadingAnimation(image, look.hasSpinner);
    do {
        const Shared<Sprite> sprite = co_await TryReadSprite(shelf, path);
        if (!load.IsWanted()) break;
        image->SetSprite(sprite ? sprite : DataManagement::instance->default_image);
        image->SetEnabled(true);
        if (look.refits) HelpTool::UpdateAspectRatio(image, image->Owner().Parent()->Find<engine::AspectFitter>());
        if (sprite || !IsToFetch(shelf, path)) break;
        co_await Seconds(retryAfter);
        co_await Until([&] { return !load.IsWanted() || image->Owner().IsActiveInTree(); });
    } while (load.IsWanted() && image->GetSprite() == DataManagement::instance->default_image);
}

void AssetManagement::LoadingAnimation(Ref<Image> image, bool isLoading_anim) {
    image->SetEnabled(false);
    if (isLoading_anim) Start(SpinUntilShown(image));
}

void AssetManagement::DownloadTaskImageToDevice(std::string pathLoad, std::string albumname, std::string filename,
                                                Ref<ILoadable> loadable) {
    Start(SaveToGallery(std::move(pathLoad), std::move(albumname), std::move(filename), loadable));
}

Task<> AssetManagement::SaveToGallery(std::string pathLoad, std::string album, std::string name,
                                      Ref<ILoadable> loadable) {
    loadable->Loading();
    const std::stop_token user = SignedInUser::signIn.get_token();
    std::string savedAt;
    try {
        const Bytes picture = co_await GetTextureTaskLocal(pathLoad);
        savedAt = co_await engine::InBackground([=] { return engine::device::SaveToGallery(picture, album, name); });
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
        const auto cell = loadable.As<Component>();  // which tells it where it is still in view
        if (!user.stop_requested() && !(cell && cell->Owner().IsActiveInTree()))
            failure("saving.picture", engine::TroubleOf(error));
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
