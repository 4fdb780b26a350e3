/*
 * Fills the sections of the home feed: recommendations, visited rooms, saved designs, trending
 * houses and room styles. SetupHomeFeed starts a coroutine for each; one with something to show
 * waits until its grid is active, fills it and sets its flag. Later card changes raise update
 * flags, which UpdateOwnSections turns into new loads. While the user has both visited and saved
 * cards, the two lists share one section with tabs, and its refill is delayed so that changes
 * close together cost one. ForgetUser clears the flags, and these updates then rest until the next
 * setup.
 */
#include "screens/home/feed/HomeFeedController.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/records/WebApi.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "products/Cards.h"
#include "products/RoomStyleInfo.h"
#include "screens/account/SystemApp.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/home/HomeMenuController.h"
#include "screens/home/feed/HomeContinueAndSaveController.h"
#include "screens/home/feed/HomeTrendingController.h"
#include "screens/selection/SelectViewController.h"

using engine::Upper;
using Zimbrel_Zaduv::FirebaseHomeFeedManagement, Zimbrel_Zaduv::ZimbrelLogin, Zimbrel_Zaduv::Projects;

static const engine::Known<HomeFeedController> known;

namespace {

constexpr int mostTrending = 10;
constexpr int recentDays = 15;

Zimbrel_Zaduv::UserManagement& User() { return *Zimbrel_Zaduv::UserManagement::instance; }
JsonUserValue& UserCards() { return Zimbrel_Zaduv::DataManagement::instance->jsonUserValue; }
engine::DateTime DateOf(const JsonCardInfo& card) { return SortingDate(card.updated_date); }
bool IsHouse(const std::string& key) { return Projects().dicJsonHouse.ContainsKey(Upper(key)); }

bool HasLostItsRoom(const JsonCardInfo& card) {
    const AppDataKey& keys = card.data_key;
    return !Projects().dicJsonRoom.ContainsKey(JsonControlProject::RoomKey(keys.house_key, keys.room_key));
}

/// The cards of a list that can be shown, newest first. The oldest beyond the limit leave the list, on this device.
List<JsonCardInfo> OwnCards(DictionaryOfStringAndJsonCardInfo& stored, int limit) {
    List<JsonCardInfo> cards = stored.Values();
    // Cards that cannot be shown are dropped before the limit is applied, so they take no place
    // from the others. They leave this copy, but stay in the stored list.
    std::erase_if(cards, HasLostItsRoom);
    cards = HomeFeedController::CheckCradInfo(std::move(cards));
    std::ranges::stable_sort(cards, std::greater(), DateOf);
    // With a limit of 3 and five cards, the two oldest are removed from the copy and from the
    // stored list. A negative limit counts as 0; otherwise the loop would go on popping from an
    // empty list.
    for (; cards.Count() > std::max(limit, 0); cards.pop_back())
        stored.Remove(HomeFeedController::GetLogKey(cards.back()));
    return cards;
}

List<JsonCardInfo> LastVisited() { return OwnCards(UserCards().dicJsonCard_lastvisited, User().lastvisited_limit); }

List<JsonCardInfo> SavedDesigns() {
    List<JsonCardInfo> cards = OwnCards(UserCards().dicJsonCard_saveas, User().saveas_limit);
    // Done after the limit, so a card without designs still takes a place: with a limit of 3 and
    // one such card among the three newest, two are shown.
    std::erase_if(cards, [](const JsonCardInfo& card) { return card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty(); });
    return cards;
}

// Returns without waiting if the grid is active already. The callers use it so that a grid is
// filled only once it is in view.
Task<> UntilShown(Ref<Component> grid) {
    if (!grid->IsActive()) co_await Until([grid] { return grid->IsActive(); });
}

std::string DaysAgo(int days) {
    return HelpTool::ToDateFormatString(engine::Now().AddSeconds(-days * 24. * 60 * 60), "yyyy-MM-dd");
}

// Adds a house only while there is room, if it is a known one and not ranked yet. Case is ignored,
// so "h1" after "H1" is skipped and the first count stays. The order of the calls therefore
// decides who gets the places.
void Rank(DictionaryOfStringAndString& ranking, const std::string& house, const std::string& count) {
    const auto isIt = [&](const std::string& ranked) { return Upper(ranked) == Upper(house); };
    if (ranking.Count() < mostTrending && IsHouse(house) && std::ranges::none_of(ranking.Keys(), isIt))
        ranking.Add(house, count);
}

void Rank(DictionaryOfStringAndString& ranking, List<JsonTrendEvent> events) {
    std::ranges::stable_sort(events, std::greater{}, &JsonTrendEvent::count);
    for (const JsonTrendEvent& event : events) Rank(ranking, event._id, std::to_string(event.count));
}

}  // namespace

void HomeFeedController::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] { ForgetUser(); });
}

void HomeFeedController::OnStart() {
    FirebaseHomeFeedManagement& sync = *FirebaseHomeFeedManagement::instance;
    sync.cardsReady.Add(this, [this] { SetupHomeFeed(); });
    sync.cardsChanged.Add(this, [this](const std::string& list) {
        // A flag raised earlier stays raised, so changes to both lists are kept until the feed is
        // next updated while it is set up.
        isUpdateLastVisited |= list == "dicJsonCard_lastvisited";
        isUpdateSaveAs |= list == "dicJsonCard_saveas";
        if (IsActive()) UpdateOwnSections();
    });
    SystemApp::instance->recommendRead.Add(this, [this] {
        if (isSetup) Start(GetRecommend());
    });
    // The cards may have come before the handler above was added; that signal would be missed, so
    // the feed is set up right here.
    if (sync.isGetUserLog) SetupHomeFeed();
}

void HomeFeedController::ClearFlags() {
    isSetup = isSetRecommend = isSetContinue = isSetSaveAs = isSetTrend = isSetRoomStyle = false;
}

void HomeFeedController::ForgetUser() {
    ClearFlags();
    waitForUpdate = isUpdateLastVisited = isUpdateSaveAs = false;
    homePromoteController_continue->ForgetUser();
    homePromoteController_saveas->ForgetUser();
    homePromoteController_consave->ForgetUser();
    for (const auto& list : Owner().FindAllInChildren<engine::ScrollView>(engine::Hidden::Include))
        list->ScrollToStart();
}

// Starts every section anew. They get selectViewController before the first load starts, since a
// load may create cards straight away.
void HomeFeedController::SetupHomeFeed() {
    ClearFlags();
    for (const auto& section :
         {homePromoteController_recommend, homePromoteController_continue, homePromoteController_saveas,
          Ref<HomePromoteController>(homePromoteController_consave)})
        section->selectViewController = selectViewController;
    homeTrendingController->selectViewController = selectViewController;

    Start(GetRecommend());
    Start(GetUserSaveAs());
    Start(GetUserLastVisited());
    Start(LoadTrending());
    Start(GetRoomStyle());
    // Set without waiting for the loads. It lets updates through from now on, while the flag of
    // each section tells whether that one is built.
    isSetup = true;
}

void HomeFeedController::UpdateLastVisited() {
    Log("UpdateLastVisited");
    if (!isSetup) return;
    UpdateOwnSections();
    // Sections that are not marked as built get another try, such as the trending one after a
    // failed read.
    if (!isSetRecommend) Start(GetRecommend());
    if (!isSetContinue) Start(GetUserLastVisited());
    if (!isSetSaveAs) Start(GetUserSaveAs());
    if (!isSetTrend) Start(LoadTrending());
    if (!isSetRoomStyle) Start(GetRoomStyle());
}

/// Where their cards have changed.
void HomeFeedController::UpdateOwnSections() {
    if (!isSetup) return;
    // The flag is lowered before the load starts, so a change that arrives during the load raises
    // it again and gets a load of its own.
    if (std::exchange(isUpdateLastVisited, false)) Start(GetUserLastVisited());
    if (std::exchange(isUpdateSaveAs, false)) Start(GetUserSaveAs());
}

void HomeFeedController::IsHomeFeedReady() {
    if (isSetRecommend && isSetContinue && isSetSaveAs && isSetTrend && isSetRoomStyle) isSetup = true;
}

void HomeFeedController::MarkBuilt(bool& flag) {
    flag = true;
    IsHomeFeedReady();
}

std::string HomeFeedController::GetLogKey(const JsonCardInfo& card) { return HelpTool::GetCardKey(card.data_key); }

List<JsonCardInfo> HomeFeedController::CheckCradInfo(List<JsonCardInfo> cards) {
    std::erase_if(cards, [](const JsonCardInfo& card) {
        const AppDataKey& keys = card.data_key;
        // The key is put together in upper case: the parts "b", "p" and "h1" are looked up as
        // "B-P-H1".
        return !Projects().jsonHouseStructure.dicRoomStructure.ContainsKey(
            Upper(fmt::format("{}-{}-{}", keys.brandproject_key, keys.project_key, keys.house_key)));
    });
    return cards;
}

bool HomeFeedController::IsHaveLastVisited() const { return !LastVisited().empty(); }

// ---- The sections ----

Task<> HomeFeedController::GetRecommend() {
    Log("GetRecommend");
    JsonAllRecommend recommended = SystemApp::instance->jsonAllRecommend;
    // The total decides: with 0, entries that may still be in the data are thrown away and the
    // section is hidden.
    if (recommended.total == 0) recommended.data = {};
    else Log("Set Recommend Size : {}", recommended.total);
    co_await SetRecommend(std::move(recommended));
}

Task<> HomeFeedController::SetRecommend(JsonAllRecommend recommended) {
    List<JsonCardInfo> cards;
    for (const JsonRecommend& each : recommended.data) cards.push_back(each.cardInfo);
    cards = CheckCradInfo(std::move(cards));
    homePromoteController_recommend->panel->SetActive(!cards.empty());
    if (!cards.empty()) {
        co_await UntilShown(homePromoteController_recommend->promoteInfoGridAdapter);
        homePromoteController_recommend->CreatePanel(std::move(cards));
    }
    MarkBuilt(isSetRecommend);
}

Task<> HomeFeedController::GetUserLastVisited() {
    if (!ShareOneSection()) co_await FillOwnSection(homePromoteController_continue, LastVisited);
    // Marked as built also when the shared section has taken the cards over, even if that one is
    // still waiting to be filled.
    MarkBuilt(isSetContinue);
}

Task<> HomeFeedController::GetUserSaveAs() {
    if (!ShareOneSection()) co_await FillOwnSection(homePromoteController_saveas, SavedDesigns);
    MarkBuilt(isSetSaveAs);
}

// True means that the caller has nothing left to fill. With cards in both lists, the shared
// section takes them: at once if none of the three panels is showing, otherwise after the wait in
// OnLateUpdate.
bool HomeFeedController::ShareOneSection() {
    const Ref<GameObject> shared = homePromoteController_consave->panel;
    if (!LastVisited().empty() && !SavedDesigns().empty()) {
        // The first to show takes its place at once, so that nothing below it moves later.
        const bool isFirst = !shared->IsActive() && !homePromoteController_continue->panel->IsActive() &&
                             !homePromoteController_saveas->panel->IsActive();
        GetUserContinueAndSave(true, true, !isFirst);
        return true;
    }
    // One of the lists is empty now, so a refill of the shared section that is still waiting is
    // called off.
    waitForUpdate = false;
    if (!shared->IsActive()) return false;
    // Hidden before the two loads start. Both come back to this method and must find the panel
    // inactive to fill their own sections; otherwise they would keep starting each other.
    shared->SetActive(false);
    Start(GetUserLastVisited());
    Start(GetUserSaveAs());
    return true;
}

Task<> HomeFeedController::FillOwnSection(Ref<HomePromoteController> section, CardSource cards) {
    section->panel->SetActive(!cards().empty());
    if (!section->panel->IsActive()) co_return;
    co_await UntilShown(section->promoteInfoGridAdapter);
    section->CreatePanel(cards());  // asked again: by now they may be another user's
}

Task<> HomeFeedController::GetRoomStyle() {
    roomStyleController->panel->SetActive(!RoomStyleGridAdapter::ShownStyles().IsEmpty());
    if (roomStyleController->panel->IsActive()) {
        co_await UntilShown(roomStyleController->roomStyleGridAdapter);
        roomStyleController->homeMenuController = homeMenuController;
        roomStyleController->CreateRoomStyle();
    }
    MarkBuilt(isSetRoomStyle);
}

// ---- Trending ----

Task<> HomeFeedController::LoadTrending() {
    // A failed read of the stored houses must not keep the live ranking from being fetched. The
    // flag isSetTrend is set at the end of that read, so after a failure it stays unset and
    // UpdateLastVisited tries again.
    try {
        co_await GetTrendFirebase();
    } catch (const std::exception& error) {
        LogError("The trending houses could not be read: {}", error.what());
    }
    co_await GetTrendEvent();
}

Task<> HomeFeedController::GetTrendFirebase() {
    Log("GetTrendFirebase");
    const auto environment =
        engine::DatabaseRoot().Child(Zimbrel_Zaduv::SettingApp::instance->appInfo->applicationType);
    const engine::Snapshot stored = co_await environment.Child("system/trend").Get();
    storedTrend = stored.Exists() ? JsonAllTrendFirebase::CreateFromJSON(stored.Json()) : JsonAllTrendFirebase{};
    Log("{}", storedTrend.ToString());

    List<std::string> houses = storedTrend.dicTrending.Keys();
    // Unknown houses are removed before the section is shown, so it stays hidden if none of the
    // stored ones is known here.
    std::erase_if(houses, std::not_fn(IsHouse));
    co_await ShowTrending(std::move(houses));
    MarkBuilt(isSetTrend);
}

Task<> HomeFeedController::GetTrendEvent() {
    Log("GetTrendEvent");
    // The empty dates set no period. Without any events the method ends here, and the stored
    // houses shown before stay in place.
    const JsonAllTrendEvent allTime = co_await ZimbrelLogin::instance->Trend(eventTrend, "", "");
    if (allTime.events.empty()) co_return;  // nobody has visited, or no answer
    // On the 20th of a month this asks for the 5th to the 19th, so the unfinished day is left out.
    const std::string start = DaysAgo(recentDays), end = DaysAgo(1);
    Log("{}, {}", start, end);
    const JsonAllTrendEvent recent = co_await ZimbrelLogin::instance->Trend(eventTrend, start, end);

    dicTrending = {};
    // Recent visits take the places first, then those of all time, then the stored houses. With
    // four known houses in the recent events, six of the ten places are left for the other two
    // sources.
    Rank(dicTrending, recent.events);
    Rank(dicTrending, allTime.events);
    for (const auto [house, count] : storedTrend.dicTrending) Rank(dicTrending, house, count);
    Log("{}", JsonAllTrendFirebase{dicTrending}.ToString());
    co_await ShowTrending(dicTrending.Keys());
}

Task<> HomeFeedController::ShowTrending(List<std::string> houses) {
    homeTrendingController->panel->SetActive(!houses.empty());
    if (houses.empty()) co_return;
    co_await UntilShown(homeTrendingController->trendingGridAdapter);
    // The same houses in the same order are not built again, as when the live ranking agrees with
    // the stored one.
    if (houses != homeTrendingController->listTrending) homeTrendingController->CreatePanel(std::move(houses));
}

// ---- The combined section ----

void HomeFeedController::GetUserContinueAndSave(bool isUpdateLastVisited, bool isUpdateSaveAs, bool needCompared) {
    Start(SetContinueAndSave(isUpdateLastVisited, isUpdateSaveAs, needCompared));
}

Task<> HomeFeedController::SetContinueAndSave(bool isUpdateLastVisited, bool isUpdateSaveAs, bool needCompared) {
    // Each request starts the wait from zero, so several changes in a row end in one refill. With
    // needCompared nothing is filled yet; OnLateUpdate calls again without it when the time is up.
    frameTimer = 0;
    waitForUpdate = needCompared;
    if (needCompared) {
        Log("Need Compared : {}", !isUpdateLastVisited ? "date_saveas"
                                  : isUpdateSaveAs     ? "date_lastvisited & date_saveas"
                                                       : "date_lastvisited");
        co_return;
    }
    const Tab tab = isUpdateLastVisited && isUpdateSaveAs ? NewerTab()
                    : isUpdateSaveAs                      ? Tab::Saved
                    : isUpdateLastVisited                 ? Tab::Visited
                                                          : Tab::None;
    homePromoteController_continue->panel->SetActive(false);
    homePromoteController_saveas->panel->SetActive(false);
    homePromoteController_consave->panel->SetActive(tab != Tab::None);
    if (tab == Tab::None) co_return IsHomeFeedReady();
    if (tab == Tab::Saved) {
        // Filled before it is selected: the fill sets the flag of this list, and selecting the tab
        // would otherwise ask the feed for the same cards again.
        co_await SetSaveAsPanel();
        homePromoteController_consave->SelectSavePanel();
    } else {
        co_await SetLastVisitedPanel();
        homePromoteController_consave->SelectContinuePanel();
    }
}

/// That of the newest card. Where both have cards, it fills the other one.
HomeFeedController::Tab HomeFeedController::NewerTab() {
    const List<JsonCardInfo> visited = LastVisited(), saved = SavedDesigns();
    if (visited.empty() && saved.empty()) return Tab::None;
    if (visited.empty()) return Tab::Saved;
    if (saved.empty()) return Tab::Visited;
    // Both lists are sorted newest first, so the first cards are enough. Visited on the 3rd and
    // saved on the 5th gives the saved tab; equal dates give the visited one.
    const bool isSavedNewer = DateOf(visited[0]) < DateOf(saved[0]);
    Log("date_lastvisited is {} than date_saveas", isSavedNewer ? "earlier" : "later");
    // The caller fills only the tab returned from here, so the other grid gets its cards now and
    // is ready when the user switches.
    if (isSavedNewer) homePromoteController_consave->CreateContinuePanel(visited);
    else homePromoteController_consave->CreateSavePanel(saved);
    return isSavedNewer ? Tab::Saved : Tab::Visited;
}

Task<> HomeFeedController::SetLastVisitedPanel() {
    if (!LastVisited().empty()) {
        // Switched on before the wait, which ends only when the grid inside the section has become
        // active.
        homePromoteController_consave->panelGrid_con->SetActive(true);
        co_await UntilShown(homePromoteController_consave->promoteInfoGridAdapter_con);
        // The list is read afresh, since the cards may have changed during the wait.
        homePromoteController_consave->CreateContinuePanel(LastVisited());
    }
    MarkBuilt(isSetContinue);
}

Task<> HomeFeedController::SetSaveAsPanel() {
    if (!SavedDesigns().empty()) {
        homePromoteController_consave->panelGrid_save->SetActive(true);
        co_await UntilShown(homePromoteController_consave->promoteInfoGridAdapter_save);
        homePromoteController_consave->CreateSavePanel(SavedDesigns());
    }
    MarkBuilt(isSetSaveAs);
}

// Adds up the frame times while a refill is waiting. The request made at the end passes false for
// needCompared, which also lowers waitForUpdate, so one wait leads to one refill.
void HomeFeedController::OnLateUpdate() {
    if (!waitForUpdate) return;
    frameTimer += engine::DeltaTime();
    if (frameTimer > waitFrameTime) GetUserContinueAndSave(true, true, false);
}
