// HelpTool: an element's layout into a record, and back.
#include "core/helpers/HelpTool.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/layout/JsonUI.h"
#include "ui/layout/ZimbrelViewOSA.h"
#include "ui/layout/ZimbrelViewPanel.h"

using engine::Element, engine::Group, engine::Image, engine::Text;

namespace {

/// In the order of JsonProceduralImage::Edge.
constexpr std::array edges{engine::Edge::Top, engine::Edge::Bottom, engine::Edge::Left, engine::Edge::Right};

// Converts the record to the engine's padding first, since a group takes its padding as a whole.
void SetPadding(Group& group, const JsonRectOffset& json) {
    engine::Padding padding;
    HelpTool::SetJsonRectOffset(padding, json);
    group.SetPadding(padding);
}

/// Gives each target the next record, from the one at `runner` on.
template <class Records, class Target, class Apply>
void ApplyRun(const Records& records, int runner, const List<Target>& targets, Apply apply) {
    // With a runner of 3 and two targets, five records are needed. If there are only four, the
    // error is logged and no target is touched, so a run is applied whole or not at all.
    const int needed = runner + int(targets.size());
    if (int(records.Count()) < needed) return LogError("Index runner error : {}<{}", records.Count(), needed);
    int place = 0;
    // Records are matched by their place in the dictionary and not by their key. In the example,
    // places 3 and 4 go to targets 0 and 1, which is right only while the records keep the order
    // in which the targets are listed.
    for (const auto [element, record] : records) {
        if (place >= runner && place < needed) apply(*targets[place - runner], record);
        ++place;
    }
}

}  // namespace

// Captures more than SetJsonRectTransform puts back: that one writes the pivot, anchors and
// offsets, while the positions and the size delta stay in the record only.
JsonRectTransform HelpTool::GetJsonRectTransform(Element& element) {
    const Vector2 anchored = element.AnchoredPosition();
    return {.jsonUIComponent = GetJsonUIComponent(element),
            .anchoredPosition = {anchored.x, anchored.y, 0},
            .anchoredPosition3d = {anchored.x, anchored.y, element.LocalPosition().z},
            .offsetMin = element.OffsetMin(),
            .offsetMax = element.OffsetMax(),
            .anchorMin = element.AnchorMin(),
            .anchorMax = element.AnchorMax(),
            .pivot = element.Pivot(),
            .sizeDelta = element.SizeDelta(),
            .isSetup = true};
}

// The component record is taken twice, once inside the rect transform and once beside it.
// SetJsonTextMeshPro applies both, the outer one last, so that one prevails where they differ.
JsonTextMeshPro HelpTool::GetJsonTextMeshPro(const Text& text) {
    return {.jsonRectTransform = GetJsonRectTransform(text.On()),
            .jsonUIComponent = GetJsonUIComponent(text.On()),
            .fontSize = text.FontSize(),
            .characterSpacing = text.CharacterSpacing(),
            .lineSpacing = text.LineSpacing(),
            .paragraphSpacing = text.ParagraphSpacing(),
            .wordSpacing = text.WordSpacing(),
            .isSetup = true};
}

JsonUIComponent HelpTool::GetJsonUIComponent(Element& element) {
    // The last value marks the whole as captured. Each part has a mark of its own, so an element
    // without an image, group or list yields a part that its setter passes over.
    return {GetJsonProceduralImage(element), GetJsonLayoutGroup(element), GetJsonOSAParams(element), true};
}

JsonProceduralImage HelpTool::GetJsonProceduralImage(Element& element) {
    JsonProceduralImage json;
    const Ref<Image> image = element.Find<Image>();
    // Without an image the record goes back without its isSetup mark, and SetJsonProceduralImage
    // then leaves its target alone.
    if (!image) return json;

    const engine::Corners& corners = image->GetCorners();
    switch (image->GetRounding()) {
        case Image::Free:
            json.isFreeModifier = true;
            // The four radii are stored clockwise from the top left, and SetJsonProceduralImage
            // reads them back in the same order.
            json.freeModifier_radius = {corners.topLeft, corners.topRight, corners.bottomRight, corners.bottomLeft};
            break;
        case Image::OneEdge:
            json.isOnlyOneEdgeModifier = true;
            json.onlyOneEdgeModifier_radius = image->Radius();
            // An edge is stored as its place in `edges`: Top is 0, Bottom 1, Left 2 and Right 3.
            // Reordering either that array or the enum would change the meaning of saved records.
            // An edge that is not found leaves the field as it was.
            if (const auto edge = std::ranges::find(edges, image->RoundedEdge()); edge != edges.end())
                json.onlyOneEdgeModifier_edge = JsonProceduralImage::Edge(edge - edges.begin());
            break;
        // Only the flag is kept, as no radius is recorded for this way of rounding.
        case Image::Round: json.isRoundModifier = true; break;
        case Image::Uniform:
            json.isUniformModifier = true;
            json.uniformModifier_radius = image->Radius();
            break;
    }
    json.border_width = image->BorderWidth();
    json.falloff_distance = image->Falloff();
    json.isSetup = true;
    return json;
}

JsonLayoutGroup HelpTool::GetJsonLayoutGroup(Element& element) {
    JsonLayoutGroup json;
    const Ref<Group> group = element.Find<Group>();
    if (!group) return json;

    const auto padding = JsonRectOffset::SetJsonRectOffset(group->GetPadding());
    // Each kind fills its own flag and fields. A row keeps only its horizontal spacing and a
    // column only its vertical one, while Grid and Flow share the grid's fields.
    switch (group->GetKind()) {
        case Group::Row:
            json.isHorizontalLayout = true;
            json.padding_horizontal = padding;
            json.spacing_horizontal = group->Spacing().x;
            break;
        case Group::Column:
            json.isVerticalLayout = true;
            json.padding_vertical = padding;
            json.spacing_vertical = group->Spacing().y;
            break;
        case Group::Grid:
        case Group::Flow:
            json.isGridLayout = true;
            json.padding_grid = padding;
            json.cellSize_grid = group->CellSize();
            json.spacing_grid = group->Spacing();
            break;
    }
    json.isSetup = true;
    return json;
}

JsonOSAParams HelpTool::GetJsonOSAParams(Element& element) {
    const Ref<ZimbrelViewOSA> list = element.Find<ZimbrelViewOSA>();
    if (!list) return {};
    JsonOSAParams json = list->GetJsonOSAParams();
    // Marked here and not by the list, so that a record from an element without a list can be told
    // apart.
    json.isSetup = true;
    return json;
}

void HelpTool::SetJsonRectTransform(Element& element, const JsonRectTransform& json) {
    // A record that was never captured holds only defaults, and applying those would collapse the
    // element's layout.
    if (!json.isSetup) return;
    SetJsonUIComponent(element, json.jsonUIComponent);
    element.SetPivot(json.pivot);
    element.SetAnchorMin(json.anchorMin);
    element.SetAnchorMax(json.anchorMax);
    // Offsets are measured from the anchors, so they are written once the anchors are final.
    element.SetOffsetMin(json.offsetMin);
    element.SetOffsetMax(json.offsetMax);
}

void HelpTool::SetJsonTextMeshPro(Text& text, const JsonTextMeshPro& json) {
    if (!json.isSetup) return;
    SetJsonRectTransform(text.On(), json.jsonRectTransform);
    // Applied after the rect transform, which has already set the component record that it
    // carries.
    SetJsonUIComponent(text.On(), json.jsonUIComponent);
    text.SetFontSize(json.fontSize);
    text.SetCharacterSpacing(json.characterSpacing);
    text.SetLineSpacing(json.lineSpacing);
    text.SetParagraphSpacing(json.paragraphSpacing);
    text.SetWordSpacing(json.wordSpacing);
}

void HelpTool::SetJsonUIComponent(Element& element, const JsonUIComponent& json) {
    if (!json.isSetup) return;
    SetJsonProceduralImage(element, json.jsonProceduralImage);
    SetJsonLayoutGroup(element, json.jsonLayoutGroup);
    SetJsonOSAParams(element, json.jsonOSAParams);
}

void HelpTool::SetJsonProceduralImage(Element& element, const JsonProceduralImage& json) {
    const Ref<Image> image = element.Find<Image>();
    // Needs both a captured record and an image on this element; an image is not added where there
    // is none.
    if (!json.isSetup || !image) return;

    // The image keeps its way of rounding, and takes only the radii that were captured for that way.
    const Image::Rounding rounding = image->GetRounding();
    // A record captured with a uniform radius of 12 does not round an image that is set to Free;
    // it changes only the border and the falloff below.
    if (json.isFreeModifier && rounding == Image::Free) {
        const auto& radii = json.freeModifier_radius;
        image->SetCorners({radii.x, radii.y, radii.z, radii.w});
    } else if (json.isOnlyOneEdgeModifier && rounding == Image::OneEdge) {
        image->SetRadius(json.onlyOneEdgeModifier_radius);
        // A stored number outside 0 to 3 makes at() throw instead of reading past the array.
        image->SetRoundedEdge(edges.at(std::size_t(json.onlyOneEdgeModifier_edge)));
    } else if (json.isUniformModifier && rounding == Image::Uniform) {
        image->SetRadius(json.uniformModifier_radius);
    }
    // Border and falloff do not depend on the way of rounding, so they are applied even when no
    // branch above matched.
    image->SetBorderWidth(json.border_width);
    image->SetFalloff(json.falloff_distance);
}

void HelpTool::SetJsonLayoutGroup(Element& element, const JsonLayoutGroup& json) {
    const Ref<Group> group = element.Find<Group>();
    if (!json.isSetup || !group) return;

    const Group::Kind kind = group->GetKind();
    // The record's kind has to agree with the group's. On a mismatch, such as a row's record on a
    // column, the group keeps both its padding and its spacing.
    if (json.isVerticalLayout && kind == Group::Column) {
        SetPadding(*group, json.padding_vertical);
        group->SetSpacing(json.spacing_vertical);
    } else if (json.isHorizontalLayout && kind == Group::Row) {
        SetPadding(*group, json.padding_horizontal);
        group->SetSpacing(json.spacing_horizontal);
    } else if (json.isGridLayout && (kind == Group::Grid || kind == Group::Flow)) {
        SetPadding(*group, json.padding_grid);
        group->SetCellSize(json.cellSize_grid);
        group->SetSpacing(json.spacing_grid);
    }
}

void HelpTool::SetJsonOSAParams(Element& element, const JsonOSAParams& json) {
    const Ref<ZimbrelViewOSA> list = element.Find<ZimbrelViewOSA>();
    if (json.isSetup && list) list->SetJsonOSAParams(json);
}

void HelpTool::SetJsonRectOffset(engine::Padding& padding, const JsonRectOffset& json) {
    // The order here is left, right, top, bottom, which differs from that of `edges`.
    padding = {json.left, json.right, json.top, json.bottom};
}

bool HelpTool::IsRectOffsetEquals(const JsonRectOffset& a, const JsonRectOffset& b) { return a == b; }

void HelpTool::ApplyCellPrefab(Ref<GameObject> cell, const JsonUI& jsonUI, Ref<ZimbrelViewPanel> panel, int runner_rect,
                               int runner_text) {
    // Lists the cell's panels and texts; their order decides which record each of them receives.
    const JsonViewVariable elements = panel->GetJsonViewVariable(cell, true);
    // Panels and texts have separate records and so separate runners. If an earlier cell template
    // used three panels and two texts, the next one starts at 3 and 2. A shortage in one run is
    // logged and does not stop the other.
    ApplyRun(jsonUI.dicRectTransformPrefab, runner_rect, elements.listPanel,
             [](GameObject& object, const JsonRectTransform& json) {
                 SetJsonRectTransform(engine::ElementOf(object), json);
             });
    ApplyRun(jsonUI.dicTextMeshProPrefab, runner_text, elements.listText, SetJsonTextMeshPro);
}
