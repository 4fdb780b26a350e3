#include "earlier/screens/home/DataCardInfo.h"

#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/Packs.h"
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
           earlier::Catalogue().dicJsonRoom.ContainsKey(JsonControlProject::RoomKey(keys.house_key, keys.room_key));
}

void DataCardInfo::Show(const JsonCardInfo& card, Shared<DictionaryOfStringAndSprite> pool) {
    json = card;
    const AppDataKey& keys = json.data_key;
    const JsonHouse& record = earlier::Catalogue().dicJsonHouse[Upper(keys.house_key)];
    const std::string house = fmt::format("{} ({})", Upper(record.houseNameEN), keys.house_mode_key);
    const std::string room = HelpTool::PrintNameRoom(keys.room_key), date = Shown(json.updated_date);
    const int floor = FloorNumber(keys.house_floor_key);

    const auto write = [](Ref<engine::Text> label, const std::string& words) {
        if (label) label->SetText(engine::Literal(words));
    };
    write(house_text, house);
    write(room_text, fmt::format("{}Floor, {}", floor, room));
    write(time_text, date);
    write(text_L, fmt::format("{} : {} Floor : {}", house, floor, room));
    write(text_R, date.empty() ? Upper("Waiting you to visit") : "Last modified : " + date);
    Start(ShowPicture(keys.house_key, std::move(pool)));
}

Task<> DataCardInfo::ShowPicture(std::string house_key, Shared<DictionaryOfStringAndSprite> pool) {
    if (!pool->ContainsKey(house_key)) {
        image->SetSprite(nullptr);
        auto picture = co_await earlier::LoadRecord<engine::Sprite>(selection::PackKey("house", house_key, "image"));
        if (!pool->ContainsKey(house_key)) pool->Add(house_key, std::move(picture));
    }
    if (!IsGone() && json.data_key.house_key == house_key) image->SetSprite((*pool)[house_key]);
}

Task<> DataCardInfo::ClickCard() {
    // Also the demo is the user's own room once they have saved it: another save would replace that design.
    co_await ScreenController::instance->OpenRoomFromHome(json.data_key, isDemo, ScreenController::Design::Users);
}
