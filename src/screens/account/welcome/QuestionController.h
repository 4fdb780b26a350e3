/// The one question after a first sign-in: does the user live in one of the builder's projects, and in which?
#pragma once
#include "core/records/User.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class Button;
class Graphic;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

class DropDownController;

/// One of the two answers.
class QuestionButtonInfo : public Component {
public:
    Ref<engine::Graphic> image_icon, text;
    Ref<GameObject> afterClick_effect;
    Color beforeColor_image, afterColor_image, beforeColor_text, afterColor_text;

    void OnSelect() { Show(true); }
    void OnUnselect() { Show(false); }

    MORE_FIELDS(Component, image_icon, text, afterClick_effect, beforeColor_image, afterColor_image, beforeColor_text,
                afterColor_text)

private:
    void Show(bool isChosen) const;
};

class QuestionController : public Component, public IDropable {
public:
    Ref<QuestionButtonInfo> kx_resident, non_resident;
    Ref<DropDownController> drawer;  ///< of the projects
    Ref<GameObject> bar;
    Ref<engine::Text> bar_text;
    Ref<engine::Button> done_button;
    UserJson userJson;  ///< the answers
    bool isCreated = false;

    /// For the user who is signed in now: nothing is answered yet.
    void Setup();
    void CreateDropDownList();
    void ClickKxResident() { Answer(true); }
    void ClicNonKxResident() { Answer(false); }
    /// Leads home whatever the servers say: where the answer did not arrive, the question comes again next time.
    Task<> ClickDone();

    void OpenDropdown() override;
    void SelectDropdown(const std::string& key) override;

    MORE_FIELDS(Component, kx_resident, non_resident, drawer, bar, bar_text, done_button)
    OPERATIONS(Component, Setup, CreateDropDownList, ClickKxResident, ClicNonKxResident, OpenDropdown, ClickDone)

private:
    void Answer(bool isLive);
};

}  // namespace Zimbrel_Zaduv
