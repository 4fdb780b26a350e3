#pragma once
#include "core/records/System.h"

namespace Zimbrel_Zaduv {
class HomeMenuController;
class SelectViewController;
}  // namespace Zimbrel_Zaduv
class HomeContinueAndSaveController;
class HomePromoteController;
class HomeTrendingController;
class RoomStyleController;

/// Fills the sections of the home feed: once for each sign-in, and the user's own two whenever their cards change.
///
/// Each section has a loader, which waits until the section is in view and sets its flag at its very end. One that
/// fails leaves the flag clear, and is tried again when the feed next appears. A section without cards is hidden.
class HomeFeedController : public Component {
public:
    Ref<Zimbrel_Zaduv::SelectViewController> selectViewController;
    Ref<Zimbrel_Zaduv::HomeMenuController> homeMenuController;
    Ref<RoomStyleController> roomStyleController;
    Ref<HomePromoteController> homePromoteController_recommend, homePromoteController_continue;
    Ref<HomePromoteController> homePromoteController_saveas;
    Ref<HomeContinueAndSaveController> homePromoteController_consave;
    Ref<HomeTrendingController> homeTrendingController;
    std::string eventTrend;       ///< the analytics event that counts as a visit of a house
    float waitFrameTime = 0.25f;  ///< seconds until the combined section compares its two lists

    bool isSetup = false;  ///< the loaders have been started for this user
    bool isSetRecommend = false, isSetContinue = false, isSetSaveAs = false, isSetTrend = false, isSetRoomStyle = false;
    /// These cards have changed since the feed has shown them.
    bool isUpdateLastVisited = false, isUpdateSaveAs = false;
    DictionaryOfStringAndString dicTrending;  ///< the ranking by visits: counts by house key

    void SetupHomeFeed();
    /// Loads what has failed, and the user's own sections where their cards have changed.
    void UpdateLastVisited();
    void IsHomeFeedReady();

    Task<> GetRecommend();
    Task<> SetRecommend(JsonAllRecommend recommended);
    Task<> GetUserLastVisited();
    Task<> GetUserSaveAs();
    /// The houses that the operators' record names, until the visits have been counted.
    Task<> GetTrendFirebase();
    /// Ranks by the visits of the last fifteen days, then by those of all time, then as the operators' record does.
    Task<> GetTrendEvent();
    Task<> GetRoomStyle();

    static std::string GetLogKey(const JsonCardInfo& card);
    /// Without the cards of houses that have left the catalogue.
    static List<JsonCardInfo> CheckCradInfo(List<JsonCardInfo> cards);
    bool IsHaveLastVisited() const;

    // ---- The combined section, in place of the user's own two where both have cards ----

    /// Loads and chooses the tab whose flag is given; of both, the one with the newer card. With `needCompared` it
    /// does the latter after `waitFrameTime`, once for all changes that come until then.
    Task<> SetContinueAndSave(bool isUpdateLastVisited, bool isUpdateSaveAs, bool needCompared);
    void GetUserContinueAndSave(bool isUpdateLastVisited, bool isUpdateSaveAs, bool needCompared);
    Task<> SetLastVisitedPanel();
    Task<> SetSaveAsPanel();

    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override { UpdateOwnSections(); }
    void OnLateUpdate() override;

    MORE_FIELDS(Component, selectViewController, homeMenuController, roomStyleController,
                homePromoteController_recommend, homePromoteController_continue, homePromoteController_saveas,
                homePromoteController_consave, homeTrendingController, eventTrend, waitFrameTime)
    OPERATIONS(Component, UpdateLastVisited, GetTrendEvent)

private:
    using CardSource = List<JsonCardInfo> (*)();
    enum class Tab { None, Visited, Saved };  ///< of the combined section

    void ForgetUser();
    void ClearFlags();
    void MarkBuilt(bool& flag);
    void UpdateOwnSections();
    /// True if the combined section shows the user's cards. Where it has to go, it gives them back to their own.
    bool ShareOneSection();
    Tab NewerTab();
    Task<> FillOwnSection(Ref<HomePromoteController> section, CardSource cards);
    Task<> LoadTrending();
    Task<> ShowTrending(List<std::string> houses);

    JsonAllTrendFirebase storedTrend;
    bool waitForUpdate = false;  ///< the combined section's comparison is due
    float frameTimer = 0;
};
