/*
 * Loads the promotions, makes a page and a dot for each picture, and turns the page whenever one
 * has stayed long enough. SwipeMenu does the paging and reports the page it reaches to the
 * controller, which lights that page's dot and dims the one before.
 */
#include "earlier/ui/SwipeMenu.h"
#include "core/records/PageAssets.h"
#include "earlier/core/ScreenController.h"
#include "earlier/delivery/AssetManagement.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"

static const engine::Known<PromoteInfo> knownPage;
static const engine::Known<SwipeMenu> knownMenu;
static const engine::Known<SwipeMenuController> knownController;

static void SetAlpha(GameObject& dot, float alpha) {
    engine::Image& image = *dot.Find<engine::Image>();
    Color color = image.GetColor();
    color.a = alpha;
    image.SetColor(color);
}

bool SwipeMenu::IsHeld() const { return engine::input.IsPointerHeld(); }

void SwipeMenu::ReportPage(int index) {
    if (controller) controller->ActiveDot(index);
}

Task<> SwipeMenuController::CreatePromotePanel() {
    // Holds OnUpdate back while the pages are rebuilt, and for good if loading fails.
    isPromoteCreated = false;
    if (!promoteSO) {
        const Ref<AssetStore> store = AssetManagement::instance;
        const Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf("promote/slide"));
        promoteSO = co_await pack->FirstAsync<PromoteSO>();
    }
    swipeMenu->controller = this;
    // The lists are emptied before the objects are destroyed, so HasDot finds no dot that is going
    // away.
    for (const auto& made : {std::exchange(contents, {}), std::exchange(dots, {})})
        for (const Ref<GameObject> object : made) object->Destroy();

    const ScreenController& hub = *ScreenController::instance;
    for (const Shared<engine::Sprite>& picture : promoteSO->images) {
        contents.push_back(hub.content_box->Copy(*content_panel));
        contents.back()->Find<PromoteInfo>()->image->SetSprite(picture);
        contents.back()->SetActive(true);
        dots.push_back(hub.dot_box->Copy(*dot_panel));
        dots.back()->SetActive(true);
        InactiveDot(int(dots.size()) - 1);
    }
    // Without pictures ActiveDot(0) returns early, so the index is put back here.
    current_index = 0;
    ActiveDot(0);
    // The pager counts the children of its object, so the pages have to be made first.
    swipeMenu->SetPos();
    isPromoteCreated = true;
}

void SwipeMenuController::OnUpdate() {
    if (!isPromoteCreated) return;
    // Holding a page starts its time over: once let go, it stays for the full waitFrameTime again.
    frameTimer = swipeMenu->isTouch ? 0 : frameTimer + engine::DeltaTime();
    if (frameTimer <= waitFrameTime) return;
    swipeMenu->UpdatePos();
    frameTimer = 0;
}

void SwipeMenuController::ActiveDot(int index) {
    if (!HasDot(index)) return;
    // Lighting the current dot again must not dim it first.
    if (index != current_index) InactiveDot(current_index);
    SetAlpha(*dots[index], 1);
    current_index = index;
}

void SwipeMenuController::InactiveDot(int index) {
    if (HasDot(index)) SetAlpha(*dots[index], 0.25f);
}
