/// The classes that the editing classes refer to, by name only, so that their headers stay light.
#pragma once
#include "core/records/Dictionaries.h"
#include "engine/physics/Ray.h"

namespace engine {
class Camera;
class HighlightEffect;
class Image;
class LineRenderer;
class Material;
class MeshOutline;
class MeshRenderer;
class Prefab;
class Text;
}  // namespace engine
using engine::LayerMask, engine::Material;

namespace Zimbrel_Zaduv {
class ManagementInfo;
}

class CameraControllerPerspective;
class CeilingGameObject;
class CeilingUI;
class CurtainGameObject;
class CurtainSO;
class FurnitureGameObject;
class GameSettingSO;
class MeshInfo;
class MeshsController;
class RoomMaterialInfoSO;
class WallEventListener;
class WallGameEvent;
class WallGameObject;
class WallsController;
