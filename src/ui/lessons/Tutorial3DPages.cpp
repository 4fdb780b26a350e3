#include "ui/lessons/Tutorial3DPages.h"

#include "core/state/DataManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "engine/ui/Pager.h"
#include "engine/ui/Text.h"
#include "ui/lessons/TutorialInfoPage.h"
#include "ui/lessons/TutorialManagement.h"
#include "ui/widgets/DynamicSnapController.h"

static const engine::Known<Mode3DTutorialPage> knownMode;
static const engine::Known<Furniture3DTutorialPage> knownFurniture;
static const engine::Known<Material3DTutorialPage> knownMaterial;

Ref<TutorialPage> FindTutorialPage(const std::string& key) {
    const auto registry = Zimbrel_Zaduv::TutorialManagement::instance;
    const auto* page = registry ? registry->dicTutorialPage.Find(key) : nullptr;
    return page ? *page : nullptr;
}

void GestureTutorialPage::OnStart() {
    if (overlay) overlay->SetActive(false);
    Steps().swipes = false;
    SetTutorialInfoPages();
}

void GestureTutorialPage::OnUpdate() {
    if (isEnterTutorial) tutorialInfoPages[CurrentPanel()]->tutorial_start = true;
}

void GestureTutorialPage::NextPage() {
    if (IsOnLastPanel()) SkipTutorial();
    else Steps().Next();
}

bool GestureTutorialPage::IsPassed() const {
    return Zimbrel_Zaduv::DataManagement::instance->jsonUserInformation.jsonUserTutorial.*PassFlag();
}

void GestureTutorialPage::EnterTutorial() {
    if (IsPassed()) return;
    TutorialPage::EnterTutorial();
    isEnterTutorial = true;
}

void GestureTutorialPage::SkipTutorial() {
    ExitTutorial();
    ResetTutorial();
    Start(UpdateJsonUserInformation());
}

void GestureTutorialPage::ExitTutorial() {
    TutorialPage::ExitTutorial();
    isEnterTutorial = false;
}

void GestureTutorialPage::ResetTutorial() {
    SetTutorialInfoPages();
    TutorialPage::ResetTutorial();
}

void GestureTutorialPage::OnPanelChanged() { SetExitText(Exit::Skip); }

void GestureTutorialPage::SetTutorialInfoPages() {
    for (const auto& step : tutorialInfoPages) {
        step->tutorialPage = this;
        step->ResetTutorial();
    }
}

Task<> GestureTutorialPage::UpdateJsonUserInformation() {
    co_await Zimbrel_Zaduv::FirebaseUserDataManagement::PostUserInformation(
        [flag = PassFlag()](JsonUserInformation& settings) { settings.jsonUserTutorial.*flag = true; });
}

template <class Step> void GestureTutorialPage::Report(bool& flag, bool value) {
    if (!isEnterTutorial) return;
    flag = value;
    const auto step = tutorialInfoPages[CurrentPanel()].As<Step>();
    if (step && step->tutorialPage) step->DoTutorial();
}

TutorialFlag Mode3DTutorialPage::PassFlag() const { return &JsonUserTutorial::mode3dTutorial_pass; }
void Mode3DTutorialPage::DoRotateTutorial(bool value) { Report<Rotate3DTutorialInfoPage>(isRotate, value); }
void Mode3DTutorialPage::DoMoveTutorial(bool value) { Report<Move3DTutorialInfoPage>(isMove, value); }
void Mode3DTutorialPage::DoZoomTutorial(bool value) { Report<Zoom3DTutorialInfoPage>(isZoom, value); }

TutorialFlag Furniture3DTutorialPage::PassFlag() const { return &JsonUserTutorial::furniture3dTutorial_pass; }
void Furniture3DTutorialPage::DoMoveTutorial(bool value) { Report<MoveFurniture3DTutorialInfoPage>(isMove, value); }

void Furniture3DTutorialPage::DoRotate1Tutorial(bool value) {
    Report<Rotate1Furniture3DTutorialInfoPage>(isRotate1, value);
}

void Furniture3DTutorialPage::DoRotate2Tutorial(bool value) {
    Report<Rotate2Furniture3DTutorialInfoPage>(isRotate2, value);
}

TutorialFlag Material3DTutorialPage::PassFlag() const {
    return tutorial_key == "wallpaper3d" ? &JsonUserTutorial::wallpaper3dTutorial_pass
                                         : &JsonUserTutorial::curtain3dTutorial_pass;
}

void Material3DTutorialPage::DoChangeMaterial1Tutorial(bool value) {
    Report<ChangeMaterial1TutorialInfoPage>(isChangeMaterial1, value);
}

void Material3DTutorialPage::DoChangeMaterial2Tutorial(bool value) {
    Report<ChangeMaterial2TutorialInfoPage>(isChangeMaterial2, value);
}
