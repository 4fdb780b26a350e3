#include "render/OrderBook.h"

#include "core/helpers/HelpTool.h"
#include "delivery/Protocol.h"

using engine::DatabaseReference, engine::Node, engine::Snapshot;

namespace order_book {
namespace {

std::string StatusOf(const Node& entry) { return entry.At("status").Text(); }

bool HasEnded(const Node& entry) {
    const std::string status = StatusOf(entry);
    return order_status::IsFinished(status) || order_status::IsGivenUp(status, !entry.At("message").IsNone());
}

bool IsWith(const Node& entry, const std::string& station) {
    const bool isWaiting = StatusOf(entry) == order_status::waiting;
    if (station.empty() || isWaiting || HasEnded(entry)) return station.empty() && isWaiting;
    const std::string holder = entry.At("server").Text();
    return holder.empty() || holder == station;
}

/// `edit` is asked only while the order is that station's.
Task<bool> Change(DatabaseReference entry, std::string station, std::function<Node(Node)> edit) {
    const auto isTheirs = MakeShared<bool>(false);
    const bool isThere = co_await entry.Change([=](const Node& present) {
        // Its user has deleted it; somebody's write that crossed with that has left the rest.
        const bool isOrder = !present.At("user_key").IsNone();
        *isTheirs = isOrder && IsWith(present, station);
        if (!isOrder) return Node();
        return *isTheirs ? edit(present) : present;
    });
    co_return isThere && *isTheirs;
}

Node Failed(Node entry, const std::string& reason, bool isForGood) {
    entry.Set("status", Node::Of(reason));
    entry.Set("finished_at", Node::Of(HelpTool::NowAsStored()));
    // By this its user's device tells the end from an attempt that has failed.
    if (isForGood) entry.Set("message", Node::Of("The order could not be rendered."));
    return entry;
}

/// An order names its user three times, but the database's rules vouch for "user_key" alone: where that is a name, the
/// others, in which a customer may name anybody, are not asked.
DatabaseReference CopyOf(const Environment& environment, const std::string& order, const Node& entry) {
    for (const char* field : {"user_key", "info/data_key/user_key", "user_data/userId"})
        if (const std::string user = entry.At(engine::PathOf(field)).Text(); IsPlainKey(user))
            return environment.Child("user").Child(user).Child("task").Child(order);
    return {};
}

/// How often it has been put back: a failed order is not to come back for ever. The order itself is its customer's to
/// change, so that stands elsewhere.
DatabaseReference PutBacks(const Environment& environment, const std::string& order) {
    return environment.Child("api").Child("put_backs").Child(order);
}

/// A copy that has gone stays so, and one whose user has seen this end stays read.
Task<> TellUser(Environment environment, std::string order, Node entry) {
    if (const DatabaseReference copy = CopyOf(environment, order, entry))
        co_await copy.Change([entry](const Node& present) {
            const bool isDone = StatusOf(entry) == order_status::done;
            const bool isKnown = present.At("dicRenderAsset") == entry.At("dicRenderAsset");
            if (isDone && isKnown && order_status::IsFinished(StatusOf(present))) return present;
            if (isDone) return entry;
            Node told = present;
            for (const char* field : {"status", "finished_at", "message"}) told.Set(field, entry.At(field));
            return told;
        });
    const DatabaseReference putBacks = PutBacks(environment, order);
    if (HasEnded(entry) && (co_await putBacks.Get()).Exists()) co_await putBacks.Remove();
}

}  // namespace

DatabaseReference Entry(const Environment& environment, const std::string& order) {
    return environment.Child("task").Child(order);
}

bool IsWith(const Snapshot& entry, const std::string& station) {
    return entry.Child("user_key").Exists() && IsWith(entry.Value(), station);
}

Task<bool> IsStillWith(Environment environment, std::string order, std::string station) {
    constexpr double pause = 2;  // seconds
    for (;; co_await Seconds(pause)) {
        try {
            co_return IsWith(co_await Entry(environment, order).Get(), station);
        } catch (const engine::DatabaseError& error) {
            LogError("The order {} is asked for again: {}", order, error.what());
        }
    }
}

Task<bool> HandOut(Environment environment, JsonTaskRender order, std::string station) {
    const std::string key = order.keyTask;
    const bool isOurs = co_await Change(Entry(environment, key), {}, [station](Node entry) {
        entry.Set("status", Node::Of(order_status::doing));
        entry.Set("server", Node::Of(station));
        entry.Set("distributed_at", Node::Of(HelpTool::NowAsStored()));
        return entry;
    });
    if (!isOurs) co_return false;

    const auto isGiven = MakeShared<bool>(false);
    const Node record = Node::Parse(engine::Write(order.jsonRender));
    const bool isThere = co_await environment.Child("server").Child(station).Change([=](const Node& present) {
        const engine::NodePath place{"task", key};
        const bool isReady = present.At("status").Text() == station_status::ready;
        *isGiven = isReady || !present.At(place).IsNone();
        if (!isReady) return present;
        Node working = present;
        working.Set(place, record);
        working.Set("status", Node::Of(station_status::working));
        return working;
    });
    if (isThere && *isGiven) co_return true;
    co_await PutBack(environment, key, station, {});  // the station has ended meanwhile
    co_return false;
}

/// In the station's own copy, which goes with the order's end.
static DatabaseReference CopyOfStation(const Environment& environment, const std::string& order,
                                       const std::string& station) {
    return environment.Child("server").Child(station).Child("task").Child(order);
}

Task<> BeginUpload(Environment environment, std::string order, std::string station) {
    co_await CopyOfStation(environment, order, station).Change([](Node copy) {
        copy.Set("isUploading", Node::Of(true));
        return copy;
    });
}

Task<bool> IsUploading(Environment environment, std::string order, std::string station) {
    co_return (co_await CopyOfStation(environment, order, station).Child("isUploading").Get()).Exists();
}

Task<bool> Finish(Environment environment, JsonTaskRender order, std::string station, std::string message) {
    order.jsonRender.status = order_status::done;
    order.jsonRender.finished_at = HelpTool::NowAsStored();
    order.jsonRender.user_data = order.jsonRender.user_data.WithoutPassword();
    Node record = Node::Parse(engine::Write(order.jsonRender));
    if (!message.empty()) record.Set("message", Node::Of(message));
    const bool isTheirs =
        co_await Change(Entry(environment, order.keyTask), station, [record](const Node&) { return record; });
    if (isTheirs) co_await TellUser(environment, order.keyTask, record);
    co_return isTheirs;
}

Task<bool> Fail(Environment environment, std::string order, std::string station, std::string reason, bool isForGood) {
    const auto failed = MakeShared<Node>();
    const bool isTheirs = co_await Change(Entry(environment, order), station, [=](Node entry) {
        return *failed = Failed(std::move(entry), reason, isForGood);
    });
    if (isTheirs) co_await TellUser(environment, order, *failed);
    co_return isTheirs;
}

/// Only the user's copy: beside a failed attempt in the queue, a message would be the order's end.
Task<> Explain(Environment environment, std::string order, std::string reason) {
    const Snapshot entry = co_await Entry(environment, order).Get();
    const DatabaseReference copy = CopyOf(environment, order, entry.Value());
    if (!copy) co_return;
    co_await copy.Change([reason](const Node& present) {
        if (present.At("user_key").IsNone() || HasEnded(present)) return present;
        Node waiting = present;
        waiting.Set("status", Node::Of(order_status::waiting));
        waiting.Set("message", reason.empty() ? Node() : Node::Of(reason));
        return waiting;
    });
}

Task<bool> PutBack(Environment environment, std::string order, std::string station, std::optional<int> most) {
    const DatabaseReference entry = Entry(environment, order), putBacks = PutBacks(environment, order);
    const int before = engine::ParseInt((co_await putBacks.Get()).Text()).value_or(0);
    const auto counts = MakeShared<bool>();
    const bool isTheirs = co_await Change(entry, station, [=](Node present) {
        const std::string status = StatusOf(present);
        *counts = most && !status.starts_with(order_status::missingKey);
        if (*counts && before >= *most)
            return Failed(std::move(present),
                          order_status::IsFailure(status) ? status : "No station has finished the order.", true);
        present.Set("status", Node::Of(order_status::waiting));
        return present;
    });
    if (isTheirs && *counts && before < *most) co_await putBacks.SetValue(before + 1);
    // Also where its station, or who gave it up, has ended before its user was told.
    const Snapshot present = co_await entry.Get();
    if (!present.Exists()) co_await putBacks.Remove();
    if (HasEnded(present.Value())) {
        if (isTheirs) LogError("The order {} is given up: {}", order, present.Child("status").Text());
        co_await TellUser(environment, order, present.Value());
    }
    co_return isTheirs;
}

}  // namespace order_book
