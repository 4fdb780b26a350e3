#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}
class ProgressBarController;

/// The bar above the earlier home screen and room, and the two overlays with which those screens are frozen.
class TopBarController : public Component {
public:
    Ref<GameObject> overlay, overlay_white;  ///< each is a switch, not a counter: the last call decides
    Ref<engine::Text> text, text_white;      ///< their labels
    Ref<GameObject> box;
    Ref<engine::Text> box_text;
    Ref<GameObject> pnlHome, pnlRoom;
    Ref<GameObject> pnlTool, pnlTool2, favorite;  ///< the room's tools
    Ref<ProgressBarController> progressBar;

    /// The bar has changed to the room's panel (true) or back. The room's guided tour calls ShowTools when it is ready.
    engine::Event<bool> roomPanelChanged;

    void FreezeScreen(bool freeze);
    void FreezeScreenWithText(bool freeze, const std::string& status);
    void FreezeScreenWhite(bool freeze);
    void FreezeScreenWhiteWithText(bool freeze, const std::string& status);

    void OpenRoomPanel();
    void CloseRoomPanel();
    void ShowTools(bool areShown);

    MORE_FIELDS(Component, overlay, overlay_white, text, text_white, box, box_text, pnlHome, pnlRoom, pnlTool, pnlTool2,
                favorite, progressBar)
};
