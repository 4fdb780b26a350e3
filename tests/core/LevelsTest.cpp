// Keeps src/ to the levels of its README: the table there, from the roof down, is what this test goes by.
#include "engine/base/Files.h"
#include "engine/base/Strings.h"

#include <gmock/gmock.h>
#include <filesystem>
#include <regex>
#include <set>

namespace {

namespace fs = std::filesystem;
using Arrow = std::pair<std::string, std::string>;

/// These run upward all the same. An arrow that has gone leaves this list, and none is added.
const std::map<Arrow, std::string> exceptions{
    {{"core/hub/ManagementInfo", "devtools/TestManagement"}, "scene authors find every manager in one place"},
    {{"core/state/DataManagement", "ui/widgets/ImageInfo"}, "the picture pools fill a cell's picture"},
    {{"delivery/AssetManagement", "core/hub/ScreenController"}, "and turn the hub's spinner meanwhile"},
    {{"delivery/AssetManagement", "screens/account/welcome/SuggestInfo"}, "the asset store builds a slide"},
    {{"delivery/FirebaseProgressManagement", "core/hub/ScreenController"}, "an order leads to its page and back"},
    {{"delivery/ProgressBarManagement", "ui/widgets/ProgressBarController"}, "downloads drive their bars"},
    {{"designs/ProductController", "screens/account/NotificationManagement"}, "an order names the device to tell"},
    {{"designs/ProductController", "screens/account/ZimbrelLogin"}, "and its customer"},
    {{"devtools/Scaffolds", "earlier/screens/catalogue/CatalogController"}, "staff build both generations' rooms"},
    {{"products/ProductInfoController", "room/interface/FeatureFurnitureButton"}, "the page gives way to the drawer"},
    {{"products/RoomStyleInfo", "screens/home/HomeMenuController"}, "a style's card on Home turns to its page"},
    {{"room/scene/RoomController", "designs/ProductController"}, "the room has its design stored"},
};

std::vector<std::string> FindAll(const std::string& text, const std::regex& pattern) {
    std::vector<std::string> found;
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match)
        found.push_back((*match)[1]);
    return found;
}

TEST(Levels, EachIncludesOnlyWhatStandsBelowIt) {
    const fs::path source = fs::read_symlink("/proc/self/exe").parent_path() / "../../src";
    std::map<std::string, int> floors;  // the first row of the table is 0
    int row = 0;
    std::istringstream readme(engine::files::ReadText(source / "README.md"));
    for (std::string line; std::getline(readme, line) && !engine::Contains(line, "../services/"); ++row)
        if (line.starts_with("|"))
            for (const std::string& folder :
                 FindAll(line.substr(0, line.find('|', line.find('`'))), std::regex("`([a-z/]+/)`")))
                floors[folder] = row;
    ASSERT_TRUE(floors.contains("core/records/")) << "the README's table has changed its form";

    const auto floorOf = [&](const std::string& path) {
        const auto folder =
            std::ranges::find_if(floors, [&](const auto& entry) { return path.starts_with(entry.first); });
        return folder == floors.end() ? row : folder->second;  // the engine, and what all share
    };
    std::set<Arrow> upward;
    for (const fs::path& file : fs::recursive_directory_iterator(source)) {
        if (file.extension() != ".h" && file.extension() != ".cpp") continue;
        const std::string unit = fs::relative(file, source).replace_extension();
        for (const std::string& included :
             FindAll(engine::files::ReadText(file), std::regex(R"(#include "([^"]+)\.h")")))
            if (floorOf(included) < floorOf(unit)) upward.insert({unit, included});
    }
    std::set<Arrow> allowed;
    for (const auto& [arrow, reason] : exceptions) allowed.insert(arrow);
    EXPECT_THAT(upward, testing::ContainerEq(allowed));
}

}  // namespace
