#pragma once
#include "core/records/Orders.h"
#include "engine/net/Database.h"
#include "render/RenderSettings.h"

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

    JsonTaskRender jsonTaskRender;     ///< the present order
    std::string filename_key;          ///< what its files are named after
    std::string path_asset;            ///< the installation's fonts and pictures
    std::string path_save;             ///< the order's folder
    std::string path_pdf;              ///< the guide that CreatePDF made last
    List<std::string> path_exportImg;  ///< by camera
    bool captureFinished = false;

    /// Shows or hides the accessories of all furniture.
    static void ToggleProp(bool value);
    /// Writes the guide of the order's priced products for the selected room, and sets `path_pdf`.
    void CreatePDF(const JsonTaskRender& json);

    /// Starts mailing the chosen pictures and the guide to the address of the order form; SendIsComplete follows.
    /// Throws, with nothing sent, for a missing file or a copy's address that is none.
    void SendEmail(const JsonTaskRender& json);
    static bool IsValidEmail(std::string_view email);
    /// Ends the order: as "Done", or where the mail did not leave as "Error Send Email".
    Task<> SendIsComplete(bool isSent);

    void OnCreate() override;
    void OnLateUpdate() override;

    MORE_FIELDS(Component, waitFrameTime)

protected:
    /// Works on one order. The next one comes after Release.
    virtual Task<> Render(JsonTaskRender json) = 0;
    /// The calendar of the dates that it prints, and the present time as it stores it.
    virtual engine::Culture DateCulture() const { return engine::Culture::Invariant; }
    virtual std::string Stamp() const;

    /// Makes `postRef`. What a generation tells of itself beyond Register goes there first.
    void PushNode(Shared<AppInformation> runSettings);
    Task<> Register();
    /// Loads the selected room, and furnishes it as the order says. Throws where any of that cannot be had.
    Task<> BuildRoom(JsonRender order);
    /// Makes `path_save`.
    void PrepareFolder();
    /// `filename_key` as a file's name.
    std::string FileStem() const;

    engine::DatabaseReference QueueEntry() const;
    engine::DatabaseReference UserCopy() const;
    /// The dispatcher does not wait for its own writes: an order that ends at once must not overtake them.
    Task<> AwaitHandOver();
    /// Only the status of both copies, and the time.
    Task<> WriteStatus(std::string status);
    /// Gives the order up, and is ready for the next.
    Task<> Release();

private:
    void HandleChildAdded(const engine::Snapshot& child);
    void TakeNext();
    Task<> Refuse(std::string reason);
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
