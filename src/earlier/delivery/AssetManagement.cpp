#include "earlier/delivery/AssetManagement.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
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
    const Shared<engine::Pack> pack = co_await GetAssetLocal(pathLoad);
    if (!image) co_return;  // its page was closed meanwhile
    image->SetSprite(pack->First<engine::Sprite>());
    image->SetEnabled(true);
}
