/// The way by which all requests leave the program. Only the clients in this folder and tests have to do with it.
#pragma once
#include "engine/net/Http.h"
#include "engine/net/Mail.h"

#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace engine {

/// A request on its way. When it goes, the request is broken off and nothing more is heard of it.
class Transfer {
public:
    virtual ~Transfer() = default;
    virtual float Progress() const { return 0; }  ///< the share of the answer's body that has arrived
    /// A mail that is still being sent fails. A whole one waits on for the server's word. Safe on any thread.
    virtual void GiveUp() {}
};

struct TransferEnd {
    HttpReply reply = {};
    std::string failure = {};       ///< why no whole answer came; nobody knows then whether the request took effect
    std::exception_ptr error = {};  ///< what the request's sink threw
    std::vector<std::string> refused = {};  ///< recipients without whom the server has taken a mail
    bool isFinal = false;                   ///< a mail server would say the same no again
    std::optional<Trouble> trouble = {};    ///< of a failure that is not the line's
};

/// By which the clock of a server that has answered so is ahead of this device's; none where it does not tell the time.
std::optional<std::chrono::seconds> ClockErrorBy(const HttpHeaders& headers);

/// Whether an answer with an error status comes from the server that was asked.
bool IsOwnRefusal(const HttpReply& reply, Refusals own);

/// Calls back on the main loop, never inside the call that began a transfer. A callback may let its own transfer go.
class Network {
public:
    using Ended = std::function<void(TransferEnd)>;
    using Arrived = std::function<void(std::string_view piece)>;

    virtual ~Network() = default;

    /// With `arrived`, the body of a good answer comes piece by piece instead of at the end.
    virtual std::unique_ptr<Transfer> Begin(HttpRequest request, Ended ended, Arrived arrived = {}) = 0;
    virtual std::unique_ptr<Transfer> Begin(Mail mail, MailAccount account, Ended ended) = 0;
    /// For a program whose loop does not run: waits at most so long for something to arrive, and hands it over.
    /// Returns the seconds that have passed.
    virtual double Serve(double seconds) = 0;

    /// What begins from now on uses none of the connections that are open: a change of the device's address leaves them
    /// dead without a word. It happens by itself once a transfer has ended in silence.
    virtual void DistrustConnections() {}

    static Network& Current();
    static void Use(Network* instead);  ///< none brings the real one back
};

/// libcurl, on a thread of its own.
std::unique_ptr<Network> MakeCurlNetwork();

/// Waits for the end of the transfer that `begin` starts. Throws Cancelled.
Task<TransferEnd> AwaitTransfer(std::function<std::unique_ptr<Transfer>(Network::Ended)> begin, HttpWatch watch = {});
/// Cancels all those waits, and breaks their transfers off.
void CancelTransfers();

}  // namespace engine
