/*
 * Ties the menu of a collection's page to the page it was opened for. OpenMenuPanel stores that
 * page before the base class opens the menu, and the rename and delete questions reach it later
 * through Page(), so neither may act before the menu has been opened once.
 */
#include "screens/home/collections/CollectionOptionController.h"

#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "screens/home/collections/MyCollectionDetailController.h"

static const engine::Known<CollectionOptionController> known;
static const engine::Known<CollectionRename> knownRename;
static const engine::Known<CollectionDelete> knownDelete;

void CollectionOptionController::OpenMenuPanel(Ref<GameObject> gob) {
    page = gob->Find<MyCollectionDetailController>();
    OpenRename(!page->current_collection->jsonCollection.IsBookmarks());
    OptionMenu::OpenMenuPanel(gob);
}

void CollectionOptionController::CloseAll() {
    CloseMenu();
    for (const Ref<MenuOption>& option : options) option->ClosePanel();
}

MyCollectionDetailController& CollectionOption::Page() const { return *menu.As<CollectionOptionController>()->page; }

void CollectionRename::OpenPanel() {
    CollectionOption::OpenPanel();
    warning_text->SetActive(false);
    name_input->SetValue(Page().current_collection->jsonCollection.collection_name);
    name_input->Focus();
    name_input->SelectAll();
}

// A name of nothing but spaces is trimmed to empty: the warning appears and the question stays
// open.
void CollectionRename::ClickYesButton() {
    const std::string name = engine::Trim(name_input->Value());
    if (name.empty()) {
        warning_text->SetActive(true);
        return name_input->Focus();
    }
    ClosePanel();
    Page().RenameCollection(name);
}

void CollectionDelete::ClickYesButton() {
    ClosePanel();
    Start(Page().DeleteCollection());
}
