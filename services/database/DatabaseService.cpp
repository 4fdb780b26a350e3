#include "services/database/DatabaseService.h"

#include <algorithm>

namespace services {

using engine::Node, engine::NodeNames, engine::NodePath;

constexpr std::uint64_t longestBody = 16 << 20;  ///< bytes
// For all but the master.
constexpr std::uint64_t longestByCustomer = 2 << 20;  ///< bytes
constexpr std::size_t largestByCustomer = 8 << 20;    ///< bytes of memory that one write takes
constexpr std::size_t mostByCustomer = 128 << 20;     ///< bytes of memory that all they have takes
constexpr std::size_t longestAnswer = 24 << 20;       ///< bytes; all the designs that they may have are shorter
constexpr std::size_t mostPlaces = 5000;              ///< of one PATCH; who deletes an account removes all at once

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

/// What a customer has may be more than the others should have to wait for.
static const Node& Sendable(const Node& found, const Caller& caller) {
    if (!caller.isMaster && Tree::IsLonger(found, longestAnswer))
        throw Refusal(413, "this is too much for one answer; ask for its parts");
    return found;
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
    Intake intake{.isTrusted = caller.isMaster, .person = caller.Name()};
    if (request.method == "GET" || request.method == "DELETE") return intake;
    if (!caller.isMaster && intake.person.empty()) throw Denial();
    intake.longest = caller.isMaster ? longestBody : longestByCustomer;
    return intake;
}

Response DatabaseService::Answer(const Request& request) {
    const NodePath path = PathOf(request);
    if (request.method == "GET") return Read(request, path);
    if (const std::string tag = request.Header("if-match"); !tag.empty()) {
        if (request.method != "PUT" && request.method != "DELETE")
            throw Refusal(400, "only PUT and DELETE take if-match");
        const Caller caller = gate.Of(request.Option("auth"));
        if (!MayRead(caller, path, {}, tree.At({}))) throw Denial();
        Response present = Tagged(Sendable(tree.At(path), caller), 412);
        if (present.headers[0].value != tag) return present;
    }
    const Node written = Write(request, path);
    return request.Option("print") == "silent" ? Response{204} : Response::Json(written.Json());
}

Response DatabaseService::Read(const Request& request, const NodePath& path) {
    const engine::NodeQuery query = QueryOf(request);
    const std::string token = request.Option("auth");
    const Caller caller = gate.Of(token);
    if (!MayRead(caller, path, query, tree.At({}))) throw Denial();
    const Node found = query.Filter(tree.At(path));
    Sendable(found, caller);
    if (request.Header("Accept").find("text/event-stream") == std::string::npos)
        return request.Header("X-Firebase-ETag") == "true" ? Tagged(found) : Response::Json(found.Json());
    return {.contentType = "text/event-stream", .stream = [this, path, query, token](Tell tell) {
                // A stream may outlast its token.
                return tree.Watch(path, query, [=, this, tell = std::move(tell)](const std::string& event) {
                    if (MayRead(gate.Of(token), path, query, tree.At({}))) tell(event);
                    else tell("event: cancel\ndata: null\n\n");
                });
            }};
}

void DatabaseService::CheckWrite(const Caller& caller, const NodePath& path, const Node& value) const {
    if (!MayWrite(caller, path, value, tree.At({}))) throw Denial();
}

/// Customers' writes take everybody's time, and what they have takes memory. What makes room is always taken.
void DatabaseService::CheckRoom(const std::vector<std::pair<NodePath, Node>>& changes) const {
    std::map<std::string, std::size_t> more, less;  // bytes, by whose they are
    std::size_t written = 0;
    for (const auto& [place, value] : changes) {
        // A value brings the names on the way to it that are not there yet.
        NodeNames known = place;
        while (!known.empty() && tree.At(known).IsNone()) known = known.first(known.size() - 1);
        Node brought;
        brought.Set(NodeNames(place).subspan(known.size()), value);
        const auto entry = NodeNames(place).first(std::min(place.size(), entryDepth));
        const Node& present = tree.At(entry);
        const std::string owner = OwnerOf(entry, present.IsNone() ? value : present);
        const std::size_t size = Tree::SizeOf(brought);
        written += size;
        more[owner] += size + (present.IsNone() && !value.IsNone() ? entryCost : 0);
        less[owner] += Tree::SizeOf(tree.At(place));
    }
    if (written > largestByCustomer) throw Refusal(413, "this is too much for one write");
    for (const auto& [owner, size] : more)
        if (size > less[owner] && tree.HeldBy(owner) + size - less[owner] > mostByCustomer)
            throw Refusal(413, "there is no room for more of this customer");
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
        std::vector<NodePath> places;
        std::vector<std::pair<NodePath, Node>> set;
        for (const auto& [below, value] : changes.All()) {
            const std::size_t levels = engine::PathOf(below).size();
            if (levels > levelsLeft) throw Refusal(400, "a path is too deep");
            if (levels > 1) Node::Parse(value.Json(), 0, levelsLeft - levels);  // throws where it reaches too deep
            places.push_back(engine::PathBelow(path, below));
            const Node kept = value.Json() == "null" ? Node() : value;
            CheckWrite(caller, places.back(), kept);
            set.emplace_back(places.back(), kept);
        }
        CheckApart(std::move(places));
        if (!caller.isMaster) CheckRoom(set);
        if (!changes.IsNone()) tree.Patch(path, changes);
        return changes;
    }
    if (method != "PUT" && method != "POST" && method != "DELETE") throw Refusal(405, "no such method");
    const Node value = method == "DELETE" ? Node() : Node::Parse(request.body, 0, levelsLeft);
    CheckWrite(caller, path, value);
    if (!caller.isMaster) CheckRoom({{path, value}});
    tree.Write(path, value);
    if (method != "POST") return value;
    Node name;
    name.Set("name", Node::Of(path.back()));
    return name;
}

}  // namespace services
