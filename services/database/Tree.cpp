#include "services/database/Tree.h"

#include <algorithm>

namespace services {

using engine::IsWithin, engine::NodeNames;

namespace {

constexpr std::size_t mostReplaced = 1000;  ///< so many rows that say nothing any more may stay in the file

std::string Event(const char* kind, NodeNames below, std::string_view json) {
    std::string path;
    for (const std::string& name : below) path += '/' + name;
    std::string event =
        std::string("event: ") + kind + "\ndata: {\"path\":" + engine::Node::Of(path.empty() ? "/" : path).Json();
    return event.append(",\"data\":").append(json).append("}\n\n");
}

/// Names hold no \1, so in the order of these keys all that lies below a path stands side by side.
std::string KeyOf(const Tree::Path& path) {
    std::string key;
    for (const std::string& name : path) key += '\1' + name;
    return key;
}

Tree::Path PathOfKey(std::string key) {
    std::ranges::replace(key, '\1', '/');
    return engine::PathOf(key.empty() ? "" : key.substr(1));
}

}  // namespace

Tree::Tree(const std::filesystem::path& path)
    : file(path, "CREATE TABLE IF NOT EXISTS writes (path TEXT PRIMARY KEY, number INTEGER, json TEXT) WITHOUT ROWID") {
    Load();
}

void Tree::Write(const Path& path, const Node& value) {
    const std::string json = value.Json();
    Store(path, value, json);
    for (Watcher& watcher : watchers) TellOf(watcher, path, json);
}

void Tree::Patch(const Path& path, const Node& changes) {
    for (const auto& [below, value] : changes.All()) Store(engine::PathBelow(path, below), value, value.Json());
    for (Watcher& watcher : watchers) {
        if (watcher.query.IsAll() && IsWithin(path, watcher.path)) {
            watcher.tell(Event("patch", NodeNames(path).subspan(watcher.path.size()), changes.Json()));
            continue;
        }
        for (const auto& [below, value] : changes.All()) TellOf(watcher, engine::PathBelow(path, below), value.Json());
    }
}

std::shared_ptr<void> Tree::Watch(Path path, engine::NodeQuery query, Tell tell) {
    const auto watcher = watchers.insert(watchers.end(), {std::move(path), std::move(query), std::move(tell)});
    TellAll(*watcher);
    return {&*watcher, [this, watcher](void*) { watchers.erase(watcher); }};
}

void Tree::TellAll(Watcher& watcher) const {
    const Node all = watcher.query.Filter(root.At(watcher.path));
    watcher.shown.clear();
    if (!watcher.query.IsAll())
        for (const auto& [name, child] : all.All()) watcher.shown.insert(name);
    watcher.tell(Event("put", {}, all.Json()));
}

void Tree::TellOf(Watcher& watcher, const Path& path, const std::string& json) const {
    auto& [here, query, tell, shown] = watcher;
    if (IsWithin(here, path)) return TellAll(watcher);
    if (!IsWithin(path, here)) return;
    const NodeNames below = NodeNames(path).subspan(here.size());
    if (query.IsAll()) return tell(Event("put", below, json));
    const Node& child = root.At(here).At(below[0]);
    const bool isHeld = query.Holds(child), wasHeld = shown.erase(below[0]);
    if (isHeld) shown.insert(below[0]);
    if (isHeld || wasHeld) tell(Event("put", below.first(1), isHeld ? child.Json() : "null"));
}

void Tree::Store(const Path& path, const Node& value, const std::string& json) {
    if (!std::exchange(isOpen, true)) file.Run("BEGIN");
    const std::string key = KeyOf(path);
    file.Run("DELETE FROM writes WHERE path > ?1 || char(1) AND path < ?1 || char(2)", key);
    file.Run("INSERT OR REPLACE INTO writes VALUES (?, ?, ?)", key, ++writesSoFar, json);
    root.Set(path, value);
}

void Tree::Commit() {
    if (std::exchange(isOpen, false)) file.Run("COMMIT");
}

/// Plays the rows in their order, and writes the file anew when many of them only change or remove others.
void Tree::Load() {
    std::set<std::string> keys;
    for (auto row = file.Ask("SELECT path, json, number FROM writes ORDER BY number"); row.Next();) {
        root.Set(PathOfKey(row.Text(0)), Node::Parse(row.Text(1)));
        writesSoFar = row.Number(2);
        keys.insert(row.Text(0));
    }
    std::vector<Path> highest;
    const std::string* above = nullptr;
    for (const std::string& key : keys) {
        if (above && key.starts_with(*above + '\1')) continue;
        above = &key;
        if (Path path = PathOfKey(key); !root.At(path).IsNone()) highest.push_back(std::move(path));
    }
    if (keys.size() - highest.size() < mostReplaced) return;
    isOpen = true;
    file.Run("BEGIN");
    file.Run("DELETE FROM writes");
    for (const Path& path : highest) Write(path, Node(root.At(path)));
    Commit();
}

}  // namespace services
