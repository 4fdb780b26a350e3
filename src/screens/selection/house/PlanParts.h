/// What the house plans of both generations are made of: floors, each a picture with a spot on it for each room. They
/// are built from a record, and a plan that was laid out by hand can be written into one.
#pragma once
#include "core/records/Catalogue.h"
#include "core/records/RoomAssets.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

/// The spot of one room.
class PlanSpot : public Component {
public:
    /// What all rooms need, and is worth fetching once one is chosen.
    static constexpr std::array sharedPacks{"material/floor", "material/wall", "material/curtain", "bg/environment"};

    Ref<engine::Image> image_bg;  ///< on the spot's own element
    Ref<engine::Image> image;     ///< the outline
    Ref<GameObject> text_panel;   ///< what the record places for the caption
    Ref<engine::Text> text;

    std::string room_key;
    JsonRoom json;
    JsonPanelRoom jsonRoom;

    /// As the record says. In a mirrored plan the caption is turned back.
    void Place(bool isMirrored);
    void ApplyPanel(Shared<engine::Sprite> sprite_bg, Shared<engine::Sprite> sprite);
    /// As it lies now.
    JsonPanelRoom Capture() const;

    MORE_FIELDS(Component, image_bg, image, text_panel, text)
};

/// A floor without its spots.
class PlanDrawing : public Component {
public:
    Ref<GameObject> panel;     ///< the frame, which the record places
    Ref<engine::Image> image;  ///< fits itself into that
    JsonPanelFloor jsonPanelFloor;

    // For making plans.
    Shared<engine::Sprite> floor_sprite;
    /// The spots' outlines and backgrounds, in their order. Without backgrounds the outlines serve.
    List<Shared<engine::Sprite>> rooms_sprite, rooms_spriteBG;

    /// As it lies now, whichever way round it is shown.
    JsonPanelFloor Capture() const;

    MORE_FIELDS(Component, panel, image, floor_sprite, rooms_sprite, rooms_spriteBG)

protected:
    void ShowDrawing(bool isMirrored);
    void HideDrawing();
    /// Takes this floor of the record, and makes its spots. A room that the record or the catalogue lacks is logged and
    /// left out.
    List<Ref<PlanSpot>> MakeSpots(const HouseUISO& record, const std::string& floor_key, const std::string& houseSku,
                                  const JsonControlProject& catalogue, const GameObject& prefab);
    /// Shows `floor_sprite`, and fixes the frame at the size of its parent.
    void ApplyDrawing();

private:
    void ShowPicture(const Shared<engine::Sprite>& sprite);
};

template <class Spot> class PlanFloor : public PlanDrawing {
public:
    List<Ref<Spot>> rooms;

    /// For making plans: shows the pictures that were given by hand.
    void ApplyPanel() {
        ApplyDrawing();
        const auto& backgrounds = rooms_spriteBG.empty() ? rooms_sprite : rooms_spriteBG;
        for (int index = 0; index < rooms.Count(); ++index)
            rooms[index]->ApplyPanel(backgrounds[index], rooms_sprite[index]);
    }

    MORE_FIELDS(PlanDrawing, rooms)

protected:
    void CreateSpots(const HouseUISO& record, const std::string& floor_key, const std::string& houseSku,
                     const JsonControlProject& catalogue, const GameObject& prefab) {
        rooms.clear();
        for (const Ref<PlanSpot> spot : MakeSpots(record, floor_key, houseSku, catalogue, prefab))
            rooms.push_back(spot.As<Spot>());
    }
};

template <class Floor> class PlanOfHouse : public Component {
public:
    Shared<HouseUISO> houseUISO;
    std::string houseSku;
    List<Ref<Floor>> floors;

    // ---- For making plans ----

    void ApplyPanel() {
        Log("Apply Panel");
        for (const auto& floor : floors) floor->ApplyPanel();
        Log("Done");
    }

    /// Writes the floors and spots into the record as they lie. Each spot is named after its room.
    void ApplyHouseUISO() {
        if (!houseUISO) return;
        houseUISO->dicPanelFloor.Clear();
        houseUISO->dicPanelRoom.Clear();
        WriteHouseUISO();
    }

    /// Adds to the record without emptying it first: a key that it has already throws.
    void WriteHouseUISO() {
        Log("Wirte HouseUISO : {}", houseUISO->name);
        for (int index = 0; index < floors.Count(); ++index) {
            JsonPanelFloor entry = floors[index]->Capture();
            for (const auto& room : floors[index]->rooms) {
                const std::string key = engine::Lower(room->Owner().name);
                houseUISO->dicPanelRoom.Add(key, room->Capture());
                entry.room_names.list.push_back(key);
            }
            houseUISO->dicPanelFloor.Add(fmt::format("floor{}", index + 1), std::move(entry));
        }
        Log("Done");
    }

    MORE_FIELDS(Component, houseUISO, houseSku, floors)
    OPERATIONS(Component, ApplyPanel, ApplyHouseUISO, WriteHouseUISO)
};
