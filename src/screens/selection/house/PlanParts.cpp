#include "screens/selection/house/PlanParts.h"

#include "core/helpers/HelpTool.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

using engine::ElementOf;

static void PlaceOnPlan(engine::Element& element, const JsonRectTransform& rect) {
    element.SetPlace({.anchorMin = rect.anchorMin,
                      .anchorMax = rect.anchorMax,
                      .pivot = rect.pivot,
                      .anchoredPosition = {rect.anchoredPosition3d.x, rect.anchoredPosition3d.y},
                      .sizeDelta = rect.sizeDelta});
}

// ---- A spot ----

void PlanSpot::Place(bool isMirrored) {
    ApplyPanel(jsonRoom.image_bg ? jsonRoom.image_bg : jsonRoom.image, jsonRoom.image);
    PlaceOnPlan(image_bg->On(), jsonRoom.rectPanel);
    PlaceOnPlan(ElementOf(*text_panel), jsonRoom.rectText);
    text->SetPhrase({.en = jsonRoom.name, .th = json.roomNameTH});
    text_panel->SetLocalScale({isMirrored ? -1.f : 1.f, 1, 1});
}

void PlanSpot::ApplyPanel(Shared<engine::Sprite> sprite_bg, Shared<engine::Sprite> sprite) {
    image_bg->SetSprite(std::move(sprite_bg));
    image->SetSprite(std::move(sprite));
}

JsonPanelRoom PlanSpot::Capture() const {
    return {text->GetText(), image_bg->GetSprite(), image->GetSprite(),
            HelpTool::GetJsonRectTransform(ElementOf(*this)), HelpTool::GetJsonRectTransform(ElementOf(*text_panel))};
}

// ---- A floor ----

List<Ref<PlanSpot>> PlanDrawing::MakeSpots(const HouseUISO& record, const std::string& floor_key,
                                           const std::string& houseSku, const JsonControlProject& catalogue,
                                           const GameObject& prefab) {
    jsonPanelFloor = record.dicPanelFloor[floor_key];
    // Also the floors that are not shown yet are fitted to the screen, and need their frame for that.
    PlaceOnPlan(ElementOf(*panel), jsonPanelFloor.rectPanel);
    image->SetSprite(jsonPanelFloor.image);
    List<Ref<PlanSpot>> spots;
    for (const std::string& key : jsonPanelFloor.room_names.list) {
        const std::string record_key = JsonControlProject::RoomKey(houseSku, key);
        Log("Create Room Panel : {}", record_key);
        const JsonPanelRoom* place = record.dicPanelRoom.Find(key);
        const JsonRoom* room = catalogue.dicJsonRoom.Find(record_key);
        if (!place) {
            LogError("The plan of {} has no spot for {}", houseSku, key);
        } else if (!room) {
            LogError("The catalogue has no room {}", record_key);
        } else {
            const auto spot = spots.emplace_back(prefab.Copy(image->Owner())->Find<PlanSpot>());
            spot->Owner().name = spot->room_key = key;
            spot->json = *room;
            spot->jsonRoom = *place;
            spot->Place(false);
        }
    }
    return spots;
}

void PlanDrawing::ShowPicture(const Shared<engine::Sprite>& sprite) {
    image->SetSprite(sprite);
    HelpTool::UpdateAspectRatio(image, image->Owner().Find<engine::AspectFitter>());
}

void PlanDrawing::ShowDrawing(bool isMirrored) {
    ShowPicture(jsonPanelFloor.ImageOf(isMirrored));
    PlaceOnPlan(ElementOf(*panel), jsonPanelFloor.rectPanel);
    image->SetEnabled(true);
}

void PlanDrawing::HideDrawing() { image->SetEnabled(false); }

void PlanDrawing::ApplyDrawing() {
    Owner().SetActive(true);
    ShowPicture(floor_sprite);
    engine::Element& frame = ElementOf(*panel);
    const Vector2 size = frame.In()->Size();
    Log("{} : {}", size.x, size.y);
    frame.SetPlace({.anchoredPosition = {}, .sizeDelta = size});
    frame.SetLocalScale({1, 1, 1});
}

JsonPanelFloor PlanDrawing::Capture() const {
    const Shared<engine::Sprite> shown = image->GetSprite();
    const JsonRectTransform frame = HelpTool::GetJsonRectTransform(ElementOf(*panel));
    // A new picture has none yet that is lettered otherwise.
    if (shown != jsonPanelFloor.ImageOf(false) && shown != jsonPanelFloor.ImageOf(true)) return {shown, frame, {}};
    JsonPanelFloor floor = jsonPanelFloor;
    floor.rectPanel = frame;
    floor.room_names = {};
    return floor;
}
