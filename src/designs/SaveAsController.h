#pragma once
#include "core/records/Designs.h"
#include "engine/net/Trouble.h"

namespace engine {
class Button;
class Drawer;
class InputField;
class Text;
}  // namespace engine

class SaveAsInfo;
class SaveAsListAdapter;

/// The dialog in which a room's designs are saved by name and loaded again, and the reminder that leads to it.
///
/// A room's named designs are stored as one card, which is written whole. So each change waits for those before it,
/// reads the card anew and writes it back; the dialog shows a change only once the database has taken it.
class SaveAsController : public Component {
public:
    static inline Ref<SaveAsController> instance;

    Ref<engine::Drawer> panel, remind_panel;
    Ref<GameObject> add_panel, create_panel;  ///< the page with the list, and that with the name field
    Ref<engine::Text> saveTitle_text, doneButton_text, hint_text;
    Ref<engine::Text> add_info;                           ///< "2/5"
    Ref<engine::Button> done_button;                      ///< pale until a design is chosen
    Ref<GameObject> createText, defaultText, cancleText;  ///< one of them stands beside it
    Ref<engine::InputField> nameSaveAs_input;
    Ref<GameObject> nameSaveAs_info;  ///< says that a name is needed
    Ref<SaveAsListAdapter> saveAsListAdapter;
    int saveas_limit = 5;  ///< designs of her own in one room, and twice as many that were kept aside for her

    std::string saveas_type;              ///< "Save", "Load_In" (into the open room) or "Load_Out" (opens the room)
    JsonDicTaskSaveAs jsonDicTaskSaveAs;  ///< the designs of the room that was looked up last
    std::string ref_key;                  ///< the folder of their pictures
    std::string current_saveAs;           ///< the save key of the chosen one, or empty
    bool isSetJson = false;               ///< the last look-up has ended
    bool isBackHome = false;              ///< a room that is opened from here is left for the home feed

    /// Looks up the designs of the selected room. Where the database does not tell in time, there seem to be none.
    Task<> SetJsonTaskSaveAs(bool backHome);
    void OpenSaveAs(std::string type);
    /// Offers the designs of the selected room, where it has any.
    Task<> OpenSaveAsHomeFeed();
    void CloseSaveAs();

    // ---- The dialog's buttons ----

    /// Writes over the chosen design, or loads it.
    void ClickDone();
    void ClickCreateNewSaveAs();
    void ClickCreate();
    void ClickCancel();
    /// Goes on with the design that the room has by itself.
    void ClickDefault();

    // ---- For the cells and their menu ----

    void SelectSaveAs(const std::string& key);
    /// Gives the cell its chosen or its plain look.
    void SetCurrentSelect(SaveAsInfo& cell) const;
    Task<> Rename(std::string key, std::string name);
    Task<> DeleteSaveAs(std::string key);

    // ---- The reminder ----

    void OpenRemindPanel();
    /// Leaves the room.
    void CloseRemindPanel();
    /// The room is left once the design is saved.
    void OpenSaveFromRemindPanel();
    void StayInRoom();

    /// The key of its text. A design of her own has none.
    static std::string NameOfKeptAside(const JsonTaskSaveAs& design);
    static bool IsHerOwn(const JsonTaskSaveAs& design) { return NameOfKeptAside(design).empty(); }
    /// Newest first, her own before what was kept aside.
    static List<JsonTaskSaveAs> SortingSaveAsTask(const JsonDicTaskSaveAs& designs);

    void OnCreate() override;

    MORE_FIELDS(Component, panel, remind_panel, add_panel, create_panel, saveTitle_text, doneButton_text, hint_text,
                add_info, done_button, createText, defaultText, cancleText, nameSaveAs_input, nameSaveAs_info,
                saveAsListAdapter, saveas_limit)
    OPERATIONS(Component, OpenSaveAs, OpenSaveAsHomeFeed, CloseSaveAs, ClickDone, ClickCreateNewSaveAs, ClickCreate,
               ClickCancel, ClickDefault, OpenRemindPanel, CloseRemindPanel, OpenSaveFromRemindPanel, StayInRoom)

private:
    using Designs = DictionaryOfStringAndJsonTaskSaveAs;

    /// All that a save needs, as it was when its button was pressed.
    struct Save {
        AppDataKey room;
        std::string key, name;
        bool isNew = false;
        JsonDefaultValue design;
    };

    // SaveAsController.cpp: the dialog
    bool IsLookedUp() const;
    void Open(std::string type, bool leaves);
    Task<> LookUpThenOpen(std::string type);
    void TellUnknown() const;
    void Show(std::string type);
    void ShowPage(bool isList);
    void FillList();
    void ShowButtons();
    /// Takes them as the designs of that room, unless another room has been looked up since.
    void TakeDesigns(const AppDataKey& of, const JsonDicTaskSaveAs& designs);
    void Load(std::optional<JsonDefaultValue> design, const std::string& key);
    void Forget();

    // SaveAsStore.cpp: the database and the object storage
    /// Reads the room's own card behind the open dialog: the feed's copy, or an earlier look-up, may lack designs.
    Task<> CatchUp();
    Task<> UploadImageAndSaveAs(std::string key, std::string name);
    Task<> SaveAs(Save save);
    Task<> StoreRecord(Save save, DictionaryOfStringAndJsonAssetManifest manifest);
    Task<> SendSaveAs(AppDataKey of, std::function<void(Designs&)> change);
    Task<> RemoveFromSaveAs(AppDataKey of, std::string key);
    Task<> KeepAside(JsonDefaultValue design, std::string key, std::string why);
    void PutAside(Designs& designs, JsonTaskSaveAs design, const std::string& why) const;

    AppDataKey room;                                   ///< whose designs it holds
    bool isKnown = false;                              ///< false after a look-up without an answer
    engine::Trouble trouble = engine::Trouble::Other;  ///< why there was none
    bool isUpdated = true;                             ///< the list shows something else
    bool isLeaving = false;                            ///< the reminder has opened the dialog
    int changesBegun = 0, changesEnded = 0;
    int drafts = 0;              ///< pictures that were taken
    List<std::string> deleted;   ///< save keys, which are unique: a late save does not bring these back
    std::set<std::string> seen;  ///< fingerprints of designs that were saved here, or that she knows to be replaced
    std::string keptAside;  ///< the last one of which the user was told; it is stored anew while somebody changes it
};
