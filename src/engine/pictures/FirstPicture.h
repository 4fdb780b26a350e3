#pragma once
#include "engine/Engine.h"

namespace engine {

class GameObject;
class Material;

/// For a page that still hides the screen cameras: call it once a frame, and take the page away when it says true.
/// Their picture is then whole, in traced light and sharp. Without a display that is at once.
bool PrepareFirstPicture();

/// What a first picture will need of meshes and textures, made on other threads while the page still moves. It is there
/// for as long as this is.
class Provisions {
public:
    /// For all that is shown below the object, which need not be in the world and may go at once.
    void Add(const GameObject& object);
    void Add(const Material& material);
    bool AreReady() const { return !stock || stock->underWay == 0; }

private:
    struct Stock {
        std::vector<std::shared_ptr<const void>> made;
        int underWay = 0;
    };
    std::shared_ptr<Stock> stock = std::make_shared<Stock>();  ///< also held by the work that is under way
};

}  // namespace engine
