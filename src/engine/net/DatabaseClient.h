/// What stands behind references and listeners.
///
/// Writes leave one at a time, so one whose answer was lost is simply sent again; a read waits for the writes called
/// before it. A listener sees what its stream has said with the own writes on top, and each change of that view is one
/// report. What the server has answered is never taken back by what a stream has not said yet: an answered write stays
/// on top until the stream has shown it, and a stream that does not is opened anew.
///
/// A change of what is there is one call in that order: its read, and its write on the condition that nothing has come
/// between.
#pragma once
#include "engine/net/Database.h"
#include "engine/net/DatabaseLink.h"

#include <deque>

namespace engine {

/// What a call is answered.
struct DatabaseReply {
    Node value = {};
    std::string tag = {};
    bool isDone = true;  ///< false for a write whose condition did not hold
};

class DatabaseClient : public std::enable_shared_from_this<DatabaseClient> {
public:
    DatabaseClient(Network& network, std::string address, std::function<std::string()> fetchToken);
    ~DatabaseClient();

    DatabaseReference Root() { return DatabaseReference(weak_from_this()); }
    /// By the server's clock, for what somebody's devices have made is sorted by these.
    std::string NextKey();
    Answer<DatabaseReply> Read(const NodePath& path, const NodeQuery& query, bool withTag = false);
    /// With a tag, it is one change.
    Answer<DatabaseReply> Write(std::vector<NodeChange> changes, std::string tag = {});
    Answer<DatabaseReply> Change(const NodePath& path, std::function<Node(const Node&)> edit, bool mayCreate);
    Listening Listen(const NodePath& path, const NodeQuery& query, ChildListener listener);

    /// Once a frame: reports own writes, and tries again what was lost.
    void Step(double seconds);
    bool IsBusy() const { return !calls.empty() || !putOff.empty(); }  ///< some write or read is not answered
    bool IsReachable() const { return isReachable; }
    bool HasAnswered() const { return hasAnswered; }  ///< at least once
    Trouble LastTrouble() const { return lastTrouble; }
    double ClockError() const {
        return abs(link.clockError) < std::chrono::minutes(1) ? 0 : double(link.clockError.count());
    }
    /// Ends all listeners and waits, then sends the unsent writes for so many seconds at most. Returns how many are
    /// left.
    std::size_t Close(double longest);

    std::string user;  ///< the token for what is begun from now on, and for all listeners

private:
    using Outcome = DatabaseLink::Outcome;
    void NoteReached(const DatabaseLink::Reply& reply) {
        isReachable = reply.outcome != Outcome::Lost;
        hasAnswered |= isReachable;
        if (!isReachable) lastTrouble = reply.trouble;
    }
    struct Call;
    struct View;

    Answer<DatabaseReply> Begin(std::shared_ptr<Call> call);
    void ReplaceUnsent(Call& newer);
    void SendNext();
    void OnReply(const std::shared_ptr<Call>& call, const DatabaseLink::Reply& reply);
    void AskWhetherOthersPass(const std::shared_ptr<Call>& call);
    void OnLoss(Call& call, const DatabaseLink::Reply& reply);
    void BeginHangingAnew();
    void DropStreams();
    static DatabaseReply Judge(const Call& call, const DatabaseLink::Reply& reply);
    bool Edit(const std::shared_ptr<Call>& call, const DatabaseReply& present);
    void PutOff(const std::shared_ptr<Call>& call);
    void ResumePutOff();
    void TakeBack(Call& call);
    void TellRefusal(const std::string& asked) const;
    void NoteLoss(const std::string& reason);
    void GiveUpReads();

    void Connect(View& view);
    void OnChange(View& view, const NodePath& below, const Node& value);
    void OnAsked(View& view, const DatabaseLink::Reply& reply);
    void OnStreamEnd(View& view, const DatabaseLink::Reply& reply);
    void ShowOwnWrites();
    void ForgetSeenWrites();
    bool IsSeen(const Call& call) const;
    bool StandsStill(const View& view) const;
    void OpenAnew(View& view);
    void Refresh(const NodePath& path);
    void Refresh(View& view, const NodePath& path);
    void RefreshChild(View& view, const std::string& name);

    DatabaseLink link;
    PushKeys keys;
    std::deque<std::shared_ptr<Call>> calls;   ///< not yet answered, in their order
    std::deque<std::shared_ptr<Call>> putOff;  ///< changes that wait for a newer server, while all else goes on
    std::deque<std::shared_ptr<Call>> fresh;   ///< own writes that listeners have not heard of
    std::deque<std::shared_ptr<Call>> shown;   ///< own writes that lie on top of what the server says
    std::vector<std::shared_ptr<View>> views;
    std::uint64_t callsSoFar = 0, lastAnswered = 0;
    double time = 0, lastReply = 0, retryAt = 0, pause = 0, resumeAt = 0;  ///< seconds
    bool isReachable = true, hasAnswered = false, isServerOld = false;
    bool isHeldBack = false;  ///< requests are answered, and streams say nothing
    Trouble lastTrouble = Trouble::Silent;
    std::string lastLoss;  ///< the reason that the log has been given
};

}  // namespace engine
