#pragma once
#include "engine/scenes/Prefab.h"

#include <map>

namespace content {

/// Reads scene files as people write them (content/README.md) and checks every class, field, operation, reference and
/// text in them against the program.
class SceneReader {
public:
    explicit SceneReader(engine::Path contentFolder) : folder(std::move(contentFolder)) {}

    // `file` is a name below the content folder; where a `text` is given, that is read in its place. A mistake is
    // noted in `problems` and the reading goes on without it. None where no objects can be made of what is left.

    /// The file's objects are the scene's, and its name is the scene's name.
    engine::Shared<engine::SceneAsset> ReadScene(const std::string& file, const std::optional<std::string>& text = {});
    /// The file holds one object.
    engine::Shared<engine::Prefab> ReadPrefab(const std::string& file, const std::optional<std::string>& text = {});

    engine::List<std::string> problems;             ///< each begins with file and line
    std::map<std::string, std::string> sentEvents;  ///< by controls, with a place that sends each

private:
    class Reading;
    bool Read(engine::ObjectTree& tree, bool isScene, const std::string& file, const std::optional<std::string>& text);

    engine::Path folder;
};

}  // namespace content
