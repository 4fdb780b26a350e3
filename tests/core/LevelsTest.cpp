// Keeps src/ to the levels of its README: the table there, from the roof down, is what these tests go by.
#include "engine/base/Files.h"
#include "engine/base/Strings.h"

#include <gmock/gmock.h>
#include <filesystem>
#include <ranges>
#include <regex>
#include <set>

namespace {

namespace fs = std::filesystem;
using Arrow = std::pair<std::string, std::string>;

/// These run upward all the same. An arrow that has gone leaves this list, and none is added.
const std::map<Arrow, std::string> exceptions{
    {{"core/state/DataManagement", "ui/widgets/ImageInfo"}, "the picture pools fill a cell's picture"},
    {{"delivery/AssetManagement", "core/hub/ScreenController"}, "and turn the hub's spinner meanwhile"},
    {{"delivery/AssetManagement", "screens/account/welcome/SuggestInfo"}, "the asset store builds a slide"},
    {{"delivery/FirebaseProgressManagement", "core/hub/ScreenController"}, "an order leads to its page and back"},
    {{"delivery/ProgressBarManagement", "ui/widgets/ProgressBarController"}, "downloads drive their bars"},
    {{"designs/ProductController", "screens/account/NotificationManagement"}, "an order names the device to tell"},
    {{"designs/ProductController", "screens/account/ZimbrelLogin"}, "and its customer"},
    {{"devtools/Scaffolds", "earlier/screens/catalogue/CatalogController"},
     "a tool asks what the earlier catalogue takes for seen"},
    {{"products/ProductInfoController", "room/interface/FeatureFurnitureButton"}, "the page gives way to the drawer"},
    {{"products/RoomStyleInfo", "screens/home/HomeMenuController"}, "a style's card on Home turns to its page"},
    {{"room/scene/RoomController", "designs/ProductController"}, "the room has its design stored"},
};

/// These have functions of a class whose header lies in another folder.
const std::map<Arrow, std::string> bodiesElsewhere{
    {{"ui/layout/HelpToolLayouts", "core/helpers/HelpTool"}, "layouts are read and written as records"},
};

const fs::path source = fs::read_symlink("/proc/self/exe").parent_path() / "../../src";

/// All of src/, by path without the ending: a header and its source are one.
const std::map<std::string, std::string>& Units() {
    static const std::map<std::string, std::string> units = [] {
        std::map<std::string, std::string> read;
        for (const fs::path& file : fs::recursive_directory_iterator(source))
            if (file.extension() == ".h" || file.extension() == ".cpp")
                read[fs::relative(file, source).replace_extension()] += "\n" + engine::files::ReadText(file);
        return read;
    }();
    return units;
}

std::vector<std::string> FindAll(const std::string& text, const std::regex& pattern) {
    std::vector<std::string> found;
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match)
        found.push_back((*match)[1]);
    return found;
}

std::set<Arrow> ArrowsOf(const std::map<Arrow, std::string>& reasons) {
    const auto arrows = std::views::keys(reasons);
    return {arrows.begin(), arrows.end()};
}

std::vector<std::string> Includes(const std::string& text) {
    return FindAll(text, std::regex(R"(#include "([^"]+)\.h")"));
}

TEST(Levels, EachIncludesOnlyWhatStandsBelowIt) {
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
    for (const auto& [unit, text] : Units())
        for (const std::string& included : Includes(text))
            if (floorOf(included) < floorOf(unit)) upward.insert({unit, included});
    EXPECT_THAT(upward, testing::ContainerEq(ArrowsOf(exceptions)));
}

/// Finds the units that need each other, directly or around several corners (Tarjan's way).
struct Circles {
    std::map<std::string, std::set<std::string>> needs;
    std::vector<std::string> largest = {};

    /// Gives the first unit on the way here to which this one leads back.
    std::size_t Visit(const std::string& unit) {
        if (const auto [known, isNew] = place.insert({unit, way.size()}); !isNew) return known->second;
        const std::size_t own = way.size();
        way.push_back(unit);
        std::size_t first = own;
        for (const std::string& needed : needs[unit]) first = std::min(first, Visit(needed));
        if (first < own) return place[unit] = first;
        const std::vector<std::string> circle(way.begin() + std::ptrdiff_t(own), way.end());
        way.resize(own);
        for (const std::string& each : circle) place[each] = std::string::npos;
        if (circle.size() > largest.size()) largest = circle;
        return std::string::npos;
    }

private:
    std::map<std::string, std::size_t> place;
    std::vector<std::string> way;
};

TEST(Levels, NoLargeCircleOfClassesNeedsEachOther) {
    std::map<std::string, std::set<std::string>> headers;  // of each class; two generations have the same names
    for (const auto& [unit, text] : Units())
        for (const std::string& name : FindAll(text, std::regex(R"(\n(?:class|struct) (?:\[\[.*\]\] )?(\w+)[^;{]*\{)")))
            headers[name].insert(unit);

    // What a function needs, its class needs, wherever the function stands.
    Circles circles;
    std::set<Arrow> elsewhere;
    for (const auto& [unit, text] : Units()) {
        const std::vector<std::string> included = Includes(text);
        std::set<std::string> owners{unit};
        for (const std::string& name : FindAll(text, std::regex(R"(\n(?:[^\s({=][^({=\n]*\b)?(\w+)::[\w:~]+\()")))
            if (!headers[name].contains(unit))
                std::ranges::copy_if(included, std::inserter(owners, owners.end()),
                                     [&](const std::string& header) { return headers[name].contains(header); });
        for (const std::string& owner : owners) {
            circles.needs[owner].insert(included.begin(), included.end());
            if (fs::path(owner).parent_path() != fs::path(unit).parent_path()) elsewhere.insert({unit, owner});
        }
    }
    EXPECT_THAT(elsewhere, testing::ContainerEq(ArrowsOf(bodiesElsewhere)));

    for (const auto& [unit, text] : Units()) circles.Visit(unit);
    EXPECT_LE(circles.largest.size(), 40u) << engine::Join(circles.largest, "\n");
}

}  // namespace
