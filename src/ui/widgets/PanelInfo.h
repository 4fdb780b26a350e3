#pragma once
#include "core/Common.h"

class PagePanel;

/// On a content page: names the panel that refreshes the page when the user comes back to it.
class PanelInfo : public Component {
public:
    Ref<PagePanel> pagePanel;
    MORE_FIELDS(Component, pagePanel)
};
