#pragma once
#include "core/hub/Busy.h"
#include "core/records/Designs.h"
#include "room/scene/Declarations.h"

struct DesignSupplies;

/// What a design is to the room that it fills.
enum class DesignRole {
    Latest,   ///< the user's own, as it was last
    Chosen,   ///< picked in that one's place, which it takes with its first edit; until then it is only looked at
    StandIn,  ///< shown because the user's own cannot be read: edits are not stored
    Awaited   ///< empty, because the user's own has not arrived: what is done meanwhile is joined with it
};

/// The spine of a loaded room scene, on its root object. It sets the room up for a house setting, mirrors it for the
/// house's left or right variant, fills it with a design, and decides what is drawn see-through.
///
/// Loading takes many frames. The flags are raised at its end, whether or not all went well.
/// A design that is asked for while another still loads takes that one's place.
class RoomController : public Component {
public:
    static inline Ref<RoomController> instance;
    // For the bars around the room.
    static inline engine::Event<> entering, entered;  ///< before and after a visit's room is set up
    static inline engine::Event<> flatViewForgotten;  ///< the next plan or wall view begins at the plan

    Ref<GameObject> room;                 ///< walls, floors and all else that is built in
    Ref<GameObject> canvas;               ///< drawn over the plan; carries the anchors of the floor levels
    Ref<GameObject> cameras;              ///< the plan, wall and render cameras
    Ref<GameObject> furniture;            ///< parent of every placed product; made where the scene has none
    Ref<GameObject> pointPlayer;          ///< where a walk begins, and what the orbit camera circles
    Ref<GameObject> touchComponent;       ///< holds the room's input
    Ref<GameObject> environmentPosition;  ///< anchor of the outdoors
    Ref<GameObject> environment;          ///< the outdoors, replaced with every design
    Ref<GameObject> cameras_3d, canvas_3d;

    bool isEnviHavePosition = false;  ///< the anchor has a place of its own: the three values below, in the world
    Vector3 envi_position, envi_rotation, envi_scale;
    float envi_emission = 2;  ///< how brightly the outdoors glow

    bool isRoomSet = false;            ///< the set-up has finished at least once
    bool furnitureLoaded = false;      ///< the last SetFurnitureAndWalls has finished
    bool isRoomMaterialCheck = false;  ///< the last SetRoomMaterialInfo has finished
    bool environmentLoaded = false;    ///< the last design is in place, outdoors included
    bool environmentPositionCreate = false;
    std::string currentHouseSetting;  ///< lower case, with "-" and the save key for a saved design
    std::string currentMirrorMode = "L";
    /// What the last SetFurnitureAndWalls could not load or place, by the keys of the packs.
    List<std::string> itemsLeftOut;
    AppDataKey roomKey;                    ///< the room that this is; the selection may have moved on
    DesignRole role = DesignRole::Latest;  ///< of the design that fills it
    /// It shows all of its design, or remembers what it could not show. Nothing else may be stored.
    bool isWhole = false;
    /// The room as it was taken over or stored last: where it differs from that, it has been changed here. With a
    /// chosen design it is the user's own, as far as that is known, and lists no edits: it is not on show.
    Shared<JsonDefaultValue> kept;
    /// Fingerprint of a design that she has fetched after clearing hers away, in this visit and without an edit since.
    std::string fetched;
    /// What the edits of a chosen design have replaced. It is back once they are undone, unless they were saved.
    Shared<JsonDefaultValue> madeWay;
    std::string savedAs;  ///< save key of the named design that it shows, or has grown from
    std::string opened;   ///< fingerprint of the design that was opened last
    std::string saved;    ///< fingerprint of what it held when it was entered or saved last

    bool furnitureFloor_isOn = false;  ///< products of this kind are drawn see-through
    bool furnitureWall_isOn = false;
    bool furnitureCeiling_isOn = false;
    int currentFloorIndex = 0;  ///< the floor level that is shown solid

    Dictionary<std::string, Ref<GameObject>> dicSolidColor, dicSolidColor_3d;  ///< the canvases' plain images, numbered
    bool isCanvasSet = false, isReflectionProbeSet = false;

    // ---- Entering ----

    /// Enters the room. It is set up anew unless it stands ready for this very setting.
    /// Without a room it is the selected one.
    void CheckRoom(std::string houseSetting, std::optional<AppDataKey> of = {});
    /// The earlier screens' way in: sets the room up once, whatever the setting.
    void CheckRoom();
    /// A set-up or a design is under way. Until that ends, well or not, the user has to wait.
    bool IsAtWork() const { return tasksAtWork > 0; }
    void SetUpRoom();
    /// Puts the visitor, the headset and the 360 camera where a walk begins.
    void PlaceRigs();
    /// Loads the materials that the house gives this room, which can do without. `room_link` is empty, or "/" and a
    /// variant.
    Task<> SetRoomMaterialInfo(std::string house_key, std::string room_link, std::string room_key);

    // ---- Designs ----

    /// Starts applying the design that DataManagement holds, behind the screen overlay.
    void SetUserRoomData();
    /// Adds materials and products to the room as it is. What cannot be loaded is reported and left out.
    Task<> SetFurnitureAndWalls(List<JsonMaterialValue> materials, List<JsonProductValue> products);
    Task<> SetEnvirontment();
    /// Starts replacing the design by the house's default, which is stored at once.
    void ResetUserRoomData();
    /// Starts replacing the design on show by the given one, or by the user's stored one.
    void LoadUserRoomData(std::optional<JsonDefaultValue> jsonDefaultValue, std::string save_key);
    /// Gives every surface its own materials back and removes all products, which is stored at once.
    void ClearUserRoomData();
    Task<> ReplaceDesign(JsonDefaultValue design, DesignRole as = DesignRole::Latest);
    /// Of what a look-up has just found for that room.
    static DesignRole RoleOfStored(const AppDataKey& room);
    /// Takes over what other devices have stored, as far as is known here. It waits some seconds for what that needs.
    Task<> CatchUp();
    /// Makes what the room shows the continue copy, where one is kept.
    void KeepDesign();
    /// For whoever is on the way out: what is chosen is let go, which may be an edit. Does the room hold anything else
    /// then than it did when it was entered or saved last?
    bool HasChanged();
    /// What it holds now is stored already, or nothing that the user has made.
    void CountAsSaved();
    void CountAsSaved(const JsonDefaultValue& design);
    bool IsAsSaved() const;
    /// The room holds this very design as the user's own, and all of it.
    bool Shows(const JsonDefaultValue& design) const;
    /// Adds to a snapshot of the room what its design has, but what could not be loaded this time: storing the room
    /// must not lose it. A surface or a ceiling slot that has been filled otherwise since stays so.
    void AddUnloaded(JsonDefaultValue& snapshot) const;
    /// For a design that others begin with: without what the catalogue has no more.
    void LeaveOutGone(JsonDefaultValue& snapshot) const;

    // ---- Left and right ----

    /// Any mode other than the present one flips the room and all that stands in it.
    void SetMirrorMode(std::string mode);
    void SetMirrorL() { SetMirrorMode("L"); }
    void SetMirrorR() { SetMirrorMode("R"); }
    void CreateEnvironmentPosition();

    // ---- Seeing through ----

    /// Shows this floor level solid and applies the rules for products.
    void OffTranparentFloor(int index);
    /// Makes every floor and product solid, for pictures and visitors.
    void OffTranparentFloor();
    /// For whoever has changed the view, the tool or the selection. room/editing/touch/Sight.h has the rule.
    void RefreshTranparentFurniture();
    void TranparentFurniture(bool floor_isOn, bool wall_isOn, bool ceiling_isOn);
    /// These three neither remember their argument nor look at floor levels.
    void SetTranparentFurnitureFloor(bool isOn);
    void SetTranparentFurnitureWall(bool isOn);
    void SetTranparentFurnitureCeiling(bool isOn);
    void SetTranparentFurniture();

    // ---- Showing ----

    void SetCanvas();
    void SetReflectionProbe();
    /// Shows or hides the whole scene with its input and cameras. It stays loaded, and what is chosen is let go.
    void SetActiveScene(bool active);
    /// Shows or hides room, products and outdoors.
    void SetActiveObject(bool active);
    bool IsShown() const { return furniture && furniture->IsActive(); }

    // ---- For preparing a room scene ----

    /// Keeps the place of the present outdoors as that of the anchor.
    void SetEnvironmentPosition();
    void MakeRoomReadyToBuildAsset();
    void ShowPreviewCamera();
    void SetTranparentFurnitureEditor() { SetTranparentFurniture(); }

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    MORE_FIELDS(Component, room, canvas, cameras, furniture, pointPlayer, touchComponent, cameras_3d, canvas_3d,
                isEnviHavePosition, envi_position, envi_rotation, envi_scale, envi_emission)
    OPERATIONS(Component, SetUpRoom, SetUserRoomData, ResetUserRoomData, ClearUserRoomData, SetMirrorL, SetMirrorR,
               RefreshTranparentFurniture, SetTranparentFurniture, SetTranparentFurnitureEditor, SetActiveScene,
               SetActiveObject)

private:
    class Work;

    Task<> SetUp();
    void BeginVisit();
    /// Where she has chosen what her room still is, nothing makes way: she goes on with her own.
    Task<> CompareWithOwn();
    Task<> ApplyDesign();
    Task<> ResetDesign();
    Task<> LoadDesign(std::optional<JsonDefaultValue> design, std::string save_key);
    /// Of what is to fill it now. That takes the place of an awaited design, too, and is no edit of an empty one.
    void SetRole(DesignRole as);
    /// All of the design stands, or is remembered for AddUnloaded. From here on the room may be stored.
    void AdmitEdits();
    /// What the supplies have already is there within the call.
    Task<> AddItems(List<JsonMaterialValue> materials, List<JsonProductValue> products, Shared<DesignSupplies> supplies,
                    int run);
    Task<> AddMaterials(List<JsonMaterialValue> materials, Shared<DesignSupplies> supplies, int run);
    Task<> AddProducts(List<JsonProductValue> products, Shared<DesignSupplies> supplies, int run);
    Task<> TellOfMissing(int run);
    void ForgetUnlisted();
    /// For a design that has just been opened.
    void BeginFromOpened();
    /// Where her own room is empty or ready-made, what she opens is her own at once. So is what she opens next.
    Task<> KeepIfCleared();
    /// Takes note of the user's own design while another one is on show: what takes its place does so unseen.
    void KeepUnseen(const Shared<JsonDefaultValue>& own);
    // RoomFollowing.cpp
    void FollowWhenFree();
    void NoteReplaced();
    Task<> Follow(std::function<bool()> isFree);
    void TakeAway(const std::set<std::string>& pieces);
    Task<> LoadEnvironment(int run);
    void PlaceEnvironment(const engine::Prefab& outdoors);
    void Empty();
    void FlipRoom();
    void MakeFloorsSolid();
    void ShowFloorLevel();
    /// The room is still there, and no later design has taken this one's place.
    bool IsCurrent(int run) const { return !IsGone() && run == designRun; }

    List<JsonMaterialValue> unloadedMaterials;
    List<JsonProductValue> unloadedProducts;
    bool isCatalogueCurrent = false;    ///< what it does not list is gone
    int designRun = 0;                  ///< counts the designs that were begun
    Shared<JsonDefaultValue> followed;  ///< what was stored when the room last agreed with it
    double newsSince = 0;               ///< something else has been stored from this time on
    int tasksAtWork = 0;
    std::optional<Busy> busy;  ///< while there are any
};
