#pragma once
#include "core/records/Catalogue.h"
#include "core/records/Designs.h"
#include "core/state/AppPanelController.h"

namespace engine {
struct Phrase;
}

/// The phase that the interface is in. Each view tells it when it opens.
enum class STATE_APP {
    first,
    login,
    login_signup,
    login_email,
    register1,
    register2,
    home,
    brandproject,
    project,
    house,
    house_panel,
    room_main,
    room_catalog,
    room_menu,
    room_wall,
    room_preview,
    room_vr,
    room_reset
};

/// What the app-state stores of both generations hold and do. Records that their writers replace whole are read from
/// here each time, not kept.
class AppState : public Component {
public:
    using STATE_APP = ::STATE_APP;

    Shared<PatchSO> patch;        ///< the catalogue in use; none before the start-up update
    JsonUserValue jsonUserValue;  ///< the user's cards
    AppDataKey appDataKey;        ///< the selection
    AppDataName appDataName;
    AppDataSprite appDataSprite;
    AppPanelController appPanelController;
    STATE_APP state_app = STATE_APP::first;
    Shared<JsonControlAsset> jsonControlAsset = MakeShared<JsonControlAsset>();
    /// The design that the room is built from.
    Shared<JsonDefaultValue> current_jsonDefaultValue = MakeShared<JsonDefaultValue>();

    // The two halves of the catalogue in use.
    const JsonControlProject& Projects() const { return patch->jsonZimbrel.jsonControlProject; }
    const JsonControlProduct& Products() const { return patch->jsonZimbrel.jsonControlProduct; }

    /// Fills the names of the selection from its keys. Throws at the first key that the catalogue lacks.
    void ConvertKeyToName();

    void SetTitlePanel(const engine::Phrase& title, Shared<engine::Sprite> sprite, const engine::Phrase& detail);
    void HideTitlePanel();
    /// Enters a phase by its number, and gives the title drawer what belongs to it. An unknown number changes nothing.
    virtual void SetState(int index);
    /// Closes the panels that are open in the present phase, the innermost first.
    void Logout();

    /// Moves a finished download into the manifest.
    void UpdateAssetManifest(const std::string& key, const JsonAssetManifest& json);
    /// Writes the manifest to this file. Throws where it cannot.
    Task<> SaveAssetManifest(std::string pathSave) const;

    MORE_FIELDS(Component, appPanelController)
    OPERATIONS(Component, ConvertKeyToName, HideTitlePanel, SetState, Logout)
};
