#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

class AssetManagement;
class DataManagement;
class FirebaseCollectionManagement;
class FirebaseProgressManagement;
class FirebaseSaveAsManagement;
class ScreenController;
class SettingApp;
class UserManagement;

/// The current singletons, for components of both generations. It is a snapshot: keep the holder, not its fields.
class ManagementInfo : public Component {
public:
    Ref<AssetManagement> assetManagement;
    Ref<DataManagement> dataManagement;
    Ref<ScreenController> screenController;
    Ref<SettingApp> settingApp;
    Ref<UserManagement> userManagement;
    Ref<FirebaseProgressManagement> firebaseProgressManagement;
    Ref<FirebaseCollectionManagement> firebaseCollectionManagement;
    Ref<FirebaseSaveAsManagement> firebaseSaveAsManagement;
    Ref<Component> testManagement;

    /// Takes those that exist now.
    void SetManagement();
};

}  // namespace Zimbrel_Zaduv
