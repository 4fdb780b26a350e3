#pragma once
#include "core/Common.h"

/// On a content page: names the panel that refreshes the page when the user comes back to it.
class PanelInfo : public Component {
public:
    Ref<GameObject> pagePanel;
    MORE_FIELDS(Component, pagePanel)
};
