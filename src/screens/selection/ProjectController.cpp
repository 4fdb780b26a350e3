/*
 * Passes the step back on to the ScreenController as the event "BackToBrandProject", and keeps no
 * state.
 */
#include "screens/selection/ProjectController.h"

#include "core/hub/ScreenController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ProjectController> known;

void ProjectController::BackToSelectBrandProject() { ScreenController::instance->CallEvent("BackToBrandProject"); }

}  // namespace Zimbrel_Zaduv
