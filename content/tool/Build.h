#pragma once

#include "content/tool/Recipe.h"
#include "engine/Engine.h"
#include "engine/net/Node.h"

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace content {

struct BuildSettings {
    std::filesystem::path content;  ///< the project's content folder
    std::filesystem::path share;    ///< where the results go
    std::filesystem::path cache;    ///< slow results by recipe, shared by all copies of the project
    int workers = 1;                ///< how many makers run at once
};

/// One run of the content tool. Steps (Steps.h) say what shall exist and what it is made from; `Finish` then makes what
/// is missing or out of date, removes what nobody asked for, and writes the asset manifest and the database seed.
///
/// Makers run in worker processes, one after the other in each. So they may use objects, the renderer and threads
/// freely, but all that comes back from one is its bytes or its exception. Steps stay quick and start no threads.
class Build {
public:
    using Maker = std::function<engine::Bytes()>;

    explicit Build(BuildSettings settings);

    /// A file or folder of the project's content: `Source("catalogue/products.yaml")`.
    std::filesystem::path Source(const std::filesystem::path& name) const { return settings.content / name; }
    /// What the tool remembers of the last build here. It lies beside the results, and is not published.
    std::filesystem::path Memory(const std::string& name) const { return settings.share / ("content." + name); }

    // For steps

    /// Publishes a pack under its asset key. It is made only when its recipe differs from the last build's.
    void AddPack(const std::string& key, const Recipe& recipe, Maker make);
    /// Publishes a pack that was quick to make.
    void AddPack(const std::string& key, engine::Bytes pack);
    /// A file that is installed with the programs, by its name in the share folder.
    void AddFile(const std::string& name, const Recipe& recipe, Maker make);
    void AddFile(const std::string& name, engine::Bytes bytes);
    /// A node of the database seed, by its path below the environment: `AddNode("system/trend", json)`.
    void AddNode(const std::string& path, const std::string& json);
    /// Makes it a problem when no step publishes this pack. `user` says who needs it: "product SF001".
    void ExpectPack(const std::string& key, const std::string& user);
    /// A mistake in the content, beginning with its file and line where it has one. The build goes on, and fails in the
    /// end.
    void Report(const std::string& problem);

    // For makers

    /// A slow result, kept in the user's cache folder.
    engine::Bytes Cached(const Recipe& recipe, const Maker& make) const;
    /// A slow and small result, kept in the project: "products/sf001.jpg" lies in content/kept/products/sf001.HASH.jpg.
    /// When the recipe has changed it is made anew and replaces the old file.
    engine::Bytes Kept(const std::string& name, const Recipe& recipe, const Maker& make) const;

    struct Outcome {
        int made = 0;       ///< results written in this run
        int unchanged = 0;  ///< results of an earlier run that still hold
        std::vector<std::string> problems;
    };
    Outcome Finish();

    /// Where the pack of a key is published, as a name in the share folder.
    static std::string NameOfPack(const std::string& key);

private:
    struct Result {
        std::string recipe;
        Maker make;
        std::string packKey;  ///< empty for a plain file
    };

    void Add(const std::string& name, Result result);
    /// Gives the names of those that were made, and reports the others.
    std::vector<std::string> MakeResults(const std::vector<std::string>& names);

    BuildSettings settings;
    std::map<std::string, Result> results;  ///< by name in the share folder
    std::vector<std::pair<engine::NodePath, engine::Node>> nodes;
    std::vector<std::pair<std::string, std::string>> expected;
    std::vector<std::string> problems;
};

}  // namespace content
