/*
 * Lets the info icon open the project's details and the line icon open the project's link, each
 * for the project last given by SetJson. The info icon follows the drawer's state at each update.
 */
#include "screens/selection/ProjectIcons.h"

#include "core/helpers/Browse.h"
#include "engine/ui/Drawer.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"

static const engine::Known<ProjectInfoIcon> knownInfo;
static const engine::Known<ProjectLineIcon> knownLine;

void ProjectInfoIcon::OpenProjectInfo() { selectView->OpenProjectDetail(); }

void ProjectInfoIcon::OnUpdate() {
    const bool isShown = uiDrawer->IsOpening() || uiDrawer->IsOpened();
    // The effects and the log are touched only when the drawer's state differs from isActive, not
    // at each update. The icon thus goes out however the drawer was closed.
    if (isShown != isActive) isShown ? ActiveLogo() : InactiveLogo();
}

void ProjectInfoIcon::ShowLogo(bool active) {
    selection::ShowChosen(active, beforeClick_effect, afterClick_effect);
    Log("{}'s info is {}.", project_key, active ? "active" : "inactive");
    isActive = active;
}

void ProjectLineIcon::OpenLineUrl() {
    Log("Open Line Url!!");
    // Tested here as well, because OnUpdate only hides the icon and does not guard the call.
    if (HasLink()) Browse(json.projectLineUrl);
}

void ProjectLineIcon::OpenLineUrlWebView() {
    Log("Open Line UrlWebView!!");
    OpenLineUrl();
}
