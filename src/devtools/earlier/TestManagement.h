#pragma once
#include "core/Common.h"

/// The test harness of the earlier start-up.
class TestManagement : public Component {
public:
    static inline Ref<TestManagement> instance;
    bool isTest = false;

    void TestEvent();
};
