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

    const Node& At(engine::NodeNames path) const { return root.At(path); }
    /// Bytes of memory, about: a small value takes little more than its place and its name.
    static std::size_t SizeOf(const Node& node);
    static bool IsLonger(const Node& node, std::size_t bytes);  ///< as JSON; without writing it
    /// Bytes of memory, about, of all that a customer has, whoever wrote it (OwnerOf).
    std::size_t HeldBy(const std::string& owner) const;
    void Write(const Path& path, const Node& value);
    /// Sets the children that `changes` names; a null among them removes one.
    void Patch(const Path& path, const Node& changes);
    /// Makes all writes since the last call safe, with one wait for the disk.
    void Commit();
    /// What the sample content has brought last, as JSON. It stands in the same file, so one is never there without the
    /// other.
    std::string LastSeed();
    void KeepSeed(const std::string& json);
    /// The highest id of any customer who is named here.
    int LastId() const;
    /// `tell` gets the first event at once. The watching ends with the handle.
    std::shared_ptr<void> Watch(Path path, engine::NodeQuery query, Tell tell);

private:
    struct Watcher {
        Path path;
        engine::NodeQuery query;
        Tell tell;
        std::set<std::string> shown = {};  ///< of a query: the children that it holds
    };
    using Places = std::vector<std::pair<Path, Node>>;
    void Set(const Places& places);
    void Count(const Places& places, bool isThere);
    void CountBelow(const Path& path, bool isThere);
    void CountFor(engine::NodeNames path, bool isThere, std::size_t size);
    void Begin();
    void Store(const Path& path, const Node& value);
    void StoreRemoval(engine::NodeNames path);
    bool AddRow(const std::string& key, const Node& value);
    void AddRowsBelow(const std::string& key, const Node& value);
    void ForEachWatcherOnTheWay(const Path& path, std::size_t start, const auto& tell);
    void ForEachWatcher(const Path& path, std::size_t start, const auto& tell);
    void TellAll(Watcher& watcher) const;
    void TellOf(Watcher& watcher, const Path& path, const std::string& json) const;
    void Mend();
    void Load();
    void DoWithout(const std::string& key, const std::exception& error);
    std::size_t CountReplaced();

    Node root;
    std::map<std::string, std::size_t> held;       ///< bytes, by owner
    std::multimap<std::string, Watcher> watchers;  ///< by the keys of their paths
    Sqlite file;
    std::int64_t writesSoFar = 0;
    bool isOpen = false;  ///< a transaction waits for Commit
};

}  // namespace services
