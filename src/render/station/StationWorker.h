#pragma once
#include "core/records/Orders.h"
#include "engine/net/Database.h"
#include "render/RenderSettings.h"

namespace engine {
struct Mail;
}
struct AppInformation;
class RoomController;

/// What the workers of both generations do alike: they keep a node under "server" alive, take the orders that the
/// dispatcher puts there one at a time, and write back how each has ended. Both can make the design guide themselves
/// and mail the results by SMTP.
///
/// It stands inside the station's page, so that it starts when the start-up update is over.
class StationWorker : public Component {
public:
    float waitFrameTime = 2;  ///< seconds between two heartbeats
    RenderSettings settings;  ///< read when it is created

    engine::DatabaseReference reference;  ///< the database's root
    engine::DatabaseReference postRef;    ///< this worker's node
    Shared<AppInformation> appInfo;
    std::string server_name;  ///< the key of that node; empty until the worker is registered
    float frameTimer = 0;

    JsonTaskRender jsonTaskRender;           ///< the present order
    engine::DateTime begun = engine::Now();  ///< as its mail and its guide say
    std::string filename_key;                ///< what its files are named after
    std::string path_asset;                  ///< the installation's fonts and pictures
    std::string path_save;                   ///< the order's folder
    std::string path_pdf;                    ///< the guide that CreatePDF made last
    List<std::string> path_exportImg;        ///< by camera
    bool captureFinished = false;

    /// Shows or hides the accessories of all furniture.
    static void ToggleProp(bool value);
    /// Writes the guide of the order's priced products for the selected room, and sets `path_pdf`.
    void CreatePDF(const JsonTaskRender& json);

    /// The chosen pictures and the guide, to the address of the order form. It has no text yet.
    engine::Mail CustomerMail(const JsonTaskRender& json, const std::string& subject) const;
    /// Starts to send that by SMTP; SendIsComplete follows. Throws, with nothing sent, for a missing file or a copy's
    /// address that is none.
    void SendEmail(const JsonTaskRender& json);
    static bool IsValidEmail(std::string_view email);
    /// Ends the order: as "Done", or where the mail did not leave as a failure, "Error Send Email".
    Task<> SendIsComplete(bool isSent);

    void OnCreate() override;
    void OnLateUpdate() override;

    MORE_FIELDS(Component, waitFrameTime)

protected:
    /// Works on one order. The next one comes after Release.
    virtual Task<> Render(JsonTaskRender json) = 0;
    /// The calendar of the dates that it prints.
    virtual engine::Culture DateCulture() const { return engine::Culture::Invariant; }

    void PushNode(Shared<AppInformation> runSettings);
    /// With what a generation tells of itself. The dispatcher of this machine knows it by the machine's name.
    Task<> Register(engine::Node about);
    /// Loads the selected room, and furnishes it as the order says, without what has left the catalogue meanwhile.
    /// Throws where anything else cannot be had.
    Task<> BuildRoom(JsonRender order);
    /// What this worker's catalogue lacks no other would find either.
    Task<bool> IsCatalogueCurrent() const;
    /// Makes `path_save`.
    void PrepareFolder();
    /// `filename_key` as a file's name.
    std::string FileStem() const;

    engine::DatabaseReference Environment() const;
    // The order's state: OrderBook.h, for this worker.
    /// Its user may have deleted it, and a machine that was cut off for long has lost it to another.
    Task<bool> HasOrder() const;
    Task<bool> Finish(std::string message = {}) const;
    /// The dispatcher then ends this worker, and gives the order to another.
    Task<bool> Fail(std::string reason);
    /// Lets go of the order, and is ready for the next.
    Task<> Release();

private:
    void HandleChildAdded(const engine::Snapshot& child);
    void TakeNext();
    Task<> Heartbeat();
    Task<> AwaitMail(Task<> sending);

    Task<Ref<RoomController>> LoadScene(AppDataKey keys);
    Task<> SetUpRoom(Ref<RoomController> room, AppDataKey keys);
    Task<> SetEnvironment(Ref<RoomController> room);
    Task<> Furnish(Ref<RoomController> room, JsonRender order);

    engine::Listening intake;
    List<engine::Snapshot> held;  ///< orders that came while it was busy
    bool isBusy = false;
};
