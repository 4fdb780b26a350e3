/*
 * Captures the layout of registered panels and texts into records keyed by GameObject, and later
 * puts those records back on the same objects. Capturing takes elements whatever their layer;
 * existence and layer are tested only when a layout is applied. Elements of cell templates go into
 * dictionaries of their own, so that an apply can leave them out.
 */
#include "ui/layout/JsonUI.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/Text.h"

namespace {

constexpr int layerWithoutLayout = 23;

// An object listed twice keeps its first record. Records are added in list order, which the
// starting places in JsonViewRunner count on.
void Capture(const List<Ref<GameObject>>& panels, DictionaryOfGameObjectAndJsonRectTransform& records) {
    for (const Ref<GameObject> panel : panels)
        if (!records.ContainsKey(panel)) records.Add(panel, HelpTool::GetJsonRectTransform(engine::ElementOf(*panel)));
}

// The key is the object that carries the text, not the text itself.
void Capture(const List<Ref<engine::Text>>& texts, DictionaryOfGameObjectAndJsonTextMeshPro& records) {
    for (const Ref<engine::Text> text : texts)
        if (!records.ContainsKey(&text->Owner())) records.Add(&text->Owner(), HelpTool::GetJsonTextMeshPro(*text));
}

void Apply(const List<Ref<GameObject>>& panels, const DictionaryOfGameObjectAndJsonRectTransform& records) {
    for (const Ref<GameObject> panel : panels)
        if (JsonUI::IsExceptionApply(panel) && records.ContainsKey(panel))
            HelpTool::SetJsonRectTransform(engine::ElementOf(*panel), records[panel]);
}

// The text is tested before anything else, because its owner is asked for next.
void Apply(const List<Ref<engine::Text>>& texts, const DictionaryOfGameObjectAndJsonTextMeshPro& records) {
    for (const Ref<engine::Text> text : texts)
        if (text && JsonUI::IsExceptionApply(&text->Owner()) && records.ContainsKey(&text->Owner()))
            HelpTool::SetJsonTextMeshPro(*text, records[&text->Owner()]);
}

}  // namespace

JsonUI JsonUI::SetJsonUI(const JsonViewVariable& json) {
    JsonUI layout;
    Capture(json.listPanel, layout.dicRectTransform);
    Capture(json.listText, layout.dicTextMeshPro);
    Capture(json.listPanel_prefab, layout.dicRectTransformPrefab);
    Capture(json.listText_prefab, layout.dicTextMeshProPrefab);
    return layout;
}

void JsonUI::ApplyJsonUI(const JsonViewVariable& jsonViewVariable, const JsonUI& jsonUI, bool isApplyPrefab) {
    Apply(jsonViewVariable.listPanel, jsonUI.dicRectTransform);
    Apply(jsonViewVariable.listText, jsonUI.dicTextMeshPro);
    if (!isApplyPrefab) return;
    Apply(jsonViewVariable.listPanel_prefab, jsonUI.dicRectTransformPrefab);
    Apply(jsonViewVariable.listText_prefab, jsonUI.dicTextMeshProPrefab);
}

// In spite of the name, true means that a layout may be applied to the object.
bool JsonUI::IsExceptionApply(Ref<GameObject> object) { return object && object->layer != layerWithoutLayout; }
