/*
 * Gathers the shown renderers below an object, measures one in the world, and hands out materials
 * that may be changed without touching other renderers. Materials() and FirstMaterial() both go
 * through MakeOwn, which puts a copy in the slot itself and notes it in `own`, so a second call
 * finds that copy and returns it unchanged.
 */
#include "engine/pictures/MeshRenderer.h"

#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/Texture.h"

namespace engine {
namespace {

const Known<MeshRenderer> known;

// Goes down depth first. An inactive child hides its whole branch, but the state of the object
// passed in first is not looked at.
void Collect(const GameObject& object, std::vector<const MeshRenderer*>& found) {
    for (const Ref<MeshRenderer> renderer : object.FindAll<MeshRenderer>())
        if (renderer->IsEnabled()) found.push_back(renderer.Get());
    for (const auto& child : object.Children())
        if (child->IsActive()) Collect(*child, found);
}

}  // namespace

bool IsRoomForMeshes() {
    // The library holds 10,240 uniform buffers and ranges of triangles, of which a slot takes six as a draft, and 8,192
    // vertex attributes and sets of textures: five for a mesh, and three for a slot. The screens have theirs.
    constexpr std::size_t most = 9000, ofMesh = 5, ofSlot = 6;
    // A renderer with two slots counts 5 + 2 * 6 = 17, so 529 of them (8,993) leave room and 530
    // (9,010) do not.
    std::size_t held = 0;
    for (const MeshRenderer* renderer : MeshRenderer::Active())
        held += ofMesh + ofSlot * renderer->sharedMaterials.size();
    return held < most;
}

Shared<Material> MeshRenderer::MakeOwn(Shared<Material>& slot) {
    std::erase_if(own, [](const auto& copy) { return copy.expired(); });
    // Two slots with the same shared material end up with a copy each, as the second still holds
    // the original when its turn comes. An empty slot stays empty.
    if (slot && std::ranges::none_of(own, [&](const auto& copy) { return copy.lock() == slot; })) {
        slot = slot->Copy();
        own.push_back(slot);
    }
    return slot;
}

List<Shared<Material>> MeshRenderer::Materials() {
    for (Shared<Material>& slot : sharedMaterials) MakeOwn(slot);
    return sharedMaterials;
}

Shared<Material> MeshRenderer::FirstMaterial() { return MakeOwn(sharedMaterials[0]); }

void MeshRenderer::SetFirstMaterial(Shared<Material> to) {
    if (sharedMaterials.empty()) sharedMaterials.emplace_back();
    sharedMaterials[0] = std::move(to);
}

Bounds MeshRenderer::WorldBounds() const {
    const Bounds local = mesh ? mesh->LocalBounds() : Bounds();
    // Starts at a transformed corner. All eight corners must be included, since after a turn any
    // of them can be the outermost.
    Bounds bounds{Owner().ToWorld(local.min), Owner().ToWorld(local.min)};
    for (const float x : {local.min.x, local.max.x})
        for (const float y : {local.min.y, local.max.y})
            for (const float z : {local.min.z, local.max.z}) bounds.Include(Owner().ToWorld({x, y, z}));
    return bounds;
}

std::vector<const MeshRenderer*> ShownRenderersBelow(const GameObject& object) {
    std::vector<const MeshRenderer*> found;
    Collect(object, found);
    return found;
}

}  // namespace engine
