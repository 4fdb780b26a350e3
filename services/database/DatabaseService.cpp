#include "services/database/DatabaseService.h"

#include "services/base/Secrets.h"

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

Intake DatabaseService::Admit(const Request& request) {
    if (!IsSameSecret(request.Option("auth"), key)) throw Refusal(401, "Permission denied");
    return {longestBody};
}

Response DatabaseService::Answer(const Request& request) {
    const NodePath path = PathOf(request);
    if (request.method == "GET") return Read(request, path);
    const Node written = Write(request, path);
    return request.Option("print") == "silent" ? Response{204} : Response::Json(written.Json());
}

Response DatabaseService::Read(const Request& request, const NodePath& path) {
    const engine::NodeQuery query = QueryOf(request);
    if (request.Header("Accept").find("text/event-stream") == std::string::npos)
        return Response::Json(query.Filter(tree.At(path)).Json());
    return {.contentType = "text/event-stream",
            .headers = {{"Cache-Control", "no-cache"}},
            .stream = [this, path, query](Tell tell) { return tree.Watch(path, query, std::move(tell)); }};
}

Node DatabaseService::Write(const Request& request, NodePath path) {
    const std::string& method = request.method;
    if (method == "POST") path.push_back(pushKeys.Next());
    if (path.size() > Node::deepest) throw Refusal(400, "a path is too deep");
    const std::size_t levelsLeft = Node::deepest - path.size();
    if (method == "PATCH") {
        const Node changes = Node::Parse(request.body, 1, levelsLeft);
        if (request.body[request.body.find_first_not_of(" \t\r\n")] != '{') throw Refusal(400, "PATCH takes an object");
        for (const auto& [below, value] : changes.All()) {
            const std::size_t levels = engine::PathOf(below).size();
            if (levels > levelsLeft) throw Refusal(400, "a path is too deep");
            if (levels > 1) Node::Parse(value.Json(), 0, levelsLeft - levels);  // throws where it reaches too deep
        }
        if (!changes.IsNone()) tree.Patch(path, changes);
        return changes;
    }
    if (method != "PUT" && method != "POST" && method != "DELETE") throw Refusal(405, "no such method");
    const Node value = method == "DELETE" ? Node() : Node::Parse(request.body, 0, levelsLeft);
    tree.Write(path, value);
    if (method != "POST") return value;
    Node name;
    name.Set("name", Node::Of(path.back()));
    return name;
}

}  // namespace services
