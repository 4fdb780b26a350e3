#pragma once
#include "earlier/screens/Freezer.h"

namespace engine {
struct Phrase;
}
class ProgressBarController;

/// The bar above the earlier home screen and room. Its overlays freeze those screens.
class TopBarController : public Freezer {
public:
    Ref<GameObject> box;  ///< a message
    Ref<engine::Text> box_text;
    Ref<GameObject> pnlHome, pnlRoom;
    Ref<GameObject> pnlTool, pnlTool2, favorite;  ///< the room's tools
    Ref<ProgressBarController> progressBar;

    /// Changes to the room's panel. Its tools follow once the room stands.
    void OpenRoomPanel();
    /// Shows the tools, and notes the visit.
    void OnRoomReady();
    void CloseRoomPanel();
    /// In the box, for a moment.
    Task<> ShowMessage(engine::Phrase message);

    void OnStart() override;

    MORE_FIELDS(Freezer, box, box_text, pnlHome, pnlRoom, pnlTool, pnlTool2, favorite, progressBar)

private:
    void ShowTools(bool areShown);

    int messages = 0;
};
