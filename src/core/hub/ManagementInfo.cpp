/*
 * Gathers the singletons of the application in the fields of one component, through which others
 * reach them. SetManagement reads what each instance holds at that moment, so it must run after
 * they have been set, and again when one is replaced; until then the fields keep the earlier ones.
 */
#include "core/hub/ManagementInfo.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/LoadTest.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ManagementInfo> known;

void ManagementInfo::SetManagement() {
    assetManagement = AssetManagement::instance;
    dataManagement = DataManagement::instance;
    screenController = ScreenController::instance;
    settingApp = SettingApp::instance;
    userManagement = UserManagement::instance;
    firebaseProgressManagement = FirebaseProgressManagement::instance;
    firebaseCollectionManagement = FirebaseCollectionManagement::instance;
    firebaseSaveAsManagement = FirebaseSaveAsManagement::instance;
    testManagement = load_test::harness;
}

}  // namespace Zimbrel_Zaduv
