#pragma once
#include "core/records/Selection.h"
#include "core/state/LoadTest.h"

namespace Zimbrel_Zaduv {

/// The test harness. While it is on, one of its modes takes the place of the sign-in after the start-up update, and of
/// the first screen after a sign-in.
class TestManagement : public Component {
public:
    enum class OPTION_TEST {
        All,
        All_SkipLogin,
        Room,
        Room_With_Login,
        Room_Server_Api,
        Render,
        Loop_Login,
        Loop_Event
    };
    friend constexpr std::string_view WordsFor(OPTION_TEST) {
        return "All, All_SkipLogin, Room, Room_With_Login, Room_Server_Api, Render, Loop_Login, Loop_Event";
    }

    static inline Ref<TestManagement> instance;

    bool isTest = false;
    OPTION_TEST option_test = OPTION_TEST::All;
    std::string scene_name;  ///< a scene of the build that stands in for the room's; empty for the room's own
    AppDataKey appDataKey;   ///< the room that the room modes open

    // The two load tests. Each runs once in a run of the application.
    int loop_login = 0, loop_event = 0;                 ///< how many
    bool isAwait_login = false, isAwait_event = false;  ///< one after the other, not all at once
    std::string loadTest_email, loadTest_password;      ///< the account that signs in
    engine::DateTime start_time_login, end_time_login, start_time_event, end_time_event;
    int index_success_login = 0, index_fail_login = 0, index_success_event = 0, index_fail_event = 0;

    void TestEvent();            ///< after the start-up update
    void TestEventAfterLogIn();  ///< after a sign-in
    bool isTestRoom() const;     ///< the room's back buttons are to stay in the room
    void LoadRoom();
    Task<> LoadRoomAndOpenServerApi() { co_await Seconds(0); }

    Task<> LoopLogin();
    void SuccessIndexLogin();
    void FailIndexLogin();
    void IsFinishedLoopLogin();
    Task<> LoopEvent();  ///< needs a stored sign-in
    void SuccessIndexEvent();
    void FailIndexEvent();
    void IsFinishedLoopEvent();

    /// Logs what the date reader makes of ten odd dates.
    void TestDatatime();

    void OnCreate() override;

    MORE_FIELDS(Component, isTest, option_test, scene_name, appDataKey, loop_login, loop_event, isAwait_login,
                isAwait_event, loadTest_email, loadTest_password)
    OPERATIONS(Component, LoadRoom, LoopEvent, TestDatatime)

private:
    bool TakeOver(load_test::Moment moment);

    /// From LoadRoom until the user changes, `appDataKey` is the selection itself: what changes there stays changed.
    bool isSelection = false;
};

}  // namespace Zimbrel_Zaduv
