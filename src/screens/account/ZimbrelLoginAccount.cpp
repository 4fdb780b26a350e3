// What a signed-in user asks of the web API: changes of the account, and the counts of trend events.
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/records/AppInformation.h"
#include "core/records/Designs.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/SaveFolder.h"
#include "engine/device/Preferences.h"
#include "engine/net/AsUser.h"
#include "engine/net/Http.h"
#include "engine/net/Services.h"
#include "engine/tasks/Background.h"
#include "engine/tasks/Within.h"
#include "engine/ui/Phrase.h"
#include "screens/account/ZimbrelLogin.h"

namespace Zimbrel_Zaduv {

namespace preferences = engine::preferences;

namespace {

using Removals = std::vector<std::pair<std::string, engine::Node>>;

/// Kept on the device from before the account's deletion until its data is gone, for the program may end meanwhile.
struct Deletion {
    UserJson user;
    TokenJson token;
    FIELDS(user, token)

    static constexpr const char* key = "deletion";  ///< of the preference
};

Task<> AddEntries(Removals& removals, engine::DatabaseReference shared, std::string ownerField, std::string owner) {
    const engine::Snapshot found = co_await shared.WhereEqual(ownerField, owner).Get();
    for (const engine::Snapshot& entry : found.Children())
        removals.emplace_back(shared.Child(entry.Key()).Path(), engine::Node());
}

/// Of the named designs of a room. One that cannot be read names none: it must not keep all the others.
DictionaryOfStringAndJsonAssetManifest PicturesIn(const engine::Snapshot& room) {
    DictionaryOfStringAndJsonAssetManifest pictures;
    try {
        const auto card = room.As<JsonCardInfo>();
        for (const auto& [key, design] : card.jsonDicTaskSaveAs.dicJsonTaskSaveAs)
            for (const auto& [name, picture] : design.jsonSaveAs.dicAssetManifest) pictures.Set(name, picture);
    } catch (const engine::JsonError& error) {
        LogError("The designs of {} cannot be read: {}", room.Key(), error.what());
    }
    return pictures;
}

/// The files first: anyone can fetch them, and the user's node is all that names them. So it stays while one does.
/// Whoever waits for it may have signed the user out meanwhile.
Task<> RemoveAllOf(UserJson user, engine::DatabaseReference environment) {
    const std::string own = fmt::format("user/{}", user.userId), token = engine::UserToken();
    const engine::Snapshot stored = co_await environment.Child(own).Get();

    // Shared entries outlive the user's copies of them, so they are looked for where they are.
    Removals removals{{environment.Child(own).Path(), {}}};
    for (const char* kind : {"task", "collection", "saveas"})
        co_await engine::AsUser(token, [&] {
            return AddEntries(removals, environment.Child(kind), "user_key", std::to_string(user.userId));
        });
    if (!user.facebook.empty()) {
        removals.emplace_back("User/Facebook/" + user.facebook, engine::Node());
        co_await engine::AsUser(token, [&] {
            return AddEntries(removals, engine::DatabaseRoot().Child("User/Ran-email"), "facebook", user.facebook);
        });
    }

    DictionaryOfStringAndJsonAssetManifest pictures;
    // A portrait is uploaded before the profile names it, and the web API takes any text for that name.
    for (const std::string& portrait : {own + "/profile/pickedImage.png", user.userProfileUrl})
        if (portrait.starts_with(own + "/") && !pictures.ContainsKey(portrait))
            pictures.Add(portrait).s3Bucket_name = AwsManagement::MainBucket();
    for (const engine::Snapshot& room : stored.Child("save/saveas").Children())
        for (const auto& [name, picture] : PicturesIn(room)) pictures.Set(name, picture);

    co_await engine::AsUser(token, [&] {
        return engine::All(FirebaseProgressManagement::instance->DeleteAllTask(stored.Child("task")),
                           AwsManagement::instance->DeleteSaveAsAsset(pictures, environment.Key()));
    });
    co_await engine::AsUser(token, [&] { return engine::DatabaseRoot().Update(removals); });
}

/// Our own services remove the rest by themselves.
Task<bool> IsLeftToServer(Task<std::string> userInfo) {
    try {
        co_await std::move(userInfo);
        co_return false;
    } catch (const std::exception& error) {
        co_return AccountApi::DeletedUserIn(error) != 0;
    }
}

/// Tells of what could not be removed once that is known, unless somebody else has signed in by then.
Task<> RemoveOrTell(Deletion deletion, engine::DatabaseReference environment, AccountApi api) {
    const UserJson& user = deletion.user;
    const std::string own = engine::UserToken();
    std::optional<engine::Trouble> trouble;
    FirebaseRoomDataManagement::instance->gate->Forget(std::to_string(user.userId));
    try {
        co_await RemoveAllOf(user, environment);
        Log("Remove User Data: {}", user.userId);
    } catch (const std::exception& error) {
        LogError("The data of the deleted user {} could not be removed: {}", user.userId, error.what());
        trouble = engine::TroubleOf(error);
    }
    if (trouble && !co_await IsLeftToServer(api.GetUserInfo(deletion.token))) {
        if (engine::MayPass(*trouble)) co_return;  // the next start goes on
        if (AccountApi::StoredToken().value_or(TokenJson{own}).access_token == own)
            PopupManagement::instance->ShowResultPopup(
                engine::Say("saving.data-left"),
                engine::Say("saving.data-left-detail", engine::Services().contact_mailbox));
    }
    co_await SaveFolder::Forget(*SettingApp::instance->appInfo, user.userId);
    preferences::Delete(Deletion::key);
}

}  // namespace

Task<ZimbrelLogin::Outcome> ZimbrelLogin::AwaitChange(Task<std::string> answer, std::string title,
                                                      std::string unanswered) {
    Outcome outcome;
    try {
        // What follows would befall the next user.
        ShowResponse(co_await Within(UserManagement::signIn.get_token(), std::move(answer)));
    } catch (const std::exception& error) {
        outcome = OutcomeOf(error, "Try Catch : ");
    }
    if (outcome == Outcome::Done) co_return outcome;
    const bool isUnanswered = outcome.trouble == engine::Trouble::Silent || outcome.trouble == engine::Trouble::Offline;
    if (isUnanswered && !unanswered.empty())
        PopupManagement::instance->ShowResultPopup(engine::Say(title), engine::Say(unanswered));
    else ShowFailure(title, outcome, "account.refused");
    Start(CheckToken());
    co_return outcome;
}

/// Of the user who is signed in now. Throws Cancelled where that has changed meanwhile.
Task<UserJson> ZimbrelLogin::FetchUser() const {
    const int turn = turns;
    const std::string answer = co_await Api().GetUserInfo(AccountApi::StoredToken().value_or(TokenJson{}));
    if (turn != turns) throw engine::Cancelled();
    co_return AccountApi::UserIn(answer);
}

Task<bool> ZimbrelLogin::RefreshUser() {
    try {
        currentUser = co_await FetchUser();
        co_return true;
    } catch (const std::exception& error) {
        AccountApi::LogFailure(error);
        if (AccountApi::IsRefusal(error)) Start(CheckToken());
        co_return false;
    }
}

Task<std::string> ZimbrelLogin::PostEdit(std::function<void(UserJson&)> edit) {
    UserJson user = co_await FetchUser();
    edit(user);
    const int turn = turns;
    std::string answer = co_await Api().PostAuthorised("/editInfo", user.ToString());
    if (turn == turns) currentUser = std::move(user);
    co_return answer;
}

Task<bool> ZimbrelLogin::EditUser(std::function<void(UserJson&)> edit) {
    co_return co_await AwaitChange(PostEdit(std::move(edit)), "profile.save-title") == Outcome::Done;
}

Task<> ZimbrelLogin::ChangePassword(ChangePasswordJson json) {
    const Outcome outcome = co_await AwaitChange(Api().PostAuthorised("/changePassword", json.ToString()),
                                                 "profile.change-title", "profile.password-unanswered");
    isChangePasswordPass = outcome == Outcome::Done;
}

Task<bool> ZimbrelLogin::DeleteUser(UserJson userJson, std::function<void()> tell) {
    tellOfDeletion = std::move(tell);
    isDeleting = true;  // the token may end before the answer comes
    const Finally end{[this] { isDeleting = false; }};
    const Deletion deletion{userJson.WithoutPassword(), AccountApi::StoredToken().value_or(TokenJson{})};
    preferences::SetString(Deletion::key, engine::Write(deletion));
    co_await engine::AllOnDisk();
    // A stranger's word would end the note, and her data would stay.
    const Outcome outcome = co_await AwaitChange(
        Api().PostAuthorised("/deleteUser", userJson.ToString(), engine::Refusals::WithReason), "menu.delete-title");
    if (outcome == Outcome::Done) {
        co_await DeleteUserData();
        co_return true;
    }
    if (outcome == Outcome::Refused) preferences::Delete(Deletion::key);
    isDeletionUnanswered |= outcome == Outcome::Failed;
    isDeleting = false;
    Start(CheckToken());
    co_return false;
}

Task<> ZimbrelLogin::DeleteUserData() {
    constexpr double longestWait = 30;  // seconds
    const Busy busy;
    isDeleting = true;  // its token has ended, but still removes what is the user's
    const Finally end{[this] { isDeleting = false; }};
    if (const auto tell = std::exchange(tellOfDeletion, {})) tell();
    co_await InTime(longestWait,
                    RemoveOrTell({currentUser, AccountApi::StoredToken().value_or(TokenJson{})}, Environment(), Api()));
    LogOut();  // either way: the account is gone, and what takes longer goes on
}

Task<> ZimbrelLogin::EndDeletion() {
    if (!preferences::Has(Deletion::key)) co_return;
    Outcome isFree;
    Deletion deletion;
    try {
        deletion = engine::Read<Deletion>(preferences::GetString(Deletion::key));
        // What a page answers here says nothing of the account.
        co_await Api().PostOpen("/check-email", deletion.user, "", engine::Refusals::WithReason);
    } catch (const engine::JsonError&) {
        isFree = Outcome::Refused;
    } catch (const std::exception& error) {
        isFree = OutcomeOf(error);
    }
    if (isFree == Outcome::Refused) {  // the account is still there, or its user has signed up anew
        if (co_await IsLeftToServer(Api().GetUserInfo(deletion.token)))
            co_await SaveFolder::Forget(*SettingApp::instance->appInfo, deletion.user.userId);
        preferences::Delete(Deletion::key);
    }
    if (isFree != Outcome::Done || !co_await AccountApi::IsRefused(Api().GetUserInfo(deletion.token))) co_return;
    if (preferences::GetString("access_token") == deletion.token.access_token) AccountApi::DeleteStoredToken();
    Start(engine::AsUser(deletion.token.access_token, [&] { return RemoveOrTell(deletion, Environment(), Api()); }));
}

void ZimbrelLogin::HandleAccountDeleted(int user) {
    if (preferences::Has(Deletion::key) &&
        engine::Read<Deletion>(preferences::GetString(Deletion::key)).user.userId == user)
        return;  // it was deleted here, and that goes on
    LogOut();
    FirebaseRoomDataManagement::instance->gate->Forget(std::to_string(user));
    Start(SaveFolder::Forget(*SettingApp::instance->appInfo, user));
    PopupManagement::instance->ClearPopupQueue();  // what was not saved matters no more
    setback("account.deleted");
}

Task<JsonAllTrendEvent> ZimbrelLogin::Trend(std::string trendEvents, std::string startDate, std::string endDate) {
    try {
        const std::string answer = co_await Api().GetTrend(trendEvents, startDate, endDate);
        Log("Success get UserInfo {}", AccountApi::ForLog(answer));
        co_return JsonAllTrendEvent::CreateFromJSON(answer);
    } catch (const std::exception& error) {
        AccountApi::LogFailure(error, "Try Catach : ");
        co_return JsonAllTrendEvent{};
    }
}

Task<> ZimbrelLogin::SendContact() const {
    const Busy busy;
    const engine::ServiceSettings& services = engine::Services();
    const JsonEmailInfo mail{.to = services.contact_mailbox,
                             .cc = services.contact_copies,
                             .subject = "Contact From kx",
                             .types = "html",
                             .message = "<p><b>Hello</b><p>"};
    try {
        const engine::HttpReply reply =
            co_await engine::http::Send({.method = "POST",
                                         .url = services.mail,
                                         .headers = {{"Authorization", engine::Credential(services.mail_key_file)},
                                                     {"Content-Type", "application/json"}},
                                         .body = mail.ToString(),
                                         .longestSilence = engine::silence::ofWebApi});
        Log("Success send contact{}", reply.Text());
    } catch (const std::exception& error) {
        AccountApi::LogFailure(error);
    }
}

}  // namespace Zimbrel_Zaduv
