/// Elements of the user interface: named rectangles that lie in each other.
///
/// Nothing is laid out ahead. A size or place is worked out when somebody reads it, and kept until something changes:
/// so it is right at any time, also between two changes in one call, and there is nothing to "rebuild".
#pragma once
#include <limits>

#include "engine/ui/Shapes.h"

namespace engine {

class AspectFitter;
class Canvas;
class CanvasGroup;
class Graphic;
class Group;

/// What decides a width or a height.
enum class Sizing {
    Anchors,  ///< the distance of the anchors, and sizeDelta
    Content,  ///< what it shows, or its group
    Ratio     ///< the other side
};
constexpr std::string_view WordsFor(Sizing) { return "anchors, fit, ratio"; }

/// How an element lies in its parent.
struct Placement {
    Vector2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f};  ///< parts of the parent
    Vector2 pivot{.5f, .5f};                           ///< the part of the element that anchoredPosition places
    Vector2 anchoredPosition;
    Vector2 sizeDelta{100, 100};  ///< what it is larger than the distance of its anchors
    Sizing width = Sizing::Anchors, height = Sizing::Anchors;
    float ratio = 1;      ///< width / height, for Sizing::Ratio
    float grow = 0;       ///< its share of the room that a row or column has left, or lacks
    bool floats = false;  ///< keeps to its anchors, also in a group
    bool clips = false;   ///< nothing below it is seen or tapped outside of it

    static Placement Filling() {
        return {.anchorMin = {0, 0}, .anchorMax = {1, 1}, .anchoredPosition = {}, .sizeDelta = {0, 0}};
    }
    bool operator==(const Placement& other) const;  ///< to the last bit
    FIELDS(anchorMin, anchorMax, pivot, anchoredPosition, sizeDelta, width, height, ratio, grow, floats, clips)
};

/// Its position as a GameObject is that of its pivot, on the screen in layout units; scale and rotation turn about
/// that. One that lies in no other element lies in the screen, unless it is a canvas in the world.
class Element : public GameObject {
public:
    using GameObject::GameObject;

    // ---- What is set. An equal value costs nothing. ----

    const Placement& Place() const { return place; }
    void SetPlace(const Placement& value);
    Vector2 AnchorMin() const { return place.anchorMin; }
    Vector2 AnchorMax() const { return place.anchorMax; }
    Vector2 Pivot() const { return place.pivot; }
    void SetAnchorMin(Vector2 value) { Set(place.anchorMin, value); }
    void SetAnchorMax(Vector2 value) { Set(place.anchorMax, value); }
    void SetPivot(Vector2 value) { Set(place.pivot, value); }
    void SetAnchoredPosition(Vector2 value) { Set(place.anchoredPosition, value); }
    void SetSizeDelta(Vector2 value) { Set(place.sizeDelta, value); }
    void SetOffsetMin(Vector2 value);
    void SetOffsetMax(Vector2 value);
    void SetSize(Axis axis, float size);  ///< whatever its anchors are

    // For what moves and fades on the way in or out: both leave the placement alone.
    Vector2 Shift() const { return shift; }
    void SetShift(Vector2 value);
    float Alpha() const { return alpha; }
    void SetAlpha(float value);  ///< of it and all below

    // ---- What comes of it, also in a group ----

    Vector2 Size() const { return {Lie(X).size, Lie(Y).size}; }
    Vector2 ContentSize() const {
        return {Content(X), Content(Y)};
    }  ///< what it needs; the height at its present width
    Vector2 AnchoredPosition() const;
    Vector2 SizeDelta() const;
    Vector2 OffsetMin() const;   ///< of its lower left corner from the lower anchors
    Vector2 OffsetMax() const;   ///< of its upper right corner from the upper anchors
    Rectangle Rect() const;      ///< in its own measures, from its pivot
    Rectangle InParent() const;  ///< from the parent's lower left corner; neither turned nor scaled
    Rectangle OnScreen() const;  ///< the box around it, if it is turned
    bool Contains(const Vector3& worldPoint) const;

    // ---- The tree ----

    Element* In() const { return Parent() ? Parent()->AsElement() : nullptr; }
    Element* AsElement() override { return this; }
    Ref<Element> AddElement(std::string called);
    /// "Form/Email": the first element of that name at any depth, and so on. None if there is none.
    Element* FindElement(std::string_view path);

    std::string WritePlace() const override;
    void ReadPlace(std::string_view json) override;

    // ---- For components that draw or lay out ----

    const std::vector<Graphic*>& Graphics() const { return graphics; }  ///< the lowest first
    Canvas* OwnCanvas() const { return canvas; }
    CanvasGroup* OwnCanvasGroup() const { return canvasGroup; }
    void Changed();                   ///< how it lies, or what it needs
    void ChangedBelow();              ///< all of it
    static void ChangedEverywhere();  ///< another language, another screen
    static void LooksChanged() { ++looks; }
    /// Another number after every change of any element: whoever drew this one need not draw again.
    static uint32_t Looks() { return looks; }

protected:
    std::unique_ptr<GameObject> New(std::string called) const override;
    void CopyTo(GameObject& copy) const override;
    void Settle() const override;
    void OnMove() override;
    void OnAdd(Component& component) override;
    void OnRemove(Component& component) override;
    void OnTreeChange() override { Changed(); }

private:
    friend class Group;
    struct Span {
        float start = 0, size = 0;  ///< in the parent, from its lower left corner
    };
    static constexpr float never = std::numeric_limits<float>::quiet_NaN();  ///< equals nothing
    struct Side {
        Span span;
        uint32_t readAt = 0;                                ///< the change after which `span` was worked out
        Span given;                                         ///< by the group around it
        float content = 0, contentFor = never;              ///< its natural size, and the other side that it holds for
        Vector2 arrangedFor{never, never};                  ///< its own size when it last arranged its children
        bool restsOnOther = false;                          ///< children want a width that comes from their height
        bool lies = false, sums = false, arranges = false;  ///< is working that out right now
    };

    const Span& Lie(Axis axis) const;
    Span WorkOut(Axis axis) const;
    Span FitInto(Axis axis) const;
    float Room(Axis axis) const;  ///< what its anchors are parts of
    Sizing SizingOf(Axis axis) const;
    float Ratio() const;
    bool IsInGroup() const { return In() && In()->group && !place.floats && IsActive(); }
    bool IsAsSet(Axis axis) const;  ///< nothing but its anchors and offsets places it
    float Wanted(Axis axis) const;  ///< the size it asks of a group
    float FromOther(Axis axis) const;
    float Content(Axis axis) const;
    void Arrange(Axis axis) const;
    Vector2 ArrangedBy(Axis axis) const;  ///< what of its own size that rests on
    bool IsCircle(bool isBusy) const;     ///< sizes that rest on each other: says so, and the former one holds
    Vector2 Laid() const;                 ///< its pivot, from that of its parent
    Vector2 PivotInside() const;          ///< from its lower left corner
    void SetOffsets(Vector2 min, Vector2 max);
    void Set(Vector2& field, Vector2 value);

    static inline uint32_t changes = 1, looks = 1;
    Placement place;
    Vector2 shift;
    float alpha = 1;
    std::vector<Graphic*> graphics;
    Group* group = nullptr;
    AspectFitter* fitter = nullptr;
    Canvas* canvas = nullptr;
    CanvasGroup* canvasGroup = nullptr;
    mutable Side sides[2];
    mutable bool isAsked = false;  ///< the layout around it rests on what it wanted
};

/// The object as the element that it is; throws where it is none.
Element& ElementOf(GameObject& object);
/// The element that a component is on.
inline Element& ElementOf(const Component& component) { return ElementOf(component.Owner()); }

/// A component that belongs on an element.
class Widget : public Component {
public:
    Element& On() const { return ElementOf(*this); }

protected:
    /// Sets a field; false where it had that value.
    template <class T> static bool Differs(T& field, const std::type_identity_t<T>& value) {
        if (field == value) return false;
        field = value;
        return true;
    }
};

}  // namespace engine
