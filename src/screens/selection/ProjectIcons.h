/// The two icons beside the drop-down of the projects.
#pragma once
#include "core/records/Projects.h"

namespace engine {
class Drawer;
}
namespace Zimbrel_Zaduv {
class SelectViewController;
}

/// Knows the project that is chosen in the drop-down.
class ProjectIcon : public Component {
public:
    std::string project_key;
    JsonProject json;

    void SetJson(const std::string& key, const JsonProject& project) { project_key = key, json = project; }
};

/// Opens the project's details, and is lit while they are shown.
class ProjectInfoIcon : public ProjectIcon {
public:
    Ref<Zimbrel_Zaduv::SelectViewController> selectView;
    Ref<engine::Drawer> uiDrawer;
    Ref<GameObject> beforeClick_effect, afterClick_effect;
    bool isActive = false;

    void OpenProjectInfo();
    void ActiveLogo() { ShowLogo(true); }
    void InactiveLogo() { ShowLogo(false); }

    void OnUpdate() override;
    MORE_FIELDS(Component, selectView, uiDrawer, beforeClick_effect, afterClick_effect)
    OPERATIONS(Component, OpenProjectInfo)

private:
    void ShowLogo(bool active);
};

/// Opens the project's chat outside the application. It is there only for a project with a secure link.
class ProjectLineIcon : public ProjectIcon {
public:
    Ref<GameObject> icon;

    void OpenLineUrl();
    void OpenLineUrlWebView();

    void OnUpdate() override { icon->SetActive(HasLink()); }
    MORE_FIELDS(Component, icon)
    OPERATIONS(Component, OpenLineUrl, OpenLineUrlWebView)

private:
    bool HasLink() const { return json.projectLineUrl.starts_with("https://"); }
};
