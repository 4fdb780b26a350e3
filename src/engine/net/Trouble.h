/// One judgement of why something failed, for whoever tries again and for whoever tells the user.
///
///     } catch (const std::exception& error) {
///         PopupManagement::instance->Tell("The picture was not saved", TroubleOf(error));
///     }
#pragma once
#include <stdexcept>
#include <string>

namespace engine {

enum class Trouble {
    Offline,     ///< this device has no network
    Silent,      ///< the server was not reached, or the connection broke
    ServerBusy,  ///< the server cannot do it just now
    ServerOld,   ///< nor before it is as new as this program
    SignedOut,   ///< it does not take the user's token any more
    Refused,     ///< it was asked, and said no
    Missing,     ///< what was asked for is not there
    Changed,     ///< something else stands there by now
    WrongClock,  ///< this device's clock is too far off for a signed request, or for the server's certificate
    Impostor,    ///< something else answers in the server's place, as a network's own sign-in page
    DiskFull,
    NoRoom,  ///< the server keeps no more for this user
    Other,
};

/// An error that knows its trouble: HttpError, DatabaseError and others.
struct Failure : std::runtime_error {
    Failure(Trouble trouble, const std::string& reason) : std::runtime_error(reason), trouble(trouble) {}
    Trouble trouble;
};

Trouble TroubleOf(const std::exception& error);
Trouble TroubleOf(const std::exception_ptr& error);
/// Of an answer that is no yes; 0 where none came.
Trouble TroubleOf(int status);
/// The server has not answered: the one reason to speak of the user's connection.
bool IsSilence(Trouble trouble);
/// Another attempt may succeed a little later.
bool MayPass(Trouble trouble);

}  // namespace engine
