#pragma once
#include "core/records/Dictionaries.h"

class IHomePanelInfo;

/// The earlier home screen: three tabs in one place.
class HomeController : public Component {
public:
    static inline Ref<HomeController> instance;

    Ref<GameObject> promote_panel;  ///< has the HomePromotePanel
    Ref<IHomePanelInfo> current_panel;
    Shared<DictionaryOfStringAndSprite> dicSprite = MakeShared<DictionaryOfStringAndSprite>();  ///< by house

    /// For a user who has just signed in: opens the first tab, and fills it anew when their cards have been read.
    Task<> GetUserLog();
    /// Offers the guided tour once the page has come to rest, unless it has been passed on this device.
    Task<> OpenTutorial();
    void OpenPromotePanel() { ClickPanel(promote_panel); }
    void ClickPanel(Ref<GameObject> panel);

    MORE_FIELDS(Component, promote_panel)
    OPERATIONS(Component, GetUserLog, OpenPromotePanel, ClickPanel)
};
