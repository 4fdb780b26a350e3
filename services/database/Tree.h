/// The database itself: one tree in memory, its writes in SQLite, and those who watch it.
///
///     tree.Write(PathOf("task/a"), Node::Of(1));
///     tree.Commit();  // only now may anyone hear of it
///
/// The file holds each write as one row at its path, without the rows below it: a design is one row, not thousands.
/// Only what is too large for a row is divided into its children.
#pragma once
#include "engine/net/Node.h"
#include "services/base/Message.h"
#include "services/base/Sqlite.h"

#include <map>
#include <set>

namespace services {

class Tree {
public:
    using Node = engine::Node;
    using Path = engine::NodePath;

    explicit Tree(const std::filesystem::path& file);  ///< none keeps all in memory

    const Node& At(const Path& path) const { return root.At(path); }
    void Write(const Path& path, const Node& value);
    /// Sets the children that `changes` names; a null among them removes one.
    void Patch(const Path& path, const Node& changes);
    /// Makes all writes since the last call safe, with one wait for the disk.
    void Commit();
    /// `tell` gets the first event at once. The watching ends with the handle.
    std::shared_ptr<void> Watch(Path path, engine::NodeQuery query, Tell tell);

private:
    struct Watcher {
        Path path;
        engine::NodeQuery query;
        Tell tell;
        std::set<std::string> shown = {};  ///< of a query: the children that it holds
    };
    void Store(const Path& path, const Node& value);
    bool AddRow(const std::string& key, const Node& value);
    void AddRowsBelow(const std::string& key, const Node& value);
    void ForEachWatcherOnTheWay(const Path& path, std::size_t start, const auto& tell);
    void ForEachWatcher(const Path& path, std::size_t start, const auto& tell);
    void TellAll(Watcher& watcher) const;
    void TellOf(Watcher& watcher, const Path& path, const std::string& json) const;
    void Load();

    Node root;
    std::multimap<std::string, Watcher> watchers;  ///< by the keys of their paths
    Sqlite file;
    std::int64_t writesSoFar = 0;
    bool isOpen = false;  ///< a transaction waits for Commit
};

}  // namespace services
