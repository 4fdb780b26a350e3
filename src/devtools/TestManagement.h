#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// Takes the place of the sign-in after the start-up update, when a test is switched on.
class TestManagement : public Component {
public:
    static inline Ref<TestManagement> instance;
    bool isTest = false;
    std::string scene_name;  ///< a scene of the build that stands in for the room's

    int index_success_event = 0, index_fail_event = 0;  ///< of the load test's analytics events

    void TestEvent();
    /// Reports the load test's time once all its events are counted.
    void IsFinishedLoopEvent();
};

}  // namespace Zimbrel_Zaduv
