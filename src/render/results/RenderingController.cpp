#include "render/results/RenderingController.h"

#include "core/hub/AnimationManagement.h"
#include "core/hub/PopupManagement.h"
#include "core/state/LoadTest.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/Protocol.h"
#include "designs/PreviewController.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "render/results/RenderResult.h"
#include "room/visit/RoomVisit.h"

using namespace Zimbrel_Zaduv;
using render_result::State;

static const engine::Known<RenderingController> known;

void RenderingController::OnCreate() {
    PreviewController::titled.Add(this, [this](const engine::Phrase& title) { SetTitlename(title); });
    FirebaseProgressManagement& orders = *FirebaseProgressManagement::instance;
    orders.taskSent.Add(this, [this](const std::string& key) { Await(key); });
    orders.taskUpdated.Add(this, [this](Shared<JsonTaskRender> json) { UpdateTaskRendering(std::move(json)); });
    orders.tasksCleared.Add(this, [this] {
        isRendering = false;
        jsonTaskRender = {};
    });
}

void RenderingController::SetTitlename(const engine::Phrase& title) { title_text->SetPhrase(title); }

void RenderingController::CloseContentPanel() {
    ShowPanel(animation_panel);
    waitingTitle_text->SetPhrase(engine::PhraseOf("renders.sending"));
    waitingDetail_text->SetPhrase(engine::PhraseOf("common.wait"));
}

void RenderingController::Await(const std::string& key) {
    task_key = key;
    isRendering = true;
    waitingTitle_text->SetPhrase(engine::PhraseOf("renders.waiting"));
    waitingDetail_text->SetPhrase(engine::PhraseOf("renders.leave"));
    if (const auto* order = FirebaseProgressManagement::instance->dicJsonTaskRender.Find(key))
        UpdateTaskRendering(*order);
}

void RenderingController::UpdateTaskRendering(Shared<JsonTaskRender> json) {
    const State state = render_result::StateOf(json->jsonRender);
    if (state == State::Pending) return;
    if (!isRendering || json->keyTask != task_key) {
        const bool isNews = state == State::Failed && json->jsonRender.status != order_status::read;
        if (isNews)
            PopupManagement::instance->ShowResultPopup(engine::Say("renders.failed"),
                                                       engine::Say("renders.failed-why"));
        return;
    }
    ShowPanel(state == State::Finished ? content_panel : failure_panel);
    ShowPictures(json->jsonRender);
    AnimationManagement::instance->UnloadAnimation(AnimationManagement::instance->rendering);
    jsonTaskRender = std::move(json);
    isRendering = false;
}

void RenderingController::ShowPanel(Ref<GameObject> panel) {
    for (const auto& each : {animation_panel, content_panel, failure_panel}) each->SetActive(each == panel);
}

Task<> RenderingController::ShareLink360() {
    if (!isRendering && jsonTaskRender) co_await render_result::SharePictures(*jsonTaskRender);
}

void RenderingController::BackToHome() {
    Log("Rendering : BackToHome");
    isRendering = false;
    if (load_test::Takes(load_test::Moment::LeavingRoom)) return;
    RoomVisit::instance->OpenPreviousCam();
    UserManagement& user = *UserManagement::instance;
    user.exitRoom = user.backHome = true;
    user.ExitRoom();
}
