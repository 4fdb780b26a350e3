#include "services/database/DatabaseService.h"

#include <algorithm>

namespace services {

using engine::Node, engine::NodePath;

constexpr std::uint64_t longestBody = 16 << 20;  ///< bytes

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

static Refusal Denial() { return {401, "Permission denied"}; }

/// Each change is judged by itself, so none may build on another.
static void CheckApart(std::vector<NodePath> places) {
    std::ranges::sort(places);
    const auto holds = [](const NodePath& above, const NodePath& below) { return engine::IsWithin(below, above); };
    if (std::ranges::adjacent_find(places, holds) != places.end()) throw Refusal(400, "one path lies within another");
}

Intake DatabaseService::Admit(const Request& request) {
    if (request.method == "GET" || request.method == "DELETE") return {};
    const Caller caller = gate.Of(request.Option("auth"));
    if (!caller.isMaster && caller.id.empty() && caller.facebook.empty()) throw Denial();
    return {longestBody};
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
                    tell(isAllowed() ? event : "event: cancel\ndata: null\n\n");
                });
            }};
}

void DatabaseService::CheckWrite(const Caller& caller, const NodePath& path, const Node& value) const {
    if (!MayWrite(caller, path, value, tree.At({}))) throw Denial();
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
        std::vector<NodePath> places;
        for (const auto& [below, value] : changes.All()) {
            const std::size_t levels = engine::PathOf(below).size();
            if (levels > levelsLeft) throw Refusal(400, "a path is too deep");
            if (levels > 1) Node::Parse(value.Json(), 0, levelsLeft - levels);  // throws where it reaches too deep
            places.push_back(engine::PathBelow(path, below));
            CheckWrite(caller, places.back(), value.Json() == "null" ? Node() : value);
        }
        CheckApart(std::move(places));
        if (!changes.IsNone()) tree.Patch(path, changes);
        return changes;
    }
    if (method != "PUT" && method != "POST" && method != "DELETE") throw Refusal(405, "no such method");
    const Node value = method == "DELETE" ? Node() : Node::Parse(request.body, 0, levelsLeft);
    CheckWrite(caller, path, value);
    tree.Write(path, value);
    if (method != "POST") return value;
    Node name;
    name.Set("name", Node::Of(path.back()));
    return name;
}

}  // namespace services
