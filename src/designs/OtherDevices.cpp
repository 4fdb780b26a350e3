#include "designs/OtherDevices.h"

#include "delivery/FirebaseRoomDataManagement.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Pointer.h"
#include "room/editing/Editing.h"
#include "room/editing/TouchController.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::FirebaseRoomDataManagement;

static const engine::Known<OtherDevices> known;

namespace {

constexpr double quietTime = 3;  ///< seconds without news from the other device, before the room follows it

/// Nothing is chosen, pressed or open.
bool IsNobodyAtWork() {
    const auto touch = TouchController::instance;
    return editing::IsRoomOpen() && !touch->current && !touch->current_ceiling && !engine::input.IsPointerHeld() &&
           !engine::ElementAt(engine::screen.Size() / 2);
}

}  // namespace

void OtherDevices::OnUpdate() {
    const Ref<RoomController> room = RoomController::instance;
    const auto designs = FirebaseRoomDataManagement::instance;
    const bool isOpen = room && room->IsShown() && designs->appInfo;  // a render station has nobody's designs
    const bool isContested = isOpen && designs->IsContested(room->roomKey);
    if (!isContested && question->IsOpened()) question->Close();
    if (!isOpen || room->IsAtWork()) return;
    if (isContested) {
        if (question->IsClosed() && IsNobodyAtWork()) question->Open();
        return;
    }
    const Shared<JsonDefaultValue> stored = designs->Stored(room->roomKey);
    if (std::exchange(latest, stored) != stored) quietSince = engine::GameTime();
    if (!stored || engine::GameTime() < quietSince + quietTime || !IsNobodyAtWork()) return;
    quietSince = engine::GameTime();  // should it come to nothing, it is tried again
    const auto isWanted = [designs, room, stored] {
        return IsNobodyAtWork() && designs->Stored(room->roomKey) == stored &&
               Fingerprint(*stored) != room->origin.design;
    };
    if (isWanted()) Start(room->Follow(stored, isWanted));
}

void OtherDevices::KeepOurs() { Answer(true); }
void OtherDevices::TakeTheirs() { Answer(false); }

void OtherDevices::Answer(bool isOurs) const {
    question->Close();
    const Ref<RoomController> room = RoomController::instance;
    FirebaseRoomDataManagement::instance->Choose(room->roomKey, isOurs);
    if (isOurs) room->role = DesignRole::Chosen;
    else room->LoadUserRoomData({}, "");
}
