/// What the user's desktop does for the application. Nothing here holds the loop up.
///
///     if (const auto file = co_await Desktop().Choose(Wanted::Picture)) Show(*file);
///
/// Product tests get tests/support/ScriptedDesktop.h in its place.
#pragma once
#include "engine/Engine.h"
#include "engine/map/LatLng.h"

namespace engine {

class WebPage;

enum class Wanted { File, Picture, Folder };

/// A program of the user's that takes files.
enum class Receiver { Viewer, Mail };

class DesktopServices {
public:
    virtual ~DesktopServices() = default;

    /// Asks the user by the desktop's dialog. None where they cancel, where there is no window, and while another one
    /// is open. $ZIMBREL_PICK answers in the user's place.
    Task<std::optional<Path>> Choose(Wanted wanted, std::string title = "");

    /// Shows a message outside of the window; without a service for that it goes to the log.
    virtual void Notify(const std::string& title, const std::string& body) = 0;

    /// Where the device is: $ZIMBREL_LOCATION ("lat,lng"), else what the desktop says, which may ask the user first.
    virtual Task<std::optional<LatLng>> Locate() = 0;

    /// An empty page, shown once it has a place. Where none can be shown, it says so by its `lost`.
    virtual std::unique_ptr<WebPage> OpenPage() = 0;

    virtual bool Has(Receiver receiver) const = 0;
    /// False where that program has failed.
    virtual Task<bool> HandOver(Receiver receiver, std::vector<Path> files) = 0;

    static void Use(DesktopServices* instead);  ///< none brings the real one back

protected:
    virtual Task<std::optional<Path>> ShowDialog(Wanted wanted, std::string title) = 0;

private:
    static inline bool isChoosing = false;
};

DesktopServices& Desktop();

/// Has the desktop notify after so many seconds, if the program still runs then. The number withdraws it.
int ScheduleNotification(std::string title, std::string body, double seconds);
void CancelNotification(int number);

}  // namespace engine
