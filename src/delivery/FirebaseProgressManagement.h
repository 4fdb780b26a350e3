#pragma once
#include "core/records/Orders.h"
#include "delivery/OpenDesign.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// The device's side of render orders: places them, follows them, and knows which result files the device lacks.
/// The room's screens also save their design through it.
class FirebaseProgressManagement : public FileSync {
public:
    static inline Ref<FirebaseProgressManagement> instance;
    Ref<OpenDesign> productController;

    bool haveArrived = false;  ///< until then the user's orders are on their way, and the store is not empty
    DictionaryOfStringAndJsonTaskRender dicJsonTaskRender;  ///< all orders of the user, by task key

    // What the render list and the result screen follow.
    engine::Event<> tasksCleared;                       ///< the user has changed
    engine::Event<> tasksArrived;                       ///< all that were there have been told
    engine::Event<Shared<JsonTaskRender>> taskCreated;  ///< whatever its status
    engine::Event<Shared<JsonTaskRender>> taskUpdated;  ///< it is "Done" or "Read" now, or has failed for good
    engine::Event<Shared<JsonTaskRender>> taskRemoved;  ///< here or on another device
    engine::Event<> limitReached;                       ///< nothing was sent: the user must give up an order first
    engine::Event<std::string> taskSent;                ///< the key of the order that the result screen is to wait for

    void SetUser();
    /// Orders renders of the open room. False where no order was placed: at the limit, or after a failure of which the
    /// user is told, back at the preview.
    Task<bool> SendTask();
    /// Places the order anew under another key, as the caller has left it. The old one stays with its results. False
    /// as above.
    Task<bool> ResendTask(Shared<JsonTaskRender> jsonTaskRender);
    /// Sends what the limit has held back, for a user who gives up another order once this one is placed.
    Task<bool> SendPastLimit();
    /// The order that is to be made again; empty for the open room.
    std::string KeyOfWanted() const { return wanted ? wanted->keyTask : ""; }
    /// Takes it from the user's orders and from the queue. Its result files stay. A refusal is thrown.
    Task<> DeleteTask(Shared<JsonTaskRender> json);
    using UserSync::RemovalOf;
    void ReadTask(Shared<JsonTaskRender> json);
    /// Deletes the result files of all `orders`, as a user's node has them. Throws unless all of them are gone.
    Task<> DeleteAllTask(const engine::Snapshot& orders);

    /// Both list the order's result files, then tell the screens.
    void CreateTask(Shared<JsonTaskRender> json);
    void UpdateTask(Shared<JsonTaskRender> json);
    /// Lists the order's result files, and for download those that the device lacks.
    void UpdateFirebaseManifest(const JsonTaskRender& json);
    bool TaskFileExist(const std::string& asset_key, const JsonAssetManifest& manifest) const;

    // Handed on to the product controller.
    void SetProductController(Ref<OpenDesign> controller) { productController = controller; }
    Task<Stored> SaveUserValue() { return productController->SaveUserValue(); }
    void SaveLatestUserValue() { productController->SaveLatestUserValue(); }
    void LastVisitedValue() { productController->LastVisitedValue(); }
    Task<bool> SaveAsValue(JsonDicTaskSaveAs jsonDicTaskSaveAs, std::optional<AppDataKey> room = {}) {
        return productController->SaveAsValue(std::move(jsonDicTaskSaveAs), std::move(room), "");
    }

    MORE_FIELDS(Component, productController)
    OPERATIONS(Component, SendTask, SaveUserValue, LastVisitedValue)

private:
    void Clear() override;
    void HandleChildAdded(const engine::Snapshot& child);
    void HandleChildChanged(const engine::Snapshot& child);
    void HandleChildRemoved(const engine::Snapshot& child) { Forget(child.Key()); }
    void Take(const engine::Snapshot& child);
    void Forget(const std::string& key);
    void RemoveStrayFiles() const;
    Task<bool> SendWithinLimit(Shared<JsonTaskRender> again);
    Task<bool> SendRoom();
    Task<bool> PlaceAgain(Shared<JsonTaskRender> order);

    Shared<JsonTaskRender> wanted;  ///< what is being sent: an order anew; none: the open room
};

}  // namespace Zimbrel_Zaduv
