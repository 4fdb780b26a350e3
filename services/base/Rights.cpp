#include "services/base/Rights.h"

#include "engine/Engine.h"

#include <algorithm>
#include <ranges>

namespace services {

using engine::Node, engine::NodeNames, engine::NodePath;

namespace {

enum class Who { Anyone, Customer, Staff };
enum Deed { Read = 1, Write = 2, Remove = 4, All = Read | Write | Remove };

/// Grants deeds at a place and below it. In a place {env} is "Beta" or "Production" and {any} any one name; {id} and
/// {facebook} are the caller's own, so nobody else is meant there.
struct Rule {
    const char* place;
    Who who;
    int deeds;
    /// Where it is set, the rule holds only for those children of the place whose field of this name is the caller's.
    const char* ownerField = nullptr;
    std::string Caller::* owner = &Caller::id;  ///< by which of their names
};

constexpr Rule databaseRules[] = {
    {"{env}/version", Who::Anyone, Read},
    {"{env}/system", Who::Anyone, Read},
    {"{env}/default", Who::Customer, Read},
    {"{env}/default", Who::Staff, All},
    {"Beta/test_1", Who::Staff, All},
    {"{env}/user/{id}", Who::Anyone, All},
    {"{env}/task", Who::Anyone, All, "user_key"},
    {"{env}/collection", Who::Anyone, All, "user_key"},
    {"{env}/saveas", Who::Anyone, All, "user_key"},
    {"Push/{any}", Who::Anyone, Read | Remove},  // the name is the device's secret
    {"Push/{any}", Who::Staff, Write},
    {"User/Facebook/{facebook}", Who::Anyone, All, nullptr, &Caller::facebook},
    {"User/Ran-email", Who::Anyone, All, "facebook", &Caller::facebook},
};

constexpr Rule storageRules[] = {
    {"zimbrel/Upload/{env}/user/{id}/{any}", Who::Anyone, Write | Remove},
    {"zimbrel-360/images/{env}/user/{id}/{any}", Who::Anyone, Remove},
};

bool IsAmong(const Caller& caller, Who who, const Node& root) {
    if (who == Who::Anyone) return true;
    if (caller.id.empty() || caller.isDeleted) return false;
    return who == Who::Customer || root.At("staff").At(caller.id) == Node::Of(true);
}

bool Fits(std::string_view pattern, const std::string& name, const Caller& caller) {
    if (pattern == "{env}") return name == "Beta" || name == "Production";
    if (pattern == "{id}") return name == caller.id;
    if (pattern == "{facebook}") return name == caller.facebook;
    return pattern == "{any}" || pattern == name;
}

/// How many names the rule's place has, if the path is that place or lies in it.
std::optional<std::size_t> DepthOf(const Rule& rule, NodeNames path, const Caller& caller) {
    std::size_t depth = 0;
    for (const auto pattern : std::views::split(std::string_view(rule.place), '/'))
        if (depth == path.size() || !Fits({pattern.begin(), pattern.end()}, path[depth++], caller)) return {};
    return depth;
}

/// `isOwn(rule, depth)` decides for the rules with an owner; `depth` counts the names of the rule's place.
bool Grants(std::span<const Rule> rules, const Caller& caller, Deed deed, NodeNames path, const Node& root,
            const auto& isOwn) {
    if (caller.isMaster) return true;
    if ((deed == Write && caller.isDeleted) || std::ranges::count(path, "")) return false;
    return std::ranges::any_of(rules, [&](const Rule& rule) {
        if (!(rule.deeds & deed) || !IsAmong(caller, rule.who, root)) return false;
        const auto depth = DepthOf(rule, path, caller);
        return depth && (!rule.ownerField || (!(caller.*rule.owner).empty() && isOwn(rule, *depth)));
    });
}

bool IsOwner(const Caller& caller, const Rule& rule, const Node& entry) {
    return entry.At(rule.ownerField) == Node::Of(caller.*rule.owner);
}

}  // namespace

bool MayRead(const Caller& caller, NodeNames path, const engine::NodeQuery& query, const Node& root) {
    return Grants(databaseRules, caller, Read, path, root, [&](const Rule& rule, std::size_t depth) {
        if (path.size() > depth) return IsOwner(caller, rule, root.At(path.first(depth + 1)));
        return query == engine::NodeQuery{rule.ownerField, Node::Of(caller.*rule.owner)};
    });
}

bool MayWrite(const Caller& caller, NodeNames path, const Node& value, const Node& root) {
    const Deed deed = value.IsNone() ? Remove : Write;
    return Grants(databaseRules, caller, deed, path, root, [&](const Rule& rule, std::size_t depth) {
        if (path.size() == depth) return false;
        const Node& before = root.At(path.first(depth + 1));
        if (!before.IsNone() && !IsOwner(caller, rule, before)) return false;
        if (path.size() == depth + 1) return value.IsNone() || IsOwner(caller, rule, value);
        // Within an entry only a write to the field itself could change whose it is. Theirs it is already.
        return path[depth + 1] == rule.ownerField ? path.size() == depth + 2 && value == Node::Of(caller.*rule.owner)
                                                  : !before.IsNone() || value.IsNone();
    });
}

std::string OwnerOf(NodeNames entry, const Node& value) {
    const std::string& name = entry.back();
    const Caller theirs{.id = name, .facebook = name};
    for (const Rule& rule : databaseRules) {
        const bool isCustomers = rule.who == Who::Anyone && rule.deeds & Write;
        if (!isCustomers || !DepthOf(rule, entry, theirs)) continue;
        Caller owner;
        owner.*rule.owner = rule.ownerField ? value.At(rule.ownerField).Text() : name;
        return owner.Name();
    }
    return {};
}

bool MayChangeObject(const Caller& caller, const std::string& place, bool isRemoval) {
    const auto names = engine::Split(place, "/");
    return Grants(storageRules, caller, isRemoval ? Remove : Write, NodePath(names.begin(), names.end()), Node(),
                  [](const Rule&, std::size_t) { return false; });
}

}  // namespace services
