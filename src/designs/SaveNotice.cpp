#include "designs/SaveNotice.h"

#include "core/state/DataManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "room/editing/UndoController.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::FirebaseRoomDataManagement;

static const engine::Known<SaveNotice> known;

/// Edits of a room whose stored design is missing are not even sent.
static bool AreEditsHeldBack() {
    const auto room = RoomController::instance;
    const auto history = UndoController::instance;
    return room && room->IsShown() && DataManagement::instance->isDesignMissing && history &&
           !history->undoList.empty();
}

void SaveNotice::OnUpdate() {
    const auto designs = FirebaseRoomDataManagement::instance;
    notice->SetActive(AreWritesLate() || (designs && designs->IsBehind()) || AreEditsHeldBack());
}
