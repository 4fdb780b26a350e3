#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}

namespace Zimbrel_Zaduv {

/// A loading indicator that is shown and hidden as a whole. ProgressBarManagement sets its value and its text.
class ProgressBarController : public Component {
public:
    Ref<GameObject> progressBar;      ///< carries an engine::Progress
    Ref<engine::Text> progress_text;  ///< "3 MB / 12 MB"; a bar may have none
    bool enableProgressText = false;

    void SetProgress();  ///< the text is on exactly when it is enabled
    // Its children; its own object stays active.
    void ShowProgress();
    void HideProgress();

    MORE_FIELDS(Component, progressBar, progress_text, enableProgressText)
    OPERATIONS(Component, ShowProgress, HideProgress)
};

}  // namespace Zimbrel_Zaduv
