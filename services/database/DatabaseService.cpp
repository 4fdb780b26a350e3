#include "services/database/DatabaseService.h"

#include <algorithm>
#include <set>

namespace services {

using engine::Node, engine::NodePath;

constexpr std::uint64_t longestBody = 16 << 20;  ///< bytes
// For all but the master. A design with its products has some 4 KB of JSON, which count as 8.
constexpr std::size_t longestByCustomer = 2 << 20;  ///< bytes that one write brings, by SizeOf
constexpr std::size_t mostByCustomer = 8 << 20;     ///< bytes that they have at one place, by SizeOf
constexpr std::size_t mostPlaces = 5000;            ///< of one PATCH; who deletes an account removes all at once

static NodePath PathOf(const Request& request) {
    constexpr std::string_view ending = ".json";
    std::string_view path = std::string_view(request.path).substr(DatabaseService::prefix.size() + 1);
    if (!path.ends_with(ending)) throw Refusal(404, "an address ends with .json");
    path.remove_suffix(ending.size());
    if (path.ends_with('/')) path.remove_suffix(1);
    Node::Parse(Node::Of(path).Json());  // names must be UTF-8, or no answer that holds one could be read
    return engine::PathOf(path);
}

static engine::NodeQuery QueryOf(const Request& request) {
    const auto orderBy = Find(request.query, "orderBy"), equalTo = Find(request.query, "equalTo");
    if (!orderBy && !equalTo) return {};
    const Node name = Node::Parse(orderBy.value_or("null"));
    if (!equalTo || !name.IsText() || engine::PathOf(name.Text()).size() != 1)
        throw Refusal(400, "a query is orderBy with the name of a child, and equalTo");
    return {name.Text(), Node::Parse(*equalTo)};
}

/// The node's value with its tag, which tells whether it is still the same later.
static Response Tagged(const Node& node, int status = 200) {
    Response response = Response::Json(node.Json(), status);
    response.headers = {{"ETag", node.IsNone() ? "null_etag" : engine::ContentHash(engine::AsBytes(response.body))}};
    return response;
}

/// Bytes of JSON, where each value counts as 20 at least: small ones take time and memory, too.
static std::size_t SizeOf(const Node& node) {
    constexpr std::size_t least = 20;
    if (node.All().empty()) return std::max(node.Json().size(), least);
    std::size_t size = least;
    for (const auto& [name, child] : node.All()) size += name.size() + SizeOf(child);
    return size;
}

static Refusal Denial() { return {401, "Permission denied"}; }

/// Each change is judged by itself, so none may build on another.
static void CheckApart(std::vector<NodePath> places) {
    std::ranges::sort(places);
    const auto holds = [](const NodePath& above, const NodePath& below) { return engine::IsWithin(below, above); };
    if (std::ranges::adjacent_find(places, holds) != places.end()) throw Refusal(400, "one path lies within another");
}

Intake DatabaseService::Admit(const Request& request) {
    const Caller caller = gate.Of(request.Option("auth"));
    if (request.method == "GET" || request.method == "DELETE") return {.isTrusted = caller.isMaster};
    if (!caller.isMaster && caller.id.empty() && caller.facebook.empty()) throw Denial();
    return {.longest = caller.isMaster ? longestBody : longestByCustomer, .isTrusted = caller.isMaster};
}

Response DatabaseService::Answer(const Request& request) {
    const NodePath path = PathOf(request);
    if (request.method == "GET") return Read(request, path);
    if (const std::string tag = request.Header("if-match"); !tag.empty()) {
        if (request.method != "PUT" && request.method != "DELETE")
            throw Refusal(400, "only PUT and DELETE take if-match");
        if (!MayRead(gate.Of(request.Option("auth")), path, {}, tree.At({}))) throw Denial();
        Response present = Tagged(tree.At(path), 412);
        if (present.headers[0].value != tag) return present;
    }
    const Node written = Write(request, path);
    return request.Option("print") == "silent" ? Response{204} : Response::Json(written.Json());
}

Response DatabaseService::Read(const Request& request, const NodePath& path) {
    const engine::NodeQuery query = QueryOf(request);
    const auto isAllowed = [this, path, query, token = request.Option("auth")] {
        return MayRead(gate.Of(token), path, query, tree.At({}));
    };
    if (!isAllowed()) throw Denial();
    if (request.Header("Accept").find("text/event-stream") == std::string::npos) {
        const Node found = query.Filter(tree.At(path));
        return request.Header("X-Firebase-ETag") == "true" ? Tagged(found) : Response::Json(found.Json());
    }
    return {.contentType = "text/event-stream",
            .headers = {{"Cache-Control", "no-cache"}},
            .stream = [this, path, query, isAllowed](Tell tell) {
                // A stream may outlast its token.
                return tree.Watch(path, query, [isAllowed, tell = std::move(tell)](const std::string& event) {
                    if (isAllowed()) tell(event);
                    else tell("event: cancel\ndata: null\n\n");
                });
            }};
}

void DatabaseService::CheckWrite(const Caller& caller, const NodePath& path, const Node& value) const {
    if (!MayWrite(caller, path, value, tree.At({}))) throw Denial();
}

/// Customers' writes take everybody's time, and what they have takes memory. `set` are the places that get a value.
void DatabaseService::CheckRoom(const Caller& caller, const std::vector<NodePath>& set, const Node& written) {
    if (caller.isMaster) return;
    const std::size_t size = SizeOf(written);
    if (size > longestByCustomer) throw Refusal(413, "this is too much for one write");
    std::set<NodePath> checked;
    for (const NodePath& place : set) {
        NodePath list{caller.id, caller.facebook};  // the first two names tell a customer's places apart
        list.insert(list.end(), place.begin(), place.begin() + std::min<std::ptrdiff_t>(2, std::ssize(place)));
        if (!checked.insert(list).second) continue;
        const auto [taken, isNew] = mostTaken.try_emplace(list, 0);
        if (isNew || taken->second + size > mostByCustomer) {
            taken->second = 0;
            for (const Node* node : BelongingsAround(caller, place, tree.At({}))) taken->second += SizeOf(*node);
        }
        if (taken->second + size > mostByCustomer) throw Refusal(413, "there is no room for more of this customer");
        taken->second += size;
    }
}

Node DatabaseService::Write(const Request& request, NodePath path) {
    const std::string& method = request.method;
    const Caller caller = gate.Of(request.Option("auth"));
    if (method == "POST") path.push_back(pushKeys.Next());
    if (path.size() > Node::deepest) throw Refusal(400, "a path is too deep");
    const std::size_t levelsLeft = Node::deepest - path.size();
    if (method == "PATCH") {
        const Node changes = Node::Parse(request.body, 1, levelsLeft);
        if (request.body[request.body.find_first_not_of(" \t\r\n")] != '{') throw Refusal(400, "PATCH takes an object");
        if (!caller.isMaster && changes.All().size() > mostPlaces) throw Refusal(413, "these are too many changes");
        std::vector<NodePath> places, set;
        for (const auto& [below, value] : changes.All()) {
            const std::size_t levels = engine::PathOf(below).size();
            if (levels > levelsLeft) throw Refusal(400, "a path is too deep");
            if (levels > 1) Node::Parse(value.Json(), 0, levelsLeft - levels);  // throws where it reaches too deep
            places.push_back(engine::PathBelow(path, below));
            const bool isRemoval = value.Json() == "null";
            CheckWrite(caller, places.back(), isRemoval ? Node() : value);
            if (!isRemoval) set.push_back(places.back());
        }
        CheckRoom(caller, set, changes);
        CheckApart(std::move(places));
        if (!changes.IsNone()) tree.Patch(path, changes);
        return changes;
    }
    if (method != "PUT" && method != "POST" && method != "DELETE") throw Refusal(405, "no such method");
    const Node value = method == "DELETE" ? Node() : Node::Parse(request.body, 0, levelsLeft);
    CheckWrite(caller, path, value);
    if (!value.IsNone()) CheckRoom(caller, {path}, value);
    tree.Write(path, value);
    if (method != "POST") return value;
    Node name;
    name.Set("name", Node::Of(path.back()));
    return name;
}

}  // namespace services
