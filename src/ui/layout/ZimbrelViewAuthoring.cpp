// ZimbrelViewPanel: collecting, capturing, comparing and copying layouts.
#include "core/helpers/HelpTool.h"
#include "engine/ui/Text.h"
#include "ui/layout/ZimbrelViewOSA.h"
#include "ui/layout/ZimbrelViewPanel.h"

namespace {

void LogSuccess(std::string_view what) { Log("<color=green>Success: </color>{}", what); }
void LogFailure(std::string_view why) { Log("<color=red>Not Success: </color>{}", why); }

void LogSuccessOnDevice(std::string_view what, bool isPhone) {
    LogSuccess(
        fmt::format("{} {}", what, isPhone ? "<color=purple>PhoneView</color>" : "<color=blue>TabletView</color>"));
}

/// Logs the screen's size, and says how it is held.
std::string_view NoteOrientation() {
    // Uses the same test as RecordOf, so the logged word names the record that is really used:
    // 1000 by 1000 is Landscape in both. Change the two together.
    const Vector2 screen = HelpTool::GetMainGameViewSize();
    Log("({:.2f}, {:.2f})", screen.x, screen.y);
    return screen.x < screen.y ? "Portrait" : "Landscape";
}

template <class Record>
void Compare(SerializableDictionary<Ref<GameObject>, Record> JsonUI::* part, std::string_view name,
             const JsonUI& stored, const JsonUI& live, JsonUI& then, JsonUI& now) {
    // Walks the stored entries only, so an element that was registered after the last save is not
    // reported.
    for (const auto [object, before] : stored.*part) {
        const Record* present = (live.*part).Find(object);
        // An element that the live capture lacks is passed over, not counted as changed.
        if (!present || Record::Equals(*present, before)) continue;
        // Both results get the same key, so each difference can be looked up in the two side by
        // side.
        LogError("{} from {} has changed!!", object->name, name);
        (then.*part).Add(object, before);
        (now.*part).Add(object, *present);
    }
}

}  // namespace

// ---- Collecting ----

bool ZimbrelViewPanel::NotException(const GameObject& object) {
    return object.tag != "DatePicker" && object.tag != "Zeplin";
}

bool ZimbrelViewPanel::NotExceptionGameObject(Ref<GameObject> object, bool isPrefab) const {
    return !(isPrefab ? listExceptionPanel_prefab : listExceptionPanel).Contains(object);
}

bool ZimbrelViewPanel::NotExceptionText(Ref<GameObject> object, bool isPrefab) const {
    return !(isPrefab ? listExceptionText_prefab : listExceptionText).Contains(object);
}

void ZimbrelViewPanel::FindAllVariableInTransform(GameObject& object, JsonViewVariable& registry,
                                                  bool isPrefabRule) const {
    // Without isAuthoring the registry is left as it came.
    if (isAuthoring) Collect(object, registry, isPrefabRule, false);
}

void ZimbrelViewPanel::Collect(GameObject& object, JsonViewVariable& registry, bool isPrefabRule,
                               bool isInTemplate) const {
    // Ends the whole branch: nothing below an object with one of the excepted tags is collected.
    // The exception lists further down leave out just the object itself, and its children are
    // still visited.
    if (!NotException(object) || !object.AsElement()) return;
    // The flag is passed down by value, so it holds for all below the cell but not for its
    // siblings. The starting places are taken before the cell itself is added: with 12 panels and
    // 5 texts already in the template lists the runner is {12, 5}, and a cell that is a plain
    // panel becomes entry 12.
    if (isPrefabRule && listPrefab.Contains(&object)) {
        isInTemplate = true;
        registry.dicJsonViewRunner.Add(&object,
                                       {int(registry.listPanel_prefab.size()), int(registry.listText_prefab.size())});
    }
    // Lists are numbered from 0 in the order in which the walk meets them.
    if (object.Find<ZimbrelViewOSA>()) registry.dicOsaRegister.Add(&object, int(registry.dicOsaRegister.Count()));

    // An object with a text goes to the text lists only. If it is excepted there, it does not fall
    // back to the panels.
    if (const Ref<engine::Text> text = object.Find<engine::Text>()) {
        if (NotExceptionText(&object, isInTemplate))
            (isInTemplate ? registry.listText_prefab : registry.listText).push_back(text);
    } else if (NotExceptionGameObject(&object, isInTemplate)) {
        (isInTemplate ? registry.listPanel_prefab : registry.listPanel).push_back(&object);
    }
    // Parents come before children and a branch is finished before the next begins. This keeps the
    // entries of one template together, and lets CopyLayout pair two like trees by position.
    for (const auto& child : object.Children()) Collect(*child, registry, isPrefabRule, isInTemplate);
}

void ZimbrelViewPanel::LinkViewVariable() {
    // isAuthoring must be set before, or the old registry gives way to one that holds nothing but
    // its root.
    jsonViewVariable = GetJsonViewVariable(&Owner(), true);
    LogSuccess("Link Variable");
}

void ZimbrelViewPanel::ResgisterAllPrefab() {
    // The list is rebuilt from the templates that the last LinkViewVariable met, so that has to
    // run first; a template outside this object's tree drops out.
    listPrefab.clear();
    for (const auto [cell, runner] : jsonViewVariable.dicJsonViewRunner) listPrefab.push_back(cell);
    LogSuccess("Register All Prefab");
}

void ZimbrelViewPanel::CheckResgisterPrefab() {
    std::erase_if(listPrefab, [](Ref<GameObject> cell) { return !cell; });
    LogSuccess("Check Register Prefab");
}

// ---- Capturing and comparing ----

void ZimbrelViewPanel::SaveViewVariable() {
    if (IsPhone()) SaveViewVariablePhone();
    else SaveViewVariableTablet();
    LogSuccessOnDevice("Save", IsPhone());
}

void ZimbrelViewPanel::Save(JsonPhoneVariable& records, JsonPhoneVariable& backup, std::string_view device) {
    const std::string_view orientation = NoteOrientation();
    // The new capture takes the record's place and the old record moves to the backup. Only one
    // step is kept: a second save overwrites the backup with the first one's capture. The record
    // of the other orientation stays as it is.
    RecordOf(backup) = std::exchange(RecordOf(records), JsonUI::SetJsonUI(jsonViewVariable));
    LogSuccess(fmt::format("Save {} {}", device, orientation));
}

void ZimbrelViewPanel::ReviewViewVariable() {
    if (IsPhone()) ReviewViewVariablePhone();
    else ReviewViewVariableTablet();
    LogSuccessOnDevice("Review", IsPhone());
}

void ZimbrelViewPanel::Review(JsonPhoneVariable& records, std::string_view device) {
    const std::string_view orientation = NoteOrientation();
    // The stored record goes first and the live capture second, which decides what ends up in
    // jsonUI_then and what in jsonUI_now. Elements on the layer that layouts skip are compared as
    // well.
    CompareJsonUI(RecordOf(records), JsonUI::SetJsonUI(jsonViewVariable));
    LogSuccess(fmt::format("Review {} {}", device, orientation));
}

void ZimbrelViewPanel::CompareJsonUI(const JsonUI& jsonUI_backup, const JsonUI& jsonUI_new) {
    // Collected in locals and moved at the end, so the results of an earlier comparison are
    // replaced even when nothing differs.
    JsonUI then, now;
    Compare(&JsonUI::dicRectTransform, "dicRectTransform", jsonUI_backup, jsonUI_new, then, now);
    Compare(&JsonUI::dicTextMeshPro, "dicTextMeshPro", jsonUI_backup, jsonUI_new, then, now);
    Compare(&JsonUI::dicRectTransformPrefab, "dicRectTranformPrefab", jsonUI_backup, jsonUI_new, then, now);
    Compare(&JsonUI::dicTextMeshProPrefab, "dicTextMeshProPrefab", jsonUI_backup, jsonUI_new, then, now);
    jsonUI_then = std::move(then);
    jsonUI_now = std::move(now);
}

// ---- Applying and copying ----

void ZimbrelViewPanel::ApplyViewVariableWithPrefab() {
    Apply(true, false);
    // Reviewing right after the apply shows which elements still differ from the record, such as
    // those that a hook has set otherwise.
    ReviewViewVariable();
}

void ZimbrelViewPanel::ApplyBackUp(bool isApplyPrefab) {
    Apply(isApplyPrefab, true);
    LogSuccessOnDevice("Apply", IsPhone());
}

void ZimbrelViewPanel::CopyValue() {
    // Objects are paired by index, and what the longer list has beyond the shorter is ignored. A
    // pair with a missing object is logged and the rest go on.
    for (std::size_t pair = 0; pair < std::min(listRef_gob.size(), listCopy_gob.size()); ++pair) {
        if (listRef_gob[pair] && listCopy_gob[pair]) CopyLayout(listRef_gob[pair], listCopy_gob[pair]);
        else LogFailure("GameObject is NUll");
    }
}

void ZimbrelViewPanel::CopyLayout(Ref<GameObject> from, Ref<GameObject> to) const {
    // The source is collected by the other panel, under its exception lists, and the target by
    // this one, so both need isAuthoring. The template rule is off, which puts everything into the
    // two plain lists compared below.
    const JsonViewVariable source = zimbrelViewPanel_ref->GetJsonViewVariable(from, false);
    const JsonViewVariable target = GetJsonViewVariable(to, false);
    // Only the counts are compared, not names or structure.
    if (source.listPanel.size() != target.listPanel.size() || source.listText.size() != target.listText.size())
        return LogFailure("GameObject is not Equal");

    // The source is captured whole before anything is written, so writing to the target cannot
    // alter what is still to be copied.
    const JsonUI layout = JsonUI::SetJsonUI(source);
    // ApplyJsonUI would not do here: it looks records up by the object it writes to, while these
    // are keyed by the source's objects. The layer is not tested either.
    for (std::size_t index = 0; index < source.listPanel.size(); ++index)
        HelpTool::SetJsonRectTransform(engine::ElementOf(*target.listPanel[index]),
                                       layout.dicRectTransform[source.listPanel[index]]);
    for (std::size_t index = 0; index < source.listText.size(); ++index)
        HelpTool::SetJsonTextMeshPro(*target.listText[index], layout.dicTextMeshPro[&source.listText[index]->Owner()]);
    LogSuccess("Copy Value");
}
