#pragma once
#include "core/records/Designs.h"
#include "engine/pictures/Bounds.h"
#include "room/editing/Declarations.h"
#include "room/editing/furniture/ProductPlace.h"
#include "room/editing/touch/ITouchable.h"

/// One placed product: pressed, dragged along its surface and put back when its new place is taken. A place is valid
/// where the surface is right there and nothing else is in the way. As it stands, this is how floor products behave.
///
/// A new product is on trial (`willCheckTriggerWhenInstatiate`) until it has stood in a free place. Only then does it
/// enter the history; deselected in a taken place before that, it is destroyed.
class FurnitureGameObject : public engine::Component, public ITouchable {
public:
    static inline engine::Event<const std::string&> chosen;  ///< the product's SKU, as it is chosen

    // From the product's template, whose root carries its box colliders.
    Ref<GameObject> meshObject;             ///< the child that is drawn
    Ref<GameObject> props;                  ///< its accessories; may be none
    List<Ref<GameObject>> bounds;           ///< the four corners of its footprint
    Ref<GameObject> maxBound, minBound;     ///< go to the footprint's extremes in the world at every press
    Shared<Material> material_transparent;  ///< for the see-through state while a scene is prepared
    Ref<engine::HighlightEffect> hl_outline;

    std::string product_sku;
    int defaultLayer = 0;  ///< its layer while it is not selected
    int floorIndex = 0;    ///< the floor level that it stands on

    bool isSelect = false;
    bool isClick = false;       ///< it is pressed
    bool isDrag = false;        ///< it was dragged in this press
    bool isHit = false;         ///< it overlaps something
    bool isAvailiable = true;   ///< its present place is valid
    bool oldAvailiable = true;  ///< it was when the press began
    bool willCheckTriggerWhenInstatiate = false;

    Vector3 positinoDifferent;  ///< from the point of the surface under the pointer to the product
    Vector3 lastHitForward;     ///< the normal of that surface when the press began
    Vector3 oldPosition;        ///< where it stood when the press began
    Vector3 lastPosition;       ///< its last valid place
    Vector3 lastRotation;       ///< its Euler angles there

    bool isTransparent = false;
    List<Shared<Material>> my_materials_mesh, my_materials_prop;  ///< its own, kept while it is see-through

    void TouchDown() override;
    void TouchUp() final { MouseUp(); }
    void ShowOutline(bool active) final;
    void OnSelect() override;
    void OnUnSelect() override;

    void MouseDown();
    /// One step of a drag: `hit` is where the pointer's ray met what the product slides on.
    virtual void MouseDrag(bool isRayHit, const engine::RayHit& hit);
    /// Ends a press, and with it the edit.
    void MouseUp();
    /// Ends it as if it had never been: the fingers meant the camera.
    void CancelPress();
    /// Puts a new product there, be that place free or not.
    void Land(const engine::RayHit& hit);
    /// Tries a place for a new product, and leaves it there.
    bool StandsFreeOn(const engine::RayHit& hit);
    /// Asks what it touches right now. Whoever moves or turns it calls this before judging the place.
    void UpdateContact();
    virtual bool IsHitRayCastSurface() const;
    /// Goes back to the last valid place where the present one is not.
    virtual void RecheckFurniture();
    void SetAvailiable(bool value) { isAvailiable = value; }
    void ShowDangerOutli() { isAvailiable = false; }  ///< the outline follows late in the frame

    /// On trial and in a taken place: it does not outlast its selection.
    bool IsUnplaced() const { return willCheckTriggerWhenInstatiate && !isAvailiable; }

    virtual ProductPlace Place() const;
    virtual void SetPlace(const ProductPlace& place);
    /// Its entry in a design. One that nobody has touched is to the letter as it was stored.
    JsonProductValue Record() const;
    /// What it was made of.
    void SetRecord(JsonProductValue record);
    /// Takes its present place as the last valid one.
    void RememberPlace();
    /// The place that it had before an edit, which ends here.
    void ReturnTo(const ProductPlace& place);

    void SetHighlightOutline();
    void ShowSuccessOutline();
    void ShowDangerOutline();
    /// See-through, it cannot be picked. What the 3D view sees from behind is out of the way as well. The render
    /// station's products are always solid.
    void OnTransparent();
    void OffTransparent();
    void EnableBoxCollider(bool isEnable);
    void ShowProp() { SetPropsShown(true); }
    void HideProp() { SetPropsShown(false); }

    virtual void FindMaxMin();
    virtual void EnterTutorial();
    virtual void ExitTutorial();

    // For preparing a template.

    /// Makes the footprint's markers from the mesh.
    virtual void CreateBounds();
    /// With `isQuenwillo`, for a mesh whose own z axis points up.
    virtual void CreateBounds(bool isQuenwillo);
    virtual bool IsBoundsDirectionMatch(const GameObject& parent, const GameObject& mesh) const;
    virtual bool IsBoundsMinEquals(const FurnitureGameObject& furnitureGameObject) const;
    void OnTransparentEditor();
    void OffTransparentEditor();
    void SetIndexLayer();

    void OnStart() override;
    void OnPhysicsStep() override;

    MORE_FIELDS(engine::Component, meshObject, props, bounds, maxBound, minBound, material_transparent, hl_outline,
                product_sku, defaultLayer, floorIndex, isAvailiable, willCheckTriggerWhenInstatiate)

protected:
    /// A face of the box around the mesh, in the mesh's own axes.
    enum class Face { lowZ, highY };

    void CreateBoundsOn(Face face);
    engine::Bounds AroundMarkers() const;  ///< in the world
    /// The steps that every kind's selection begins with.
    void BecomeCurrent();
    void ShowTools();
    void MoveTo(Vector3 position);
    /// Off its surface it hangs at the pointer, as far from the camera as it was.
    void FollowPointer();
    /// Decides whether the place that a drag step led to is valid, and remembers it if so. If not, it remembers the
    /// last valid one on the way there.
    bool JudgePlace();
    /// Turns as its kind does on a surface that faces this way.
    virtual void TurnTo(Vector3 normal);
    /// Away from the surface that it slides on.
    virtual Vector3 OutOfSurface() const { return Owner().Up(); }
    /// Whether the surface lies within half a metre along this direction.
    bool HasSurfaceTowards(Vector3 direction) const;

    int lastFloorIndex = 0;  ///< belongs to `lastPosition`

private:
    void SearchWay();
    bool StandsFreeAt(Vector3 position);
    void GoBack();
    /// Back to the last valid place if need be. False where the press has come to nothing.
    bool EndPress();
    void CreateMarkers(const std::array<Vector3, 4>& corners);
    void BecomeSeeThrough(const Shared<Material>& look);
    void BecomeSolid();
    void SetInTheWay(bool value);
    void SetPropsShown(bool isShown);

    JsonProductValue stored;  ///< its name is this one's for ever; the rest describes it at `placeAsStored`
    ProductPlace placeAsStored;
    ProductPlace placeAtPress;
    ProductPlace stepBefore;  ///< where the last drag step ended; beyond its surface, in the plane of that
    bool isInTheWay = true;   ///< its colliders are on
};
