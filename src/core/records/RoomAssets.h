/// What packs and scenes hold for houses and rooms. A pack holds one record: the first of its type is taken.
#pragma once
#include "core/records/Designs.h"
#include "core/records/LayoutRecords.h"

/// One floor of a house's plan.
struct JsonPanelFloor {
    Shared<engine::Sprite> image;
    JsonRectTransform rectPanel;
    ListStringForDictionary room_names;  ///< the keys of the rooms on it
    /// For a plan that is shown mirrored: the same picture with its lettering turned round. May be none.
    Shared<engine::Sprite> image_mirrored = {};
    Shared<engine::Sprite> image_th = {}, image_mirrored_th = {};  ///< lettered in Thai. May be none
    FIELDS(image, rectPanel, room_names, image_mirrored, image_th, image_mirrored_th)

    /// In the user's language.
    const Shared<engine::Sprite>& ImageOf(bool isMirrored) const;
};
using DictionaryOfStringAndJsonPanelFloor = SerializableDictionary<std::string, JsonPanelFloor>;

/// One room's spot on the plan.
struct JsonPanelRoom {
    std::string name;
    Shared<engine::Sprite> image_bg, image;
    JsonRectTransform rectPanel, rectText;
    FIELDS(name, image_bg, image, rectPanel, rectText)
};
using DictionaryOfStringAndJsonPanelRoom = SerializableDictionary<std::string, JsonPanelRoom>;

/// The pack "house/SKU/ui/SKU".
class HouseUISO : public engine::Asset {
public:
    DictionaryOfStringAndJsonPanelFloor dicPanelFloor;  ///< by floor key
    DictionaryOfStringAndJsonPanelRoom dicPanelRoom;    ///< by room key
    MORE_FIELDS(engine::Asset, dicPanelFloor, dicPanelRoom)
};

/// Where a camera stands and how it sees.
struct JsonCameraComponent {
    Vector3 position;
    Vector3 rotation;  ///< Euler angles
    Vector3 scale;
    bool orthographic = false;
    float orthographicSize = 0;
    float fieldOfView = 0;  ///< degrees
    float nearClipPlane = 0;
    FIELDS(position, rotation, scale, orthographic, orthographicSize, fieldOfView, nearClipPlane)
};
using DictionaryOfStringAndJsonCameraComponent = SerializableDictionary<std::string, JsonCameraComponent>;

struct JsonCamera {
    /// "top" is the plan view, "w1" to "w4" the walls, "p1" to "p4" the render cameras.
    DictionaryOfStringAndJsonCameraComponent dicJsonCamera;
    FIELDS(dicJsonCamera)
};

/// The pack "house/SKU/camera/ROOM".
class CameraInfoSO : public engine::Asset {
public:
    JsonCamera jsonCamera;
    MORE_FIELDS(engine::Asset, jsonCamera)
};

struct JsonRoomMaterialComponent {
    List<Shared<engine::Material>> materials;  ///< in the order of the mesh's slots
    FIELDS(materials)
};
using DictionaryOfStringAndJsonRoomMaterialComponent = SerializableDictionary<std::string, JsonRoomMaterialComponent>;

struct JsonRoomMaterial {
    DictionaryOfStringAndJsonRoomMaterialComponent dicJsonRoomMaterialComponent;  ///< by mesh name
    FIELDS(dicJsonRoomMaterialComponent)
};

/// The pack "house/SKU/material/ROOM", or "house/SKU/material/LINK/ROOM" for a variant of the scene.
class RoomMaterialInfoSO : public engine::Asset {
public:
    JsonRoomMaterial jsonRoomMaterial;
    MORE_FIELDS(engine::Asset, jsonRoomMaterial)
};

/// The pack "material/floor". As in the next two, a surface chooses by index.
class FloorMaterialSO : public engine::Asset {
public:
    List<Shared<engine::Material>> materials;
    MORE_FIELDS(engine::Asset, materials)
};

/// The pack "material/wall".
class WallMaterialSO : public engine::Asset {
public:
    List<Shared<engine::Material>> materials;
    MORE_FIELDS(engine::Asset, materials)
};

/// The pack "material/curtain".
class CurtainSO : public engine::Asset {
public:
    List<Shared<engine::Material>> materials;
    MORE_FIELDS(engine::Asset, materials)
};

/// The recipe of a material.
struct JsonMaterialVariable {
    Shared<engine::Texture> texture;
    std::string shader, renderMode;
    float metalic = 0, smoothness = 0;
    Vector2 tiling;
    FIELDS(texture, shader, renderMode, metalic, smoothness, tiling)
};
using DictionaryOfStringAndJsonMaterialVariable = SerializableDictionary<std::string, JsonMaterialVariable>;

class MaterialSO : public engine::Asset {
public:
    List<JsonMaterialVariable> jsonMaterials;
    MORE_FIELDS(engine::Asset, jsonMaterials)
};

class CullingMaskSO : public engine::Asset {
public:
    engine::LayerMask mainCamMask, uiMask, everythingMask;
    MORE_FIELDS(engine::Asset, mainCamMask, uiMask, everythingMask)
};

/// Which effects of a camera's profile are on.
struct JsonPostProcessing {
    bool ambientOcclusion_enable = false;
    bool antialiasing_enable = false;
    bool bloom_enable = false;
    bool chromaticAberration_enable = false;
    bool colorGrading_enable = false;
    bool debugViews_enable = false;
    bool depthOfField_enable = false;
    bool dithering_enable = false;
    bool eyeAdaptation_enable = false;
    bool fog_enable = false;
    bool grain_enable = false;
    bool motionBlur_enable = false;
    bool screenSpaceReflection_enable = false;
    bool userLut_enable = false;
    bool vignette_enable = false;
    FIELDS(ambientOcclusion_enable, antialiasing_enable, bloom_enable, chromaticAberration_enable, colorGrading_enable,
           debugViews_enable, depthOfField_enable, dithering_enable, eyeAdaptation_enable, fog_enable, grain_enable,
           motionBlur_enable, screenSpaceReflection_enable, userLut_enable, vignette_enable)
};

// The staff's table of default designs, from the design upwards.

struct JsonDefaultRoomData {
    JsonDefaultValue jsonDefaultValue;
    FIELDS(jsonDefaultValue)
};
using DictionaryOfStringAndJsonDefaultRoomData = SerializableDictionary<std::string, JsonDefaultRoomData>;

struct JsonDefaultRoomSide {
    DictionaryOfStringAndJsonDefaultRoomData dicJsonDefaultRoomData;  ///< by "L" and "R"
    FIELDS(dicJsonDefaultRoomData)
};
using DictionaryOfStringAndJsonDefaultRoomSide = SerializableDictionary<std::string, JsonDefaultRoomSide>;

struct JsonDefaultRoom {
    DictionaryOfStringAndJsonDefaultRoomSide dicJsonRoomSide;  ///< by room
    FIELDS(dicJsonRoomSide)
};
using DictionaryOfStringAndJsonDefaultRoom = SerializableDictionary<std::string, JsonDefaultRoom>;

struct JsonDefaultHouse {
    DictionaryOfStringAndJsonDefaultRoom dicJsonDefaultRoom;  ///< by house
    FIELDS(dicJsonDefaultRoom)
};
using DictionaryOfStringAndJsonDefaultHouse = SerializableDictionary<std::string, JsonDefaultHouse>;

class JsonDefaultSO : public engine::Asset {
public:
    JsonDefaultHouse jsonDefaultHouse;
    MORE_FIELDS(engine::Asset, jsonDefaultHouse)
};
