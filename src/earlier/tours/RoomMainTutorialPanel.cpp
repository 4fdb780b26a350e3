#include "earlier/tours/RoomMainTutorialPanel.h"

#include "earlier/core/DataManagement.h"
#include "earlier/room/PaintController.h"
#include "earlier/room/PropController.h"
#include "earlier/screens/ToggleSwitch.h"
#include "engine/input/Screen.h"
#include "engine/objects/World.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Drawer.h"
#include "room/editing/Layers.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/furniture/RotateButton.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"

static const engine::Known<RoomMainTutorialPanel> known;

namespace {

engine::Phrase Words(const std::string& step_key) { return TourText("room_main", step_key); }

bool IsInMainView() { return DataManagement::instance->state_app == STATE_APP::room_main; }

/// Or else the first product. None in an empty room.
Ref<FurnitureGameObject> FirstBed() {
    const auto& catalogue = DataManagement::instance->Products().dicProduct;
    const auto products = engine::world.FindAll<FurnitureGameObject>();
    for (const auto product : products) {
        const JsonProduct* listed = catalogue.Find(engine::Upper(product->product_sku));
        if (listed && engine::Lower(listed->category.categoryNameEN) == "bed") return product;
    }
    return products.empty() ? nullptr : products.front();
}

/// The floor at this point of the screen, unless a product or the material drawer hides it.
std::optional<Vector3> BareFloorAt(Vector2 point) {
    constexpr float reach = 100;
    if (PaintController::instance->uiDrawer->container->OnScreen().Contains(point)) return std::nullopt;
    const TouchController& touch = *TouchController::instance;
    const engine::Ray ray = touch.currentCamera->ScreenPointToRay(point);
    if (Raycast(ray, reach, engine::LayerMask::Of({layers::floorProduct, layers::selected}))) return std::nullopt;
    const auto hit = Raycast(ray, reach, touch.wallModeLayerMaskForFloor);
    const auto surface = hit ? hit->object->Find<WallGameObject>() : nullptr;
    return surface && surface->isFloor ? std::optional(hit->point) : std::nullopt;
}

/// Where the most floor is to be seen. The user has just moved the bed, so no fixed place would do.
Vector3 BarestFloor() {
    constexpr float mesh = 48;
    constexpr float near = 3 * mesh;
    List<Vector2> bare;
    for (float y = mesh; y < engine::screen.Size().y; y += mesh)
        for (float x = mesh; x < engine::screen.Size().x; x += mesh)
            if (BareFloorAt({x, y})) bare.push_back({x, y});
    if (bare.empty()) throw std::runtime_error("The tour's room shows no floor");

    const auto neighbours = [&](Vector2 point) {
        return std::ranges::count_if(bare, [&](Vector2 other) { return Distance(point, other) <= near; });
    };
    return *BareFloorAt(std::ranges::max(bare, {}, neighbours));
}

/// A full history does not grow, so a new edit is told by this.
const UndoState* NewestEdit() {
    const auto& history = UndoController::instance->undoList;
    return history.empty() ? nullptr : history.back().get();
}

}  // namespace

void RoomMainTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return Start(SelectFurniture());
        case STATE_TUTORIAL::select_furniture: return Start(DragFurniture());
        case STATE_TUTORIAL::drag_furniture: return Start(RotateFurniture());
        case STATE_TUTORIAL::info_furniture: return DeleteFurniture();
        case STATE_TUTORIAL::rotate_furniture:
        case STATE_TUTORIAL::delete_furniture: return Start(FloorColor());
        case STATE_TUTORIAL::prop_button: return UndoButton();
        case STATE_TUTORIAL::undo_button: return RedoButton();
        case STATE_TUTORIAL::redo_button: return Start(CatalogButton());
        case STATE_TUTORIAL::floor_color:
        case STATE_TUTORIAL::catalog_button: return Start(MenuButton());
        default: return Reset();
    }
}

void RoomMainTutorialPanel::Reset() {
    LogError("RoomMain Reset");
    TourPanel::Reset();
}

void RoomMainTutorialPanel::SpotlightTarget(const std::string& step_key, Gesture gesture) {
    Spotlight([target = target_fur] { return target ? target->Owner().Position() : Vector3{}; }, Words(step_key),
              gesture);
    FreezeView();
}

Task<> RoomMainTutorialPanel::SelectFurniture() {
    target_fur = FirstBed();
    if (!target_fur) co_return Start(FloorColor());
    Begin(STATE_TUTORIAL::select_furniture, "Show tutorial select furniture");
    SpotlightTarget("select_furniture", Gesture::Tap);
    co_await WaitUntil([this] { return target_fur->isSelect; });
    Play();
}

Task<> RoomMainTutorialPanel::DragFurniture() {
    Begin(STATE_TUTORIAL::drag_furniture, "Show tutorial drag furniture");
    SpotlightTarget("drag_furniture", Gesture::Drag);
    co_await WaitUntil([this] { return target_fur->isDrag || !target_fur->isSelect; });
    if (!target_fur->isSelect) co_return Start(SelectFurniture());
    ShowShade();
    co_await WaitUntil([this] { return !target_fur->isDrag; });
    Play();
}

Task<> RoomMainTutorialPanel::RotateFurniture() {
    Begin(STATE_TUTORIAL::rotate_furniture, "Show tutorial rotate furniture");
    PointAt(rotate_button, Words("rotate_furniture"));
    OfferSideWay(engine::PhraseOf("tours.more-tools"), [this] { InfoFurniture(); });
    const auto handle = rotate_button->Find<RotateButton>();
    // A quick tap is over before a wait has looked.
    const UndoState* before = NewestEdit();
    co_await WaitUntil([=] { return handle->isSelected || NewestEdit() != before; });
    StopPointing();
    co_await WaitUntil([handle] { return !handle->isSelected; });
    Play();
}

Task<> RoomMainTutorialPanel::FloorColor() {
    Begin(STATE_TUTORIAL::floor_color, "Show tutorial floor color");
    FreezeView();
    TouchController::instance->ResetCurrentITouchable(false);
    const auto paint = PaintController::instance;
    co_await LeadToSwatch(
        floor_button, Words("floor_texture_1"), [paint] { return paint->list_mat_floor.at(0); },
        Words("floor_texture_2"), [paint] { return paint->currentIndex_floor == 0; });

    Spotlight([place = BarestFloor()] { return place; }, Words("floor_texture_3"), Gesture::Tap);
    const UndoState* before = NewestEdit();
    co_await WaitUntil([=] { return NewestEdit() != before || !paint->drawerOpen; });
    if (NewestEdit() == before) co_return Start(FloorColor());  // no tap paints while the drawer is closed

    co_await LeadOutOfSwatches(floor_button, Words("floor_texture_4"));
    Play();
}

Task<> RoomMainTutorialPanel::MenuButton() {
    const bool hasSeenCatalogue = state_tutorial == STATE_TUTORIAL::catalog_button;
    Begin(STATE_TUTORIAL::menu_button, "Show tutorial menu button");
    PointAt(menu_button, Words("menu_button"));
    if (!hasSeenCatalogue) OfferSideWay(engine::PhraseOf("tours.catalogue-first"), [this] { Start(PropButton()); });
    co_await UntilRoomMenu();
    Play();
}

// ---- The side ways ----

void RoomMainTutorialPanel::InfoFurniture() {
    Begin(STATE_TUTORIAL::info_furniture, "Show tutorial info furniture");
    PointAt(info_button, Words("info_button"), Tap::GoesOn);
}

void RoomMainTutorialPanel::DeleteFurniture() {
    Begin(STATE_TUTORIAL::delete_furniture, "Show tutorial delete furniture");
    PointAt(delete_button, Words("delete_button"), Tap::GoesOn);
}

Task<> RoomMainTutorialPanel::PropButton() {
    Begin(STATE_TUTORIAL::prop_button, "Show tutorial prop button");
    PointAt(prop_button, Words("prop_button"));
    co_await WaitUntil([] { return !PropController::instance->toggle_prop->isOn(); });
    Play();
}

void RoomMainTutorialPanel::UndoButton() {
    Begin(STATE_TUTORIAL::undo_button, "Show tutorial undo button");
    PointAt(undo_button, Words("undo_button"), Tap::GoesOn);
}

void RoomMainTutorialPanel::RedoButton() {
    Begin(STATE_TUTORIAL::redo_button, "Show tutorial redo button");
    PointAt(redo_button, Words("redo_button"), Tap::GoesOn);
}

Task<> RoomMainTutorialPanel::CatalogButton() {
    Begin(STATE_TUTORIAL::catalog_button, "Show tutorial catalog button");
    PointAt(catalog_button, Words("catalog_button"));
    co_await WaitUntil([] { return !IsInMainView(); });
    HidePanel();
    co_await WaitUntil(IsInMainView);
    Play();
}
