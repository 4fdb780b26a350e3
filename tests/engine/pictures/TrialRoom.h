#pragma once
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/RoomLight.h"
#include "engine/pictures/Texture.h"

namespace test {

inline engine::Shared<engine::Material> Paint(const engine::Color& color,
                                              const char* shader = engine::shaders::standard) {
    auto material = std::make_shared<engine::Material>();
    material->color = color;
    material->shader = shader;
    return material;
}

inline engine::Ref<engine::MeshRenderer> AddMesh(engine::GameObject& parent, engine::MeshData data,
                                                 engine::Shared<engine::Material> material) {
    const auto renderer = parent.AddChild("mesh")->Add<engine::MeshRenderer>();
    renderer->mesh = std::make_shared<engine::Mesh>(std::move(data));
    renderer->sharedMaterials = {std::move(material)};
    return renderer;
}

/// Its bottom's middle is at `at`.
inline engine::Ref<engine::MeshRenderer> AddBox(engine::GameObject& parent, engine::Vector3 at, engine::Vector3 size,
                                                engine::Shared<engine::Material> material) {
    engine::MeshData data;
    data.AddBox({{-size.x / 2, 0, -size.z / 2}, {size.x / 2, size.y, size.z / 2}});
    const auto renderer = AddMesh(parent, std::move(data), std::move(material));
    renderer->Owner().SetLocalPosition(at);
    return renderer;
}

/// A grey room from -2 to 2 in x and z, 2.5 high. The wall at -x is open from z = -1 to 1 and up to 2, and through
/// that the sun reaches the floor as far as x = 0.
struct TrialRoom {
    engine::Ref<engine::GameObject> root = engine::world.Root().AddChild("room");
    engine::Ref<engine::MeshRenderer> floor, ceiling, walls;
    engine::Ref<engine::RoomLight> light = root->Add<engine::RoomLight>();
    engine::Ref<engine::Camera> camera = engine::world.Root().AddChild("camera")->Add<engine::Camera>();

    explicit TrialRoom(float detail = 0.15f) {
        const auto shell = [&](std::initializer_list<std::array<engine::Vector3, 3>> quads) {
            engine::MeshData data;
            for (const auto& [corner, u, v] : quads) data.AddQuad(corner, u, v);
            const auto renderer = AddMesh(*root, std::move(data), Paint({0.7f, 0.7f, 0.7f}));
            renderer->lightRole = engine::LightRole::Room;
            renderer->lightDetail = detail;
            return renderer;
        };
        const engine::Vector3 x(4, 0, 0), up(0, 2.5f, 0), z(0, 0, 4), low(-2, 0, -2);
        floor = shell({{low, z, x}});
        ceiling = shell({{low + up, x, z}});
        walls = shell({{low, x, up},
                       {low + z, up, x},
                       {low + x, z, up},
                       {low, up, z / 4},
                       {low + z * 0.75f, up, z / 4},
                       {{{-2, 2, -1}, {0, 0.5f, 0}, z / 2}}});
        light->openings = {{.corner = {-2, 0, -1}, .u = {0, 2, 0}, .v = {0, 0, 2}}};
        light->toSun = {-1, 1, 0};
        light->stored = light->WorkOut(*root);
    }

    /// Straight down through the ceiling: the floor just fills a square picture, +x to the right and +z at the top.
    void LookDown() const {
        camera->orthographic = true;
        camera->orthographicSize = 2;
        camera->Owner().SetPosition({0, 5, 0});
        camera->Owner().SetEulerAngles({90, 0, 0});
    }
};

}  // namespace test
