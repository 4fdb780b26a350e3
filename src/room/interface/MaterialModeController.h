#pragma once
#include "engine/ui/Phrase.h"
#include "room/scene/Declarations.h"

namespace Zimbrel_Zaduv {
class FeatureFurnitureButton;
}

/// The label that says that taps paint walls, curtains or floors, and the switch of the room's input that goes with it.
class MaterialModeController : public Component {
public:
    static inline Ref<MaterialModeController> instance;

    Ref<Zimbrel_Zaduv::FeatureFurnitureButton> featureFurnitureButton;  ///< whose catalogue was opened last
    Ref<GameObject> mode_panel;
    Ref<engine::Text> mode_text;
    std::string view_key;  ///< "Material-Wallpaper", "Material-Curtain" or "Material-Floor"

    void SetMode(const std::string& view_key, const engine::Phrase& mode_name);
    /// The label together with the input.
    void ActiveUI(bool isActive);
    /// Only the input: painting, or back to moving products.
    void ActiveMode(bool isActive);
    /// Opens the catalogue again.
    void OpenMode();

    MORE_FIELDS(Component, mode_panel, mode_text)
    OPERATIONS(Component, ActiveUI, OpenMode)
};
