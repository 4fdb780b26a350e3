#pragma once
#include "content/tool/Entry.h"
#include "content/tool/rooms/OpenAir.h"

#include <map>

namespace content {

/// Puts plants of Plant.cpp's kinds on level ground. Throws for another kind.
class Planter {
public:
    Planter(OpenAir& garden, Dice& dice, float ground) : garden(garden), dice(dice), ground(ground) {}

    /// A height of 0 is the kind's own.
    void Put(const std::string& kind, const glm::vec2& at, float height, float turn);
    void PutHedge(const glm::vec2& from, const glm::vec2& to, float height);
    static constexpr float turfSize = 0.5f;  ///< of one square of the kind "turf"

private:
    OpenAir& garden;
    Dice& dice;
    float ground;
    std::map<std::string, std::vector<std::pair<std::size_t, float>>> kinds;  ///< with their natural heights
};

/// Lays out terrace, lawn and plants as content/rooms/garden.yaml says. Takes some seconds.
void LayOut(OpenAir& garden, const Entry& file);

}  // namespace content
