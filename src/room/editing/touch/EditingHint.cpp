#include "room/editing/touch/EditingHint.h"

#include "engine/input/Input.h"
#include "engine/ui/Text.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"

static const engine::Known<EditingHint> known;

static constexpr float clearDrag = 60;                      ///< layout units
static constexpr double reminderTime = 3, tellingTime = 4;  ///< seconds

void EditingHint::Tell(engine::Phrase EditingHint::* phrase) {
    if (!instance) return;
    instance->told = phrase;
    instance->toldIn = TouchController::instance;
    instance->toldFor = 0;
}

void EditingHint::OnLateUpdate() {
    const bool isOpen = editing::IsRoomOpen();
    if (isOpen) WatchForVainDrag();
    if (isOpen && told) {
        const bool goesOn = toldFor > 0 && engine::input.PointerWentDown();  // not by the press that led to it
        toldFor += engine::DeltaTime();
        if (goesOn || toldFor > tellingTime) told = nullptr;
    }
    const engine::Phrase* due = isOpen ? Due() : nullptr;
    if (due) label->SetText(due->InLanguage());
    line->SetActive(due);
}

void EditingHint::WatchForVainDrag() {
    const TouchController& touch = *TouchController::instance;
    if (const auto chosen = touch.current.As<FurnitureGameObject>()) {
        remindsUntil = 0;
        if (chosen->isDrag && chosen->oldPosition != chosen->lastPosition) remindersLeft = 0;
        return;
    }
    const auto& pressed = touch.touchObjKeeper;
    const bool isPainting =
        touch.currentState == TouchController::wallMode || touch.currentState == TouchController::curtainMode;
    if (isPainting || !engine::input.IsPointerHeld() || !pressed.isTouch || !pressed.touchObj.As<FurnitureGameObject>())
        return;
    if (Distance(engine::input.PointerPosition(), Vector2{pressed.pos.x, pressed.pos.y}) < clearDrag) return;
    const bool isShown = engine::GameTime() < remindsUntil;
    if (!isShown && remindersLeft == 0) return;
    remindersLeft -= !isShown;
    remindsUntil = engine::GameTime() + reminderTime;
}

const engine::Phrase* EditingHint::Due() const {
    const auto chosen = TouchController::instance->current.As<FurnitureGameObject>();
    if (chosen && (chosen->IsUnplaced() || (!chosen->isAvailiable && !chosen->isClick))) return &noRoom;
    if (WallsController::instance->IsOfferingSlots()) return &chooseSlot;
    if (told && toldIn == TouchController::instance) return &(this->*told);
    return engine::GameTime() < remindsUntil ? &tapFirst : nullptr;
}
