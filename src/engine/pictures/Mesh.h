#pragma once
#include "engine/pictures/Bounds.h"

#include <span>

namespace engine {

/// What a mesh is made from. A triangle a, b, c faces to where Cross(b - a, c - a) points: seen from there it runs
/// clockwise.
struct MeshData {
    std::vector<Vector3> positions;
    std::vector<Vector3> normals;  ///< one a position, or none: then they follow from the triangles
    std::vector<Vector2> uvs;      ///< one a position, or none; 0, 0 is a texture's bottom left
    std::vector<std::vector<std::uint32_t>> submeshes;  ///< a list of triangles for each material slot

    /// Adds a flat piece from `corner` along `u` and `v`, which faces to Cross(u, v).
    void AddQuad(const Vector3& corner, const Vector3& u, const Vector3& v, const Vector2& uvAtCorner = {0, 0},
                 const Vector2& uvOpposite = {1, 1}, int submesh = 0);
    /// Adds six faces that look outwards.
    void AddBox(const Bounds& box, int submesh = 0);
};

/// Triangles in one or more submeshes, each drawn with a material of its own.
/// Large faces need no dividing: the renderer does that for their light. What costs time is the number of triangles.
class Mesh : public Asset {
public:
    static constexpr bool isImmutable = true;  ///< only its maker sets it

    Mesh() = default;
    explicit Mesh(MeshData data) { Set(std::move(data)); }
    /// Throws std::invalid_argument where the lists don't fit together or a number is not finite.
    void Set(MeshData data);

    std::span<const Vector3> Positions() const { return positions; }
    std::span<const Vector3> Normals() const { return normals; }
    std::span<const Vector2> Uvs() const { return uvs; }
    std::span<const std::uint32_t> Indices() const { return indices; }  ///< three a triangle, of all submeshes
    std::span<const std::uint32_t> Indices(int submesh) const;
    int SubmeshCount() const { return int(ends.size()); }
    const Bounds& LocalBounds() const { return bounds; }  ///< in the mesh's own axes
    std::uint64_t Version() const { return version; }     ///< no other mesh and no other state of this one has it

    Bytes SavePayload() const override;
    void LoadPayload(ByteView payload) override;

private:
    std::vector<Vector3> positions, normals;
    std::vector<Vector2> uvs;
    std::vector<std::uint32_t> indices;
    std::vector<std::uint32_t> ends;  ///< of each submesh in `indices`
    Bounds bounds;
    std::uint64_t version = 0;
};

}  // namespace engine
