#pragma once
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "tests/support/RoomTest.h"

namespace test {

/// A sample room with what its scene needs beside the editing: the walk's screen, navigation and stored designs.
class SceneTest : public RoomTest {
public:
    SceneTest();

    /// As a stored design names it. The layer follows from the sample catalogue.
    static JsonProductValue Item(const std::string& sku, Vector3 position, int level = 0);
    /// The name of the material that a registered mesh shows now.
    static std::string Wears(const std::string& meshKey);
    /// The names of the cameras that have the screen.
    static std::vector<std::string> Viewing();

    /// Taps an element of the screen, and lets things come to rest.
    void Use(std::string_view path);
    /// One finger, from one point of the screen to another. It stays down.
    void Slide(Vector2 from, Vector2 to);

    static RoomController& Room() { return *RoomController::instance; }
    static CamerasController& Cameras() { return *CamerasController::instance; }
};

}  // namespace test
