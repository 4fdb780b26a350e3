/// What the user has chosen, from the brand project down to the room: as keys, as names and as pictures.
#pragma once
#include "core/records/Dictionaries.h"

/// The identity of a room design. Designs, cards, orders and events each hold a copy, never the live selection.
struct AppDataKey {
    std::string user_key;          ///< the web API's user id, in decimal
    std::string brandproject_key;  ///< this and the next two are SKUs: upper-case them to ask the catalogue
    std::string project_key;
    std::string house_key;
    std::string houseLink_key;     ///< the house whose room scenes serve the chosen setting, in lower case
    std::string houseSetting_key;  ///< the setting's name, in lower case
    int houseSetting_index = 0;    ///< its place in JsonHouse::houseSettings; -1 when none is chosen
    std::string house_mode_key;    ///< "L" as drawn, "R" mirrored
    std::string house_floor_key;   ///< counted from "0"
    std::string room_key;
    std::string roomLink_key;  ///< the scene variant of the room style; "empty" or "" where the room has one scene

    /// Forgets all but the user.
    void ResetValue();
    bool operator==(const AppDataKey&) const = default;

    FIELDS(user_key, brandproject_key, project_key, house_key, houseLink_key, houseSetting_key, houseSetting_index,
           house_mode_key, house_floor_key, room_key, roomLink_key)
};

/// What the user has chosen, as people read it.
struct AppDataName {
    std::string user_name;
    std::string brandproject_name;  ///< Thai
    std::string project_name;       ///< Thai
    std::string house_name;         ///< English
    std::string house_link_name;
    std::string house_mode_name;
    std::string house_floor_name;
    std::string room_name;

    /// Forgets all but the user.
    void ResetValue();

    FIELDS(user_name, brandproject_name, project_name, house_name, house_link_name, house_mode_name, house_floor_name,
           room_name)
};

/// The selection's pictures, and the three picture pools. A pool entry without a picture is being loaded.
struct AppDataSprite {
    Shared<engine::Sprite> user_sprite, brandproject_sprite, project_sprite, house_sprite;
    Shared<engine::Sprite> house_mode_sprite, house_floor_sprite, room_sprite;
    DictionaryOfStringAndSprite dicSprite;      ///< pictures out of packs, by asset key
    DictionaryOfStringAndSprite dicTaskSprite;  ///< render results, by file key
    DictionaryOfStringAndSprite dicSaveSprite;  ///< pictures of saved designs, by file key
    DictionaryOfStringAndInt dicActiveSprite, dicActiveTaskSprite, dicActiveSaveSprite;

    FIELDS(user_sprite, brandproject_sprite, project_sprite, house_sprite, house_mode_sprite, house_floor_sprite,
           room_sprite, dicSprite, dicTaskSprite, dicSaveSprite, dicActiveSprite, dicActiveTaskSprite,
           dicActiveSaveSprite)
};
