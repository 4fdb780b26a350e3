#pragma once
#include "engine/ui/Phrase.h"
#include "room/scene/Declarations.h"

class RoomMenuController;

namespace Zimbrel_Zaduv {

class FeatureButton;
class FeatureFurnitureButton;
class FeatureSideViewButton;

/// The room's tool bar: which buttons the present view offers, what taps in the room do, and the way out of the room.
/// The bar is as wide as the buttons that are shown.
class RoomUIController : public Component {
public:
    static inline Ref<RoomUIController> instance;

    Ref<engine::Text> titleRoom_text;
    Ref<engine::Drawer> feature_drawer;
    Ref<engine::Element> feature_panel;  ///< the row of the buttons that open catalogues
    Ref<GameObject> feature_usual;       ///< shown in the bar's usual state
    Ref<GameObject> feature_mode;        ///< shown in the bar's mode state; leads back to the usual one
    Ref<GameObject> feature_arrow;       ///< in the bar's place while the user has put it away
    List<Ref<FeatureButton>> featureButtons;
    std::string currentFeature_view;  ///< the view that the catalogue drawer was built for last
    Ref<FeatureFurnitureButton> currentFeature_button;
    Ref<FeatureSideViewButton> featureSideViewButton;
    Color colorImage_before, colorImage_after, colorText_before,
        colorText_after;                         ///< of the buttons at rest, and chosen
    Ref<RoomMenuController> roomMenuController;  ///< its entry "save" asks before changes are left behind
    int feature_count = 0;                       ///< buttons shown in that row
    engine::Phrase previewTitle;                 ///< project, house and room

    void ResetUI();
    /// The bar's usual state: taps move products, and each button shows or hides itself for the present view.
    void ActiveFeacture();
    /// The bar's state after a catalogue was put away: only the button in use is left.
    void ActiveMode();
    /// Makes the row as wide as the buttons that are shown.
    void ApplyFeaturePanel();
    /// "3D", "Floor" or "Wall".
    void SetMode(const std::string& mode_key);
    void SetTouchStateFurniture();
    void SetTouchStateLamps();  ///< in the plan
    void SetTouchStateWall();
    void SetTouchStateCurtain();
    void ResetSideView();
    void SetPreviewTitleName(engine::Phrase title);
    /// The user's way to see the whole room, and back to the bar.
    void ToggleDrawerFeature(bool isCode);
    /// Unless `isCode`, the selection is dropped first.
    void OpenFeature(bool isCode);
    void CloseFeature();
    /// Brings the bar back as it was.
    void ShowFeature();
    void ActiveMainButton(bool isActive);
    /// Leaves the room, after asking whether to save where something has changed.
    void ClickBack();

    void OnCreate() override;
    void OnStart() override { ResetUI(); }

    MORE_FIELDS(Component, titleRoom_text, feature_drawer, feature_panel, feature_usual, feature_mode, feature_arrow,
                featureButtons, featureSideViewButton, colorImage_before, colorImage_after, colorText_before,
                colorText_after, roomMenuController)
    OPERATIONS(Component, ToggleDrawerFeature, OpenFeature, CloseFeature, ShowFeature, ClickBack)
};

}  // namespace Zimbrel_Zaduv
