#pragma once
#include "core/records/AppInformation.h"

/// What the settings components of both generations have.
class RunSettings : public Component {
public:
    enum class APP_PLATFORM { WindowsEditor, Android, IPhonePlayer, WindowsPlayer };
    enum class OPTION_FRAMERATE { Low, High };  ///< 30 and 60 frames a second
    friend constexpr std::string_view WordsFor(OPTION_FRAMERATE) { return "low, high"; }

    Shared<AppInformation> appInfo = MakeShared<AppInformation>();
    APP_PLATFORM app_platform = APP_PLATFORM::WindowsEditor;  ///< what SetAppPlatformEditor acts as
    OPTION_FRAMERATE option_framerate = OPTION_FRAMERATE::High;
    int maxAsync = 4;  ///< downloads at once; the start-up update takes it from the version record

    void SetFramerate();
    /// Enters the platform that the program runs on.
    void SetAppPlatform();
    /// Acts as `app_platform`: takes that one's version and packs.
    void SetAppPlatformEditor();
    std::string GetAppPlatform() const { return appInfo->platformApp; }

    void OnCreate() override;

    MORE_FIELDS(Component, appInfo, app_platform, option_framerate, maxAsync)
    OPERATIONS(Component, SetFramerate, SetAppPlatform, SetAppPlatformEditor)
};
