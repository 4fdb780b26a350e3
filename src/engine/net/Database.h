/// The realtime database as the product sees it: references by path, writes that land in the order of the calls,
/// listeners.
///
///     DatabaseReference task = DatabaseRoot().Child("Beta/task").Push();    // its key is known at once
///     Start(task.SetRecord(order));                                         // or co_await it
///     Snapshot saved = co_await DatabaseRoot().Child(path).Get();
///     if (saved.Exists()) design = saved.As<JsonDefaultValue>();
///     listening = tasks.OnChildAdded([this](const Snapshot& child) { ... });  // reports while `listening` is kept
///
/// A write that has not left yet gives way to a newer one of the same place, and shares that one's answer.
/// Nothing is answered or reported inside the call that asked for it. Reads and listeners see one's own writes at once.
/// Without a connection a write waits as long as it takes, a read fails after half a minute, and a listener goes on
/// afterwards without losing or repeating a report. News may reach a listener late, but they never go backward: what a
/// write was answered for stays as it is until somebody has changed it since.
#pragma once
#include "engine/Engine.h"
#include "engine/net/Node.h"
#include "engine/net/Trouble.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class DatabaseClient;

/// The database refused a request, or has not answered it.
struct DatabaseError : Failure {
    explicit DatabaseError(const std::string& reason);  ///< no answer has come in time: see DatabaseTrouble
    DatabaseError(const std::string& reason, int status) : Failure(TroubleOf(status), reason) {}
    DatabaseError(Trouble trouble, const std::string& reason) : Failure(trouble, reason) {}
};

/// A node as it was at one moment.
class Snapshot {
public:
    Snapshot() = default;
    Snapshot(std::string key, Node node, std::string tag = {})
        : key(std::move(key)), node(std::move(node)), tag(std::move(tag)) {}

    const std::string& Key() const { return key; }  ///< the last name of its path
    bool Exists() const { return !node.IsNone(); }
    std::string Json() const { return Exists() ? node.Json() : ""; }  ///< empty where nothing is there
    std::string Text() const { return node.Text(); }  ///< a text without its quotes, "7", "true"; empty for nothing
    Snapshot Child(std::string_view path) const;      ///< one that does not exist where nothing is there
    std::vector<Snapshot> Children() const;           ///< in the database's order
    const Node& Value() const { return node; }
    const std::string& Tag() const { return tag; }  ///< the database's tag of it; empty unless the read asked for one

    /// As a record (or a number, a flag, a list), with what the database dropped mended. A fresh one for nothing.
    template <class T> T As() const { return Exists() ? Read<T>(node.Json(), Form::Database) : T{}; }
    /// The node without those children that the record T cannot take.
    template <class T> Snapshot ReadableAs() const {
        return Picked([](const Node& child) { Read<T>(child.Json(), Form::Database); });
    }

private:
    Snapshot Picked(const std::function<void(const Node& child)>& read) const;

    std::string key;
    Node node;
    std::string tag;
};

/// What to do about the direct children of a node. An error that leaves one of these is logged and ends only that call.
struct ChildListener {
    using Report = std::function<void(const Snapshot& child)>;
    Report added = {};                    ///< those present first, in one burst, then each new one
    Report changed = {};                  ///< by any deeper write, one's own too
    Report removed = {};                  ///< with its last value
    std::function<void()> complete = {};  ///< once, when those present first have been told, or that there are none
    /// The database forbids the reading. Without this the message is logged as an error.
    std::function<void(const std::string& message)> failed = {};
};

/// Keeps a listener attached. It is detached when the last copy goes, or by `listening = {}`.
class [[nodiscard("a listener reports only while this is kept")]] Listening {
public:
    Listening() = default;
    explicit Listening(std::shared_ptr<void> listener) : listener(std::move(listener)) {}
    explicit operator bool() const { return bool(listener); }

private:
    std::shared_ptr<void> listener;
};

/// The children of a node, all of them or those that a condition picks.
class DatabaseQuery {
public:
    Task<Snapshot> Get() const;  ///< a missing node is no error: its snapshot does not exist
    Listening Listen(ChildListener listener) const;
    Listening OnChildAdded(ChildListener::Report report) const { return Listen({.added = std::move(report)}); }
    Listening OnChildChanged(ChildListener::Report report) const { return Listen({.changed = std::move(report)}); }

protected:
    friend class DatabaseReference;
    std::shared_ptr<DatabaseClient> Client() const;

    std::weak_ptr<DatabaseClient> client;
    NodePath path;
    NodeQuery query;
};

/// A place in the database: a plain value, free to copy and to keep. One that was never set throws when it is used.
class DatabaseReference : public DatabaseQuery {
public:
    DatabaseReference() = default;
    explicit DatabaseReference(std::weak_ptr<DatabaseClient> root) { client = std::move(root); }
    explicit operator bool() const { return !client.expired(); }

    /// One name or several with `/` between them. Throws std::invalid_argument where one is empty or holds `.$#[]`.
    DatabaseReference Child(std::string_view below) const;
    DatabaseReference Push() const;  ///< a new child whose key sorts after all earlier ones; nothing is written yet
    std::string Key() const { return path.empty() ? "" : path.back(); }
    std::string Path() const;  ///< "Beta/user/7"
    /// Get, with the tag that SetIf takes; a missing node has one too. Fails with Trouble::ServerOld where the server
    /// is from before there were tags.
    Task<Snapshot> GetTagged() const;
    /// The children whose own child `name` is that text. Each is added when it enters and removed when it leaves.
    DatabaseQuery WhereEqual(std::string name, std::string_view text) const;

    // Each write replaces all that was there. It leaves with the call, awaited or not.
    Task<> SetJson(std::string_view json) const;
    template <class T> Task<> SetRecord(const T& record) const { return SetJson(Write(record)); }
    /// A text, a flag or a number.
    template <class T> Task<> SetValue(const T& value) const { return Set(Node::Of(value)); }
    Task<> Set(Node value) const;
    Task<> Remove() const { return Set({}); }
    /// Replaces what is there (none removes it), if that still has this tag: `(co_await place.GetTagged()).Tag()`.
    /// False, and nothing written, where something else stands there by now. A write whose answer was lost is sent
    /// again, and finds its own value: so where only one of several writers may win, each writes a value of its own.
    Task<bool> SetIf(std::string tag, Node value) const;
    /// Reads what is there, writes what `edit` makes of it, and does both again where another write came between.
    /// Where nothing is there, `edit` gets none if it may create it; else it is false, and nothing written. Like any
    /// write it waits for a connection as long as it takes, and for a newer server too, so `edit` may run after its
    /// caller has gone.
    Task<bool> Change(std::function<Node(const Node& present)> edit, bool mayCreate = false) const;
    /// Several places below this one, none of them inside another, in one write: all of them change or none does.
    Task<> Update(const std::vector<std::pair<std::string, Node>>& changes) const;
};

/// The root of the program's database. Throws before ConnectServices (Services.h).
DatabaseReference DatabaseRoot();
/// False from a failed attempt to reach the database until the next one that succeeds.
bool IsDatabaseReachable();
/// Why an answer is missing: the line's trouble, or the server's silence.
Trouble DatabaseTrouble();
/// It has been reached at least once.
bool HasDatabaseAnswered();
/// Seconds by which its clock is ahead of this device's, by its last answer; 0 where that is less than a minute.
double DatabaseClockError();

}  // namespace engine
