#pragma once
#include "core/Common.h"

/// For developers: the key S sends one picture to the document service. `zimbrel --scene WatermarkTest` has it.
class WatermarkWWW : public Component {
public:
    std::string screenShotURL;                       ///< empty: the service of this machine
    std::string imagePath = "Task/test/New-HQ.jpg";  ///< from the data folder

    /// Posts the screen itself as a form: for a service that takes uploads.
    Task<> UploadScreen();

    void OnCreate() override;
    void OnUpdate() override;

    MORE_FIELDS(Component, screenShotURL, imagePath)
    OPERATIONS(Component, UploadScreen)

private:
    Task<> SendPicture();
};
