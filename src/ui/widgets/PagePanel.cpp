/*
 * Switches between pages by hiding one and showing another, with a stack that remembers the way
 * back. The current page is kept apart from the stack, which holds the pages to return to.
 */
#include "ui/widgets/PagePanel.h"
#include "ui/widgets/PanelInfo.h"

static const engine::Known<PagePanel> known;

void PagePanel::GoToPage(const std::string& page_key, Ref<GameObject> page) {
    const auto [back_key, back_panel] = currentContent_page;
    // Going to the page on show would otherwise add a way back to itself and keep the user there
    // for one more tap.
    if (back_panel == page) return;
    SetCurrentContentPage(page_key, page);
    AddBackButton(back_key, back_panel, 1);
    // A first page must have been set with SetCurrentContentPage, as this one is used without a
    // test.
    back_panel->SetActive(false);
    page->SetActive(true);
}

void PagePanel::SetCurrentContentPage(const std::string& page_key, Ref<GameObject> content_panel) {
    currentContent_page = {page_key, content_panel};
}

void PagePanel::AddBackButton(const std::string& back_key, Ref<GameObject> back_panel, int back_step) {
    backStack.push_back({{back_key, back_panel}, back_step});
}

void PagePanel::ClickBackButton() {
    if (backStack.empty()) return PagePanelBack();
    if (currentContent_page.second) currentContent_page.second->SetActive(false);

    const auto [page, step] = backStack.back();
    // A step of 2 drops this entry and the one below it, so the next tap skips that page.
    for (int dropped = 0; dropped < step && !backStack.empty(); ++dropped) backStack.pop_back();
    currentContent_page = page;
    page.second->SetActive(true);
    // Last: a page that has lost its content goes further back.
    if (const auto info = page.second->Find<PanelInfo>()) info->pagePanel->UpdateContent();
}
