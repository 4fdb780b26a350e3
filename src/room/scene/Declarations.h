/// The engine's classes that the room's scene refers to, by name only, so that its headers stay light.
#pragma once
#include "core/Common.h"

namespace engine {
class BoxCollider;
class Camera;
class Drawer;
class Graphic;
class Image;
class Material;
class MeshRenderer;
class PostProcessingProfile;
class Prefab;
class RenderTexture;
class ScrollView;
class Sprite;
class Text;
class Toggle;
struct Ray;
}  // namespace engine
