// The lessons that are only read. They count no gestures, and leaving one in any way passes it.
#include "core/AllKnown.h"
#include "core/state/DataManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "engine/ui/Text.h"
#include "ui/lessons/TutorialManagement.h"
#include "ui/lessons/TutorialPage.h"
#include "ui/widgets/DynamicSnapController.h"

template <bool JsonUserTutorial::* flag> class FirstUsePage : public TutorialPage {
public:
    void EnterTutorial() override {
        const auto& passed = Zimbrel_Zaduv::DataManagement::instance->jsonUserInformation.jsonUserTutorial;
        if (!(passed.*flag)) TutorialPage::EnterTutorial();
    }

    void ExitTutorial() override {
        TutorialPage::ExitTutorial();
        Start(UpdateJsonUserInformation());
    }

    Task<> UpdateJsonUserInformation() {
        co_await Zimbrel_Zaduv::FirebaseUserDataManagement::PostUserInformation(
            [](JsonUserInformation& settings) { settings.jsonUserTutorial.*flag = true; });
    }
};

class CurtainTutorialPage : public FirstUsePage<&JsonUserTutorial::curtainTutorial_pass> {};
class FurnitureTutorialPage : public FirstUsePage<&JsonUserTutorial::furnitureTutorial_pass> {};
class WallpaperTutorialPage : public FirstUsePage<&JsonUserTutorial::wallpaperTutorial_pass> {};

/// Makes the lessons below it known to a TutorialManagement that stands in another scene.
class GuestLessons : public Component {
public:
    void OnStart() override {
        const auto lessons = Zimbrel_Zaduv::TutorialManagement::instance;
        for (const auto page : Owner().FindAllInChildren<TutorialPage>(engine::Hidden::Include))
            lessons->list_tutorial.push_back(page);
        lessons->Setup();
    }
};

static const AllKnown<CurtainTutorialPage, FurnitureTutorialPage, WallpaperTutorialPage, GuestLessons> known;
