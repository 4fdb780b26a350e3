#include "earlier/delivery/AssetManagement.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
#include "engine/net/Trouble.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Image.h"

static const engine::Known<::AssetManagement> known;

void AssetManagement::OnCreate() {
    appInfo = ::SettingApp::instance->appInfo;
    engine::scenes::KeepAcrossScenes(Owner());
}

void AssetManagement::SetNetwork(engine::Owned<Network_Zimbrel::NetworkManagement> queue) {
    ownQueue = std::move(queue);
    network = ownQueue.get();
}

AppState& AssetManagement::State() const { return *::DataManagement::instance; }

void AssetManagement::LoadAssetImage(Ref<engine::Image> image, std::string pathLoad, const std::string&) {
    Start(FillImage(image, std::move(pathLoad)));
}

Task<> AssetManagement::FillImage(Ref<engine::Image> image, std::string pathLoad) {
    constexpr double retryAfter = 10;  // seconds
    const ImageLoad load(*this, image);
    while (load.IsWanted()) {  // its page may be closed meanwhile
        try {
            const Shared<engine::Pack> pack = co_await GetAssetLocal(pathLoad);
            if (!load.IsWanted()) co_return;
            image->SetSprite(pack->First<engine::Sprite>());
            co_return image->SetEnabled(true);
        } catch (const engine::Failure& error) {
            if (!MayPass(error.trouble)) throw;
            Log("{} comes later: {}", pathLoad, error.what());
        }
        co_await Seconds(retryAfter);
        co_await Until([&] { return !load.IsWanted() || image->Owner().IsActiveInTree(); });
    }
}
