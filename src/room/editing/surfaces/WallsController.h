#pragma once
#include "room/editing/Declarations.h"

struct JsonMaterialValue;

/// The register of a room's surfaces, curtains and ceiling slots. Its keys are what stored designs know them by.
class WallsController : public engine::Component {
public:
    /// A ceiling slot with its key.
    struct SlotChoice {
        std::string key;
        Ref<GameObject> slot;
    };

    static inline Ref<WallsController> instance;

    DictionaryOfStringAndGameObject dicWalls;     ///< "wall1-1": walls, floors and ceilings, each a WallGameObject
    DictionaryOfStringAndGameObject dicCurtains;  ///< "curtain-1": each a CurtainGameObject
    DictionaryOfStringAndGameObject dicMeshs;     ///< "wall1-1-wall": meshes that a design may cover, each a MeshInfo
    DictionaryOfStringAndGameObject dicRoomMaterialInfo;  ///< the meshes that take a preset, by its name
    Shared<RoomMaterialInfoSO> roomMaterialInfoSO;        ///< the presets; may be none
    int floorLayerIndex = 0;                              ///< above 0 where the room has several floor levels

    Ref<GameObject> ceilingUI_panel;                                              ///< holds the slots' markers
    DictionaryOfStringAndGameObject dicCeilings_pendant, dicCeilings_chandelier;  ///< each a CeilingGameObject
    SlotChoice currentCeiling_position;     ///< the slot chosen in the open choice
    std::string currentCeiling_feature;     ///< the kind of lamp that the choice is about: "Pendant", for one
    Ref<GameObject> waitingFurniture_gob;   ///< the lamp that the choice is about
    bool isCreateCeilingFurniture = false;  ///< that lamp is new

    Ref<Zimbrel_Zaduv::ManagementInfo> zaduv_info;

    /// The floor level that lies below this height.
    int LevelAt(float height) const;

    /// Readies the markers of the ceiling slots, where the room has any.
    void Setup();

    /// Paints every wall and ceiling, as one edit.
    void SetMaterialAllWall(const Shared<Material>& mat, const std::string& material_key);
    void SetMaterialAllCurtain(const Shared<Material>& mat, const std::string& material_key);
    /// Applies one entry of a stored design. One whose key is not registered changes nothing.
    void SetMaterialDefault(const JsonMaterialValue& json, const Shared<Material>& mat);
    void SetMaterialDefault(const std::string& object_key, const std::string& object_type, int index);
    void SetMaterialDefault() { ResetMaterial(); }
    /// Gives every curtain and mesh its scene materials back.
    void ResetMaterial();
    /// Makes the presets the scene materials of their meshes.
    void SetRoomMaterialInfoSO();

    /// What the user paints where a design has this entry; may be none.
    Ref<GameObject> SurfaceOf(const std::string& object_key) const;

    void OpenBoxCollider(bool onlyCanChangeMaterial, bool includeCeil);
    void CloseBoxCollider();

    /// Where a lamp may hang outside the 3D view, by its catalogue category or by the key of its slot. None: only the
    /// 3D view can hang it.
    const DictionaryOfStringAndGameObject* SlotsFor(const std::string& kind) const;
    static std::string KindOf(const std::string& sku);  ///< of a lamp; empty where the catalogue lacks it
    bool CanHang(const std::string& sku) const;         ///< in the present view

    // Outside the 3D view a lamp hangs in a slot. A choice is open from the moment a lamp is made or touched until the
    // selection is cleared; while it is, markers show the slots and a tap on one moves the lamp there.

    /// Opens the choice for a new, still hidden lamp.
    void OpenCeilingUI(Ref<GameObject> furniture);
    /// Opens it for a lamp that hangs in the slot of this key, or in none.
    void SelectedCeilingObject(Ref<GameObject> furniture, const std::string& ceiling_key);
    void ClickUI(const std::string& ceiling_key, Ref<GameObject> ceilingGameobject);
    /// Closes the choice.
    void ResetCeilingMode();
    bool IsOfferingSlots() const;  ///< their markers are shown, and there is one to choose
    void HideCeilingUI() { ResetCeilingMode(); }
    /// Hangs a lamp of a stored design into its slot.
    void CreateCeilingFurniture(const std::string& ceiling_key, Ref<GameObject> ceilingGameobject);

    // For preparing a room scene: these work on the scene's own materials and make no copies.

    void LinkCeilingDictionary();  ///< registers the slots of the scene by their names
    void RecheckAllMeshInfo();     ///< drops what is missing and numbers the keys anew
    void SetMaterialAllWallEditor(const Shared<Material>& mat, const std::string& material_key);
    void SetMaterialAllCurtainEditor(const Shared<Material>& mat, const std::string& material_key);
    void SetMaterialDefaultEditor(const JsonMaterialValue& json, const Shared<Material>& mat);
    void SetMaterialDefaultEditor() { ResetMaterialEditor(); }
    void ResetMaterialEditor();
    void CheckMaterialEditor();
    void LoadRoomMaterialInfoEditor();
    void ClearChildren();

    void OnStart() override { Setup(); }

    MORE_FIELDS(engine::Component, dicWalls, dicCurtains, dicMeshs, dicRoomMaterialInfo, floorLayerIndex,
                ceilingUI_panel, dicCeilings_pendant, dicCeilings_chandelier, zaduv_info)

private:
    using PresetTaker = std::function<void(GameObject& mesh, const List<Shared<Material>>& materials)>;

    Ref<CurtainGameObject> CurtainOf(const std::string& key) const;
    Ref<MeshInfo> MeshOf(const std::string& key) const;
    void ForEachPreset(const PresetTaker& take) const;

    void BeginChoice(Ref<GameObject> furniture, bool isNew);
    void OpenCeilingUI(const DictionaryOfStringAndGameObject& dicCeiling);
    void OpenSelectedCeilingUI(const DictionaryOfStringAndGameObject& dicCeiling, const std::string& ceiling_key);
    void HideCeilingUI(const DictionaryOfStringAndGameObject& dicCeiling);
};
