/// The content tool: turns content/ into packs, the asset manifest and the seed of the local services.
#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "content/tool/catalogue/ContactSheets.h"
#include "content/tool/rooms/FloorPlan.h"
#include "content/tool/rooms/RoomPictures.h"
#include "engine/device/Device.h"

#include <CLI/CLI.hpp>

#include <thread>

namespace {

int BuildContent(const content::BuildSettings& settings) {
    // The product's classes, which rooms are put together from, tell of every step.
    const engine::LogDiversion onlyErrors([](engine::LogLevel level, std::string_view line) {
        if (level == engine::LogLevel::Error) fmt::print(stderr, "{}\n", line);
    });
    content::Build build(settings);
    content::AddEverything(build);
    const content::Build::Outcome outcome = build.Finish();
    for (const std::string& problem : outcome.problems) fmt::print(stderr, "{}\n", problem);
    fmt::print("Content: {} made, {} unchanged, {} problems.\n", outcome.made, outcome.unchanged,
               outcome.problems.size());
    return outcome.problems.empty() ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) try {
    // Devices take a catalogue whose date is later than that of their own. Version 1.0 gave it by its machine's clock,
    // so all are dated where the day begins first: 14 hours before UTC.
    setenv("TZ", "UTC-14", true);
    content::BuildSettings settings{.content = "content",
                                    .share = engine::device::ShareFolder(),
                                    .cache = engine::device::CacheFolder() / "content",
                                    .workers = int(std::thread::hardware_concurrency())};
    CLI::App tool("Makes Zimbrel's packs and the seed of its local services from the content folder.");
    tool.require_subcommand(1)->fallthrough();
    tool.add_option("--content", settings.content, "The content folder")->capture_default_str();
    tool.add_option("--share", settings.share, "Where the results go")->capture_default_str();
    tool.add_option("-j,--jobs", settings.workers, "How many things are made at once")
        ->envname("CMAKE_BUILD_PARALLEL_LEVEL")
        ->check(CLI::PositiveNumber);
    tool.add_subcommand("build", "Makes what is missing or out of date, and reports every mistake");
    engine::Path docs = "docs";
    CLI::App* sheets =
        tool.add_subcommand("sheets", "Draws the contact sheets and the best rooms from what the last build made");
    sheets->add_option("folder", docs, "Where they go")->capture_default_str();
    std::string room;
    CLI::App* drafts = tool.add_subcommand("drafts", "Draws all designs of a room through its cameras, into out/");
    drafts->add_option("room", room, "The name of its file in content/rooms")->required();
    CLI::App* plans = tool.add_subcommand("plans", "Draws the plans of all houses, into out/plans.jpg");
    CLI11_PARSE(tool, count, arguments);

    if (sheets->parsed()) {
        content::DrawContactSheets(settings.share, docs);
        content::CopyBestRoomPictures(content::Build(settings), docs);
        return 0;
    }
    if (plans->parsed()) {
        engine::files::Write("out/plans.jpg", content::SheetOfFloorPlans(settings.content).ToJpeg(90));
        return 0;
    }
    if (drafts->parsed()) {
        engine::files::Write("out/" + room + ".jpg", content::DraftsOf(content::Build(settings), room).ToJpeg(90));
        return 0;
    }
    if (!engine::files::FolderExists(settings.content))
        throw std::runtime_error(settings.content.string() + " is no folder: start in the project, or give --content");
    return BuildContent(settings);
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}
