#pragma once
#include "core/Common.h"

/// The download bar of the earlier screens: shows the mean of the shares that the earlier queue writes into it.
class ProgressBarController : public Component {
public:
    Ref<GameObject> messageText;  ///< a line under the bar
    Ref<GameObject> progressBar;  ///< carries an engine::Progress
    float progressTotal = 0;
    bool runBackground = false;          ///< its parts stay hidden, and the white overlay is shown in their place
    bool enableProgress = false;         ///< downloads run
    bool disableWhenNoProgress = false;  ///< its parts are hidden while none run
    float value = 0;                     ///< 0 to 1
    float time = 0;                      ///< seconds for which it was driven
    List<float> progress;                ///< by request, 0 to 1
    List<float> progressTime;            ///< by request: seconds without a change
    Ref<GameObject> overlay_white;       ///< the earlier top bar's

    void ResetProgress();
    void UpdateProgress();  ///< shows or hides its parts by the three flags
    void SetValue(float share);
    void ShowProgress() { ActiveObject(true); }
    void HideProgress() { ActiveObject(false); }
    void ActiveObject(bool active);
    void DebugTime() { time = 0; }
    bool IsDonwloading() const { return enableProgress; }

    void OnStart() override;
    void OnLateUpdate() override;
    MORE_FIELDS(Component, messageText, progressBar, runBackground, disableWhenNoProgress, overlay_white)
    OPERATIONS(Component, ShowProgress, HideProgress, ActiveObject)
};
