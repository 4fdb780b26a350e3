#pragma once
#include "engine/pictures/Camera.h"
#include "engine/pictures/gpu/Prop.h"
#include "engine/pictures/light/LightWorker.h"

namespace engine {

class SceneDrawing;
class Scenery;

/// A set of meshes in their light, ready to be drawn: the world's, or one thing's in the studio.
class Stage {
public:
    /// What stands on it.
    struct Cast {
        std::vector<const MeshRenderer*> renderers;
        std::vector<SceneDrawing*> drawings;
        Daylight day = Daylight::Studio();
        float exposure = 1;
        std::optional<glm::vec3> reflectionPoint;  ///< none: the middle of the room, if there is one
        bool hasBrightReflections = true;
        LayerMask wanted = LayerMask::All();  ///< what stands outdoors on other layers and throws no shadow may wait
        std::optional<float> detail;          ///< in place of each renderer's own
    };

    Stage(Device& device, TextureStore& textures);

    /// Takes over what has changed, and the light that has come.
    void Update(const Cast& cast);
    void WaitForLight(LightWorker::Progress wanted);
    bool HasLight(LightWorker::Progress wanted) { return worker.HasReached(wanted); }
    bool IsLightIdle() { return worker.IsIdle(); }

    std::uint64_t Moves() const { return moves; }      ///< another number whenever something has moved
    std::uint64_t Changes() const { return changes; }  ///< another number whenever anything looks different
    /// Points around all that looks different since the last call, where that is only moving pieces and their shadows.
    std::optional<std::vector<glm::vec3>> TakeStirred();
    const Prop* PropOf(const MeshRenderer& renderer) const;
    /// Drafts keep a piece apart from the rest once it moves. Here that begins before: its first step is then quick.
    void AwaitMoveOf(const GameObject& piece);

    /// Draw does this by itself. False where they were up to date.
    bool DrawShadows(Effort effort);
    /// Whether its picture is traced at this effort: the best ones from within a room are. They need no light waited
    /// for.
    bool IsTraced(const Shot& shot, Effort effort) const;
    Picture Trace(const Shot& shot, int width, int height);

    /// The first shot of a picture needs a ground of its own: PictureBefore is then its colour.
    void Draw(const Shot& shot, bool isFirst, Effort effort, const Target& target, const Area& area);
    /// Draws one area of a draft anew, and leaves the rest as it is. The shot is that of the whole.
    void Patch(Shot shot, bool isFirst, const Target& target, const Area& area);

private:
    void MakeRoomFor(Effort effort);
    struct Standing {
        std::unique_ptr<Prop> prop;
        bool isNew = true, isStillThere = true;
        bool isMoving = false;  ///< it has moved since the last picture that was no draft
    };

    struct SunMap {
        Target depths;
        std::uint64_t print = 0;  ///< of what throws the shadows in it
    };

    void RemoveProps(const Cast& cast);
    void AddProps(const Cast& cast);
    void UpdateProps(const Cast& cast, bool isNewDay);
    void Change();  ///< anywhere
    void Stir(const glm::vec3& point);
    void StirWithShadow(const Extent& box);
    std::optional<Color> GroundOf(const Shot& shot, bool isFirst) const;
    void OrderLight(const Cast& cast);
    void TakeLight();
    void Upload(Reflections from);
    void DrawMovingShadows();
    void SetUp(filament::MaterialInstance& surface, const Shot& shot, Effort effort, LightRole role) const;
    glm::vec3 ExposureOf(LightRole role) const;
    Color SkyColor() const;

    Device& device;
    TextureStore& textures;
    Held<filament::Texture> reflections;
    Held<filament::MaterialInstance> plain;
    SunMap fineSun, roughSun;       ///< two, so that no gesture begins or ends with making a target
    const SunMap* sun = &roughSun;  ///< the one in use
    Target movingDepths;
    Lens sunLens;
    glm::vec4 toMovingDepths{0};
    std::uint64_t movingPrint = 0;
    std::unordered_map<const MeshRenderer*, Standing> props;
    std::vector<SceneDrawing*> drawings;
    LightWorker::Order order;
    Extent room;
    float exposure = 1;
    glm::vec3 whiteBalance{1};
    std::uint64_t moves = 0, changes = 0, restPrint = 0;
    std::optional<std::vector<glm::vec3>> stirred;  ///< around the changes since TakeStirred; none: all has changed
    std::shared_ptr<const Scenery> scenery;         ///< from the first traced picture until something changes
    LightWorker worker;
};

}  // namespace engine
