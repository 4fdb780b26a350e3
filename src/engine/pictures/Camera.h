#pragma once
#include "engine/physics/Ray.h"
#include "engine/pictures/Listed.h"
#include "engine/pictures/Picture.h"

namespace engine {

class RenderTexture;

/// What lies behind the things that a camera draws.
enum class ClearFlags {
    Sky,         ///< the daylight's sky
    SolidColor,  ///< its background colour
    Depth,       ///< the picture of the camera before it
    Nothing,     ///< drawn as Depth: each camera has depths of its own
};
constexpr std::string_view WordsFor(ClearFlags) { return "sky, solidColor, depth, nothing"; }

/// How much time a picture may take.
enum class Effort {
    Draft,  ///< for what is in motion: coarse edges, plain surfaces
    Good,   ///< clean, with the light as far as it has been worked out
    Best,   ///< for a picture that is kept: waits for the finished light, which takes many seconds
};

/// Looks along its object's forward axis. While it is active it draws to the screen, or into its target texture.
/// One with a target draws only when that is shown or read, and once as it is switched off.
/// Screen points are layout units from the bottom left; with a target they are its pixels. All but drawing works
/// without a display.
class Camera : public Listed<Camera> {
public:
    bool orthographic = false;
    float orthographicSize = 5;  ///< half the height of the view, metres
    float fieldOfView = 60;      ///< vertical, degrees
    float nearClipPlane = 0.1f, farClipPlane = 200;
    Vector2 lensShift;  ///< moves the view by parts of its width and height, so that upright lines stay upright
    ClearFlags clearFlags = ClearFlags::Sky;
    Color backgroundColor{1, 1, 1, 1};
    LayerMask cullingMask = LayerMask::All();  ///< the layers it sees
    float depth = 0;                           ///< screen cameras draw from the lowest to the highest
    Shared<RenderTexture> targetTexture;

    /// The first active one whose object is tagged "MainCamera", or none.
    static Ref<Camera> Main();

    Vector2 ViewSize() const;  ///< of the screen or the target, in screen points
    float Aspect() const;      ///< width to height
    void SetAspect(float to) { ownAspect = to; }
    void ResetAspect() { ownAspect = 0; }  ///< follows the view's size again

    /// Begins at the near plane.
    Ray ScreenPointToRay(const Vector2& point) const;
    /// In these two, z is the distance in front of the camera, in metres.
    Vector3 ScreenToWorldPoint(const Vector3& point) const;
    Vector3 WorldToScreenPoint(const Vector3& point) const;

    /// Draws into the target texture now, active or not. Does nothing without a target or a display.
    void Render(Effort effort = Effort::Good);
    /// One picture of its view in any size, whatever its target. Throws without a display.
    Picture Photograph(int width, int height, Effort effort = Effort::Best);
    /// All around it, equirectangular and level, half as high as wide, with the camera's direction in the middle.
    /// Throws without a display.
    Picture Panorama(int width, Effort effort = Effort::Best);

    void OnDisable() override;

    MORE_FIELDS(Component, orthographic, orthographicSize, fieldOfView, nearClipPlane, farClipPlane, lensShift,
                clearFlags, backgroundColor, cullingMask, depth, targetTexture)

private:
    float ownAspect = 0;
};

}  // namespace engine
