#include "screens/account/welcome/SuggestController.h"
#include "core/helpers/FontManagementInfo.h"
#include "core/hub/ScreenController.h"
#include "delivery/AssetManagement.h"
#include "engine/device/Preferences.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pager.h"
#include "engine/ui/Text.h"
#include "screens/account/welcome/ChangeLanguageController.h"
#include "screens/account/welcome/SuggestInfo.h"
#include "ui/widgets/DynamicSnapController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<SuggestController> known;

Task<> SuggestController::CreateSuggestPanel() {
    const int visit = ++visits;
    if (!suggestSO) {
        const Ref<AssetManagement> store = AssetManagement::instance;
        const auto pack = co_await store->GetAssetLocal(store->PathOf("suggest/slide"));
        if (pack) suggestSO = pack->First<SuggestSO>();
        if (!suggestSO) co_return LogError("The slides cannot be loaded");  // Skip still leads on
    }
    if (visit != visits) co_return;

    dynamicSnapController->ClearSimpleSnap();
    std::set<std::string> keys;
    for (const JsonSuggest& suggest : suggestSO->suggests)
        if (keys.insert(suggest.suggest_key).second) AddSlide(suggest);
    OnPanelChanged();
    isCreated = true;
}

void SuggestController::AddSlide(const JsonSuggest& suggest) {
    const engine::Pager& pager = dynamicSnapController->View();
    dynamicSnapController->Add(onBoarding_prefab, suggest.suggest_key, pager.PageCount());
    SuggestInfo& slide = *pager.Pages().back()->Find<SuggestInfo>();
    slide.Owner().name = slide.suggest_key = suggest.suggest_key;

    const auto fill = [](FontManagementInfo& label, const JsonTextAsset& record) {
        label.SetupText();
        label.text_json = record;
        label.isSetup = label.isRegister = true;
        label.Show();
    };
    fill(*slide.title_text, suggest.title_textAsset);
    fill(*slide.detail_text, suggest.detail_textAsset);
}

void SuggestController::CloseSuggestPage() {
    ++visits;
    dynamicSnapController->ClearSimpleSnap();
    isCreated = false;
}

void SuggestController::OnPanelChanged() {
    const engine::Pager& pager = dynamicSnapController->View();
    for (int page = pager.CurrentPage(); page < pager.PageCount(); ++page)  // all: who is in a hurry taps Next twice
        pager.Pages()[page]->Find<SuggestInfo>()->SeeContent();
}

void SuggestController::NextSuggest() { dynamicSnapController->View().Next(); }

void SuggestController::GetStarted() {
    engine::preferences::SetInt("pass_suggest", 1);
    ScreenController::instance->CallEvent("GoLogin");
}

void SuggestController::ClickLanguageType() { ChangeLanguageController::instance->OpenChangeLanguage(); }

void SuggestController::OnUpdate() {
    const FontManagement& fonts = *FontManagement::instance;
    languageType_text->SetText(fonts.list_language[int(fonts.languageType)]);
    if (!isCreated) return;
    const engine::Pager& pager = dynamicSnapController->View();
    const bool isLast = pager.CurrentPage() + 1 >= pager.PageCount();
    skip_button->SetActive(!isLast);
    next_button->SetActive(!isLast);
    started_button->SetActive(isLast);
}

}  // namespace Zimbrel_Zaduv

static const engine::Known<ThaiPicture> knownThaiPicture;
static const engine::Known<FirstScreen> knownFirstScreen;

void ThaiPicture::OnEnable() {
    const Ref<engine::Image> image = Owner().Find<engine::Image>();
    if (!english) english = image->GetSprite();
    image->SetSprite(engine::CurrentLanguage() == engine::Language::Thai ? thai : english);
}

void FirstScreen::GoTo(int page, const std::string& event) {
    for (int index = 0; index < onBorad.Count(); ++index) onBorad[index]->SetActive(index == page);
    SendEvent(event);
}

void FirstScreen::GotoLogin() {
    onBorad[2]->SetActive(false);
    SendEvent("GoLogin");
}
