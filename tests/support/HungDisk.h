#pragma once
#include "engine/tasks/Background.h"
#include "tests/support/LoopTest.h"

#include <future>

namespace test {

/// While it lives, the disk takes nothing. LoopTest's steps would wait for it, so time passes here.
class HungDisk {
public:
    HungDisk() {
        engine::RunOnDisk([back = back.get_future().share()] { back.wait(); }, [] {});
    }
    ~HungDisk() { back.set_value(); }
    HungDisk(const HungDisk&) = delete;

    static void Pass(double seconds) {
        for (int left = engine::RoundToInt(seconds / LoopTest::frame); left > 0; --left)
            engine::loop.Step(LoopTest::frame);
    }

private:
    std::promise<void> back;
};

}  // namespace test
