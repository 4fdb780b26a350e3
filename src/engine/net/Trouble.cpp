#include "engine/net/Trouble.h"

#include "engine/device/Device.h"

#include <system_error>

namespace engine {

Trouble TroubleOf(const std::exception& error) {
    if (const auto* failure = dynamic_cast<const Failure*>(&error)) return failure->trouble;
    const auto* system = dynamic_cast<const std::system_error*>(&error);
    // Of files that this program writes, none is too large for a disk that has room.
    const bool isFull = system && (system->code() == std::errc::no_space_on_device ||
                                   system->code() == std::errc::file_too_large || system->code().value() == EDQUOT);
    return isFull ? Trouble::DiskFull : Trouble::Other;
}

Trouble TroubleOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return TroubleOf(known);
    }
}

Trouble TroubleOf(int status) {
    constexpr int firstRefusal = 400, firstFault = 500, networkWantsSignIn = 511;
    if (!status) return device::IsOnline() ? Trouble::Silent : Trouble::Offline;
    // Redirections that our servers send are followed.
    if (status < firstRefusal || status == networkWantsSignIn) return Trouble::Impostor;
    if (status >= firstFault) return Trouble::ServerBusy;
    switch (status) {
        case 407:                            // a proxy wants its user to sign in
        case 451: return Trouble::Impostor;  // the network forbids the place
        case 401: return Trouble::SignedOut;
        case 404:
        case 410: return Trouble::Missing;
        case 413: return Trouble::NoRoom;
        case 408:  // it has waited too long for the request
        case 429: return Trouble::ServerBusy;
        case 409:
        case 412: return Trouble::Changed;
        default: return Trouble::Refused;
    }
}

bool IsSilence(Trouble trouble) {
    return trouble == Trouble::Offline || trouble == Trouble::Silent || trouble == Trouble::Impostor;
}

bool MayPass(Trouble trouble) {
    return IsSilence(trouble) || trouble == Trouble::ServerBusy || trouble == Trouble::ServerOld;
}

}  // namespace engine
