#include "render/earlier/TaskInfo.h"

#include "delivery/earlier/FirebaseProgressManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

static const engine::Known<TaskController> knownController;
static const engine::Known<TaskInfo> knownInfo;

void TaskInfo::ClickTaskBox() {
    Log("Click TaskBox");
    boxBG->SetEnabled(false);
    ::FirebaseProgressManagement::instance->ReadTask(index);
}
