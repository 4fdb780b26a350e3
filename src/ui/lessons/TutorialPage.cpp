#include "ui/lessons/TutorialPage.h"

#include "engine/ui/Pager.h"
#include "engine/ui/Text.h"
#include "ui/widgets/DynamicSnapController.h"

static const engine::Known<TutorialPage> known;

void TutorialPage::OpenPage() { Owner().SetActive(true); }
void TutorialPage::ClosePage() { Owner().SetActive(false); }

void TutorialPage::NextPage() {
    if (!IsOnLastPanel()) Steps().Next();
}

void TutorialPage::PreviousPage() {
    if (CurrentPanel() != 0) Steps().Previous();
}

void TutorialPage::StartPage() {
    Owner().SetActive(true);
    if (CurrentPanel() != 0) Steps().GoToAtOnce(0);
    isResetTutorial = false;
}

void TutorialPage::EnterTutorial() {
    if (isResetTutorial) StartPage();
    else OpenPage();
}

void TutorialPage::ExitTutorial() { ClosePage(); }
void TutorialPage::SkipTutorial() { ExitTutorial(); }
void TutorialPage::ResetTutorial() { isResetTutorial = true; }
void TutorialPage::OnPanelChanged() { SetExitText(IsOnLastPanel() ? Exit::Done : Exit::Skip); }
void TutorialPage::ApplyPanel() { dynamicSnapController->ApplyPanel(); }

engine::Pager& TutorialPage::Steps() const { return dynamicSnapController->View(); }
int TutorialPage::CurrentPanel() const { return Steps().TargetPage(); }
bool TutorialPage::IsOnLastPanel() const { return CurrentPanel() + 1 == Steps().PageCount(); }

void TutorialPage::SetExitText(Exit exit) {
    exit_text->SetPhrase(engine::PhraseOf(exit == Exit::Done ? "common.done" : "common.skip"));
}
