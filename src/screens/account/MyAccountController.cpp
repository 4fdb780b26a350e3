#include "screens/account/MyAccountController.h"
#include "core/helpers/HelpTool.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "engine/net/Http.h"
#include "engine/pictures/Texture.h"
#include "engine/tasks/Background.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

static const engine::Known<MyAccountController> known;
static const engine::Known<MyAccountButton> knownPage;

void MyAccountController::OnCreate() {
    UserManagement::userChanged.Add(this, [this] {
        ++portraits;
        isSetProfile = false;
        CloseAllPages();
    });
}

void MyAccountController::ResetAccountButton() {
    dicAccountButton = {};
    for (const Ref<MyAccountButton>& page : myAccountButtons) {
        page->myAccountController = this;
        page->Reset();
        dicAccountButton.Add(page->accountButton_key, page);
    }
}

void MyAccountController::SelectAccountButton(const std::string& accountButton_key) {
    const Ref<MyAccountButton> page = dicAccountButton[accountButton_key];
    content_panel->SetActive(false);
    page->OpenPanel();
}

void MyAccountController::BackAccountButton(const std::string& accountButton_key) {
    dicAccountButton[accountButton_key]->ClosePanel();
    content_panel->SetActive(true);
}

void MyAccountController::CloseAllPages() {
    for (const auto [key, page] : dicAccountButton) {
        while (page->BackSteps() > 0) page->ClickBackButton();
        page->ClosePanel();
    }
    content_panel->SetActive(true);
}

void MyAccountController::SeeContent() {
    if (!std::exchange(isSetProfile, true)) Start(LoadAsset());
}

Task<> MyAccountController::LoadAsset() {
    SetProfile(UserManagement::instance->profile_image);
    const int portrait = portraits;
    try {
        co_await FetchPortrait();
    } catch (const engine::HttpError&) {
        if (portrait == portraits) isSetProfile = false;  // the next opening tries again
        throw;
    }
}

Task<> MyAccountController::FetchPortrait() {
    const std::string file = ZimbrelLogin::instance->currentUser.userProfileUrl;
    if (file.empty()) co_return;

    const int portrait = portraits;
    engine::HttpReply reply = co_await engine::http::Send(
        {.url = SettingApp::instance->appInfo->awsUrl_upload + "/" + file, .longestSilence = engine::silence::ofPacks});
    // An earlier version of the application has sent photos as they were.
    constexpr int longestSide = 1024;
    auto picture = co_await engine::InBackground(
        [file = std::move(reply.body)] { return engine::Picture::Decode(file, longestSide); });
    if (portrait != portraits) co_return;
    if (picture) SetProfile(engine::Sprite::FromPixels(std::move(*picture)));
    else LogError("Profile Image data is null");
}

void MyAccountController::SetProfile(Shared<engine::Sprite> sprite) {
    if (sprite != profile_image->GetSprite()) ++portraits;  // or else the stored one may still be on its way
    const UserJson& user = ZimbrelLogin::instance->currentUser;
    userName_text->SetText(HelpTool::AddFontWeight(engine::Literal(user.firstnameTH + " " + user.lastnameTH), "600"));
    userName_text->Owner().SetActive(!user.firstnameTH.empty() || !user.lastnameTH.empty());
    userEmail_text->SetText(HelpTool::AddFontWeight(engine::Literal(user.email), "500"));
    profile_image->SetSprite(std::move(sprite));
}

// ---- A page of the tab ----

void MyAccountButton::SelectAccountButton() { myAccountController->SelectAccountButton(accountButton_key); }
void MyAccountButton::PagePanelBack() { myAccountController->BackAccountButton(accountButton_key); }

void MyAccountButton::Reset() {
    PagePanel::Reset();
    ClosePanel();
}

void MyAccountButton::OpenPanel() {
    if (content_panel) content_panel->SetActive(true);
}

void MyAccountButton::ClosePanel() {
    if (content_panel) content_panel->SetActive(false);
}

}  // namespace Zimbrel_Zaduv
