#include "core/records/Catalogue.h"

static const engine::KnownAsset<PatchSO> known;

std::string JsonControlProject::RoomKey(std::string_view house_key, std::string_view room_key) {
    return engine::Upper(house_key) + "-" + engine::Lower(room_key);
}
