/*
 * Reads the builder's records from JSON text in Read's default form, writes a room style back to
 * text, and lists the asset keys of an inspiration's pictures.
 */
#include "core/records/Projects.h"

using engine::Read;

JsonBrandProject JsonBrandProject::CreateFromJSON(std::string_view text) { return Read<JsonBrandProject>(text); }
JsonProject JsonProject::CreateFromJSON(std::string_view text) { return Read<JsonProject>(text); }
JsonRoomStyle JsonRoomStyle::CreateFromJSON(std::string_view text) { return Read<JsonRoomStyle>(text); }
JsonHouse JsonHouse::CreateFromJSON(std::string_view text) { return Read<JsonHouse>(text); }
JsonRoom JsonRoom::CreateFromJSON(std::string_view text) { return Read<JsonRoom>(text); }
JsonInspiration JsonInspiration::CreateFromJSON(std::string_view text) { return Read<JsonInspiration>(text); }
JsonZone JsonZone::CreateFromJSON(std::string_view text) { return Read<JsonZone>(text); }

std::string JsonRoomStyle::ToString() const { return engine::Write(*this); }

// Numbers every key from 1, the first included: SKU "AB" with two pictures gives
// "inspiration/image/ab/ab-1" and "inspiration/image/ab/ab-2".
List<std::string> JsonInspiration::ImageKeys() const {
    const std::string sku = engine::Lower(inspirationSku);
    List<std::string> keys;
    // An amount of 0 or less counts as 1, so callers can take the first key without checking.
    for (int number = 1; number <= std::max(amountImage, 1); ++number)
        keys.push_back(fmt::format("inspiration/image/{0}/{0}-{1}", sku, number));
    return keys;
}
