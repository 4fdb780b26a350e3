/// The captured layouts of a whole view, for each device class and orientation.
#pragma once
#include "core/records/LayoutRecords.h"

namespace engine {
class Text;
}

/// Where the entries of one cell template begin in the two template dictionaries of a JsonUI.
struct JsonViewRunner {
    int runner_rect = 0, runner_text = 0;
    FIELDS(runner_rect, runner_text)
};
using DictionaryOfGameObjectAndJsonViewRunner = SerializableDictionary<Ref<GameObject>, JsonViewRunner>;

/// The elements of a view whose layout is captured. Those called "prefab" lie in its cell templates.
struct JsonViewVariable {
    Ref<GameObject> root_gob;
    List<Ref<GameObject>> listPanel;
    List<Ref<engine::Text>> listText;
    List<Ref<GameObject>> listPanel_prefab;
    List<Ref<engine::Text>> listText_prefab;
    DictionaryOfGameObjectAndJsonViewRunner dicJsonViewRunner;  ///< by cell template
    DictionaryOfGameObjectAndInt dicOsaRegister;                ///< the view's own number for each recycling list
    FIELDS(root_gob, listPanel, listText, listPanel_prefab, listText_prefab, dicJsonViewRunner, dicOsaRegister)
};

/// One layout of a view, by element. The entries of each cell template follow each other.
struct JsonUI {
    DictionaryOfGameObjectAndJsonRectTransform dicRectTransform;
    DictionaryOfGameObjectAndJsonTextMeshPro dicTextMeshPro;
    DictionaryOfGameObjectAndJsonRectTransform dicRectTransformPrefab;
    DictionaryOfGameObjectAndJsonTextMeshPro dicTextMeshProPrefab;

    /// Captures the elements as they lie now.
    static JsonUI SetJsonUI(const JsonViewVariable& json);
    /// Elements without an entry stay as they are.
    static void ApplyJsonUI(const JsonViewVariable& jsonViewVariable, const JsonUI& jsonUI, bool isApplyPrefab);
    static JsonUI CopyJsonUI(const JsonUI& json) { return json; }
    /// Whether layouts apply to it: it is there, and not on the layer of those that code places.
    static bool IsExceptionApply(Ref<GameObject> object);
    FIELDS(dicRectTransform, dicTextMeshPro, dicRectTransformPrefab, dicTextMeshProPrefab)
};

struct JsonHorizontalUI {
    JsonUI jsonUI;
    FIELDS(jsonUI)
};

struct JsonVerticalUI {
    JsonUI jsonUI;
    FIELDS(jsonUI)
};

struct JsonPhoneVariable {
    JsonHorizontalUI jsonHorizontalUI;
    JsonVerticalUI jsonVerticalUI;
    FIELDS(jsonHorizontalUI, jsonVerticalUI)
};
using JsonTabletVariable = JsonPhoneVariable;
