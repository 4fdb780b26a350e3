#include "earlier/devtools/TestManagement.h"

#include "earlier/core/ScreenController.h"
#include "engine/scenes/Scenes.h"

using enum TestManagement::OPTION_TEST;

static const engine::Known<TestManagement> known;

void TestManagement::OnCreate() { engine::scenes::KeepAcrossScenes(Owner()); }

void TestManagement::TestEvent() {
    switch (option_test) {
        case All: Log("Test All"); return ScreenController::instance->CallEvent("Go Login");
        case All_SkipLogin: Log("Test All"); return ScreenController::instance->CallEvent("Skip Login");
        case Room: Log("Test Room"); return Start(LoadRoom());
        case Room_Server_Api: Log("Test Room"); return Start(LoadRoomAndOpenServerApi());
        case Render: Log("Test"); return ScreenController::instance->CallEvent("Go Server");
    }
    LogError("Unrecognized Option");
}

bool TestManagement::isTestRoom() const { return isTest && (option_test == Room || option_test == Room_Server_Api); }
