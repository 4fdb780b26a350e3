/// The sample content that the build has made, for the tests and benchmarks of render orders.
#pragma once
#include "core/records/Catalogue.h"
#include "core/records/Orders.h"
#include "engine/assets/Pack.h"
#include "engine/device/Device.h"
#include "engine/net/Database.h"

namespace test {

inline engine::Path SampleSeed() { return engine::device::ShareFolder() / "seed"; }
inline engine::Path SamplePacks() { return SampleSeed() / "zimbrel/Asset/Production/1.0/Linux"; }
inline Shared<PatchSO> SampleCatalogue() { return engine::Pack::Open(SamplePacks() / "patch")->First<PatchSO>(); }

/// User 7's order of a room of house H1, furnished as it comes.
inline JsonRender SampleOrder(const std::string& room = "bedroom1", const std::string& side = "L") {
    const engine::Snapshot seed("", engine::Node::Parse(engine::files::ReadText(SampleSeed() / "database.json")));
    const auto design =
        seed.Child(fmt::format("Production/default/house_sku/h1/{}/{}/data", room, side)).As<JsonDefaultValue>();
    const std::string floor = room.starts_with("bedroom") ? "floor2" : "floor1";
    return {
        .status = "new",
        .user_key = "7",
        .user_token = "a-device",
        .user_data = {.email = "nok@example.com", .firstnameEN = "Nok", .userId = 7},
        .info = {.data_key = {"7", "b-1", "p1", "h1", "h1", "default", 0, side, floor, room, "empty"}, .onProp = true},
        .materials = design.materials,
        .products = design.products,
        .distributed_at = "2024-03-05 14:00:00"};
}

/// The texts of a PDF file's pages, as a reader copies them out.
inline List<std::string> PagesOf(const engine::Path& pdf) {
    const std::string text = pdf.string() + ".txt";
    if (std::system(fmt::format("pdftotext -raw '{}' '{}'", pdf.string(), text).c_str()) != 0)
        throw std::runtime_error("it cannot be read: " + pdf.string());
    List<std::string> pages = engine::Split(engine::files::ReadText(text), "\f");
    pages.pop_back();
    return pages;
}

}  // namespace test
