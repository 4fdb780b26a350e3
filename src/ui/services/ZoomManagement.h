#pragma once
#include "core/Common.h"

namespace engine {
class Texture;
}

/// Shows a picture over the whole screen, to be pinched larger.
class ZoomManagement : public Component {
public:
    static inline Ref<ZoomManagement> instance;

    Ref<GameObject> panel;
    Ref<GameObject> content_panel;  ///< has the RawImage and the AspectFitter

    /// A sprite is a texture too. Without one nothing opens.
    void OpenZoom(Shared<engine::Texture> texture);
    void CloseZoom();

    void OnCreate() override;

    MORE_FIELDS(Component, panel, content_panel)
    OPERATIONS(Component, CloseZoom)
};
