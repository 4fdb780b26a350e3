#pragma once
#include "core/Common.h"

/// The test harness of the earlier start-up. Its room modes open nothing.
class TestManagement : public Component {
public:
    enum class OPTION_TEST { All, All_SkipLogin, Room, Room_Server_Api, Render };

    static inline Ref<TestManagement> instance;
    bool isTest = false;
    OPTION_TEST option_test = OPTION_TEST::All;

    void TestEvent();
    bool isTestRoom() const;  ///< the room's back button is to stay in the room
    Task<> LoadRoom() { co_await Seconds(0); }
    Task<> LoadRoomAndOpenServerApi() { co_await Seconds(0); }

    void OnCreate() override;

    MORE_FIELDS(Component, isTest, option_test)
};
