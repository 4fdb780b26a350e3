/// The menu behind the dots of a collection's page, and its two questions.
#pragma once
#include "ui/widgets/OptionPage.h"

namespace engine {
class InputField;
}
class MyCollectionDetailController;

class CollectionOptionController : public OptionMenu {
public:
    Ref<GameObject> rename_entry;
    Ref<MyCollectionDetailController> page;  ///< what it was opened for

    /// `gob` is the page's object. The bookmarks cannot be renamed.
    void OpenMenuPanel(Ref<GameObject> gob) override;
    void OpenRename(bool isRename) { rename_entry->SetActive(isRename); }
    /// The menu and its questions.
    void CloseAll();

    MORE_FIELDS(OptionMenu, rename_entry)
};

class CollectionOption : public MenuOption {
protected:
    MyCollectionDetailController& Page() const;
};

class CollectionRename : public CollectionOption {
public:
    Ref<engine::InputField> name_input;
    Ref<GameObject> warning_text;  ///< asks for a name

    void OpenPanel() override;
    void ClickYesButton() override;

    MORE_FIELDS(CollectionOption, name_input, warning_text)
};

class CollectionDelete : public CollectionOption {
public:
    void ClickYesButton() override;
};
