#include "screens/account/welcome/QuestionController.h"
#include "core/hub/Busy.h"
#include "core/hub/ScreenController.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "delivery/Stored.h"
#include "engine/tasks/Within.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "screens/account/ProjectNames.h"
#include "screens/account/ZimbrelLogin.h"
#include "ui/widgets/DropDownController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<QuestionController> known;
static const engine::Known<QuestionButtonInfo> knownButton;

void QuestionButtonInfo::Show(bool isChosen) const {
    afterClick_effect->SetActive(isChosen);
    image_icon->SetColor(isChosen ? afterColor_image : beforeColor_image);
    text->SetColor(isChosen ? afterColor_text : beforeColor_text);
}

void QuestionController::Setup() {
    userJson = {};
    kx_resident->OnUnselect();
    non_resident->OnUnselect();
    bar->SetActive(false);
    bar_text->SetPhrase(engine::PhraseOf("welcome.select-project"));
    done_button->SetInteractable(false);
}

void QuestionController::CreateDropDownList() {
    drawer->Setup(this);
    drawer->CreateDropDownList(ProjectNames());
    isCreated = true;
}

void QuestionController::Answer(bool isLive) {
    (isLive ? kx_resident : non_resident)->OnSelect();
    (isLive ? non_resident : kx_resident)->OnUnselect();
    bar->SetActive(isLive);
    done_button->SetInteractable(true);
    userJson.isLive = isLive;
}

void QuestionController::OpenDropdown() { drawer->OpenDropdown(); }
void QuestionController::SelectDropdown(const std::string& key) { userJson.houseProject = key; }

Task<> QuestionController::ClickDone() {
    const Busy busy;
    const bool isAnswered = co_await ZimbrelLogin::instance->EditUser([answers = userJson](UserJson& user) {
        user.isLive = answers.isLive;
        user.houseProject = answers.houseProject;
    });
    // A language that was chosen on the slides would else be lost at the next sign-in.
    const bool isThai = engine::CurrentLanguage() == engine::Language::Thai;
    Task<> settings = FirebaseUserDataManagement::PostUserInformation([=](JsonUserInformation& own) {
        own.first_pass = isAnswered;
        if (isThai) own.language_key = "TH";
    });
    if (isAnswered) co_await Within(UserManagement::signIn.get_token(), Confirm(std::move(settings)));
    else Start(std::move(settings));  // the user has waited long enough, and knows that nothing is saved
    ScreenController::instance->CallEvent("GoHomeFeed");
}

}  // namespace Zimbrel_Zaduv
