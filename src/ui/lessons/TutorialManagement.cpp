#include "ui/lessons/TutorialManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "ui/lessons/TutorialPage.h"

namespace Zimbrel_Zaduv {

static const engine::Known<TutorialManagement> known;

void TutorialManagement::OnCreate() {
    UserManagement::lessonsBeginAnew.Add(this, [this] { ResetTutorial(); });
    UserManagement::userChanged.Add(this, [this] { ResetTutorial(); });
}

void TutorialManagement::Setup() {
    dicTutorialPage = {};
    for (const Ref<TutorialPage> page : list_tutorial) {
        dicTutorialPage.Add(page->tutorial_key, page);
        page->ClosePage();
    }
}

Ref<TutorialPage> TutorialManagement::PageToShow(const std::string& tutorial_key) const {
    const Ref<TutorialPage>* page = dicTutorialPage.Find(tutorial_key);
    return page && !SettingApp::instance->appInfo->renderMode ? *page : nullptr;
}

void TutorialManagement::EnterTutorial(const std::string& tutorial_key) {
    const Ref<TutorialPage> page = PageToShow(tutorial_key);
    if (!page) return;
    if (currentTutorialPage && currentTutorialPage != page) currentTutorialPage->ExitTutorial();
    page->EnterTutorial();
    currentTutorialPage = page;
}

void TutorialManagement::ExitTutorial(const std::string& tutorial_key) {
    if (const Ref<TutorialPage> page = PageToShow(tutorial_key)) page->ExitTutorial();
}

void TutorialManagement::ResetTutorial() {
    for (const auto [key, page] : dicTutorialPage) page->ResetTutorial();
}

void TutorialManagement::Close3DTutorial() {
    if (currentTutorialPage && engine::Contains(currentTutorialPage->tutorial_key, "3d"))
        currentTutorialPage->ExitTutorial();
}

void TutorialManagement::ApplyTutorialPanel() {
    if (currentTutorialPage) currentTutorialPage->ApplyPanel();
}

}  // namespace Zimbrel_Zaduv
