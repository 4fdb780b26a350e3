#pragma once
#include "content/tool/Entry.h"
#include "content/tool/catalogue/ProjectTables.h"
#include "content/tool/rooms/RoomPlan.h"

#include <map>

namespace content {

/// One room of one house in one style.
struct StyledRoom {
    std::string file;        ///< of its scene: "town/livingroom-loft"
    RoomPlan plan;           ///< with the finishes of the house's preset
    bool hasPreset = false;  ///< those are not the scene's own
    std::string design;      ///< one of the plan's
    std::string name;        ///< one for all that look alike; fit for a file
};

/// Joins catalogue/houses.yaml to the files in rooms/.
class SampleHouses {
public:
    /// `content` is the content folder.
    explicit SampleHouses(engine::Path content);

    const Entry source;
    const JsonControlProject tables;

    Entry EntryOf(const std::string& house) const;
    const RoomPlan& PlanOf(const std::string& file) const;
    /// By SKUs and the room's key. A style that shows no room leaves it with its default design. Throws
    /// std::invalid_argument where the house lacks the room, or the room the style's design.
    StyledRoom RoomOf(const std::string& house, const std::string& room, const std::string& style) const;

private:
    engine::Path content;
    mutable std::map<std::string, RoomPlan> plans;  ///< by file, once they are read
};

}  // namespace content
