#include "render/results/RenderTaskInfoController.h"

#include "core/helpers/HelpTool.h"
#include "delivery/FirebaseProgressManagement.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "render/results/RenderResult.h"

static const engine::Known<RenderTaskInfoController> known;

void RenderTaskInfoController::OnCreate() {
    Zimbrel_Zaduv::FirebaseProgressManagement& orders = *Zimbrel_Zaduv::FirebaseProgressManagement::instance;
    orders.tasksCleared.Add(this, [this] {
        if (!std::exchange(currentTask_key, {}).empty()) uiDrawer->CloseAtOnce();
    });
    orders.taskRemoved.Add(this, [this](const Shared<JsonTaskRender>& json) {
        if (json->keyTask == currentTask_key) CloseRenderTaskInfo();
    });
}

void RenderTaskInfoController::OpenRenderTaskInfo(const JsonTaskRender& json) {
    if (std::exchange(currentTask_key, json.keyTask) != json.keyTask) {
        const JsonRender& order = json.jsonRender;
        titleProject_text->SetPhrase(HelpTool::AddFontWeight(render_result::BrandOf(order), "600"));
        titleHouse_text->SetPhrase(HelpTool::AddFontWeight(render_result::PlaceOf(order), "500"));
        dateTime_text->SetPhrase(render_result::CompletedAt(order));
        ShowPictures(order);
    }
    uiDrawer->Open();
}

void RenderTaskInfoController::CloseRenderTaskInfo() { uiDrawer->Close(); }
