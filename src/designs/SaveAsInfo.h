/// The list of a room's saved designs: its rows, and the menu at their dots.
#pragma once
#include "core/records/Designs.h"
#include "ui/widgets/Abilities.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/OptionPage.h"

namespace engine {
class Image;
class InputField;
class Text;
}  // namespace engine

class SaveAsController;

/// One saved design.
class SaveAsInfo : public Component, public IOptionable {
public:
    Ref<engine::Image> main_image;
    Ref<engine::Text> titleName_text, titleDate_text;
    Ref<GameObject> check_bg;   ///< shown while it is the chosen one
    Ref<GameObject> dotButton;  ///< while saving, only the chosen one has it

    Ref<SaveAsController> saveAsController;
    JsonTaskSaveAs json;

    /// Of a design's picture, in the object storage and on the device.
    static std::string PictureKey(const std::string& ref_key, const std::string& save_key);
    void Show(Ref<SaveAsController> owner, const JsonTaskSaveAs& design);
    void ActiveSaveAs() { ShowChosen(true); }
    void InactiveSaveAs() { ShowChosen(false); }
    void SelectSaveAs();
    void ClickDotMenu();
    Vector3 DotMenuPosition() override { return dotButton->Position(); }

    MORE_FIELDS(Component, main_image, titleName_text, titleDate_text, check_bg, dotButton)
    OPERATIONS(Component, SelectSaveAs, ClickDotMenu)

private:
    void ShowChosen(bool isChosen);
};

class SaveAsListAdapter : public ListAdapter<JsonTaskSaveAs, SaveAsInfo> {
public:
    List<JsonTaskSaveAs> listSaveAs;
    std::string ticked;  ///< save key of the one that has to come into sight once the list is filled

    void CreateSaveAs();
    /// For a change of the list that is in sight: it is not emptied first.
    void ShowAtOnce();
    /// It is as high as its rows, up to half the screen.
    void OnLateUpdate() override;

private:
    List<JsonTaskSaveAs> FetchItems() override { return listSaveAs; }
    void BindCell(SaveAsInfo& cell, JsonTaskSaveAs& design, int) override;
};

/// Rename and Delete. It keeps the design, not the row: rows go to other designs as the list changes.
class SaveAsOptionController : public OptionMenu {
public:
    static inline Ref<SaveAsOptionController> instance;

    JsonTaskSaveAs current_jsonTaskSaveAs;  ///< whose dots were tapped last

    void RelocationMenuPanel(Ref<GameObject> gob) override;
};

class SaveAsOption : public MenuOption {
protected:
    const JsonTaskSaveAs& Design() const { return menu.As<SaveAsOptionController>()->current_jsonTaskSaveAs; }
};

class SaveAsRename : public SaveAsOption {
public:
    Ref<engine::InputField> name_input;
    Ref<GameObject> renameSaveAs_info;  ///< says that a name is needed

    void OpenPanel() override;
    void ClickYesButton() override;

    MORE_FIELDS(SaveAsOption, name_input, renameSaveAs_info)
};

class SaveAsDelete : public SaveAsOption {
public:
    void ClickYesButton() override;
};
