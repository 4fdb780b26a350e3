/*
 * Decides whether two captured layouts are the same, and logs where they differ. Each `Equals`
 * wraps its two records in a `Comparison` and chains one `Same` per field with `&&`, so it stops
 * at the first difference. Nested records are compared by their own `Equals`, so the log runs from
 * the innermost field out to the record that was asked about. A new field must be added to its
 * chain by hand, or differences in it go unnoticed.
 */
#include "core/records/LayoutRecords.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/Shapes.h"

namespace {

/// Compares two records field by field, and names the first that differs.
template <class Record> struct Comparison {
    // Only borrowed: a `Comparison` lives no longer than the `Equals` call whose arguments it
    // refers to.
    const Record &a, &b;
    std::string_view recordName;

    // The field is given as a member pointer, so one template serves fields of every type. Its
    // name comes separately and is used only for the log.
    template <class T> bool Same(T Record::* field, std::string_view name) const {
        if (AreEqual(a.*field, b.*field)) return true;
        Log("<color=Red>Not Equals : </color>{}, From {}", name, recordName);
        return false;
    }

    template <class T> static bool AreEqual(const T& first, const T& second) {
        // A type with an `Equals` of its own is asked first, so that nested records log their own
        // field too. Otherwise vectors go to `HelpTool::IsVectorEquals`, and the rest, such as
        // floats, flags, enums and `Radii`, must match exactly.
        if constexpr (requires { T::Equals(first, second); }) return T::Equals(first, second);
        else if constexpr (std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3>)
            return HelpTool::IsVectorEquals(first, second);
        else return first == second;
    }
};

}  // namespace

JsonRectOffset JsonRectOffset::SetJsonRectOffset(const engine::Padding& padding) {
    // Filled by position, so this order must stay that of the fields in the record; two swapped
    // sides would still compile.
    return {padding.left, padding.right, padding.top, padding.bottom};
}

// The flags come before the sizes, so a different way of rounding is logged as such and not as a
// radius. The radii of ways that are not set count as well: two uniform images with different
// `freeModifier_radius` are unequal.
bool JsonProceduralImage::Equals(const JsonProceduralImage& json_1, const JsonProceduralImage& json_2) {
    using Json = JsonProceduralImage;
    const Comparison<Json> both{json_1, json_2, "JsonProceduralImage"};
    return both.Same(&Json::isSetup, "isSetup") && both.Same(&Json::isFreeModifier, "isFreeModifier") &&
           both.Same(&Json::isOnlyOneEdgeModifier, "isOnlyOneEdgeModifier") &&
           both.Same(&Json::isRoundModifier, "isRoundModifier") &&
           both.Same(&Json::isUniformModifier, "isUniformModifier") && both.Same(&Json::border_width, "border_width") &&
           both.Same(&Json::falloff_distance, "falloff_distance") &&
           both.Same(&Json::freeModifier_radius, "freeModifier_radius") &&
           both.Same(&Json::onlyOneEdgeModifier_radius, "onlyOneEdgeModifier_radius") &&
           both.Same(&Json::onlyOneEdgeModifier_edge, "onlyOneEdgeModifier_edge") &&
           both.Same(&Json::uniformModifier_radius, "uniformModifier_radius");
}

// Compares the values of all three kinds, whichever is set, so two columns that differ only in
// `cellSize_grid` are unequal. A differing padding is logged by its field name alone, as
// `JsonRectOffset::Equals` logs nothing.
bool JsonLayoutGroup::Equals(const JsonLayoutGroup& json_1, const JsonLayoutGroup& json_2) {
    using Json = JsonLayoutGroup;
    const Comparison<Json> both{json_1, json_2, "JsonLayoutGroup"};
    return both.Same(&Json::isSetup, "isSetup") && both.Same(&Json::isVerticalLayout, "isVerticalLayout") &&
           both.Same(&Json::isHorizontalLayout, "isHorizontalLayout") &&
           both.Same(&Json::isGridLayout, "isGridLayout") && both.Same(&Json::padding_vertical, "padding_vertical") &&
           both.Same(&Json::spacing_vertical, "spacing_vertical") &&
           both.Same(&Json::padding_horizontal, "padding_horizontal") &&
           both.Same(&Json::spacing_horizontal, "spacing_horizontal") &&
           both.Same(&Json::padding_grid, "padding_grid") && both.Same(&Json::cellSize_grid, "cellSize_grid") &&
           both.Same(&Json::spacing_grid, "spacing_grid");
}

// There is no `isSetup` to compare here; `JsonOSAParams`, which holds this record, has it.
bool JsonGridAdapter::Equals(const JsonGridAdapter& json_1, const JsonGridAdapter& json_2) {
    using Json = JsonGridAdapter;
    const Comparison<Json> both{json_1, json_2, "JsonGridAdapter"};
    return both.Same(&Json::contentPadding, "contentPadding") && both.Same(&Json::contentSpacing, "contentSpacing") &&
           both.Same(&Json::groupPadding, "groupPadding") && both.Same(&Json::groupSpacing, "groupSpacing") &&
           both.Same(&Json::maxCellsPerGroup, "maxCellsPerGroup") && both.Same(&Json::orientation, "orientation");
}

// As with the grid, orientation is compared last, so a list that differs in spacing and
// orientation logs only the spacing.
bool JsonListAdapter::Equals(const JsonListAdapter& json_1, const JsonListAdapter& json_2) {
    using Json = JsonListAdapter;
    const Comparison<Json> both{json_1, json_2, "JsonListAdapter"};
    return both.Same(&Json::contentPadding, "contentPadding") && both.Same(&Json::contentSpacing, "contentSpacing") &&
           both.Same(&Json::orientation, "orientation");
}

// Both adapters are compared whatever the flags say. A grid with another `groupSpacing` logs
// "groupSpacing, From JsonGridAdapter" and then "JsonGridAdapter, From JsonOSAParams".
bool JsonOSAParams::Equals(const JsonOSAParams& json_1, const JsonOSAParams& json_2) {
    using Json = JsonOSAParams;
    const Comparison<Json> both{json_1, json_2, "JsonOSAParams"};
    return both.Same(&Json::isSetup, "isSetup") && both.Same(&Json::isGridAdapter, "isGridAdapter") &&
           both.Same(&Json::isListAdapter, "isListAdapter") && both.Same(&Json::jsonGridAdapter, "JsonGridAdapter") &&
           both.Same(&Json::jsonListAdapter, "JsonListAdapter");
}

// Two records that are both not set up can still be unequal, since the nested ones are compared
// regardless of the flag.
bool JsonUIComponent::Equals(const JsonUIComponent& json_1, const JsonUIComponent& json_2) {
    using Json = JsonUIComponent;
    const Comparison<Json> both{json_1, json_2, "JsonUIComponent"};
    return both.Same(&Json::isSetup, "isSetup") && both.Same(&Json::jsonProceduralImage, "JsonProceduralImage") &&
           both.Same(&Json::jsonLayoutGroup, "JsonLayoutGroup") && both.Same(&Json::jsonOSAParams, "JsonOSAParams");
}

// The components come before the rectangle, so an element that was both restyled and moved logs
// the style. The values that follow from anchors and offsets are compared too.
bool JsonRectTransform::Equals(const JsonRectTransform& json_1, const JsonRectTransform& json_2) {
    using Json = JsonRectTransform;
    const Comparison<Json> both{json_1, json_2, "JsonRectTransform"};
    return both.Same(&Json::isSetup, "isSetup") && both.Same(&Json::jsonUIComponent, "JsonUIComponent") &&
           both.Same(&Json::anchoredPosition, "anchoredPosition") &&
           both.Same(&Json::anchoredPosition3d, "anchoredPosition3d") && both.Same(&Json::offsetMin, "offsetMin") &&
           both.Same(&Json::offsetMax, "offsetMax") && both.Same(&Json::anchorMin, "anchorMin") &&
           both.Same(&Json::anchorMax, "anchorMax") && both.Same(&Json::pivot, "pivot") &&
           both.Same(&Json::sizeDelta, "sizeDelta");
}

// Components are compared twice, once inside the rectangle's record and once in the text's own,
// and both must match. The font size and spacings are floats and get no tolerance.
bool JsonTextMeshPro::Equals(const JsonTextMeshPro& json_1, const JsonTextMeshPro& json_2) {
    using Json = JsonTextMeshPro;
    const Comparison<Json> both{json_1, json_2, "JsonTextMeshPro"};
    return both.Same(&Json::isSetup, "isSetup") && both.Same(&Json::jsonRectTransform, "JsonRectTransform") &&
           both.Same(&Json::jsonUIComponent, "JsonUIComponent") && both.Same(&Json::fontSize, "fontSize") &&
           both.Same(&Json::characterSpacing, "characterSpacing") && both.Same(&Json::lineSpacing, "lineSpacing") &&
           both.Same(&Json::paragraphSpacing, "paragraphSpacing") && both.Same(&Json::wordSpacing, "wordSpacing");
}
