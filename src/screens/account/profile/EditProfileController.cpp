#include "screens/account/profile/EditProfileController.h"
#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/AwsManagement.h"
#include "delivery/Stored.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/device/Device.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/widgets/DatePicker.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/account/profile/ProfileDropdown.h"
#include "ui/widgets/InputFieldInfo.h"

namespace Zimbrel_Zaduv {

namespace {

const engine::Known<EditProfileController> known;

constexpr int portraitSide = 512;
constexpr std::uintmax_t largestPicture = 20 << 20;  ///< bytes

/// Calls `visit` for each field that the form edits.
void ForEachField(const auto& visit) {
    const auto visitAll = [&](auto... fields) { (visit(fields), ...); };
    visitAll(&UserJson::firstnameEN, &UserJson::firstnameTH, &UserJson::lastnameEN, &UserJson::lastnameTH,
             &UserJson::birthday, &UserJson::gender, &UserJson::isLive, &UserJson::houseProject, &UserJson::houseNumber,
             &UserJson::houseYear, &UserJson::userProfileUrl);
}

void Tell(const std::string& text) { PopupManagement::instance->ShowResultPopup(engine::Say("profile.picture"), text); }

std::optional<engine::Picture> ReadPortrait(const engine::Path& file) try {
    const auto picture = engine::Picture::Decode(engine::files::Read(file), 2 * portraitSide);
    return picture ? std::optional(picture->Fitted(portraitSide)) : std::nullopt;
} catch (const std::exception&) {
    return std::nullopt;
}

}  // namespace

void EditProfileController::OpenPanel() {
    for (const Ref<ProfileDropdown>& dropdown : uIDrawers) dropdown->SetupDropdown();
    const int user = ZimbrelLogin::instance->currentUser.userId;
    const bool isBeingSaved = userJson.userId == user && sending.Contains(user);
    if (!isBeingSaved) SetProfile();
    SetCurrentContentPage("contentProfile", contentProfile_panel);
    MyAccountButton::OpenPanel();
    menu_bar->SetActive(false);
    if (!isBeingSaved) Start(FetchProfile());
}

/// Another device may have saved it since the sign-in. What is edited by then stays, and saving changes only that. The
/// button tells: the form itself takes away the house of who lives in none.
Task<> EditProfileController::FetchProfile() {
    const int visit = visits;
    if (!co_await ZimbrelLogin::instance->RefreshUser() || visit != visits || save_button->IsActive()) co_return;
    if (shown.ToString() != ZimbrelLogin::instance->currentUser.ToString()) {
        SetProfile();
        myAccountController->SetProfile(myAccountController->profile_image->GetSprite());
    }
    co_await myAccountController->FetchPortrait();
}

void EditProfileController::ClosePanel() {
    ++visits;
    if (const auto calendar = engine::DatePicker::instance) calendar->Cancel();
    ForgetPasswords();
    MyAccountButton::ClosePanel();
    menu_bar->SetActive(true);
}

/// The header's portrait may still be on its way when the form opens.
void EditProfileController::OnUpdate() {
    if (!newPortrait) profile_image->SetSprite(myAccountController->profile_image->GetSprite());
}

void EditProfileController::SetProfile() {
    userJson = shown = ZimbrelLogin::instance->currentUser;
    newPortrait = {};
    password_panel->SetActive(userJson.created_by_channel == "email");

    isFilling = true;
    for (const Field& field : {firstname_input, lastname_input}) field->Clear();
    firstname_input->input->SetValue(userJson.firstnameTH);
    lastname_input->input->SetValue(userJson.lastnameTH);
    email_input->input->SetValue(userJson.email);
    isFilling = false;

    ShowBirthday();
    gender_text->SetPhrase(userJson.gender.empty() ? engine::PhraseOf("profile.unspecified")
                                                   : engine::Phrase{.en = engine::Literal(userJson.gender)});
    for (const Ref<ProfileDropdown>& dropdown : uIDrawers) dropdown->ShowStored();
    SelectResident(userJson.isLive);
    save_button->SetActive(false);
}

bool EditProfileController::IsEdited() const {
    bool isEdited = bool(newPortrait);
    ForEachField([&](auto field) { isEdited |= userJson.*field != shown.*field; });
    return isEdited;
}

void EditProfileController::CheckValueUpdate() { save_button->SetActive(IsEdited()); }

void EditProfileController::TakeName(InputFieldInfo& field, std::string UserJson::* english,
                                     std::string UserJson::* thai) {
    if (isFilling) return;
    const std::string& name = field.input->Value();
    field.ShowCheck(!name.empty(), "profile.name-needed");
    for (const auto language : {english, thai}) userJson.*language = name.empty() ? shown.*language : name;
    CheckValueUpdate();
}

void EditProfileController::OpenChoice(const std::string& name) {
    for (const Ref<ProfileDropdown>& dropdown : uIDrawers)
        if (dropdown->Owner().name == name) dropdown->OpenDropdown();
}

void EditProfileController::SelectGender(const std::string& value) {
    userJson.gender = value;
    CheckValueUpdate();
}

// ---- The house ----

void EditProfileController::SelectResident(bool isSelect) {
    yes_toggle->SetOnSilently(isSelect);
    no_toggle->SetOnSilently(!isSelect);
    house_panel->SetActive(isSelect);
    userJson.isLive = isSelect;
    if (!isSelect) {
        userJson.houseProject = userJson.houseNumber = "";
        userJson.houseYear = 0;
    }
    ShowHouse();
    CheckValueUpdate();
}

void EditProfileController::ShowHouse() {
    const auto& projects = Projects().dicJsonProject;
    const JsonProject* project = projects.Find(userJson.houseProject);
    const engine::Phrase unspecified = engine::PhraseOf("profile.unspecified");
    houseProject_text->SetPhrase(project ? engine::Literal(NameOf(*project)) : unspecified);
    houseYear_text->SetPhrase(userJson.houseYear < 1 ? unspecified
                                                     : engine::PhraseOf("profile.years").With(userJson.houseYear));
    houseNumber_input->input->SetValue(userJson.houseNumber);
}

void EditProfileController::SelectHouseProject(const std::string& key) {
    userJson.houseProject = key;
    CheckValueUpdate();
}

void EditProfileController::SelectHouseYear(int year) {
    userJson.houseYear = year;
    ShowHouse();
    CheckValueUpdate();
}

void EditProfileController::SetHouseNumber() {
    userJson.houseNumber = houseNumber_input->input->Value();
    CheckValueUpdate();
}

// ---- The birthday ----

std::optional<engine::DateTime> EditProfileController::Birthday() const try {
    if (userJson.birthday.empty()) return std::nullopt;
    // The shared reader knows a day before the month only with slashes.
    const bool isDayFirst = userJson.birthday.find('-') == 2;
    return HelpTool::ParseToDateFormat(isDayFirst ? engine::Replace(userJson.birthday, "-", "/") + " 00:00:00"
                                                  : userJson.birthday);
} catch (const std::exception&) {
    Log("The stored birthday cannot be read");
    return std::nullopt;
}

void EditProfileController::ShowBirthday() {
    const auto date = Birthday();
    dateBirth_text->SetPhrase(date ? engine::Phrase{.en = HelpTool::ToDateFormatString(*date, date_format),
                                                    .th = date->Format("d MMM yyyy", engine::Culture::Thai)}
                                   : engine::PhraseOf("profile.no-date"));
}

void EditProfileController::OpenDatePicker() {
    const engine::DateTime today = engine::Now();
    engine::DatePicker::instance->lastYear = today.year;  // nobody is born later
    engine::DatePicker::instance->Open(Birthday().value_or(today), [page = Ref(this)](engine::DateTime date) {
        if (page) page->OnDateSelected(date);
    });
}

void EditProfileController::OnDateSelected(const engine::DateTime& date) {
    userJson.birthday = HelpTool::ToDateFormatString(date, date_format);
    ShowBirthday();
    CheckValueUpdate();
}

// ---- The picture, and saving ----

Task<> EditProfileController::ClickProfileImage() {
    const int visit = visits;
    const auto file = co_await engine::Desktop().Choose(engine::Wanted::Picture);
    if (!file || visit != visits) co_return;
    std::error_code unknown;
    if (const auto size = std::filesystem::file_size(*file, unknown); !unknown && size > largestPicture)
        co_return Tell(engine::Say("profile.picture-large", largestPicture >> 20));

    const Busy busy;
    auto portrait = co_await engine::InBackground([path = *file] { return ReadPortrait(path); });
    if (!portrait) co_return Tell(engine::Say("profile.picture-unreadable"));
    newPortrait = engine::Sprite::FromPixels(std::move(*portrait));
    profile_image->SetSprite(newPortrait);
    CheckValueUpdate();
}

/// Gives the name that the profile takes for it.
static Task<std::string> UploadPortrait(int user, Shared<engine::Sprite> portrait) {
    const std::string folder = fmt::format("user/{}/profile", user), name = "pickedImage.png";
    const engine::Path file = engine::device::DataFolder() / fmt::format("portrait-{}.png", user);
    const Finally end{[file] { engine::files::Remove(file); }};
    co_await engine::InBackground(
        [file, picture = portrait->Pixels()] { engine::files::Write(file, picture.ToPng(), {.ownerOnly = true}); });
    JsonAssetManifest entry;
    entry.assetName = folder + "/" + name;
    entry.assetByteLength = engine::files::Length(file);
    entry.s3Bucket_name = AwsManagement::MainBucket();
    co_await AwsManagement::instance->UploadProfileImage({{entry.assetName, entry}}, file.string(), name,
                                                         SettingApp::instance->appInfo->applicationType, folder);
    co_return entry.assetName;
}

Task<> EditProfileController::TestUploadProfileImage() {
    if (!newPortrait) co_return setback("tools.no-portrait");
    const auto upload = [](Task<std::string> portrait) -> Task<> { co_await std::move(portrait); };
    co_await AttendChange({"tools.portrait-sent", "tools.portrait-not-sent", "profile.late"},
                          upload(UploadPortrait(userJson.userId, newPortrait)));
}

Task<> EditProfileController::SaveUserJson() {
    if (sending.Contains(userJson.userId)) co_return SayLate("profile.late");
    co_await AttendChange({"profile.saved", "profile.not-saved", "profile.late"},
                          SendProfile(shown, userJson, newPortrait));
}

/// It may take longer than the page is open.
Task<> EditProfileController::SendProfile(UserJson before, UserJson after, Shared<engine::Sprite> portrait) {
    sending.push_back(after.userId);
    const Finally end{[this, user = after.userId] { sending.Remove(user); }};
    const std::string filled = userJson.ToString();
    if (portrait) after.userProfileUrl = co_await UploadPortrait(after.userId, portrait);
    const Ref<ZimbrelLogin> login = ZimbrelLogin::instance;
    if (login->currentUser.userId != after.userId) throw engine::Cancelled();
    const auto edit = [=](UserJson& user) {
        ForEachField([&](auto field) {
            if (after.*field != before.*field) user.*field = after.*field;
        });
    };
    if (!co_await login->EditUser(edit)) throw engine::Cancelled();  // which the user has been told
    myAccountController->SetProfile(portrait ? portrait : myAccountController->profile_image->GetSprite());
    if (userJson.ToString() == filled && newPortrait == portrait) co_return SetProfile();
    ForEachField([&](auto field) {  // what was typed since stays, and can be saved
        if (after.*field != before.*field) shown.*field = after.*field;
    });
    userJson.userProfileUrl = shown.userProfileUrl;
    if (newPortrait == portrait) newPortrait = {};
    CheckValueUpdate();
}

}  // namespace Zimbrel_Zaduv
