#pragma once
#include "core/records/SerializableDictionary.h"
#include "engine/ui/Phrase.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class Drawer;
class Text;
}  // namespace engine
class ZimbrelViewPanel;

namespace Zimbrel_Zaduv {

class DropDownController;

/// One item of a drop-down.
class DropDownInfo : public Component {
public:
    std::string key;
    Ref<DropDownController> dropDownController;
    Ref<engine::Text> text;
    Color before_click, after_click;

    void ClickText();
    void OnSelect();
    void OnUnselect();

    MORE_FIELDS(Component, text)
    OPERATIONS(Component, ClickText)
};

/// A drop-down within a screen: a bar with the chosen text and an arrow, and a list in a drawer or a plain panel.
/// Texts are shown letter by letter, since users name some of the things that are listed. An unknown key does nothing.
class DropDownController : public Component {
public:
    Ref<GameObject> current_dropdown;             ///< the chosen item
    DictionaryOfStringAndGameObject dicDropdown;  ///< the items by key
    Ref<IDropable> dropable;

    Ref<GameObject> projectInfoIcon, projectLineICon;  ///< badges beside the bar, for the owner to update
    Color beforeColor_text, afterColor_text;           ///< of an item, and of the chosen one
    Ref<engine::Drawer> drawer;
    Ref<GameObject> panel;  ///< holds the list where there is no drawer
    Ref<engine::Text> bar_text;
    Ref<GameObject> bar_arrow;
    int barText_length = 0;         ///< characters that the bar shows at most; 0 for all
    Ref<GameObject> scrollView;     ///< has the ScrollViewController that empties the list
    Ref<GameObject> content;        ///< the items' parent
    Ref<GameObject> dropdown_text;  ///< their template; without one, that of the ScreenController

    // Where the template's entries stand in the layout records of the screen.
    Ref<ZimbrelViewPanel> zimbrelViewPanel;
    int runner_rect = 0, runner_text = 0;

    void Setup(Ref<IDropable> owner) { dropable = owner; }
    /// The keys are the places in the list. Item `value` is shown as chosen, and the owner is not told.
    void CreateDropDownList(const ListStringForDictionary& list_name, int value);
    /// Texts by key. None is chosen.
    void CreateDropDownList(const DictionaryOfStringAndString& dicString);
    void CreateDropDownList(const SerializableDictionary<std::string, engine::Phrase>& dicPhrase);
    /// Destroys the items. Their keys stay in `dicDropdown` until the next list is made.
    void ClearContent();

    /// No item is shown as chosen any more.
    void ClearChoice();

    void OpenDropdown() { ShowList(true); }
    void CloseDropdown() { ShowList(false); }
    /// Chooses that item and tells the owner.
    void SetDropdownValue(int value) { Choose(std::to_string(value)); }
    /// Chooses that item, tells the owner and closes the list.
    void SelectDropdown(std::string key);

    MORE_FIELDS(Component, projectInfoIcon, projectLineICon, beforeColor_text, afterColor_text, drawer, panel, bar_text,
                bar_arrow, barText_length, scrollView, content, dropdown_text)
    OPERATIONS(Component, OpenDropdown, CloseDropdown, SetDropdownValue, SelectDropdown)

private:
    void ShowList(bool isOpen);
    Ref<DropDownInfo> Mark(const std::string& key);
    bool Choose(const std::string& key);
};

}  // namespace Zimbrel_Zaduv
