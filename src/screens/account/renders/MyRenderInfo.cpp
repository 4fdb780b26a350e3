#include "screens/account/renders/MyRenderInfo.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/Protocol.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "render/results/RenderOptionController.h"
#include "render/results/RenderResult.h"
#include "render/results/RenderTaskInfoController.h"
#include "screens/account/renders/MyRenderController.h"

namespace Zimbrel_Zaduv {

using render_result::State, render_result::StateOf;

static const engine::Known<MyRenderInfo> known;
static const engine::Known<MyRenderSupportImageInfo> knownTile;

void MyRenderInfo::Show(Shared<JsonTaskRender> order) {
    json = std::move(order);
    const State state = StateOf(json->jsonRender);
    SetText();
    rendering_panel->SetActive(state == State::Pending);
    content_panel->SetActive(state == State::Finished);
    failure_panel->SetActive(state == State::Failed);
    dropdown_panel->SetActive(state != State::Pending);
    Owner().Find<engine::Button>()->SetEnabled(state != State::Pending);
    if (state == State::Finished) ShowPictures();
    if (json->jsonRender.status == order_status::done) FirebaseProgressManagement::instance->ReadTask(json);
}

void MyRenderInfo::SetText() {
    const JsonRender& order = json->jsonRender;
    titleProject_text->SetPhrase(HelpTool::AddFontWeight(render_result::BrandOf(order), "600"));
    titleHouse_text->SetPhrase(HelpTool::AddFontWeight(render_result::PlaceOf(order), "500"));
    dateTime_text->SetPhrase(render_result::CompletedAt(order));
    dateTime_text->Owner().SetActive(StateOf(order) == State::Finished);
}

void MyRenderInfo::ShowPictures() {
    const List<std::string> keys = render_result::KeysOf(json->jsonRender, "LQ");
    DataManagement::instance->SetTaskImage(main_image, keys.front());
    int next = 1;
    for (const auto& tile : supportImages) {
        tile->Owner().SetActive(next < keys.Count());
        if (next < keys.Count()) DataManagement::instance->SetTaskImage(tile->support_image, keys[next++]);
    }
}

void MyRenderInfo::OnUpdate() {
    const auto* stored = json ? FirebaseProgressManagement::instance->dicJsonTaskRender.Find(json->keyTask) : nullptr;
    if (!stored || *stored == json) return;
    Log("Update Panel");
    Show(*stored);
}

void MyRenderInfo::OennRenderTaskInfo() {
    if (StateOf(json->jsonRender) == State::Finished) RenderTaskInfoController::instance->OpenRenderTaskInfo(*json);
    else MyRenderController::ViewWishlist(json);
}

void MyRenderInfo::ClickDotMenu() { MyRenderController::instance->renderOptionController->OpenMenu(&Owner()); }

}  // namespace Zimbrel_Zaduv
