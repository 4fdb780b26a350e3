#include "engine/pictures/Mesh.h"

#include <atomic>

namespace engine {
namespace {

const KnownAsset<Mesh> known;

constexpr float farthest = 1e6f;

bool IsSound(const Vector3& v) {
    return std::abs(v.x) < farthest && std::abs(v.y) < farthest && std::abs(v.z) < farthest;
}

void Check(const MeshData& data) {
    const std::size_t count = data.positions.size();
    if ((!data.normals.empty() && data.normals.size() != count) || (!data.uvs.empty() && data.uvs.size() != count))
        throw std::invalid_argument("a mesh needs as many normals and UVs as positions, or none");
    if (!std::ranges::all_of(data.positions, IsSound) || !std::ranges::all_of(data.normals, IsSound) ||
        !std::ranges::all_of(data.uvs, [](const Vector2& uv) { return IsSound({uv.x, uv.y, 0}); }))
        throw std::invalid_argument("a mesh holds a number that is not finite");
    for (const auto& triangles : data.submeshes) {
        if (triangles.empty()) throw std::invalid_argument("a mesh has an empty part");
        if (triangles.size() % 3 != 0) throw std::invalid_argument("a mesh has a triangle without three corners");
        if (std::ranges::any_of(triangles, [&](std::uint32_t corner) { return corner >= count; }))
            throw std::invalid_argument("a triangle names a position that its mesh does not have");
    }
}

/// Not yet of length 1: large triangles count more.
std::vector<Vector3> NormalsOf(const MeshData& data) {
    std::vector<Vector3> normals(data.positions.size());
    for (const auto& triangles : data.submeshes)
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            const Vector3& first = data.positions[triangles[i]];
            const Vector3 normal =
                Cross(data.positions[triangles[i + 1]] - first, data.positions[triangles[i + 2]] - first);
            for (std::size_t corner = i; corner < i + 3; ++corner) normals[triangles[corner]] += normal;
        }
    return normals;
}

/// One that is of length 1 already stays as it is, so a mesh is saved as it was loaded.
Vector3 UnitOf(const Vector3& normal) {
    const double length = glm::length(glm::dvec3(normal));
    if (std::abs(length - 1) < 1e-4) return normal;
    return length > 0 ? Vector3(glm::dvec3(normal) / length) : Vector3(0, 1, 0);
}

}  // namespace

void MeshData::AddQuad(const Vector3& corner, const Vector3& u, const Vector3& v, const Vector2& uvAtCorner,
                       const Vector2& uvOpposite, int submesh) {
    if (submesh < 0) throw std::invalid_argument("submeshes are counted from 0");
    const auto first = std::uint32_t(positions.size());
    normals.resize(first);
    uvs.resize(first);
    positions.insert(positions.end(), {corner, corner + u, corner + u + v, corner + v});
    normals.insert(normals.end(), 4, UnitOf(Cross(u, v)));
    uvs.insert(uvs.end(), {uvAtCorner, {uvOpposite.x, uvAtCorner.y}, uvOpposite, {uvAtCorner.x, uvOpposite.y}});
    submeshes.resize(std::max(submeshes.size(), std::size_t(submesh) + 1));
    auto& triangles = submeshes[std::size_t(submesh)];
    triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void MeshData::AddBox(const Bounds& box, int submesh) {
    const Vector3 size = box.Size(), x(size.x, 0, 0), y(0, size.y, 0), z(0, 0, size.z), &low = box.min;
    const std::array<std::array<Vector3, 3>, 6> faces{
        {{low + z, x, y}, {low + x, -x, y}, {low, z, y}, {low + x + z, -z, y}, {low + y + z, x, -z}, {low, x, z}}};
    for (const auto& [corner, u, v] : faces) AddQuad(corner, u, v, {0, 0}, {1, 1}, submesh);
}

void Mesh::Set(MeshData data) {
    static std::atomic<std::uint64_t> versions = 0;
    Check(data);
    normals = data.normals.empty() ? NormalsOf(data) : std::move(data.normals);
    for (Vector3& normal : normals) normal = UnitOf(normal);
    positions = std::move(data.positions);
    uvs = std::move(data.uvs);
    indices.clear();
    ends.clear();
    for (const auto& triangles : data.submeshes) {
        indices.insert(indices.end(), triangles.begin(), triangles.end());
        ends.push_back(std::uint32_t(indices.size()));
    }
    bounds = positions.empty() ? Bounds() : Bounds{positions[0], positions[0]};
    for (const Vector3& position : positions) bounds.Include(position);
    version = ++versions;
}

std::span<const std::uint32_t> Mesh::Indices(int submesh) const {
    const std::uint32_t end = ends.at(std::size_t(submesh)), first = submesh == 0 ? 0 : ends[std::size_t(submesh) - 1];
    return Indices().subspan(first, end - first);
}

Bytes Mesh::SavePayload() const {
    ByteWriter writer;
    writer.WriteList(positions);
    writer.WriteList(normals);
    writer.WriteList(uvs);
    for (int submesh = 0; submesh < SubmeshCount(); ++submesh)
        writer.WriteList(std::vector(Indices(submesh).begin(), Indices(submesh).end()));
    return std::move(writer.bytes);
}

void Mesh::LoadPayload(ByteView payload) {
    if (payload.empty()) return;
    ByteReader reader(payload);
    MeshData data{reader.ReadList<Vector3>(), reader.ReadList<Vector3>(), reader.ReadList<Vector2>()};
    while (!reader.Rest().empty()) data.submeshes.push_back(reader.ReadList<std::uint32_t>());
    Set(std::move(data));
}

}  // namespace engine
