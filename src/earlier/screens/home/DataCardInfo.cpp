#include "earlier/screens/home/DataCardInfo.h"

#include "core/helpers/CatalogueNames.h"
#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/Packs.h"
#include "engine/net/Trouble.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"

using engine::Upper;

static const engine::Known<DataCardInfo> known;

/// One that cannot be read stands as it is.
static std::string Shown(const std::string& date) {
    try {
        return HelpTool::ToDateFormatString(HelpTool::ParseToDateFormat(date), "d/M/yyyy h:mm:ss tt");
    } catch (const std::invalid_argument&) {
        return date;
    }
}

bool DataCardInfo::CanShow(const JsonCardInfo& card) {
    const AppDataKey& keys = card.data_key;
    return FindFloorNumber(keys.house_floor_key) &&
           earlier::Projects().dicJsonRoom.ContainsKey(JsonControlProject::RoomKey(keys.house_key, keys.room_key));
}

void DataCardInfo::Show(const JsonCardInfo& card, Shared<DictionaryOfStringAndSprite> pool) {
    json = card;
    const AppDataKey& keys = json.data_key;
    engine::Phrase name = NameOf(earlier::Projects().dicJsonHouse[Upper(keys.house_key)]);
    name.en = Upper(name.en);
    const engine::Phrase side = engine::PhraseOf(keys.house_mode_key == "R" ? "selection.right" : "selection.left");
    const engine::Phrase house = engine::Phrase{.en = "{0} ({1})"}.With(name, side);
    const engine::Phrase room = RoomName(earlier::Projects(), keys.house_key, keys.room_key);
    const std::string date = Shown(json.updated_date);
    const int floor = FloorNumber(keys.house_floor_key);

    const auto write = [](Ref<engine::Text> label, const engine::Phrase& words) {
        if (label) label->SetPhrase(engine::Literal(words));
    };
    write(house_text, house);
    write(room_text, engine::PhraseOf("earlier.card-room").With(floor, room));
    write(time_text, {.en = date});
    write(text_L, engine::PhraseOf("earlier.card-place").With(house, floor, room));
    write(text_R, engine::PhraseOf(date.empty() ? "earlier.unvisited" : "earlier.modified").With(date));
    Start(ShowPicture(keys.house_key, std::move(pool)));
}

Task<> DataCardInfo::ShowPicture(std::string house_key, Shared<DictionaryOfStringAndSprite> pool) {
    constexpr double retryAfter = 10;  // seconds; an outage may hold it back
    const auto isWanted = [&] { return !IsGone() && json.data_key.house_key == house_key; };
    if (!pool->ContainsKey(house_key)) image->SetSprite(nullptr);
    while (!pool->ContainsKey(house_key)) {
        try {
            pool->Set(house_key,
                      co_await earlier::LoadRecord<engine::Sprite>(selection::PackKey("house", house_key, "image")));
            break;
        } catch (const engine::Failure& error) {
            if (!MayPass(error.trouble)) throw;
        }
        co_await Seconds(retryAfter);
        if (!isWanted()) co_return;
    }
    if (isWanted()) image->SetSprite((*pool)[house_key]);
}

Task<> DataCardInfo::ClickCard() {
    // Also the demo is the user's own room once they have saved it: another save would replace that design.
    co_await ScreenController::instance->OpenRoomFromHome(json.data_key, isDemo, ScreenController::Design::Users);
}
