#pragma once
#include <utils/Entity.h>

#include "engine/ui/drawing/DrawList.h"
#include "engine/ui/drawing/GlyphAtlas.h"

namespace filament {
class IndexBuffer;
class Material;
class MaterialInstance;
class Texture;
class VertexBuffer;
}  // namespace filament

namespace engine {

class Gpu;

/// The glyph atlas, with its copy in the renderer.
class AtlasTexture {
public:
    explicit AtlasTexture(Gpu& gpu);
    ~AtlasTexture();
    AtlasTexture(const AtlasTexture&) = delete;

    GlyphAtlas glyphs;
    /// With the rows that have changed sent up.
    filament::Texture& Current();

private:
    Gpu& gpu;
    filament::Texture* texture;
};

/// A draw list in the renderer: one renderable, with a primitive for each run.
class QuadMesh {
public:
    QuadMesh(Gpu& gpu, AtlasTexture& atlas, std::string_view materialName);
    ~QuadMesh();
    QuadMesh(const QuadMesh&) = delete;

    utils::Entity Entity() const { return entity; }
    /// Pictures go up a few at a time, so that no frame waits for all. False while some are still left out.
    bool Show(const DrawList& list);

private:
    struct Part {
        filament::Texture* texture;
        size_t quads;
        bool hasLevels;
    };
    void MakeRoom(size_t quads, size_t parts);
    void Point(const std::vector<Part>& parts);

    Gpu& gpu;
    AtlasTexture& atlas;
    filament::Material& material;
    utils::Entity entity;
    filament::VertexBuffer* vertices = nullptr;
    filament::IndexBuffer* indices = nullptr;
    size_t room = 0;                                     ///< quads
    std::vector<filament::MaterialInstance*> instances;  ///< one for each primitive
};

}  // namespace engine
