#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// Takes the place of the sign-in after the start-up update, when a test is switched on.
class TestManagement : public Component {
public:
    static inline Ref<TestManagement> instance;
    bool isTest = false;
    std::string scene_name;  ///< a scene of the build that stands in for the room's

    void TestEvent();
};

}  // namespace Zimbrel_Zaduv
