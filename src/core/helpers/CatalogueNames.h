/// What the catalogue's things are called, in both languages. Names are the builder's own text: put them through
/// engine::Literal where tags would count.
#pragma once
#include "core/records/Catalogue.h"
#include "core/records/Collections.h"
#include "core/records/Selection.h"
#include "engine/ui/Phrase.h"

/// The staff's preference is set: they see keys in place of products' names, and may store a room's default design.
bool IsStaff();

engine::Phrase NameOf(const JsonBrandProject& brand);
engine::Phrase NameOf(const JsonProject& project);
engine::Phrase NameOf(const JsonHouse& house);
engine::Phrase NameOf(const JsonHouseSetting& setting);
engine::Phrase NameOf(const JsonRoom& room);
engine::Phrase NameOf(const JsonRoomStyle& style);
engine::Phrase NameOf(const JsonZone& zone);
engine::Phrase NameOf(const JsonProduct& product);
/// The built-in one has a name in both languages, unless the user has given it another.
engine::Phrase NameOf(const JsonCollection& collection);

/// A record's name by its key, in any case. Where the catalogue has it no longer, `missing` stands for it.
template <class Record>
engine::Phrase NameIn(const Dictionary<std::string, Record>& table, const std::string& key,
                      const std::string& missing) {
    const Record* record = table.Find(engine::Upper(key));
    return record ? NameOf(*record) : engine::Phrase{.en = missing};
}

/// Of a category, sub-category or style by its English name, which is its key in the indexes.
engine::Phrase GroupName(const JsonControlProduct& catalogue, const std::string& key);
engine::Phrase RoomName(const JsonControlProject& catalogue, const std::string& house_key, const std::string& room_key);
/// The name of a house or room, with its setting unless that is the usual one: each setting has designs of its own.
engine::Phrase WithSetting(const engine::Phrase& name, const JsonControlProject& catalogue, const AppDataKey& room);
/// One text of all, with the separator between them.
engine::Phrase Joined(const List<engine::Phrase>& names, std::string_view separator);
/// "Project-House-Room". Where the catalogue lacks one of the first two, `missing` stands for it, or else its key.
engine::Phrase PlaceName(const JsonControlProject& catalogue, const AppDataKey& room,
                         const std::optional<std::string>& missing = {});
