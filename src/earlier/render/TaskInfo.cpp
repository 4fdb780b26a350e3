/*
 * Passes taps on the rows of render orders to FirebaseProgressManagement. Deleting takes two
 * steps: a row hands its order's key to the panel, which keeps it and opens a question, and
 * DeleteTask acts on that key later.
 */
#include "earlier/render/TaskInfo.h"

#include "earlier/delivery/FirebaseProgressManagement.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

static const engine::Known<TaskController> knownController;
static const engine::Known<TaskInfo> knownInfo;

void TaskController::AskToDelete(const std::string& task_key) {
    asked = task_key;
    deleteQuestion->Open();
}

void TaskController::DeleteTask() {
    deleteQuestion->Close();
    ::FirebaseProgressManagement& orders = *::FirebaseProgressManagement::instance;
    // The place is looked up only now, from the key; a key that is not found deletes nothing.
    if (const int* index = orders.dicTaskIndex.Find(asked)) orders.DeleteTaskItem(*index);
}

void TaskInfo::ClickTaskBox() {
    Log("Click TaskBox");
    boxBG->SetEnabled(false);
    ::FirebaseProgressManagement::instance->ReadTask(index);
}

void TaskInfo::ClickDelete() {
    ::FirebaseProgressManagement::instance->taskPanel->Find<TaskController>()->AskToDelete(json->keyTask);
}
