#include "screens/account/menu/SettingPanelInfo.h"
#include "core/AllKnown.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/FontManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "delivery/Stored.h"
#include "engine/device/Device.h"
#include "engine/net/AsUser.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/account/menu/BuilderMail.h"
#include "screens/account/menu/HamburgerMenuInfo.h"

namespace Zimbrel_Zaduv {

static const AllKnown<SettingPanelInfo, DeleteReasonInfo> known;

static engine::Phrase LanguageName(const std::string& code) {
    return {.en = HelpTool::PrintLanguage(code), .th = engine::Lower(code) == "th" ? "ไทย" : ""};
}

static JsonUserInformation& Settings() { return DataManagement::instance->jsonUserInformation; }

void SettingPanelInfo::SetUpSetting() {
    Reset();
    SetCurrentContentPage("setting", setting_panel);
    setting_panel->SetActive(true);
    delete_panel->SetActive(false);
    delete_popup->CloseAtOnce();

    render_toggle->SetOnSilently(Settings().renderNoti_isOn);
    versionApp_text->SetText(engine::device::Version() + (SettingApp::instance->appInfo->isBeta ? "(Beta)" : ""));
    SelectDropdown(Settings().language_key);
}

void SettingPanelInfo::PagePanelBack() { HamburgerMenuInfo::instance->BackToMenu(); }

void SettingPanelInfo::OpenDropdown() {
    DictionaryOfStringAndString names;
    for (const std::string& code : FontManagement::instance->list_language)
        names.Add(code, LanguageName(code).InLanguage());
    language.Open(this, std::move(names), language_key);
}

void SettingPanelInfo::SelectDropdown(const std::string& key) {
    language_key = key;
    language.dropdown_text->SetPhrase(HelpTool::AddFontWeight(LanguageName(key), "500"));
    CheckValueUpdate();
}

/// What another device has stored does not apply here until it is saved here too.
void SettingPanelInfo::CheckValueUpdate() {
    const bool isWanted = render_toggle->IsOn();
    const std::string applied = FontManagement::instance->list_language[int(FontManagement::instance->languageType)];
    save_button->SetInteractable(isWanted != Settings().renderNoti_isOn ||
                                 isWanted != SettingApp::instance->renderNoti_isOn ||
                                 language_key != Settings().language_key || engine::Upper(language_key) != applied);
}

Task<> SettingPanelInfo::ClickSave() {
    const Busy busy;
    Task<> stored = StoreSettings();
    ApplySettings();
    if (co_await Confirm(std::move(stored)) == Stored::Yes)
        PopupManagement::instance->ShowResponsePopup(engine::Say("menu.saved"));
}

/// A refusal may come long after the wait for it. Then what the server has applies again.
Task<> SettingPanelInfo::StoreSettings() {
    const std::string user = UserManagement::instance->userKey;
    std::exception_ptr refusal;
    try {
        co_await FirebaseUserDataManagement::PostUserInformation(
            [isOn = render_toggle->IsOn(), language = language_key](JsonUserInformation& settings) {
                settings.renderNoti_isOn = isOn;
                settings.language_key = language;
            });
    } catch (const engine::DatabaseError&) {
        refusal = std::current_exception();
    }
    if (!refusal) co_return;
    if (user == UserManagement::instance->userKey) {
        co_await ZimbrelLogin::instance->GetUserInformation();
        ApplySettings();
    }
    std::rethrow_exception(refusal);
}

/// What was chosen and does not apply can be saved.
void SettingPanelInfo::ApplySettings() {
    DataManagement::instance->ApplyUserInformation();
    CheckValueUpdate();
}

// ---- Deleting the account ----

void SettingPanelInfo::ClickDeleteAccount() {
    ResetDeleteValue();
    GoToPage("delete", delete_panel);
}

void SettingPanelInfo::ResetDeleteValue() {
    for (const Ref<DeleteReasonInfo>& reason : listDeleteToggle) reason->toggle->SetOnSilently(false);
    optional_input->SetValue("");
    CheckDeleteValueUpdate();
}

void SettingPanelInfo::CheckDeleteValueUpdate() {
    List<std::string> places;
    q_selectText.clear();
    for (std::size_t place = 0; place < listDeleteToggle.size(); ++place) {
        if (!listDeleteToggle[place]->toggle->IsOn()) continue;
        places.push_back(std::to_string(place));
        q_selectText += listDeleteToggle[place]->toggle_text->GetText() + "\n";
    }
    q_selectIndex = engine::Join(places, ", ");
    delete_button->SetInteractable(!places.empty());
}

void SettingPanelInfo::OpenDeletePopup() { delete_popup->Open(); }
void SettingPanelInfo::CloseDeletePopup() { delete_popup->Close(); }

Task<> SettingPanelInfo::ConfirmDeleteAccount() {
    const Busy busy;
    isDeletingAccount = true;
    const Finally end{[] { isDeletingAccount = false; }};
    CloseDeletePopup();
    const UserJson user = ZimbrelLogin::instance->currentUser;
    const std::string reasons = q_selectText, message = optional_input->Value(), token = engine::UserToken();
    // Before the deletion, which ends the token.
    co_await InTime(usualWriteTime, UserManagement::instance->PostEvent("Setting", "deleteAccount", q_selectIndex,
                                                                        DataManagement::instance->appDataKey));
    const auto tellBuilder = [=, this] {
        const std::string name = engine::Trim(user.FullName());
        Start(engine::AsUser(token, [&] { return SendEmail(name, user.email, reasons, message); }));
    };
    if (!co_await ZimbrelLogin::instance->DeleteUser(user, tellBuilder)) co_return;  // the form stays, for another try
    ResetDeleteValue();
    PagePanelBack();
}

Task<> SettingPanelInfo::SendEmail(std::string name, std::string address, std::string reasons, std::string message) {
    return SendToBuilder({"Delete Account From " + name, name, address, engine::Trim(reasons), message});
}

}  // namespace Zimbrel_Zaduv
