#include "engine/net/DatabaseClient.h"

#include "engine/net/Services.h"
#include "engine/net/Silence.h"

#include <set>

namespace engine {

namespace {

constexpr double longestRead = 30;  ///< seconds in which nothing comes; a write waits as long as it takes
// Seconds from a write's answer until a stream has shown it.
constexpr double usualEcho = 2;
constexpr double longestEcho = 60;  ///< on a slow line
constexpr double neverLater = 130;  ///< either side has ended a stream that lags so far behind

/// The seconds until the next try.
double Lengthen(double& pause) { return pause = std::clamp(pause * 2, 0.1, 3.0); }

/// Sets `to` at `path`, as far as that concerns the node that stands at `here`.
void SetFrom(Node& node, NodeNames here, NodeNames path, const Node& to) {
    if (IsWithin(path, here)) node.Set(path.subspan(here.size()), to);
    else if (IsWithin(here, path)) node = to.At(here.subspan(path.size()));
}

template <class F, class T> void Tell(const F& report, const T& news) {
    if (report) Guarded([&] { report(news); });
}

}  // namespace

/// A request of the program: a read, a write of `value`, or a change of what is there.
struct DatabaseClient::Call {
    bool isRead;
    NodePath path;
    NodeQuery query;
    Node value;
    bool withTag = false;                        ///< of a read
    std::string tag = {};                        ///< the condition of a write
    std::function<Node(const Node&)> edit = {};  ///< of a change: makes the value of what is there
    bool mayCreate = false;                      ///< also where nothing is
    std::string user = {};                       ///< the token at its beginning
    std::uint64_t number = 0;
    double since = 0, sentAt = 0, answeredAt = -1;
    Answer<DatabaseReply> answer = {};
    std::unique_ptr<Transfer> transfer = {};
    bool wasSent = false, wasLost = false;
    bool doOthersPass = false;  ///< another request has got through since a page has answered this one
    std::vector<std::shared_ptr<Call>> together = {};  ///< the other places of an update; listeners see each by itself
    std::vector<std::shared_ptr<Call>> replaced = {};  ///< older writes that were not sent for this one's sake

    bool AsksFirst() const { return isRead || (edit && tag.empty()); }
    bool IsPlainWrite() const { return !isRead && !edit && tag.empty(); }

    std::vector<Call*> Places() {
        std::vector<Call*> places{this};
        for (const auto& other : together) places.push_back(other.get());
        return places;
    }
    std::vector<NodeChange> Changes() {
        std::vector<NodeChange> changes;
        for (const Call* place : Places()) changes.push_back({place->path, place->value});
        return changes;
    }
    /// Its own waiter last: they go on in the order of their calls.
    std::vector<Answer<DatabaseReply>> TakeAnswers() {
        std::vector<Answer<DatabaseReply>> answers;
        for (const auto& older : replaced) answers.push_back(std::exchange(older->answer, {}));
        answers.push_back(std::exchange(answer, {}));
        return answers;
    }
    bool IsPlaceOf(const Call& write) const {
        return this == &write || std::ranges::any_of(write.together, [&](auto& other) { return other.get() == this; });
    }
};

/// A node with listeners. Several listeners to the same node share it.
struct DatabaseClient::View : std::enable_shared_from_this<View> {
    struct Entry {
        ChildListener listener;
        bool knowsAll = false;  ///< has been told what was there first
    };
    NodePath path;
    NodeQuery query;
    std::vector<std::weak_ptr<Entry>> entries;
    Node server;  ///< what the stream has said
    Node told;    ///< the same with own writes on top: what listeners know
    std::unique_ptr<Transfer> stream;
    std::string user;         ///< the token that the stream was opened with
    bool isKnown = false;     ///< the stream has spoken once
    bool isCurrent = false;   ///< and since it was last opened
    bool isRefused = false;   ///< the rules forbid it
    bool wasMute = false;     ///< its last stream has kept silent to the end
    bool isAsking = false;    ///< a read takes its stream's place
    std::uint64_t asked = 0;  ///< the last own write answered before the stream was opened
    std::uint64_t seen = 0;   ///< own writes up to this one are in `server`
    double openedAt = 0, currentSince = 0, retryAt = 0, pause = 0;
    double patience = usualEcho;  ///< seconds that the stream gets to show an answered write

    bool Concerns(NodeNames at) const { return IsWithin(at, path) || IsWithin(path, at); }

    /// Whether a change that the stream tells is this write, or holds it.
    bool Shows(const Call& write, const NodePath& at, const Node& value) const {
        if (!write.wasSent || !Concerns(write.path)) return false;
        if (at.size() > write.path.size())  // all of the view, after a write above it
            return at == path && value == write.value.At(NodeNames(at).subspan(write.path.size()));
        if (!IsWithin(write.path, at)) return false;
        return value.At(NodeNames(write.path).subspan(at.size())) == write.value || (!query.IsAll() && value.IsNone());
    }

    /// Moves `seen` on for a change that the stream tells. When in doubt it stays behind: a write that lies on top too
    /// long only delays the news of others, one that goes too early brings an older state back.
    void NoteSeen(const std::deque<std::shared_ptr<Call>>& writes, const NodePath& at, const Node& value, bool isNews,
                  double time) {
        bool isNext = true;
        for (const auto& write : writes) {
            if (write->number <= seen || !Concerns(write->path)) continue;
            const bool isShown = Shows(*write, at, value);
            // Its own echo proves all writes before it. What merely agrees with a write may do so by chance.
            const bool isEcho = isShown && isNews && (!query.IsAll() || at.size() >= write->path.size());
            isNext = isNext && isShown;
            if (isEcho || isNext) seen = write->number;
            if (!isEcho) continue;
            patience = std::clamp(2 * SinceAnswer(*write, time), usualEcho, longestEcho);
            return;
        }
    }

    /// The child of that name with writes on top of what the stream has said.
    Node ChildUnder(const auto& writes, const std::string& name) const {
        NodePath here = path;
        here.push_back(name);
        Node now = server.At(name);
        for (const auto& write : writes) {
            if (write->number <= seen || !Concerns(write->path)) continue;
            const bool isRestUnknown = !query.IsAll() && now.IsNone() && write->path.size() > here.size();
            if (!isRestUnknown) SetFrom(now, here, write->path, write->value);
        }
        return query.Holds(now) ? now : Node();
    }

    /// Whether the stream has said something else than this write, which it has not shown.
    bool Contradicts(const Call& write) const {
        if (write.number <= seen || !Concerns(write.path)) return false;
        if (write.path.size() <= path.size())
            return query.Filter(write.value.At(NodeNames(path).subspan(write.path.size()))) != server;
        const std::string& name = write.path[path.size()];
        return ChildUnder(std::array{&write}, name) != server.At(name);
    }
    double SinceAnswer(const Call& write, double time) const {
        return write.answeredAt < 0 ? 0 : time - std::max(write.answeredAt, currentSince);
    }

    void Report(const std::string& key, const Node& before, const Node& now) const {
        const Snapshot child(key, now.IsNone() ? before : now);
        for (const auto& weak : std::vector(entries)) {
            const auto entry = weak.lock();
            if (!entry || !entry->knowsAll) continue;
            const ChildListener& listener = entry->listener;
            Tell(before.IsNone() ? listener.added : now.IsNone() ? listener.removed : listener.changed, child);
        }
    }

    void TellNewListeners() const {
        for (const auto& weak : std::vector(entries)) {
            if (weak.expired() || std::exchange(weak.lock()->knowsAll, true)) continue;
            for (const auto& [key, child] : told.All())
                if (const auto entry = weak.lock()) Tell(entry->listener.added, Snapshot(key, child));
            if (const auto entry = weak.lock(); entry && entry->listener.complete) Guarded(entry->listener.complete);
        }
    }
};

DatabaseClient::DatabaseClient(Network& network, std::string address, std::function<std::string()> fetchToken)
    : link(network, std::move(address), std::move(fetchToken)) {}

DatabaseClient::~DatabaseClient() = default;

void DatabaseClient::Step(double seconds) {
    const auto self = shared_from_this();  // a listener may disconnect the program
    time += seconds;
    ShowOwnWrites();
    ForgetSeenWrites();
    GiveUpReads();
    ResumePutOff();
    SendNext();
    for (const auto& view : std::vector(views)) {
        if (view->isKnown) view->TellNewListeners();
        std::erase_if(view->entries, [](const auto& entry) { return entry.expired(); });
        if (view->entries.empty()) std::erase(views, view);
        else if (view->user != user || (!view->stream && time >= view->retryAt)) Connect(*view);
        else if (StandsStill(*view)) OpenAnew(*view);
    }
}

std::size_t DatabaseClient::Close(double longest) {
    for (const auto& view : std::exchange(views, {})) {
        view->entries.clear();
        view->stream = nullptr;
    }
    for (const auto& call : std::deque(calls))
        for (const auto& answer : call->TakeAnswers()) answer.Fail(std::make_exception_ptr(Cancelled()));
    std::erase_if(calls, [](const auto& call) { return call->isRead; });
    BeginHangingAnew();
    retryAt = pause = resumeAt = 0;
    for (const double end = time + longest; IsBusy() && time < end;) Step(link.network.Serve(0.05));
    fresh.clear();
    shown.clear();
    return std::exchange(calls, {}).size() + std::exchange(putOff, {}).size();
}

std::string DatabaseClient::NextKey() {
    using namespace std::chrono;
    const auto now = system_clock::now().time_since_epoch() + link.clockError;
    return keys.Next(std::uint64_t(duration_cast<milliseconds>(now).count()));
}

// ---- Requests, in the order of the calls ----

Answer<DatabaseReply> DatabaseClient::Read(const NodePath& path, const NodeQuery& query, bool withTag) {
    return Begin(std::make_shared<Call>(true, path, query, Node(), withTag));
}

Answer<DatabaseReply> DatabaseClient::Change(const NodePath& path, std::function<Node(const Node&)> edit,
                                             bool mayCreate) {
    const auto call = std::make_shared<Call>(false, path);
    call->edit = std::move(edit);
    call->mayCreate = mayCreate;
    return Begin(call);
}

Answer<DatabaseReply> DatabaseClient::Write(std::vector<NodeChange> changes, std::string tag) {
    std::shared_ptr<Call> first;
    for (auto& [path, value] : changes) {
        const auto& call = fresh.emplace_back(std::make_shared<Call>(false, path, NodeQuery(), std::move(value)));
        if (first) first->together.push_back(call);
        else first = call;
    }
    first->tag = std::move(tag);
    if (first->IsPlainWrite()) ReplaceUnsent(*first);
    return Begin(first);
}

Answer<DatabaseReply> DatabaseClient::Begin(std::shared_ptr<Call> call) {
    for (Call* place : call->Places()) place->number = ++callsSoFar;
    call->since = time;
    call->user = user;
    calls.push_back(call);
    SendNext();
    return call->answer;
}

/// So that a long outage leaves one write for each place, and that the newest.
void DatabaseClient::ReplaceUnsent(Call& newer) {
    const std::vector<Call*> places = newer.Places();
    for (auto older = calls.end(); older != calls.begin();) {
        Call& call = **--older;
        const auto overlaps = [&](Call* place) {
            return IsWithin(place->path, call.path) || IsWithin(call.path, place->path);
        };
        // It must see the older one.
        if (!call.IsPlainWrite() && std::ranges::any_of(places, overlaps)) return;
        if (!call.IsPlainWrite() || call.transfer || call.user != user ||
            !std::ranges::equal(call.Places(), places, {}, &Call::path, &Call::path))
            continue;
        newer.replaced = std::exchange(call.replaced, {});
        newer.replaced.push_back(*older);
        calls.erase(older);
        return;
    }
}

/// Neighbours that only read run together; a write runs alone.
void DatabaseClient::SendNext() {
    if (time < retryAt) return;
    for (const auto& call : calls) {
        if (!call->isRead && call != calls.front()) return;
        if (!call->transfer) {
            // The call owns the transfer, and the client the call: both are there when this is called.
            const auto ended = [this, weak = std::weak_ptr(call)](const DatabaseLink::Reply& reply) {
                shared_from_this()->OnReply(weak.lock(), reply);
            };
            for (Call* place : call->Places()) place->wasSent = true;
            call->sentAt = time;
            call->transfer = call->AsksFirst()
                                 ? link.Read(call->user, call->path, call->query, call->withTag || call->edit, ended)
                                 : link.Write(call->user, call->Changes(), call->tag, ended);
        }
        if (!call->isRead) return;
    }
}

void DatabaseClient::OnReply(const std::shared_ptr<Call>& call, const DatabaseLink::Reply& reply) {
    ShowOwnWrites();
    call->transfer = nullptr;
    const bool isPage = reply.outcome == Outcome::Lost && reply.trouble == Trouble::Impostor;
    const bool isBarred = std::exchange(call->doOthersPass, false) && isPage;
    if (isPage && !isBarred) return AskWhetherOthersPass(call);
    if (!isBarred) NoteReached(reply);
    if (!isBarred && !isReachable) return OnLoss(*call, reply);
    pause = 0;
    lastLoss.clear();
    lastReply = time;
    DatabaseReply answer;
    try {
        if (isBarred) throw DatabaseError(Trouble::Impostor, "no way to the database for one request: " + reply.reason);
        answer = Judge(*call, reply);
        const bool isEdited = call->edit && call->AsksFirst() && (call->mayCreate || !answer.value.IsNone());
        const bool isTagMissing = answer.tag.empty() && (call->withTag || isEdited);
        if (isTagMissing && call->edit) return PutOff(call);
        if (isTagMissing) throw DatabaseError(Trouble::ServerOld, "the database is from before there were tags");
        if (call->edit && (call->AsksFirst() || !answer.isDone)) {
            if (Edit(call, answer)) return SendNext();
            answer.isDone = false;
        }
    } catch (const std::exception&) {
        std::erase(calls, call);
        TakeBack(*call);
        SendNext();
        for (const auto& waiting : call->TakeAnswers()) waiting.Fail(std::current_exception());
        if (reply.outcome == Outcome::Refused) TellRefusal(call->user);
        return;
    }
    std::erase(calls, call);
    for (Call* place : call->Places()) {
        place->answeredAt = time;
        if (!call->isRead) lastAnswered = place->number;
    }
    if (!answer.isDone) TakeBack(*call);
    ForgetSeenWrites();
    SendNext();
    for (const auto& waiting : call->TakeAnswers()) waiting.Give(answer);
}

/// A network that lets nothing through is waited for. A filter that dislikes what one request holds must not hold up
/// the later ones for ever.
void DatabaseClient::AskWhetherOthersPass(const std::shared_ptr<Call>& call) {
    const auto ended = [this, weak = std::weak_ptr(call)](const DatabaseLink::Reply& reply) {
        const auto self = shared_from_this();
        const auto call = weak.lock();
        call->transfer = nullptr;
        NoteReached(reply);
        call->doOthersPass = isReachable;
        if (isReachable) SendNext();
        else OnLoss(*call, reply);
    };
    call->wasLost = true;  // it may have got through, and only its answer not
    call->sentAt = time;
    call->transfer = link.Read(call->user, {"none"}, {}, false, ended);
}

/// Whether a write took effect or not, the same one again does no harm: none of the later ones is on its way.
void DatabaseClient::OnLoss(Call& call, const DatabaseLink::Reply& reply) {
    NoteLoss(reply.reason);
    call.wasLost = true;
    if (!reply.status) DropStreams();
    if (time >= retryAt) retryAt = time + Lengthen(pause);
}

/// Where requests get no answer, the streams may be dead as well, and would go on saying that nothing has changed.
void DatabaseClient::DropStreams() {
    for (const auto& view : views) {
        if (view->stream) view->retryAt = 0;
        view->stream = nullptr;
        view->isCurrent = false;
    }
}

/// The program ends, and its last write is not to wait for a connection that is perhaps dead.
void DatabaseClient::BeginHangingAnew() {
    constexpr double usual = 0.5;  // seconds
    if (calls.empty() || !calls.front()->transfer || time < calls.front()->sentAt + usual) return;
    link.network.DistrustConnections();
    calls.front()->transfer = nullptr;
    calls.front()->wasLost = true;
}

DatabaseReply DatabaseClient::Judge(const Call& call, const DatabaseLink::Reply& reply) {
    const std::string what = call.isRead ? "a read: " : "a write: ";
    if (reply.outcome == Outcome::Refused)
        throw DatabaseError("the database refused " + what + reply.reason, reply.status);
    const bool isChanged = reply.outcome == Outcome::Changed;
    if (!isChanged && !call.AsksFirst()) return {};
    // What differs from the former value may be its own, written by a first attempt whose answer was lost.
    const bool isDone = !isChanged || (call.wasLost && reply.value == call.value);
    return {reply.value, reply.tag, isDone};
}

/// Makes the value that is to be written next. False where nothing is there to be changed.
bool DatabaseClient::Edit(const std::shared_ptr<Call>& call, const DatabaseReply& present) {
    if (present.value.IsNone() && !call->mayCreate) return false;
    call->value = call->edit(present.value);
    call->tag = present.tag;
    call->wasSent = call->wasLost = false;
    std::erase(shown, call);
    shown.insert(std::ranges::upper_bound(shown, call->number, {}, &Call::number), call);
    Refresh(call->path);
    return true;
}

void DatabaseClient::PutOff(const std::shared_ptr<Call>& call) {
    constexpr double longestWait = 10;  // seconds
    if (!std::exchange(isServerOld, true))
        Log("Changes wait for a newer server: the database is from before there were tags");
    std::erase(calls, call);
    putOff.push_back(call);
    resumeAt = time + longestWait;
    SendNext();
}

void DatabaseClient::ResumePutOff() {
    if (time < resumeAt) return;
    for (const auto& call : std::exchange(putOff, {})) {
        call->number = ++callsSoFar;
        calls.push_back(call);
    }
}

void DatabaseClient::TakeBack(Call& call) {
    if (std::erase_if(shown, [&](const auto& write) { return write->IsPlaceOf(call); }))
        for (const Call* place : call.Places()) Refresh(place->path);
}

void DatabaseClient::TellRefusal(const std::string& asked) const {
    if (!asked.empty() && asked == user) userRefused();
}

void DatabaseClient::NoteLoss(const std::string& reason) {
    // The first words only: the rest says how many milliseconds it took this time.
    const std::string kind = reason.substr(0, reason.find(" after "));
    if (std::exchange(lastLoss, kind) != kind) Log("The database cannot be reached: {}", reason);
}

void DatabaseClient::GiveUpReads() {
    // Where nothing comes, a request ends sooner.
    const auto isMoving = [this](const auto& call) {
        return call->transfer && time > call->sentAt + silence::ofDatabase;
    };
    if (time <= lastReply + longestRead || std::ranges::any_of(calls, isMoving)) return;
    for (const auto& call : std::deque(calls)) {
        if (!call->isRead || time <= call->since + longestRead || !std::erase(calls, call)) continue;
        call->transfer = nullptr;
        call->answer.Fail(std::make_exception_ptr(DatabaseError(lastTrouble, "the database does not answer")));
    }
}

// ---- What listeners see ----

Listening DatabaseClient::Listen(const NodePath& path, const NodeQuery& query, ChildListener listener) {
    auto place =
        std::ranges::find_if(views, [&](const auto& view) { return view->path == path && view->query == query; });
    if (place == views.end()) {
        place = views.insert(place, std::make_shared<View>());
        (*place)->path = path;
        (*place)->query = query;
        Connect(**place);
    }
    const auto entry = std::make_shared<View::Entry>(std::move(listener));
    (*place)->entries.push_back(entry);
    return Listening(entry);
}

void DatabaseClient::Connect(View& view) {
    view.isCurrent = false;
    view.asked = lastAnswered;
    view.user = user;
    // A listener may end the view, or the client, while one event after another is being told.
    const auto guarded = [client = weak_from_this(), weak = view.weak_from_this()](auto handler) {
        return [=](const auto&... news) {
            if (!client.expired() && !weak.expired()) (*client.lock().*handler)(*weak.lock(), news...);
        };
    };
    view.openedAt = time;
    // After a silence one view finds out for all whether that is the line's or the streams' alone.
    const bool isInDoubt = isHeldBack || (view.wasMute && &view == views.front().get());
    view.isAsking = isInDoubt && !view.isAsking;
    view.stream = view.isAsking ? link.Read(user, view.path, view.query, false, guarded(&DatabaseClient::OnAsked))
                                : link.Watch(user, view.path, view.query, guarded(&DatabaseClient::OnChange),
                                             guarded(&DatabaseClient::OnStreamEnd));
}

/// Some networks pass an answer on when it is whole, which a stream never is. There, reads take turns with it.
void DatabaseClient::OnAsked(View& view, const DatabaseLink::Reply& reply) {
    isHeldBack = reply.outcome == Outcome::Done;
    if (!isHeldBack) return OnStreamEnd(view, reply);
    OnChange(view, {}, reply.value);
    view.stream = nullptr;
    view.isCurrent = false;
    view.retryAt = time;
}

void DatabaseClient::OnChange(View& view, const NodePath& below, const Node& value) {
    ShowOwnWrites();
    NoteReached({Outcome::Done});
    isHeldBack = isHeldBack && view.isAsking;
    const bool isFirst = !std::exchange(view.isKnown, true);
    const bool isOpening = !std::exchange(view.isCurrent, true);
    if (isOpening) {
        view.isRefused = false;
        view.currentSince = time;
        view.seen = std::max(view.seen, view.asked);
        view.pause = 0;
    }
    NodePath path = view.path;
    path.insert(path.end(), below.begin(), below.end());
    const std::uint64_t before = view.seen;
    view.NoteSeen(shown, path, value, !isOpening && view.server.At(below) != value, time);
    view.server.Set(below, value);
    Refresh(view, view.seen == before ? path : view.path);  // the writes that it has passed lie on no child any more
    if (isFirst) view.TellNewListeners();
}

void DatabaseClient::OnStreamEnd(View& view, const DatabaseLink::Reply& reply) {
    view.stream = nullptr;
    const bool hasLasted = time > view.openedAt + silence::ofDatabase / 2;  // a server that is down fails at once
    const bool hasSpoken = std::exchange(view.isCurrent, false) || view.isAsking;
    view.wasMute = hasLasted && !hasSpoken && reply.outcome == Outcome::Lost;
    if (view.wasMute && isHeldBack) {
        view.retryAt = time;
        return;
    }
    view.retryAt = time + Lengthen(view.pause);
    NoteReached(reply);
    if (!isReachable || std::exchange(view.isRefused, true)) return;
    const std::string message = "the database refused a listener: " + reply.reason;
    for (const auto& weak : std::vector(view.entries)) {
        const auto entry = weak.lock();
        if (entry && entry->listener.failed) Tell(entry->listener.failed, message);
        else if (entry) LogError(message);
    }
    TellRefusal(view.user);
}

void DatabaseClient::ShowOwnWrites() {
    for (const auto& call : std::exchange(fresh, {})) {
        for (const auto& older : call->replaced) {
            std::erase_if(shown, [&](const auto& write) { return write->IsPlaceOf(*older); });
            older->value = {};  // only its answer is of use from here on
        }
        shown.push_back(call);
        Refresh(call->path);
    }
}

/// Those whose going changes nothing for any listener, now or later.
void DatabaseClient::ForgetSeenWrites() {
    while (!shown.empty() && IsSeen(*shown.front())) shown.pop_front();
}

bool DatabaseClient::IsSeen(const Call& call) const {
    return call.answeredAt >= 0 && std::ranges::all_of(views, [&](const auto& view) {
               const bool isUntold = view->isRefused && !view->isKnown;
               // A server may be silent about a write that changed nothing.
               const bool isSilent =
                   view->isCurrent && view->SinceAnswer(call, time) > neverLater && !view->Contradicts(call);
               return !view->Concerns(call.path) || view->seen >= call.number || isUntold || isSilent;
           });
}

/// After an outage requests go through, while a stream may be held back for as long again.
bool DatabaseClient::StandsStill(const View& view) const {
    return view.isCurrent && std::ranges::any_of(shown, [&](const auto& write) {
               return view.SinceAnswer(*write, time) > view.patience && view.Contradicts(*write);
           });
}

/// It brings the whole node. So the stream then gets longer to show a write, until it has shown one.
void DatabaseClient::OpenAnew(View& view) {
    view.patience = std::min(2 * view.patience, longestEcho);
    Connect(view);
}

void DatabaseClient::Refresh(const NodePath& path) {
    for (const auto& view : std::vector(views))
        if (view->isKnown && view->Concerns(path)) Refresh(*view, path);
}

/// After a change at `path`.
void DatabaseClient::Refresh(View& view, const NodePath& path) {
    if (path.size() > view.path.size()) return RefreshChild(view, path[view.path.size()]);
    Node now = view.server;
    for (const auto& call : shown) SetFrom(now, view.path, call->path, call->value);
    std::set<std::string, Node::Order> names;
    for (const Node* node : {&view.told, &view.server, &now})
        for (const auto& [name, child] : node->All()) names.insert(name);
    for (const std::string& name : names) RefreshChild(view, name);
}

void DatabaseClient::RefreshChild(View& view, const std::string& name) {
    Node now = view.ChildUnder(shown, name);
    const Node before = view.told.At(name);
    if (now == before) return;
    view.told.Set(name, now);
    view.Report(name, before, now);
}

}  // namespace engine
