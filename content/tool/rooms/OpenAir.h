#pragma once
#include "content/tool/rooms/Plant.h"
#include "engine/pictures/Picture.h"

#include <memory>

struct RTCSceneTy;

namespace content {

/// Plants under a mild sun, and panoramas of them by rays. They have far too many leaves to be drawn in any other way:
/// each plant is held once, however often it stands there.
class OpenAir {
public:
    explicit OpenAir(const glm::vec3& toSun);

    /// Gives the number by which `Place` knows it.
    std::size_t Add(Plant plant);
    /// `tone` makes it lighter or darker than others of its kind, and is 1 in the mean.
    void Place(std::size_t plant, const glm::mat4& at, float tone);

    struct View {
        glm::vec3 eye;
        int width = 0;             ///< pixels all round; the middle looks along +z, the right quarter along +x
        float low = -1, high = 1;  ///< the sines of its lower and its upper edge's angle: rows are apart evenly in them
        int samples = 16;          ///< at most so many rays for each pixel
    };
    /// Not quite in focus, as the view from a window is for somebody who looks at the room. After the last `Place`.
    engine::Picture Photograph(const View& view) const { return Photograph(view, 0, view.width); }
    /// Some of its columns.
    engine::Picture Photograph(const View& view, int from, int to) const;

private:
    struct Placed {
        std::size_t plant;
        glm::mat3 turn;
        float tone;
    };
    struct Spot;

    bool Meet(const glm::vec3& origin, const glm::vec3& direction, Spot& spot) const;
    bool IsClear(const glm::vec3& origin, const glm::vec3& direction) const;
    glm::vec3 Sky(const glm::vec3& direction) const;
    glm::vec3 Seen(glm::vec3 origin, glm::vec3 direction, Dice& dice) const;
    glm::vec3 PixelOf(const View& view, int column, int row) const;

    glm::vec3 toSun;
    std::vector<Plant> plants;
    std::vector<std::shared_ptr<RTCSceneTy>> shapes;  ///< of the plants
    std::vector<Placed> placed;
    std::shared_ptr<RTCSceneTy> scene;
};

}  // namespace content
