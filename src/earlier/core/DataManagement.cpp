#include "earlier/core/DataManagement.h"
#include "earlier/core/TutorialManagement.h"
#include "engine/scenes/Scenes.h"

static const engine::Known<DataManagement> known;

void DataManagement::OnCreate() { engine::scenes::KeepAcrossScenes(Owner()); }

void DataManagement::SetState(int index) {
    AppState::SetState(index);
    const bool isRoomPanel = index >= int(STATE_APP::room_catalog) && index <= int(STATE_APP::room_reset);
    if (isRoomPanel) TutorialManagement::instance->RunTutorial();
}
