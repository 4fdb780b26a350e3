/*
 * Packs the scenes into builtin.pack and the texts into texts.json, and checks that names used in
 * one place exist in another. AddScenes reads the scenes through one SceneReader, so that problems
 * and sent events gather there across files. The texts and the events are looked at only where the
 * reader noted no problem. What the program itself says or sends is found by searching its source
 * text for calls.
 */
#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "content/tool/scenes/SceneReader.h"
#include "content/tool/scenes/ValueReader.h"
#include "engine/assets/PackWriter.h"
#include "engine/ui/Navigation.h"

namespace content {

using namespace engine;

// Routes can only be had from built objects, so the scene is built here just to be asked. Those of
// hidden objects count too.
static void AddAnswered(const SceneAsset& scene, std::set<std::string>& events) {
    const auto objects = scene.Build();
    for (const auto& navigation : objects->FindAllInChildren<Navigation>(Hidden::Include))
        for (const auto& [event, route] : navigation->routes) events.insert(event);
}

/// The names that stand in the program's source files as the first argument of these calls, each with such a file.
static std::map<std::string, std::string> NamedByCode(const Path& sources, const List<std::string>& calls) {
    std::map<std::string, std::string> names;
    for (const std::string& file : files::ListBelow(sources)) {
        if (!file.ends_with(".cpp")) continue;
        const std::string code = files::ReadText(sources / file);
        for (const std::string& call : calls) {
            const std::string opening = call + "(\"";
            // After a match `at` moves to the first letter of the name, so the next search cannot
            // find the same call again.
            for (std::size_t at = code.find(opening); at != std::string::npos; at = code.find(opening, at)) {
                at += opening.size();
                const std::size_t end = code.find('"', at);
                // Only a literal that is the whole argument counts: `Say("menu.start")` gives
                // menu.start, while `Say("menu." + key)` is passed over, for a space follows its
                // quote.
                const bool isWhole = code[end + 1] == ')' || code[end + 1] == ',';
                // A name that several files use keeps the first file found.
                if (isWhole) names.emplace(code.substr(at, end - at), file);
            }
        }
    }
    return names;
}

static void AddTexts(Build& build) {
    const List<Phrase> phrases = ValueReader(build.Source("")).Phrases();
    build.AddFile("texts.json", ToBytes(Write(phrases)));
    for (const auto& [key, file] : NamedByCode(build.Source("../src"), {"PhraseOf", "Say"}))
        if (std::ranges::find(phrases, key, &Phrase::key) == phrases.end())
            build.Report(fmt::format("src/{}: no text '{}'", file, key));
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
    // The pack is added even where problems were noted; these are reported right after it.
    build.AddFile("builtin.pack", pack.Finish());
    for (const std::string& problem : reader.problems) build.Report(problem);
    if (!reader.problems.empty()) return;  // the routes may be among what could not be read

    AddTexts(build);
    for (const auto& [event, place] : reader.sentEvents)
        if (!answered.contains(event)) build.Report(fmt::format("{}: nothing answers the event '{}'", place, event));
    // The code also knows events of screens that this content does not have: worth a look, but no mistake.
    List<std::string> unanswered;
    for (const auto& [event, file] : NamedByCode(build.Source("../src"), {"SendEvent", "CallEvent"}))
        if (!answered.contains(event)) unanswered.push_back(event);
    if (!unanswered.empty()) Log("Events that the code sends and nothing answers: {}", Join(unanswered, ", "));
}

}  // namespace content
