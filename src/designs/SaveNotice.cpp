#include "designs/SaveNotice.h"

#include "delivery/FirebaseRoomDataManagement.h"
#include "room/editing/undo/UndoController.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::FirebaseRoomDataManagement;

static const engine::Known<SaveNotice> known;

/// Edits of a room that does not show the user's design whole are not even kept.
static bool AreEditsHeldBack() {
    const auto room = RoomController::instance;
    const auto history = UndoController::instance;
    return room && room->IsShown() && !room->IsAtWork() && !room->isWhole && history && !history->undoList.empty();
}

void SaveNotice::OnUpdate() {
    const auto designs = FirebaseRoomDataManagement::instance;
    notice->SetActive(AreWritesLate() || (designs && designs->gate->IsBehind()) || AreEditsHeldBack());
}
