#pragma once
#include "content/tool/rooms/Plant.h"
#include "engine/pictures/Picture.h"

#include <functional>
#include <memory>

struct RTCSceneTy;

namespace content {

/// Plants and houses under the sun, and pictures of them by rays. There are far too many leaves for any other way:
/// each plant is held once, however often it stands there.
class OpenAir {
public:
    struct Sky {
        glm::vec3 zenith{0.40f, 0.60f, 0.92f}, haze{0.98f, 1.03f, 1.08f};
        float clouds = 0.75f;  ///< the share of the light that they hide where they are
    };
    explicit OpenAir(const glm::vec3& toSun) : OpenAir(toSun, Sky()) {}
    OpenAir(const glm::vec3& toSun, const Sky& sky);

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

    /// A camera that stays level.
    struct Shot {
        glm::vec3 eye, to;
        float fieldOfView = 40;  ///< degrees from top to bottom
        float shift = 0;         ///< parts of its height by which the horizon lies below the middle
        int width = 0, height = 0;
        int samples = 64;
    };
    /// In focus, and less bright than a garden seen from indoors.
    engine::Picture Photograph(const Shot& shot) const;

private:
    struct Placed {
        std::size_t plant;
        glm::mat3 turn;
        float tone;
    };
    struct Spot;

    bool Meet(const glm::vec3& origin, const glm::vec3& direction, Spot& spot) const;
    bool IsClear(const glm::vec3& origin, const glm::vec3& direction) const;
    glm::vec3 SkyAt(const glm::vec3& direction) const;
    /// `first` takes what the ray meets first, and is left alone where that is the sky.
    glm::vec3 Seen(glm::vec3 origin, glm::vec3 direction, Dice& dice, Spot& first) const;
    struct Pixel;
    struct Film;
    struct Ray {
        glm::vec3 origin, direction;
    };
    /// `fewest` and `most` rays are sent. `aim` gets a place within the pixel, from 0 to 1 twice.
    Pixel PixelOf(int fewest, int most, Dice dice, const std::function<Ray(const glm::vec2&)>& aim) const;
    /// `pixelAt` is also asked for those just beyond the picture's edges.
    static engine::Picture Taken(int width, int height, const Film& film,
                                 const std::function<Pixel(int, int)>& pixelAt);
    static void Calm(std::vector<Pixel>& pixels, int wide);

    glm::vec3 toSun;
    Sky sky;
    std::vector<Plant> plants;
    std::vector<std::shared_ptr<RTCSceneTy>> shapes;  ///< of the plants
    std::vector<Placed> placed;
    std::shared_ptr<RTCSceneTy> scene;
};

}  // namespace content
