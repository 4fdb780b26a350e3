#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "content/tool/scenes/SceneReader.h"
#include "engine/assets/PackWriter.h"
#include "engine/ui/Navigation.h"

#include <regex>

namespace content {

using namespace engine;

static void AddAnswered(const SceneAsset& scene, std::set<std::string>& events) {
    const auto objects = scene.Build();
    for (const auto& navigation : objects->FindAllInChildren<Navigation>(Hidden::Include))
        for (const auto& [event, route] : navigation->routes) events.insert(event);
}

/// The screen events that stand by name in the program's source files.
static std::set<std::string> SentByCode(const Path& sources) {
    static const std::regex sending(R"re((?:SendEvent|CallEvent)\("([^"]+)"\))re");
    std::set<std::string> events;
    for (const std::string& file : files::ListBelow(sources)) {
        if (!file.ends_with(".cpp")) continue;
        for (const std::string& line : Split(files::ReadText(sources / file), "\n"))
            if (std::smatch found; Contains(line, "Event(\"") && std::regex_search(line, found, sending))
                events.insert(found[1]);
    }
    return events;
}

void AddScenes(Build& build) {
    SceneReader reader(build.Source(""));
    PackWriter pack;
    std::set<std::string> answered;
    for (const std::string& file : files::ListBelow(build.Source("scenes"))) {
        const auto scene = reader.ReadScene("scenes/" + file);
        if (!scene) continue;
        pack.Add(scene);
        AddAnswered(*scene, answered);
    }
    build.AddFile("builtin.pack", pack.Finish());
    for (const std::string& problem : reader.problems) build.Report(problem);
    if (!reader.problems.empty()) return;  // the routes may be among what could not be read

    for (const auto& [event, place] : reader.sentEvents)
        if (!answered.contains(event)) build.Report(fmt::format("{}: nothing answers the event '{}'", place, event));
    // The code also knows events of screens that this content does not have: worth a look, but no mistake.
    List<std::string> unanswered;
    for (const std::string& event : SentByCode(build.Source("../src")))
        if (!answered.contains(event)) unanswered.push_back(event);
    if (!unanswered.empty()) Log("Events that the code sends and nothing answers: {}", Join(unanswered, ", "));
}

}  // namespace content
