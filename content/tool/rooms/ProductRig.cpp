#include "content/tool/rooms/ProductRig.h"

#include "content/tool/rooms/BoxFit.h"
#include "engine/physics/Collider.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/Layers.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/furniture/FloorFurnitureGameObject.h"
#include "room/editing/furniture/WallFurnitureGameObject.h"

namespace content {

using engine::Bounds;

namespace {

constexpr float thinnestBox = 0.02f;  ///< metres: a poster must still meet its neighbours
constexpr float tallestRug = 0.035f;

/// The corners of the mesh's triangles, three by three, in the product's own space.
std::vector<Vector3> CornersOf(const GameObject& mesh, const GameObject& product) {
    const engine::Mesh& shape = *mesh.Find<engine::MeshRenderer>()->mesh;
    std::vector<Vector3> positions, corners;
    for (const Vector3& position : shape.Positions()) positions.push_back(product.FromWorld(mesh.ToWorld(position)));
    for (const std::uint32_t index : shape.Indices()) corners.push_back(positions[index]);
    if (corners.empty()) throw std::invalid_argument(product.name + " has no triangles");
    return corners;
}

/// No box reaches into the surface that the product rests on, or that would refuse it everywhere.
std::vector<Bounds> BoxesOf(const std::vector<Vector3>& corners, Mounting mounting) {
    Bounds whole{corners.front(), corners.front()};
    for (const Vector3& corner : corners) whole.Include(corner);

    if (mounting == Mounting::Wall) {
        whole.min.z = 0;
        whole.max.z = std::max(whole.max.z, thinnestBox);
        return {whole};
    }
    if (mounting == Mounting::Ceiling) {
        whole.max.y = 0;
        whole.min.y = std::min(whole.min.y, -thinnestBox);
        return {whole};
    }
    if (whole.max.y <= tallestRug) {
        whole.min.y = -rugDepth;
        whole.max.y = 0;
        return {whole};
    }
    std::vector<Bounds> boxes = FitBoxes(corners);
    for (Bounds& box : boxes) {
        box.min.y = std::max(box.min.y, 0.f);
        box.max.y = std::max(box.max.y, box.min.y + thinnestBox);
    }
    return boxes;
}

std::pair<Ref<FurnitureGameObject>, const char*> AddKind(GameObject& product, Mounting mounting) {
    if (mounting == Mounting::Wall) return {product.Add<WallFurnitureGameObject>(), layers::wallProduct};
    if (mounting == Mounting::Ceiling) return {product.Add<CeilingFurnitureGameObject>(), layers::ceilingProduct};
    return {product.Add<FloorFurnitureGameObject>(), layers::floorProduct};
}

}  // namespace

void RigProduct(GameObject& product, Mounting mounting, GameObject& mesh, GameObject* props) {
    const auto [furniture, layer] = AddKind(product, mounting);
    furniture->meshObject = &mesh;
    furniture->props = props;
    furniture->defaultLayer = product.layer = engine::LayerNamed(layer);
    // The rotate handle stands below the markers, and must not cover a lamp: so a lamp's are at its foot as well.
    if (mounting == Mounting::Ceiling) furniture->FurnitureGameObject::CreateBounds();
    else furniture->CreateBounds();

    for (const Bounds& box : BoxesOf(CornersOf(mesh, product), mounting)) {
        const auto collider = product.Add<engine::BoxCollider>();
        collider->center = box.Center();
        collider->size = box.Size();
    }
    // A new one lands as its template stands: with its back to the main wall, facing whoever placed it.
    if (mounting == Mounting::Floor) product.SetLocalEulerAngles({0, 180, 0});
}

}  // namespace content
