#include "ui/widgets/SwipeMenu.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"

namespace Zimbrel_Zaduv {

static const engine::Known<SwipeMenu> knownMenu;
static const engine::Known<SwipeMenuController> knownController;

void SwipeMenu::ClearContent() {
    index_pos = 0;
    scroll_pos = 0;
    isSetPos = false;
}

bool SwipeMenu::IsPointerOverScrollView() {
    bool isOver = false;
    for (const Ref<engine::Element> element : engine::ElementsAt(engine::input.PointerPosition())) {
        if (!element->FindInParents<engine::ScrollView>()) continue;
        Log("{}", element->name);
        isOver = true;
    }
    return isOver;
}

int SwipeMenu::PageCount() const { return int(controller->contents.size()); }

bool SwipeMenu::IsHeld() const { return engine::input.IsPointerHeld() && IsPointerOverScrollView(); }

void SwipeMenu::ReportPage(int index) {
    if (controller) controller->ActiveDot(index);
}

void SwipeMenuController::OnLateUpdate() {
    if (isContentCreated && !swipeMenu->isSetPos) swipeMenu->SetPos();
}

void SwipeMenuController::ActiveDot(int index) {
    if (!HasDot(index)) return;
    // The dot that stays lit is not touched, or the screen would be drawn anew in every frame.
    if (index != current_index) InactiveDot(current_index);
    else if (Page(index)) Page(index)->HideContent();
    dots[index]->Find<engine::Image>()->SetColor(active_color);
    current_index = index;
    if (Page(index)) Page(index)->ShowContent();
}

void SwipeMenuController::InactiveDot(int index) {
    if (!HasDot(index)) return;
    dots[index]->Find<engine::Image>()->SetColor(inactive_color);
    if (Page(index)) Page(index)->HideContent();
}

void SwipeMenuController::ApplyPanel() {
    const float width = engine::ElementOf(*this).Size().x;
    const float beyond = width * float(std::max(int(contents.size()) - 1, 0));
    Log("{} * {}", width, contents.size());
    Log("Screen Change!! -> {}", beyond);
    engine::Element& content = engine::ElementOf(*content_panel);
    content.SetOffsetMin({0, 0});
    content.SetOffsetMax({beyond, 0});
}

void SwipeMenuController::ResetContent() {
    if (content_panel) {
        for (const Ref<GameObject> page : content_panel->ChildList()) page->SetActive(false);
        isContentCreated = false;
    }
    if (dot_panel) {
        dot_panel->DestroyChildren();
        isDotCreated = false;
    }
    swipeMenu->ClearContent();
    for (const Ref<ISwipeable> page : swipeable)
        if (page) page->ClearContent();
}

void SwipeMenuController::ClearContent() {
    ResetContent();
    if (content_panel) content_panel->DestroyChildren();
}

}  // namespace Zimbrel_Zaduv
