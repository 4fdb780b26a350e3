#pragma once
#include "core/records/Designs.h"
#include "engine/ui/Phrase.h"
#include "room/visit/RoomScene.h"

enum class DesignRole;

namespace Zimbrel_Zaduv {

/// The way into a room and out of it, and what its cameras show. It stands on the object of the ScreenController.
class RoomVisit : public RoomScene {
public:
    static inline Ref<RoomVisit> instance;
    // For the bars and pages around the room.
    static inline engine::Event<engine::Phrase, engine::Phrase> titled;  ///< the room's name, and that of its preview
    static inline engine::Event<> previewBegins;  ///< the preview screen takes its titles and the design's products
    static inline engine::Event<> previewTaken;   ///< it shows the pictures and the estimated total

    Ref<GameObject> slowLoading_panel;  ///< on the loading screen, shown when a room takes long
    bool exportFinished = false;        ///< the last OnlyExportCamera has finished

    // ---- In and out ----

    /// Starts opening the selected room with this design, or else with the one that is stored for the user. `save_key`
    /// names the saved design that is opened. Where the room cannot be opened the user is told so, and led back.
    void LoadRoom(std::optional<JsonDefaultValue> jsonDefaultValue = std::nullopt, std::string save_key = "");
    /// Gives up the room that is being opened, and leads back. Once all its files are there, it is too late for that.
    void CancelLoadRoom();
    /// Hides the room and leads back to where the user came from. The user's way out is UserManagement::ExitRoom.
    void LeaveRoom();
    /// These two start loading one of the application's own scenes as the room.
    void MobileLoadAdditiveScene(std::string path);
    void EditorLoadAdditiveScene(std::string path) { MobileLoadAdditiveScene(std::move(path)); }

    // These start fetching the packs that the device lacks.
    void SetRoomMaterialInfo(const std::string& house_key, const std::string& room_link, const std::string& room_key);
    void SetProduct(const List<JsonProductValue>& products);
    void SetMaterial(const List<JsonMaterialValue>& materials);

    // ---- The view ----

    void OpenPreviousCam();
    void Open3DCam();
    /// Only the current floor level is solid.
    void OnTransparentFloor();
    /// All floors and products are solid.
    void OffTransparentFloor();
    /// After pictures were taken: the floors and the camera are as they were before.
    void RestoreView();

    // ---- Pictures ----

    /// Takes the picture of a saved design, which is in DataManagement::saveas_texture when the task ends.
    Task<> ExportCameraSaveAs();
    /// Starts taking the four preview pictures, and opens the preview. The room stays as it was made ready for them.
    void ExportCamera();
    /// Lets the four export cameras draw, and opens nothing.
    Task<> OnlyExportCamera();

    /// What the room would open with; none where the database does not answer in time.
    Task<std::optional<JsonDefaultValue>> LookUpDesign(AppDataKey room);

    void OnCreate() override;

    MORE_FIELDS(RoomScene, slowLoading_panel)
    OPERATIONS(RoomScene, CancelLoadRoom, OpenPreviousCam, Open3DCam, OnTransparentFloor, OffTransparentFloor,
               ExportCamera, OnlyExportCamera)

private:
    void ReportSceneChange(const std::string& what, const std::string& path) const override;

    Task<> OpenRoom(std::optional<JsonDefaultValue> design, std::string save_key, std::stop_token cancel);
    Task<> ShowLoadingScreen(std::stop_token cancel);
    Task<> ApologizeIfSlow(std::stop_token cancel);
    void TakeDesign(const AppDataKey& room, std::optional<JsonDefaultValue> design, DesignRole role);
    Task<> LoadRoomScene(AppDataKey room, std::stop_token cancel);
    Task<> EnterRoom(AppDataKey room, DesignRole role, std::string save_key, std::stop_token cancel);
    Task<> WaitForDesign(AppDataKey room, std::stop_token cancel);
    void GiveUpRoom();
    void PutRoomAway();

    // RoomVisitPictures.cpp
    Task<> TakePreview();
    void ClearViewForPictures();

    bool isFetching = false;  ///< files are on their way: the room can still be given up
    std::stop_source visit;   ///< ends what still works for a room when that is left
};

}  // namespace Zimbrel_Zaduv
