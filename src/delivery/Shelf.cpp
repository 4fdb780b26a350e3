#include "delivery/Shelf.h"

#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"

using namespace Zimbrel_Zaduv;

Place PlaceOf(Shelf shelf) {
    const AppInformation& settings = *SettingApp::instance->appInfo;
    AppDataSprite& pools = DataManagement::instance->appDataSprite;
    if (shelf == Shelf::Packs) return {SaveFolder::Assets(settings), pools.dicSprite, nullptr};
    if (shelf == Shelf::Results)
        return {SaveFolder::Tasks(settings), pools.dicTaskSprite, FirebaseProgressManagement::instance};
    return {SaveFolder::Saves(settings), pools.dicSaveSprite, FirebaseSaveAsManagement::instance};
}
