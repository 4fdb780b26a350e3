#include "engine/net/Database.h"

#include "engine/net/DatabaseClient.h"

namespace engine {

Snapshot Snapshot::Child(std::string_view path) const {
    const NodePath names = PathOf(path);
    return {names.empty() ? key : names.back(), node.At(names)};
}

std::vector<Snapshot> Snapshot::Children() const {
    std::vector<Snapshot> children;
    for (const auto& [name, child] : node.All()) children.emplace_back(name, child);
    return children;
}

Snapshot Snapshot::Picked(const std::function<void(const Node&)>& read) const {
    Node picked;
    for (const auto& [name, child] : node.All()) {
        Node alone;
        alone.Set(name, child);
        try {
            read(alone);
            picked.Set(name, child);
        } catch (const std::exception& error) {
            LogError("{}/{} cannot be read: {}", key, name, error.what());
        }
    }
    return {key, std::move(picked)};
}

// These two take no reference along: it is often gone before the answer comes.
static Task<Snapshot> AwaitRead(NodePath path, Answer<DatabaseReply> answer) {
    DatabaseReply reply = co_await answer;
    co_return Snapshot(path.empty() ? "" : path.back(), std::move(reply.value), std::move(reply.tag));
}
static Task<> AwaitWrite(Answer<DatabaseReply> answer) { co_await answer; }
static Task<bool> AwaitOutcome(Answer<DatabaseReply> answer) { co_return (co_await answer).isDone; }

DatabaseError::DatabaseError(const std::string& reason) : Failure(DatabaseTrouble(), reason) {}

std::shared_ptr<DatabaseClient> DatabaseQuery::Client() const {
    if (auto alive = client.lock()) return alive;
    throw DatabaseError("no database here: the reference was never set, or its connection is closed");
}

Task<Snapshot> DatabaseQuery::Get() const { return AwaitRead(path, Client()->Read(path, query)); }

Listening DatabaseQuery::Listen(ChildListener listener) const {
    return Client()->Listen(path, query, std::move(listener));
}

DatabaseReference DatabaseReference::Child(std::string_view below) const {
    if (below.empty()) throw std::invalid_argument("an empty name below " + Path());
    DatabaseReference child = *this;
    for (std::string& name : PathOf(below)) child.path.push_back(std::move(name));
    return child;
}

DatabaseReference DatabaseReference::Push() const { return Child(Client()->NextKey()); }

std::string DatabaseReference::Path() const { return Join(path, "/"); }

DatabaseQuery DatabaseReference::WhereEqual(std::string name, std::string_view text) const {
    DatabaseQuery picked = *this;
    picked.query = {std::move(name), Node::Of(text)};
    return picked;
}

Task<Snapshot> DatabaseReference::GetTagged() const { return AwaitRead(path, Client()->Read(path, {}, true)); }

Task<> DatabaseReference::SetJson(std::string_view json) const { return Set(Node::Parse(json)); }

Task<> DatabaseReference::Set(Node value) const { return AwaitWrite(Client()->Write({{path, std::move(value)}})); }

Task<bool> DatabaseReference::SetIf(std::string tag, Node value) const {
    if (tag.empty()) throw std::invalid_argument("no tag of " + Path());
    return AwaitOutcome(Client()->Write({{path, std::move(value)}}, std::move(tag)));
}

Task<bool> DatabaseReference::Change(std::function<Node(const Node&)> edit, bool mayCreate) const {
    return AwaitOutcome(Client()->Change(path, std::move(edit), mayCreate));
}

Task<> DatabaseReference::Update(const std::vector<std::pair<std::string, Node>>& changes) const {
    if (changes.empty()) throw std::invalid_argument("an update of nothing below " + Path());
    std::vector<NodeChange> places;
    for (const auto& [below, value] : changes) places.push_back({Child(below).path, value});
    return AwaitWrite(Client()->Write(std::move(places)));
}

}  // namespace engine
