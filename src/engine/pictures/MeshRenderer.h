#pragma once
#include "engine/pictures/Bounds.h"
#include "engine/pictures/Listed.h"

namespace engine {

class Material;
class Mesh;

/// What a mesh is to the light of a room.
enum class LightRole {
    Furniture,  ///< stands in the room, curtains too; seen from both sides
    Room,       ///< floor, walls, ceiling, frames: the empty room. Seen only from the side that its normals face
    Outdoors,   ///< evenly lit by the sky; casts the sun's shadows, and stops no other light
};
constexpr std::string_view WordsFor(LightRole) { return "furniture, room, outdoors"; }

/// Draws a mesh at the place of its object, for the cameras that see the object's layer.
/// Shadows and light know no layers: a ceiling that the camera looks through still keeps the sun out.
class MeshRenderer : public Listed<MeshRenderer> {
public:
    Shared<Mesh> mesh;
    /// One slot a submesh, as they are: others may hold the same materials. A submesh without one is not drawn.
    List<Shared<Material>> sharedMaterials;
    LightRole lightRole = LightRole::Furniture;
    bool castsShadows = true;   ///< false: neither sun nor other light is stopped by it
    float lightDetail = 0.07f;  ///< metres between the points that its light is worked out for; 0.04 suits a floor

    /// The slots, each with a material that only this renderer was given: a shared one is replaced by a copy first.
    List<Shared<Material>> Materials();
    void SetMaterials(List<Shared<Material>> to) { sharedMaterials = std::move(to); }
    /// The first slot's material, which is this renderer's own. Reading throws where there is none.
    Shared<Material> FirstMaterial();
    void SetFirstMaterial(Shared<Material> to);

    Bounds WorldBounds() const;  ///< around its mesh; without one, the object's position

    /// The slots as they were when it was first shown. Light goes by these where a mesh is made shadow-only before it
    /// was ever drawn.
    const List<Shared<Material>>& FirstShown() const { return firstShown; }
    void OnCreate() override { firstShown = sharedMaterials; }

    MORE_FIELDS(Component, mesh, sharedMaterials, lightRole, castsShadows, lightDetail)

private:
    Shared<Material> MakeOwn(Shared<Material>& slot);

    List<Shared<Material>> firstShown;
    std::vector<std::weak_ptr<Material>> own;  ///< the copies made here
};

/// False where the shown meshes are all that the drawing library can hold. Far beyond that it crashes.
bool IsRoomForMeshes();

/// The enabled ones of an object and of all that is shown below it. The object need not be in the world, nor shown
/// itself.
std::vector<const MeshRenderer*> ShownRenderersBelow(const GameObject& object);

}  // namespace engine
