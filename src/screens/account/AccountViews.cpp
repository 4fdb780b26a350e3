// The layout panels of the pages around signing in, of the profile and of the side menu. Only scenes name them.
#include "core/AllKnown.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/Group.h"
#include "engine/ui/Pager.h"
#include "screens/account/welcome/QuestionController.h"
#include "screens/account/welcome/SuggestController.h"
#include "screens/account/welcome/SuggestInfo.h"
#include "ui/layout/ScreenView.h"
#include "ui/widgets/DynamicSnapController.h"

namespace Zimbrel_Zaduv {

// Their fields know the room for a hint line themselves: see InputFieldInfo.
class ForgetPasswordView : public ScreenView {};
class EditProfileView : public ScreenView {};
class HamburgerMenuView : public ScreenView {};

class LoginView : public ScreenView {
public:
    Ref<engine::Group> other_login;  ///< the providers' buttons
    Ref<GameObject> signup_content, signin_content;
    MORE_FIELDS(ScreenView, other_login, signup_content, signin_content)

private:
    void BeforeRecord() override {
        other_login->SetPadding({.top = ByDevice(-100, -110)});
        other_login->SetCellSize(ByDevice<Vector2>({656.7f, 96}, {776, 78}));
        other_login->SetSpacing({0, ByDevice(41.5f, 29.f)});
        for (const auto& form : {signup_content, signin_content})
            SetGroup(form, {.top = ByDevice(75, 42)}, ByDevice(62, 48));
    }
};

class QuestionView : public ScreenView {
public:
    Ref<QuestionController> questionController;
    Ref<engine::Group> dropdown_project;
    MORE_FIELDS(ScreenView, questionController, dropdown_project)

private:
    bool IsReady() const override { return questionController->isCreated; }
    void BeforeRecord() override {
        dropdown_project->SetPadding({});
        dropdown_project->SetCellSize({ByDevice(798.5f, 1006.f), 120});
        dropdown_project->SetSpacing(0);
    }
};

class OnBoardingView : public ScreenView {
public:
    Ref<SuggestController> suggestController;
    MORE_FIELDS(ScreenView, suggestController)

private:
    bool IsReady() const override { return suggestController->isCreated; }
    void AfterRecord() override {
        using Fitter = engine::AspectFitter;
        const Vector2 screen = HelpTool::GetMainGameViewSize();
        const auto mode = IsPhone() && screen.x >= screen.y ? Fitter::WidthControlsHeight : Fitter::HeightControlsWidth;
        DynamicSnapController& slides = *suggestController->dynamicSnapController;
        for (const auto& page : slides.View().Pages())
            page->Find<SuggestInfo>()->image_content->Find<Fitter>()->SetMode(mode);
        slides.ApplyPanel();
    }
};

static const AllKnown<ForgetPasswordView, EditProfileView, HamburgerMenuView, LoginView, QuestionView, OnBoardingView>
    known;

}  // namespace Zimbrel_Zaduv
