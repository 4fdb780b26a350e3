#include "services/Leavings.h"

#include <ranges>

namespace services {

using engine::Node, engine::NodePath;

constexpr std::time_t devicesTurn = 60, stationsTurn = 24 * 3600;  ///< seconds
constexpr std::size_t longestPortion = 256 << 10;                  ///< bytes of JSON
constexpr int mostAtOnce = 100;                                    ///< entries of a list, or files
constexpr std::string_view byFacebook = "facebook:";
constexpr const char* environments[] = {"Beta", "Production"};
constexpr std::pair<const char*, const char*> folders[] = {{"zimbrel", "Upload/Beta/user/"},
                                                           {"zimbrel", "Upload/Production/user/"},
                                                           {"zimbrel-360", "images/Beta/user/"},
                                                           {"zimbrel-360", "images/Production/user/"}};

/// Also where the clock was wrong at the deletion.
static bool IsWithin(std::time_t turn, const Accounts::Leaver& leaver, std::time_t now) {
    return std::abs(now - leaver.since) < turn;
}

/// Only the field by which the rights go says whose an entry is.
static auto IsOf(const char* ownerField, const std::string& owner) {
    return [=](const Node& entry) { return entry.At(ownerField).Text() == owner; };
}

/// Removes some children of a node, the newest first: a station may be at work on those.
bool Leavings::RemoveFrom(const NodePath& place, const std::function<bool(const Node&)>& isMeant) {
    std::string changes;
    int count = 0;
    for (const auto& [name, child] : std::views::reverse(tree.At(place).All())) {
        if (!isMeant(child)) continue;
        changes += (changes.empty() ? '{' : ',') + Node::Of(name).Json() + ":null";
        if (++count == mostAtOnce) break;
    }
    if (count) tree.Patch(place, Node::Parse(changes + '}', 1));
    return count;
}

void Leavings::RemoveOrders(int id) {
    for (const std::string environment : environments)
        RemoveFrom({environment, "task"}, IsOf("user_key", std::to_string(id)));
}

bool Leavings::RemoveSome(const Accounts::Leaver& leaver, std::time_t now) {
    if (leaver.name.starts_with(byFacebook)) {
        const std::string id = leaver.name.substr(byFacebook.size());
        const NodePath own{"User", "Facebook", id};
        if (tree.At(own).IsNone()) return RemoveFrom({"User", "Ran-email"}, IsOf("facebook", id));
        tree.Write(own, {});
        return true;
    }
    if (IsWithin(devicesTurn, leaver, now)) return false;
    const auto isSmall = [](const Node& child) { return !Tree::IsLonger(child, longestPortion / mostAtOnce); };
    const bool hasAny = tree.HeldBy(leaver.name);  // or others would wait for looks in vain
    for (const std::string environment : environments) {
        NodePath own{environment, "user", leaver.name};
        while (!tree.At(own).All().empty() && Tree::IsLonger(tree.At(own), longestPortion)) {
            const auto& [name, last] = tree.At(own).All().back();
            if (isSmall(last)) return RemoveFrom(own, isSmall);
            own.push_back(name);
        }
        if (!tree.At(own).IsNone()) {
            tree.Write(own, {});
            return true;
        }
        std::vector<NodePath> lists;
        if (hasAny)
            for (const char* kind : {"task", "collection", "saveas"}) lists.push_back({environment, kind});
        // A station that was switched off still has its copy of an order.
        for (const auto& [station, node] : tree.At(NodePath{environment, "server"}).All())
            lists.push_back({environment, "server", station, "task"});
        for (const NodePath& list : lists)
            if (RemoveFrom(list, IsOf("user_key", leaver.name))) return true;
    }
    return false;
}

void Leavings::RemoveFiles(const Accounts::Leaver& leaver, std::time_t now) {
    if (leaver.name.starts_with(byFacebook)) return accounts.Forget(leaver);
    if (IsWithin(devicesTurn, leaver, now)) return;
    bool isClean = true;
    for (const auto& [bucket, users] : folders) {
        const std::string own = users + leaver.name + '/';
        for (const ObjectFacts& object : objects.List(bucket, own, mostAtOnce)) {
            if (!object.key.starts_with(own)) break;
            objects.Delete(bucket, object.key);
            isClean = false;
        }
    }
    if (isClean && !IsWithin(stationsTurn, leaver, now)) accounts.Forget(leaver);
}

}  // namespace services
