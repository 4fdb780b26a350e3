/*
 * Turns catalogue records and keys into phrases with an English and a Thai text. The NameOf
 * overloads read a record's own fields, while the functions below them find the record by its key
 * and choose what to show when it is absent. A phrase may leave the Thai empty; Joined then puts
 * the English in its place.
 */
#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "engine/device/Preferences.h"

using engine::Phrase;

bool IsStaff() { return engine::preferences::GetInt("access_dev") == 1; }

Phrase NameOf(const JsonBrandProject& brand) {
    return {.en = brand.brandProjectNameEN, .th = brand.brandProjectNameTH};
}
Phrase NameOf(const JsonProject& project) { return {.en = project.projectNameEN, .th = project.projectNameTH}; }
Phrase NameOf(const JsonHouse& house) { return {.en = house.houseNameEN, .th = house.houseNameTH}; }
Phrase NameOf(const JsonHouseSetting& setting) { return {.en = setting.name, .th = setting.nameTH}; }
Phrase NameOf(const JsonRoom& room) {
    const std::string& name = room.roomNameEN;
    // A catalogue may have the room's key for its name.
    const bool isKey = name == engine::Replace(engine::Lower(name), " ", "");
    // "masterbedroom" equals its own lower-case form without blanks, so it counts as a key and
    // goes through PrintNameRoom. "Master Bedroom" differs from that form and is shown as it
    // stands.
    return {.en = isKey ? HelpTool::PrintNameRoom(name) : name, .th = room.roomNameTH};
}
Phrase NameOf(const JsonRoomStyle& style) { return {.en = style.roomStyleNameEN, .th = style.roomStyleNameTH}; }
Phrase NameOf(const JsonZone& zone) { return {.en = zone.zoneName, .th = zone.zoneNameTH}; }

Phrase NameOf(const JsonCollection& collection) {
    const Phrase bookmarks = engine::PhraseOf("collections.bookmarks");
    // A bookmarks collection whose stored name is no longer the built-in English one was renamed,
    // so it shows the user's text without a Thai version.
    const bool isBuiltIn = collection.IsBookmarks() && collection.collection_name == bookmarks.en;
    return isBuiltIn ? bookmarks : Phrase{.en = collection.collection_name};
}

Phrase NameOf(const JsonProduct& product) {
    // The first variant names the product, so productDetails must not be empty.
    const JsonProductDetail& variant = product.productDetails.front();
    if (!IsStaff()) return {.en = variant.productNameEN, .th = variant.productNameTH};
    Log("Access Dev Mode : Sku Title");
    return {.en = variant.productSkuOriginal};
}

Phrase GroupName(const JsonControlProduct& catalogue, const std::string& key) {
    // The Thai names stand in the products.
    for (const auto& [sku, product] : catalogue.dicProduct) {
        // Within a product the category is tried before the sub-category and the styles, and the
        // first product that matches ends the search. The comparison is exact, case included.
        const JsonMasterCategory& category = product.category;
        if (category.categoryNameEN == key) return {.en = key, .th = category.categoryNameTH};
        if (category.subCategoryNameEN == key) return {.en = key, .th = category.subCategoryNameTH};
        for (const JsonProductDetail& variant : product.productDetails)
            for (const JsonStyle& style : variant.productDetailStyles)
                if (style.styleNameEN == key) return {.en = key, .th = style.styleNameTH};
    }
    // No product carries this group, so the key itself serves as the English name.
    return {.en = key};
}

Phrase RoomName(const JsonControlProject& catalogue, const std::string& house_key, const std::string& room_key) {
    const std::string name = HelpTool::PrintNameRoom(room_key);
    const JsonRoom* room = catalogue.dicJsonRoom.Find(JsonControlProject::RoomKey(house_key, room_key));
    if (!room) return {.en = name};
    // PrintNameRoom gives back a key that it has no name for. Only then does the catalogue's
    // English name step in.
    return {.en = name == room_key ? room->roomNameEN : name, .th = room->roomNameTH};
}

Phrase WithSetting(const Phrase& name, const JsonControlProject& catalogue, const AppDataKey& room) {
    const std::string key = engine::Lower(room.houseSetting_key);
    const JsonHouse* house = catalogue.dicJsonHouse.Find(engine::Upper(room.house_key));
    // An unknown house and the "default" setting both leave the name as it was. So does a setting
    // that the house does not list, at the end.
    if (!house || key == "default") return name;
    for (const JsonHouseSetting& setting : house->houseSettings)
        if (engine::Lower(setting.name) == key) return Joined({name, NameOf(setting)}, " · ");
    return name;
}

Phrase Joined(const List<Phrase>& names, std::string_view separator) {
    List<std::string> english, thai;
    for (const Phrase& name : names) {
        english.push_back(name.en);
        // Falls back for each name by itself: "A" with Thai "ก" and "B" without Thai, joined by
        // "-", give "A-B" and "ก-B".
        thai.push_back(name.th.empty() ? name.en : name.th);
    }
    return {.en = engine::Join(english, separator), .th = engine::Join(thai, separator)};
}

Phrase PlaceName(const JsonControlProject& catalogue, const AppDataKey& room,
                 const std::optional<std::string>& missing) {
    const auto nameIn = [&](const auto& table, const std::string& key) {
        // An empty `missing` still counts as given and leaves the place blank; only without one
        // does the upper-case key appear. The room does not use it, as RoomName has its own
        // fallback.
        return NameIn(table, key, missing.value_or(engine::Upper(key)));
    };
    return Joined({nameIn(catalogue.dicJsonProject, room.project_key), nameIn(catalogue.dicJsonHouse, room.house_key),
                   RoomName(catalogue, room.house_key, room.room_key)},
                  "-");
}
