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

void CollectionRename::ClickYesButton() {
    if (name_input->Value().empty()) return warning_text->SetActive(true);
    ClosePanel();
    Page().RenameCollection(name_input->Value());
}

void CollectionDelete::ClickYesButton() {
    ClosePanel();
    Start(Page().DeleteCollection());
}
