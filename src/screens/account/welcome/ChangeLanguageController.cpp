#include "screens/account/welcome/ChangeLanguageController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

static const engine::Known<ChangeLanguageController> known;
static const engine::Known<ChangeLanguageInfo> knownInfo;

void ChangeLanguageController::OpenChangeLanguage() {
    SetupLanguageInfo();  // a user's settings may have changed it since
    uiDrawer->Open();
}

void ChangeLanguageController::CloseChangeLanguage() { uiDrawer->Close(); }

void ChangeLanguageController::ChangeLanguage() {
    FontManagement::instance->ChangeLanguage(language_text, languageType);
    CloseChangeLanguage();
}

void ChangeLanguageController::SetupLanguageInfo() {
    for (const Ref<ChangeLanguageInfo>& info : listLanguageInfo)
        if (info->languageType == FontManagement::instance->languageType) info->SelectLanguage();
}

void ChangeLanguageController::SetLanguage(const std::string& name, FontManagement::language type) {
    language_text = name;
    languageType = type;
    for (const Ref<ChangeLanguageInfo>& info : listLanguageInfo) {
        if (info->languageType == type) info->ActiveButton();
        else info->InactiveButton();
    }
}

void ChangeLanguageInfo::SelectLanguage() {
    ChangeLanguageController::instance->SetLanguage(language_text->GetText(), languageType);
}

void ChangeLanguageInfo::Show(bool isChosen) const {
    const ChangeLanguageController& drawer = *ChangeLanguageController::instance;
    box_image->SetColor(isChosen ? drawer.colorBox_after : drawer.colorBox_before);
    language_text->SetColor(isChosen ? drawer.colorText_after : drawer.colorText_before);
    icon_check->SetActive(isChosen);
}
