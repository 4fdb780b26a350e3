/*
 * Moves one placed product along its surface and brings it back when it is released in a taken
 * place. MouseDown opens the edit and notes the start, each MouseDrag step moves, turns and judges
 * the product, and MouseUp settles it and finishes the edit. They share the last valid place
 * (position, angles and floor), which a valid step or the search along a blocked one renews and
 * GoBack reads. Selection, the see-through look and the footprint markers are handled here too;
 * the looks rely on materials being put back in the order in which they were taken.
 */
#include "room/editing/furniture/FurnitureGameObject.h"

#include "core/hub/RoomSceneHost.h"
#include "core/state/SettingApp.h"
#include "core/state/SignedInUser.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/Editing.h"
#include "room/editing/Layers.h"
#include "room/editing/furniture/FloorFurnitureGameObject.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/RoomController.h"
#include "ui/lessons/Tutorial3DPages.h"
#include "ui/lessons/TutorialManagement.h"

static const engine::Known<FurnitureGameObject> known;
static const engine::Known<FloorFurnitureGameObject> knownFloorKind;

namespace {

constexpr float smallestMove = 0.01f;                      ///< metres: less is a finger's tremble
constexpr float gapToNeighbour = 0.002f;                   ///< metres left to what has stopped it
constexpr float shortestStride = 0.05f, mostStrides = 64;  ///< of the search along a drag step
constexpr const char* lesson = "furniture3d";
constexpr Color successColor{91 / 255.f, 226 / 255.f, 86 / 255.f, 1};
constexpr Color dangerColor{220 / 255.f, 53 / 255.f, 69 / 255.f, 1};

/// Hands over every material slot at and below an object, always in the same order.
void ForEachSlot(Ref<GameObject> object, const auto& visit) {
    // A product without accessories has null `props`; its list of saved materials is then simply
    // empty.
    if (!object) return;
    // Hidden renderers count as well. Accessories may be hidden between FillSlots and
    // RestoreSlots, and skipping them then would shift every later material to the wrong slot.
    for (const auto& renderer : object->FindAllInChildren<engine::MeshRenderer>(engine::Hidden::Include))
        for (auto& slot : renderer->sharedMaterials) visit(slot);
}

/// Gives what they had.
List<Shared<Material>> FillSlots(Ref<GameObject> object, const Shared<Material>& with) {
    List<Shared<Material>> before;
    ForEachSlot(object, [&](Shared<Material>& slot) { before.push_back(std::exchange(slot, with)); });
    return before;
}

// Pairs materials with slots by position alone, so the renderers and slots below the object must
// be the same as when FillSlots made the list.
void RestoreSlots(Ref<GameObject> object, const List<Shared<Material>>& materials) {
    std::size_t next = 0;
    ForEachSlot(object, [&](Shared<Material>& slot) { slot = materials[next++]; });
}

bool IsRenderStation() { return Zimbrel_Zaduv::SettingApp::instance->appInfo->renderMode; }

}  // namespace

void FurnitureGameObject::OnStart() {
    SetHighlightOutline();
    Log("Start for create");
}

void FurnitureGameObject::OnPhysicsStep() {
    // Nobody asks about the others, and a room full of them would cost more than all else in a frame.
    if (isSelect || willCheckTriggerWhenInstatiate) UpdateContact();
}

void FurnitureGameObject::UpdateContact() {
    isHit = engine::IsTouched(Owner());
    // Contact can only take validity away here, and only from a product on trial. Standing clear
    // does not give it back; that is left to JudgePlace and EndPress.
    if (isHit && willCheckTriggerWhenInstatiate) isAvailiable = false;
}

// ---- Press, drag and release ----

void FurnitureGameObject::TouchDown() {
    MouseDown();
    Log("Name :{}", Owner().name);
    OnSelect();
}

void FurnitureGameObject::MouseDown() {
    Log("MouseDown {}", product_sku);
    const TouchController& touch = *TouchController::instance;
    const engine::Ray ray = touch.PointerRay();
    Log("MousePosition{}  furName {}  Camera{}", ray.origin, Owner().name, touch.currentCamera->Owner().name);
    oldPosition = Owner().Position();
    // Cleared first, so that a ray which meets nothing does not leave the offset of an earlier
    // press.
    positinoDifferent = {};
    if (const auto hit = engine::Raycast(ray, editing::rayLength, touch.layerMask)) {
        lastHitForward = hit->normal;
        // Keeps the product from jumping under the finger: standing at x = 2.0 and pressed at 1.7,
        // it gets 0.3, which MouseDrag adds to every later hit.
        positinoDifferent = oldPosition - hit->point;
    }

    UndoController::instance->edit.Begin(*this);
    // Where it was turned into a neighbour, a press that comes to nothing takes that back too.
    if (isAvailiable) RememberPlace();
    placeAtPress = stepBefore = Place();
    // Makes a difference only where the present place is not valid; otherwise RememberPlace has
    // just made both angles equal.
    placeAtPress.eulerAngles = lastRotation;
    oldAvailiable = isAvailiable;
    isClick = true;
    FindMaxMin();
}

void FurnitureGameObject::MouseDrag(bool isRayHit, const engine::RayHit& hit) {
    Log("MouseDrag {}", product_sku);
    isDrag = true;
    // The height comes from the hit alone. A product pressed on its upper part would otherwise be
    // held off its surface by that much.
    positinoDifferent.y = 0;
    if (!isRayHit) return FollowPointer();

    // Has to precede JudgePlace, which remembers the floor together with the position. A hit on
    // something without this component keeps the floor as it was.
    if (const auto floor = hit.object->Find<WallGameObject>()) floorIndex = floor->floorIndex;
    MoveTo(hit.point + positinoDifferent);
    TurnTo(hit.normal);
    JudgePlace();
}

/// A press alone differs in the last digits, and would show the whole room as one in motion.
void FurnitureGameObject::MoveTo(Vector3 position) {
    constexpr float unseen = 1e-5f;  // metres
    if (Distance(position, Owner().Position()) > unseen) Owner().SetPosition(position);
}

void FurnitureGameObject::TurnTo(Vector3 normal) {
    GameObject& object = Owner();
    if (normal == editing::up && object.Up() == editing::up) return;  // or the heading would drift in its last digits
    // The forward axis goes along the normal with the old back as its up, which on a floor tips
    // the product over. Clearing the x angle below stands it up again with its heading.
    object.SetRotation(engine::LookRotation(normal, -object.Forward()));
    const Vector3 angles = object.LocalEulerAngles();
    object.SetLocalEulerAngles({0, angles.y, angles.z});
}

void FurnitureGameObject::FollowPointer() {
    const engine::Camera& camera = *TouchController::instance->currentCamera;
    const Vector2 pointer = engine::input.PointerPosition();
    const float depth = Distance(camera.Owner().Position(), oldPosition);
    Owner().SetPosition(camera.ScreenToWorldPoint({pointer.x, pointer.y, depth}) + positinoDifferent);
    // With no surface under the pointer the place cannot be valid, but SearchWay may still find a
    // valid one on the way, where a release will put the product.
    isAvailiable = false;
    SearchWay();
}

bool FurnitureGameObject::JudgePlace() {
    UpdateContact();
    isAvailiable = !isHit && IsHitRayCastSurface();
    if (isAvailiable) RememberPlace();
    else SearchWay();
    stepBefore = Place();
    return isAvailiable;
}

/// A quick hand covers a metre between two frames. Going back to the last frame's place would leave that gap.
void FurnitureGameObject::SearchWay() {
    // Without a press there is no step to search along: Land comes through here too, and
    // `stepBefore` would belong to something older.
    if (!isClick) return;
    const ProductPlace now = Place();
    // The search runs with the angles and floor of the step before, so that RememberPlace stores a
    // position, angles and floor that belong together.
    SetPlace(stepBefore);
    const Vector3 from = stepBefore.position, out = OutOfSurface();
    // Projects the new position onto the plane of the surface. On a floor, from (0, 0, 0) to (3,
    // 1, 0) has 1 along `out`, so the search ends at (3, 0, 0). After FollowPointer this point
    // also starts the next search.
    const Vector3 to = stepBefore.position = now.position - out * Dot(now.position - from, out);
    const float length = Distance(from, to);
    // One on trial is not asked for a surface below it, so it must not be led beyond that.
    const bool maySearch =
        length > gapToNeighbour && (!willCheckTriggerWhenInstatiate || Distance(to, now.position) < gapToNeighbour);
    const auto at = [&](float way) { return Lerp(from, to, way / length); };

    // A step of 1 m is searched in 20 strides of 5 cm, one of 6.4 m in 64 strides of 10 cm, which
    // bounds the contact queries per step.
    const float stride = std::max(shortestStride, length / mostStrides);
    // Goes back from the far end, so the free place nearest the pointer wins, even one beyond a
    // neighbour. If 1 m is blocked from 0.72 m on, 0.75 fails and 0.70 is free; six halvings
    // narrow that to 0.7195, and the gap makes it about 0.7175. The start itself is tried last,
    // and if that fails too, the remembered place stays as it was.
    for (float taken = length; maySearch && taken > 0; taken -= stride) {
        const float begin = std::max(taken - stride, 0.f);
        if (!StandsFreeAt(at(begin))) continue;
        float free = begin;
        while (taken - free > gapToNeighbour / 2) {
            const float middle = (free + taken) / 2;
            (StandsFreeAt(at(middle)) ? free : taken) = middle;
        }
        Owner().SetPosition(at(std::max(free - gapToNeighbour, begin)));
        RememberPlace();
        break;
    }
    // The product goes back under the finger. What the search leaves behind is the remembered
    // place and `stepBefore`.
    SetPlace(now);
}

// Leaves the product at the tested position and does not write `isHit`, so callers restore the
// place or ask for contact again as they need.
bool FurnitureGameObject::StandsFreeAt(Vector3 position) {
    Owner().SetPosition(position);
    return !engine::IsTouched(Owner()) && IsHitRayCastSurface();
}

bool FurnitureGameObject::IsHitRayCastSurface() const { return HasSurfaceTowards(-Owner().Up()); }

bool FurnitureGameObject::HasSurfaceTowards(Vector3 direction) const {
    if (willCheckTriggerWhenInstatiate) return true;
    // Starts half a metre before the product, so that a surface exactly at its origin is still
    // crossed: at height 0 and looking down, the ray runs from 0.5 to -0.5.
    const engine::Ray ray{Owner().Position() - direction * 0.5f, direction};
    return engine::Raycast(ray, 1, TouchController::instance->layerMask).has_value();
}

void FurnitureGameObject::MouseUp() {
    Log("MouseUp {}", product_sku);
    // `isDrag` is read before EndPress, which clears it.
    const bool wasDragged = isDrag, hasMoved = EndPress();
    // EndPress has just judged the contact again. A product on trial that still touches something
    // keeps its edit open, and so stays out of the history.
    if (!IsUnplaced()) UndoController::instance->edit.Finish();
    if (!hasMoved) return;
    if (const auto page = FindTutorialPage<Furniture3DTutorialPage>(lesson)) page->DoMoveTutorial(wasDragged);
}

bool FurnitureGameObject::EndPress() {
    // Measured to the last valid place and not to the present one: a drag that ends in a wall
    // counts if it passed a free place more than 1 cm from the start. Becoming valid on the spot
    // counts too.
    const bool hasMoved = Distance(oldPosition, lastPosition) > smallestMove || (isAvailiable && !oldAvailiable);
    Log(hasMoved ? "> 0.01f" : "< 0.01f");
    if (!hasMoved) {
        SetPlace(placeAtPress);
        RememberPlace();
    } else if (isAvailiable) {
        Log("Set State Position");
    } else {
        GoBack();
    }
    isDrag = isClick = false;
    // Set before UpdateContact, which may take it back from a product on trial; the other way
    // round, that verdict would be lost.
    isAvailiable = true;
    UpdateContact();
    return hasMoved;
}

void FurnitureGameObject::CancelPress() {
    SetPlace(placeAtPress);
    RememberPlace();
    // With the remembered position equal to the one at the press and the validity as it was,
    // EndPress finds a distance of 0 and no gain, and so takes the press for one without a move.
    isAvailiable = oldAvailiable;
    MouseUp();
}

// ---- Places ----

ProductPlace FurnitureGameObject::Place() const {
    // Gives `defaultLayer` and not the object's present layer, which is a different one during
    // selection.
    return {Owner().Position(), Owner().EulerAngles(), defaultLayer, floorIndex, {}};
}

void FurnitureGameObject::SetPlace(const ProductPlace& place) {
    Owner().SetPosition(place.position);
    Owner().SetEulerAngles(place.eulerAngles);
    floorIndex = place.floorIndex;
    defaultLayer = place.defaultLayer;
    // A selected product keeps the layer of its selection; OnUnSelect applies the default one
    // later.
    if (!isSelect) Owner().layer = defaultLayer;
}

JsonProductValue FurnitureGameObject::Record() const {
    const ProductPlace place = Place();
    // The exact comparison works because `placeAsStored` was read back through Place as well, so
    // no rounding of angles makes an untouched product look moved.
    if (!stored.original_sku.empty() && place == placeAsStored) return stored;
    return {.original_sku = product_sku,
            .zimbrel_sku = "",
            .position = place.position,
            .eulerAngles = place.eulerAngles,
            .defaultLayer = engine::LayerName(place.defaultLayer),
            .ceiling_key = place.ceiling_key,
            .floorIndex = place.floorIndex,
            .name = stored.name};
}

// Call this once the product stands where the record says, with its layer and floor set, since its
// present place is taken as the stored one.
void FurnitureGameObject::SetRecord(JsonProductValue record) {
    stored = std::move(record);
    stored.zimbrel_sku.clear();
    placeAsStored = Place();
}

void FurnitureGameObject::RememberPlace() {
    lastPosition = Owner().Position();
    lastRotation = Owner().EulerAngles();
    lastFloorIndex = floorIndex;
}

void FurnitureGameObject::GoBack() {
    Log("Set Last Position");
    Owner().SetPosition(lastPosition);
    Owner().SetEulerAngles(lastRotation);
    floorIndex = lastFloorIndex;
}

void FurnitureGameObject::ReturnTo(const ProductPlace& place) {
    SetPlace(place);
    RememberPlace();
    // Clearing `isClick` also keeps a later OnUnSelect from ending a press that is over.
    isDrag = isClick = false;
    isAvailiable = true;
}

void FurnitureGameObject::RecheckFurniture() {
    if (isAvailiable) return;
    GoBack();
    // Back at its last place, a product on trial still counts as unplaced, since that place may be
    // just where it landed.
    isAvailiable = !willCheckTriggerWhenInstatiate;
}

// ---- A new product's trial ----

void FurnitureGameObject::Land(const engine::RayHit& hit) {
    positinoDifferent = {};
    MouseDrag(true, hit);
    isDrag = false;  // no press will end this step, and the camera would stay locked until one did
    // Remembered even where the place is taken, so that GoBack has somewhere to go before any
    // valid place was found.
    RememberPlace();
}

bool FurnitureGameObject::StandsFreeOn(const engine::RayHit& hit) {
    // Turned first, as what it touches depends on its angles.
    TurnTo(hit.normal);
    return StandsFreeAt(hit.point);
}

// ---- Selection ----

void FurnitureGameObject::OnSelect() {
    if (isSelect) return;
    BecomeCurrent();
    ShowTools();
    const bool is3D = editing::Is3DView();
    Owner().layer = engine::LayerNamed(is3D ? layers::selectedOnFloor : layers::selected);
    RoomController::instance->RefreshTranparentFurniture();
    if (is3D) EnterTutorial();
}

void FurnitureGameObject::BecomeCurrent() {
    isSelect = true;
    RememberPlace();
    TouchController::instance->SetCurrentITouchable(this);
}

void FurnitureGameObject::ShowTools() {
    chosen(product_sku);
    FurnitureController::instance->ShowFurnitureUI(this);
}

void FurnitureGameObject::OnUnSelect() {
    // Settles the place only; finishing the edit and the tutorial step belong to MouseUp.
    if (isClick) EndPress();
    isSelect = false;
    Owner().layer = defaultLayer;
    RecheckFurniture();
    FurnitureController::instance->HideUI();
    ExitTutorial();
}

void FurnitureGameObject::EnterTutorial() { Zimbrel_Zaduv::TutorialManagement::instance->EnterTutorial(lesson); }

void FurnitureGameObject::ExitTutorial() { Zimbrel_Zaduv::TutorialManagement::instance->ExitTutorial(lesson); }

// ---- Looks ----

void FurnitureGameObject::SetHighlightOutline() {
    // Prepares the effect once. ShowOutline asks for it as well, so an outline can be shown before
    // OnStart has run.
    if (!hl_outline) hl_outline = editing::PrepareHighlight(Owner(), RoomSceneHost::Active()->User().hl_profile);
}

void FurnitureGameObject::ShowOutline(bool active) {
    SetHighlightOutline();
    hl_outline->highlighted = active;
}

void FurnitureGameObject::ShowSuccessOutline() { hl_outline->outlineColor = successColor; }

void FurnitureGameObject::ShowDangerOutline() { hl_outline->outlineColor = dangerColor; }

void FurnitureGameObject::OnTransparent() {
    if (IsRenderStation()) return;
    if (!isTransparent) BecomeSeeThrough(TouchController::instance->material_tranparent);
    // Outside the condition above, so that a product which is already see-through follows a change
    // between plan and 3D.
    SetInTheWay(!editing::Is3DView());
}

void FurnitureGameObject::OffTransparent() {
    if (isTransparent && !IsRenderStation()) BecomeSolid();
}

void FurnitureGameObject::OnTransparentEditor() {
    if (!isTransparent) BecomeSeeThrough(material_transparent);
    SetInTheWay(false);
}

void FurnitureGameObject::OffTransparentEditor() {
    if (isTransparent) BecomeSolid();
}

// Only for a solid product. A second call would save the see-through material as the product's
// own, and BecomeSolid could not bring the real ones back.
void FurnitureGameObject::BecomeSeeThrough(const Shared<Material>& look) {
    my_materials_mesh = FillSlots(meshObject, look);
    my_materials_prop = FillSlots(props, look);
    isTransparent = true;
}

void FurnitureGameObject::BecomeSolid() {
    RestoreSlots(meshObject, my_materials_mesh);
    RestoreSlots(props, my_materials_prop);
    SetInTheWay(true);
    isTransparent = false;
}

void FurnitureGameObject::SetInTheWay(bool value) {
    // The colliders are switched only when the value changes, so repeated calls cost next to
    // nothing.
    if (std::exchange(isInTheWay, value) != value) EnableBoxCollider(value);
}

void FurnitureGameObject::EnableBoxCollider(bool isEnable) {
    editing::EnableColliders<engine::BoxCollider>(Owner(), isEnable);
}

/// The shade that the accessories leave on the product comes and goes with them.
void FurnitureGameObject::SetPropsShown(bool isShown) {
    if (!props) return;
    props->SetActive(isShown);
    // While it is see-through, the renderer's slots hold a look from elsewhere; its own materials
    // wait in the saved list and have to be changed there.
    for (const auto& material :
         isTransparent ? my_materials_mesh : meshObject->Find<engine::MeshRenderer>()->Materials())
        material->SetFloat("_OcclusionStrength", isShown ? 1 : 0);
}

// ---- The footprint ----

engine::Bounds FurnitureGameObject::AroundMarkers() const {
    // Begins as an empty box at the first marker, so that the world's origin does not get in. At
    // least one marker is needed.
    engine::Bounds around{bounds.front()->Position(), bounds.front()->Position()};
    for (const auto& marker : bounds) around.Include(marker->Position());
    return around;
}

// Works in world axes, so the result depends on the turn: a footprint of 2 by 1 m turned by 45
// degrees reaches about 1.06 m from its middle along both x and z.
void FurnitureGameObject::FindMaxMin() {
    const auto [low, high] = AroundMarkers();
    const float height = bounds.front()->Position().y;
    maxBound->SetPosition({high.x, height, high.z});
    minBound->SetPosition({low.x, height, low.z});
}

void FurnitureGameObject::CreateBounds() {
    const engine::Bounds& own = meshObject->Find<engine::MeshRenderer>()->mesh->LocalBounds();
    engine::Bounds around{meshObject->ToWorld(own.min), meshObject->ToWorld(own.min)};
    // Include sorts the corners axis by axis. With the mesh turned by 180 degrees about y, its own
    // minimum lies on the high side of x and z in the world.
    around.Include(meshObject->ToWorld(own.max));
    const auto [low, high] = around;
    CreateMarkers({low, {low.x, low.y, high.z}, {high.x, low.y, low.z}, {high.x, low.y, high.z}});
    maxBound->SetPosition(high);
    minBound->SetPosition(low);
}

void FurnitureGameObject::CreateBounds(bool isQuenwillo) {
    if (isQuenwillo) CreateBoundsOn(Face::lowZ);
    else CreateBounds();
}

void FurnitureGameObject::CreateBoundsOn(Face face) {
    const auto [low, high] = meshObject->Find<engine::MeshRenderer>()->mesh->LocalBounds();
    std::array<Vector3, 4> corners{{{low.x, high.y, low.z}, {low.x, high.y, high.z}, {high.x, high.y, low.z}, high}};
    if (face == Face::lowZ) corners = {{low, {low.x, high.y, low.z}, {high.x, low.y, low.z}, {high.x, high.y, low.z}}};
    // Each corner is converted by itself, so these markers follow the mesh's turn, while
    // CreateBounds lays them along the world's axes.
    for (Vector3& corner : corners) corner = meshObject->ToWorld(corner);
    CreateMarkers(corners);
}

void FurnitureGameObject::CreateMarkers(const std::array<Vector3, 4>& corners) {
    const auto points = Owner().AddChild("points");
    bounds.clear();
    for (const Vector3& corner : corners) {
        // The size is read before the marker is added, so the names run from point0 to point3.
        bounds.push_back(points->AddChild(fmt::format("point{}", bounds.size())));
        bounds.back()->SetPosition(corner);
    }
    maxBound = points->AddChild("max");
    minBound = points->AddChild("min");
}

bool FurnitureGameObject::IsBoundsDirectionMatch(const GameObject& parent, const GameObject& mesh) const {
    const bool matches = parent.Forward() == mesh.Forward();
    if (matches) Log("{} : BoundsDirection match", parent.name);
    else LogError("{} : BoundsDirection not match , dot = {}", parent.name, Dot(parent.Forward(), mesh.Forward()));
    return matches;
}

bool FurnitureGameObject::IsBoundsMinEquals(const FurnitureGameObject& furnitureGameObject) const {
    const auto& markers = furnitureGameObject.bounds;
    const float height = markers.front()->LocalPosition().y;
    const bool areLevel =
        std::ranges::all_of(markers, [=](const auto& marker) { return marker->LocalPosition().y == height; });
    if (!areLevel) LogError("{} : BoundsMin not equals", furnitureGameObject.Owner().name);
    return areLevel;
}

void FurnitureGameObject::SetIndexLayer() {
    // The object has to be named after its SKU, which replaces whatever was set before.
    product_sku = engine::Lower(Owner().name);
    Log("Product SKU is null, Set Product SKU : {}", product_sku);
    defaultLayer = Owner().layer;
    Log("Set Index Layer : {}", engine::LayerName(defaultLayer));
}
