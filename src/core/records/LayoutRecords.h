/// How one element lies and looks, captured so that it can be put back: see HelpTool's GetJson... and SetJson....
/// A record whose `isSetup` is false is empty: applying it changes nothing.
/// Each `Equals` logs the first difference that it finds.
#pragma once
#include "core/records/SerializableDictionary.h"

namespace engine {
struct Padding;
}

/// A padding, in layout units.
struct JsonRectOffset {
    int left = 0, right = 0, top = 0, bottom = 0;

    static JsonRectOffset SetJsonRectOffset(const engine::Padding& padding);
    bool operator==(const JsonRectOffset&) const = default;
    static bool Equals(const JsonRectOffset& json_1, const JsonRectOffset& json_2) { return json_1 == json_2; }
    FIELDS(left, right, top, bottom)
};

/// A rounded image. One of the four ways to round is set at most.
struct JsonProceduralImage {
    struct Radii {
        float x = 0, y = 0, z = 0, w = 0;  ///< clockwise from the top left corner
        bool operator==(const Radii&) const = default;
        FIELDS(x, y, z, w)
    };
    enum class Edge { Top, Bottom, Left, Right };

    bool isSetup = false;
    bool isFreeModifier = false;         ///< each corner by itself
    bool isOnlyOneEdgeModifier = false;  ///< the two corners of one edge
    bool isRoundModifier = false;        ///< as round as it can be
    bool isUniformModifier = false;      ///< all corners alike
    float border_width = 0, falloff_distance = 0;
    Radii freeModifier_radius;
    float onlyOneEdgeModifier_radius = 0;
    Edge onlyOneEdgeModifier_edge = Edge::Top;
    float uniformModifier_radius = 0;

    static bool Equals(const JsonProceduralImage& json_1, const JsonProceduralImage& json_2);
    FIELDS(isSetup, isFreeModifier, isOnlyOneEdgeModifier, isRoundModifier, isUniformModifier, border_width,
           falloff_distance, freeModifier_radius, onlyOneEdgeModifier_radius, onlyOneEdgeModifier_edge,
           uniformModifier_radius)
};

/// A column, a row or a grid: only the values of the kind that is set mean anything.
struct JsonLayoutGroup {
    bool isSetup = false;
    bool isVerticalLayout = false, isHorizontalLayout = false, isGridLayout = false;
    JsonRectOffset padding_vertical;
    float spacing_vertical = 0;
    JsonRectOffset padding_horizontal;
    float spacing_horizontal = 0;
    JsonRectOffset padding_grid;
    Vector2 cellSize_grid, spacing_grid;

    static bool Equals(const JsonLayoutGroup& json_1, const JsonLayoutGroup& json_2);
    FIELDS(isSetup, isVerticalLayout, isHorizontalLayout, isGridLayout, padding_vertical, spacing_vertical,
           padding_horizontal, spacing_horizontal, padding_grid, cellSize_grid, spacing_grid)
};

enum class ListOrientation { Vertical, Horizontal };

/// A recycling grid. Its cells lie in groups: the rows, where it scrolls up and down.
struct JsonGridAdapter {
    ListOrientation orientation = ListOrientation::Vertical;
    JsonRectOffset contentPadding;
    float contentSpacing = 0;  ///< between the groups
    JsonRectOffset groupPadding;
    float groupSpacing = 0;  ///< between the cells of a group
    int maxCellsPerGroup = 0;

    static bool Equals(const JsonGridAdapter& json_1, const JsonGridAdapter& json_2);
    FIELDS(orientation, contentPadding, contentSpacing, groupPadding, groupSpacing, maxCellsPerGroup)
};

/// A recycling list.
struct JsonListAdapter {
    ListOrientation orientation = ListOrientation::Vertical;
    JsonRectOffset contentPadding;
    float contentSpacing = 0;

    static bool Equals(const JsonListAdapter& json_1, const JsonListAdapter& json_2);
    FIELDS(orientation, contentPadding, contentSpacing)
};

struct JsonOSAParams {
    bool isSetup = false;
    bool isGridAdapter = false, isListAdapter = false;
    JsonGridAdapter jsonGridAdapter;
    JsonListAdapter jsonListAdapter;

    static bool Equals(const JsonOSAParams& json_1, const JsonOSAParams& json_2);
    FIELDS(isSetup, isGridAdapter, isListAdapter, jsonGridAdapter, jsonListAdapter)
};

/// The settings of the components on an element.
struct JsonUIComponent {
    JsonProceduralImage jsonProceduralImage;
    JsonLayoutGroup jsonLayoutGroup;
    JsonOSAParams jsonOSAParams;
    bool isSetup = false;

    static bool Equals(const JsonUIComponent& json_1, const JsonUIComponent& json_2);
    FIELDS(jsonProceduralImage, jsonLayoutGroup, jsonOSAParams, isSetup)
};

/// An element's rectangle. Pivot, anchors and offsets are applied; the other values follow from them.
struct JsonRectTransform {
    JsonUIComponent jsonUIComponent;
    Vector3 anchoredPosition, anchoredPosition3d;
    Vector2 offsetMin, offsetMax, anchorMin, anchorMax, pivot, sizeDelta;
    bool isSetup = false;

    static bool Equals(const JsonRectTransform& json_1, const JsonRectTransform& json_2);
    FIELDS(jsonUIComponent, anchoredPosition, anchoredPosition3d, offsetMin, offsetMax, anchorMin, anchorMax, pivot,
           sizeDelta, isSetup)
};
using DictionaryOfStringAndJsonRectTransform = SerializableDictionary<std::string, JsonRectTransform>;
using DictionaryOfGameObjectAndJsonRectTransform = SerializableDictionary<Ref<GameObject>, JsonRectTransform>;

/// A text element.
struct JsonTextMeshPro {
    JsonRectTransform jsonRectTransform;
    JsonUIComponent jsonUIComponent;
    float fontSize = 0, characterSpacing = 0, lineSpacing = 0, paragraphSpacing = 0, wordSpacing = 0;
    bool isSetup = false;

    static bool Equals(const JsonTextMeshPro& json_1, const JsonTextMeshPro& json_2);
    FIELDS(jsonRectTransform, jsonUIComponent, fontSize, characterSpacing, lineSpacing, paragraphSpacing, wordSpacing,
           isSetup)
};
using DictionaryOfStringAndJsonTextMeshPro = SerializableDictionary<std::string, JsonTextMeshPro>;
using DictionaryOfGameObjectAndJsonTextMeshPro = SerializableDictionary<Ref<GameObject>, JsonTextMeshPro>;
