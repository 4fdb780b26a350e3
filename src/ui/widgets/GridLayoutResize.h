#pragma once
#include "core/Common.h"

namespace engine {
class Element;
}

namespace Zimbrel_Zaduv {

/// On the content of a scroll view that lays its children out in a grid. It spreads the cells over the room there is,
/// or makes them as large as that, and sizes the content so that all can be reached. It follows changes by itself.
class GridLayoutResize : public Component {
public:
    bool fitSizeContent_width = false, fitSizeContent_height = false;  ///< cells take that size of the content
    bool resizeContent = false;                                        ///< where they do, the content is sized too
    bool autoApply = true;

    // What the last look has found.
    Vector2 resolution;
    float rect_width = 0, rect_height = 0;
    int column = 0, row = 0;  ///< cells in a row, or in a column where the content grows sideways
    int childCount = 0;       ///< those that are shown
    bool isChildUpdate = false;
    bool isHorizontal = false;

    void ApplyPanelGrid();
    void ApplyPanelFitGrid();
    /// Counts the children, and says whether they have changed.
    bool ContentUpdate();
    /// Whether it spans the top of its parent, and so grows downwards.
    static bool IsHorizontalContent(const engine::Element& content);
    int GetColumn() const { return column; }

    void CalculateAndResizeGridLayout();
    void CalculateAndResizeContent();
    void CalculateAndFitRezie();
    void CalculateAndResizeFitContent();

    void OnStart() override { Apply(); }
    void OnLateUpdate() override;
    void OnChildrenChanged() override;

    MORE_FIELDS(Component, fitSizeContent_width, fitSizeContent_height, resizeContent, autoApply)
    OPERATIONS(Component, ApplyPanelGrid, ApplyPanelFitGrid)

private:
    void Apply();
    void NoteSize();
    /// Makes the content long enough for all children, with so many beside each other.
    void Lengthen(engine::Axis along, int abreast, float start);
};

}  // namespace Zimbrel_Zaduv
