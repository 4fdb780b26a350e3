#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}

namespace Zimbrel_Zaduv {

/// A loading indicator that is shown and hidden as a whole. ProgressBarManagement sets its value and its text.
/// Behind one that covers the screen, core/hub/Attend.h lets the user wait.
class ProgressBarController : public Component {
public:
    Ref<GameObject> progressBar;      ///< carries an engine::Progress
    Ref<engine::Text> progress_text;  ///< "3 MB / 12 MB"; a bar may have none
    bool enableProgressText = false;
    Ref<GameObject> wayOut;   ///< a button that comes after some seconds; where it is none, there is no way out
    engine::Event<> givenUp;  ///< it was tapped

    void SetProgress();  ///< the text is on exactly when it is enabled
    // Its children; its own object stays active.
    void ShowProgress();
    void HideProgress();
    // For several who wait at a time: it is shown from the first to the last.
    void Hold();
    void Release();
    void GiveUp() { givenUp(); }

    void OnUpdate() override;
    MORE_FIELDS(Component, progressBar, progress_text, enableProgressText, wayOut)
    OPERATIONS(Component, ShowProgress, HideProgress, GiveUp)

private:
    int holders = 0;
    double shownAt = 0;  ///< seconds
};

}  // namespace Zimbrel_Zaduv
