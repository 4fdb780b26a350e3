/*
 * Sends what the painter produced to filament, as a texture for the glyph atlas and one renderable
 * for a draw list. Show finds the texture of each run and gathers the quads in one vertex buffer,
 * MakeRoom replaces buffers that are too small, and Point gives each primitive its texture and its
 * stretch of the indices. MakeRoom has to come before the upload, which goes into the buffer it
 * may have just made, and Point after it, since a rebuilt renderable starts with empty primitives.
 */
#include "engine/ui/drawing/QuadMesh.h"

#include <filament/Engine.h>
#include <filament/IndexBuffer.h>
#include <filament/Material.h>
#include <filament/MaterialInstance.h>
#include <filament/RenderableManager.h>
#include <filament/Texture.h>
#include <filament/TextureSampler.h>
#include <filament/VertexBuffer.h>
#include <utils/EntityManager.h>

#include "engine/pictures/gpu/Gpu.h"

namespace engine {
namespace {

using Vertex = DrawList::Vertex;
using Renderables = filament::RenderableManager;

constexpr size_t indicesPerQuad = 6;
constexpr auto uploadTime = std::chrono::milliseconds(8);  ///< of a frame; one picture goes up in any case

/// Hands the memory of a vector to the renderer, which frees it when it is done.
template <class Descriptor, class T, class... Format> Descriptor Handed(std::vector<T> values, Format... format) {
    // The renderer reads the memory only later, so the vector moves to the heap and its release
    // callback deletes it there. A local vector would be gone by then.
    auto* kept = std::make_unique<std::vector<T>>(std::move(values)).release();
    const auto release = [](void*, size_t, void* held) { delete static_cast<std::vector<T>*>(held); };
    return Descriptor(kept->data(), kept->size() * sizeof(T), format..., release, kept);
}

}  // namespace

// The texture has one channel, and the swizzle repeats it in all four, so a shader reads the same
// value from r, g, b and a.
AtlasTexture::AtlasTexture(Gpu& gpu) : gpu(gpu) {
    constexpr auto grey = filament::Texture::Swizzle::CHANNEL_0;
    texture = filament::Texture::Builder()
                  .width(GlyphAtlas::side)
                  .height(GlyphAtlas::side)
                  .format(filament::Texture::InternalFormat::R8)
                  .swizzle(grey, grey, grey, grey)
                  .build(gpu.Engine());
}

AtlasTexture::~AtlasTexture() { gpu.Engine().destroy(texture); }

filament::Texture& AtlasTexture::Current() {
    using Target = filament::Texture;
    // The range is half open: rows 10 to 14 send four rows, starting at y 10. They are copied into
    // a vector of their own, so that later changes to the atlas cannot touch an upload that is
    // still waiting.
    if (const auto [from, to] = glyphs.TakeChangedRows(); from < to) {
        const auto rows = glyphs.Rows(from, to);
        texture->setImage(gpu.Engine(), 0, 0, from, GlyphAtlas::side, to - from,
                          Handed<Target::PixelBufferDescriptor>(std::vector(rows.begin(), rows.end()),
                                                                Target::Format::R, Target::Type::UBYTE));
    }
    return *texture;
}

QuadMesh::QuadMesh(Gpu& gpu, AtlasTexture& atlas, std::string_view materialName)
    : gpu(gpu), atlas(atlas), material(gpu.MaterialNamed(materialName)), entity(utils::EntityManager::get().create()) {}

// The renderable goes first because it refers to the instances and buffers. The material is only
// borrowed from the Gpu, so it is not destroyed here.
QuadMesh::~QuadMesh() {
    filament::Engine& renderer = gpu.Engine();
    renderer.destroy(entity);
    utils::EntityManager::get().destroy(entity);
    for (filament::MaterialInstance* instance : instances) renderer.destroy(instance);
    renderer.destroy(vertices);
    renderer.destroy(indices);
}

bool QuadMesh::Show(const DrawList& list) {
    const auto deadline = std::chrono::steady_clock::now() + uploadTime;
    std::vector<DrawList::Quad> quads;
    std::vector<Part> parts;
    quads.reserve(list.QuadCount());
    for (const DrawList::Run& run : list.runs) {
        const auto* drawn = dynamic_cast<const RenderTexture*>(run.texture.get());
        // The clock is read only between uploads, so one that starts before the deadline may end
        // after it. Atlas runs, render textures and pictures that are already up are never left
        // out. The list itself is not altered, so another call with it picks up what was skipped.
        if (run.texture && !drawn && !gpu.IsUploaded(*run.texture) && std::chrono::steady_clock::now() > deadline)
            continue;
        filament::Texture& texture = drawn         ? gpu.TextureOf(*drawn)
                                     : run.texture ? gpu.TextureOf(run.texture)
                                                   : atlas.Current();
        parts.push_back({&texture, run.quads.size(), texture.getLevels() > 1});
        for (DrawList::Quad quad : run.quads) {
            // The rows of a render texture run the other way, so 0.25 becomes 0.75. The quad is a
            // copy, which leaves the list fit to be shown or compared again.
            if (drawn)
                for (Vertex& vertex : quad) vertex.inTexture.y = 1 - vertex.inTexture.y;
            quads.push_back(quad);
        }
    }
    // An empty list gets past this too: the first call still builds a renderable, which Point
    // needs.
    MakeRoom(quads.size(), parts.size());
    if (!quads.empty())
        vertices->setBufferAt(gpu.Engine(), 0, Handed<filament::VertexBuffer::BufferDescriptor>(std::move(quads)));
    Point(parts);
    return parts.size() == list.runs.size();
}

/// Buffers and primitives cannot grow: larger ones take their place.
void QuadMesh::MakeRoom(size_t quads, size_t parts) {
    // Room is never given back, so a list that shrinks and grows again causes no rebuild.
    if (vertices && quads <= room && parts <= instances.size()) return;
    filament::Engine& renderer = gpu.Engine();
    renderer.getRenderableManager().destroy(entity);
    renderer.destroy(vertices);
    renderer.destroy(indices);
    // Powers of two keep rebuilds rare: 300 quads make room for 512, and 5 parts make 8 instances.
    // The old room counts as well, so that a rebuild for more parts does not shrink it.
    room = std::max({room, size_t(256), std::bit_ceil(quads)});
    while (instances.size() < std::max(size_t(4), std::bit_ceil(parts))) instances.push_back(material.createInstance());

    using Attribute = filament::VertexAttribute;
    using Kind = filament::VertexBuffer::AttributeType;
    // Vertices go up as raw bytes, so these offsets and types must follow DrawList::Vertex. The
    // tint's bytes reach the shader as 0 to 1.
    vertices = filament::VertexBuffer::Builder()
                   .vertexCount(room * 4)
                   .bufferCount(1)
                   .attribute(Attribute::POSITION, 0, Kind::FLOAT2, offsetof(Vertex, at), sizeof(Vertex))
                   .attribute(Attribute::UV0, 0, Kind::FLOAT2, offsetof(Vertex, inTexture), sizeof(Vertex))
                   .attribute(Attribute::UV1, 0, Kind::FLOAT2, offsetof(Vertex, inShape), sizeof(Vertex))
                   .attribute(Attribute::CUSTOM0, 0, Kind::FLOAT4, offsetof(Vertex, shape), sizeof(Vertex))
                   .attribute(Attribute::COLOR, 0, Kind::UBYTE4, offsetof(Vertex, tint), sizeof(Vertex))
                   .normalized(Attribute::COLOR)
                   .build(renderer);

    // The pattern is the same for every quad, the second being 4, 5, 6, 4, 6, 7, so it is written
    // once for the whole room and Point only picks ranges of it.
    std::vector<uint32_t> corners;
    for (uint32_t first = 0; first < room * 4; first += 4)
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) corners.push_back(first + corner);
    indices = filament::IndexBuffer::Builder()
                  .indexCount(corners.size())
                  .bufferType(filament::IndexBuffer::IndexType::UINT)
                  .build(renderer);
    indices->setBuffer(renderer, Handed<filament::IndexBuffer::BufferDescriptor>(std::move(corners)));

    // Without culling and shadows filament needs no bounding box, and none is given. The blend
    // order keeps the primitives in the order of the runs, so later ones cover earlier ones.
    Renderables::Builder builder(instances.size());
    builder.culling(false).castShadows(false).receiveShadows(false);
    for (size_t i = 0; i < instances.size(); ++i)
        builder.geometry(i, Renderables::PrimitiveType::TRIANGLES, vertices, indices, 0, 0)
            .material(i, instances[i])
            .blendOrder(i, i);
    builder.build(renderer, entity);
}

/// Spare primitives are empty, and hold on to no texture that may go.
void QuadMesh::Point(const std::vector<Part>& parts) {
    using Sampler = filament::TextureSampler;
    Renderables& renderables = gpu.Engine().getRenderableManager();
    const Part spare{&atlas.Current(), 0, false};
    size_t first = 0;
    for (size_t i = 0; i < instances.size(); ++i) {
        const Part& part = i < parts.size() ? parts[i] : spare;
        const auto smaller = part.hasLevels ? Sampler::MinFilter::LINEAR_MIPMAP_LINEAR : Sampler::MinFilter::LINEAR;
        instances[i]->setParameter("map", part.texture, Sampler(smaller, Sampler::MagFilter::LINEAR));
        // Offsets add up over the parts: with 2 and 3 quads the first part takes 12 indices from
        // 0, the second 18 from 12. Spare ones get a count of 0.
        renderables.setGeometryAt(renderables.getInstance(entity), i, Renderables::PrimitiveType::TRIANGLES,
                                  first * indicesPerQuad, part.quads * indicesPerQuad);
        first += part.quads;
    }
}

}  // namespace engine
