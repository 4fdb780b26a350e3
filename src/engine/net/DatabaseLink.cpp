#include "engine/net/DatabaseLink.h"

namespace engine {

/// The place that all of them lie below.
static NodePath CommonParent(const std::vector<NodeChange>& changes) {
    NodePath parent = changes.front().path;
    for (const NodeChange& change : changes)
        while (!parent.empty() && (parent == change.path || !IsWithin(change.path, parent))) parent.pop_back();
    return parent;
}

static std::string PatchText(const NodePath& parent, const std::vector<NodeChange>& changes) {
    std::vector<std::string> members;
    for (const auto& [path, value] : changes) {
        const NodePath below(path.begin() + std::ptrdiff_t(parent.size()), path.end());
        members.push_back(Node::Of(Join(below, "/")).Json() + ':' + value.Json());
    }
    return '{' + Join(members, ",") + '}';
}

/// Cuts the bytes of an event stream into its events.
class DatabaseLink::Stream {
public:
    Stream(DatabaseLink& link, Changed changed, Ended ended)
        : link(link), changed(std::move(changed)), ended(std::move(ended)) {}

    void Take(std::string_view piece) {
        for (std::size_t end; !isOver && (end = piece.find('\n')) != piece.npos; piece.remove_prefix(end + 1)) {
            line += piece.substr(0, end);
            TakeLine(std::exchange(line, {}));
        }
        line += piece;
    }
    void End(Reply reply) {
        if (reply.outcome == Outcome::Done) reply.outcome = Outcome::Lost;
        if (!std::exchange(isOver, true)) ended(reply);
    }

private:
    void TakeLine(std::string text) {
        if (text.ends_with('\r')) text.pop_back();
        if (text.starts_with("event:")) kind = text.substr(std::min(text.find_first_not_of(' ', 6), text.size()));
        else if (text.starts_with("data:")) data += text.substr(5);
        else if (text.empty()) TakeEvent(std::exchange(kind, {}), std::exchange(data, {}));
    }

    void TakeEvent(const std::string& name, const std::string& json) {
        if (name == "cancel") return End({Outcome::Refused, "Permission denied"});
        if (name == "auth_revoked") {
            link.token = link.fetchToken();
            return End({Outcome::Lost, ""});
        }
        const bool isPatch = name == "patch";
        if (!isPatch && name != "put") return;
        Node event;
        NodePath path;
        try {
            event = Node::Parse(json, isPatch ? 2 : 0, Node::deepest + 1);
            path = PathOf(event.At("path").Text().substr(1));
        } catch (const std::logic_error&) {
            return End({Outcome::Lost, ""});  // a new stream tells everything anew
        }
        if (!isPatch) return changed(path, event.At("data"));
        for (const auto& [below, value] : event.At("data").All())
            changed(PathBelow(path, below), value.Json() == "null" ? Node() : value);
    }

    DatabaseLink& link;
    const Changed changed;
    const Ended ended;
    std::string line, kind, data;
    bool isOver = false;
};

DatabaseLink::DatabaseLink(Network& network, std::string address, std::function<std::string()> fetchToken)
    : network(network), address(std::move(address)), fetchToken(std::move(fetchToken)), token(this->fetchToken()) {}

HttpRequest DatabaseLink::RequestFor(const std::string& user, const NodePath& path, const NodeQuery& query) const {
    std::string url = path.empty() ? address + '/' : address;
    for (const std::string& name : path) url += '/' + http::Escape(name);
    const std::string& auth = user.empty() ? token : user;
    url += auth.empty() ? ".json?" : ".json?auth=" + http::Escape(auth);
    if (!query.IsAll())
        url += "&orderBy=" + http::Escape(Node::Of(query.name).Json()) + "&equalTo=" + http::Escape(query.value.Json());
    return {.url = std::move(url), .longestSilence = silence::ofDatabase, .followsRedirections = true};
}

DatabaseLink::Outcome DatabaseLink::OutcomeOf(const TransferEnd& end, const std::string& user,
                                              const std::string& usedToken) {
    if (!end.failure.empty()) return Outcome::Lost;
    if (end.reply.status < 300) return Outcome::Done;
    const Trouble trouble = TroubleOf(end.reply.status);
    if (MayPass(trouble)) return Outcome::Lost;
    if (trouble == Trouble::Changed) return Outcome::Changed;
    // A user's token is renewed by nobody but the user.
    if (trouble != Trouble::SignedOut || !user.empty()) return Outcome::Refused;
    // The service answers 401 both where its rules forbid something and where a token has expired.
    token = fetchToken();
    const bool hasExpired = token != usedToken || end.reply.Text().find("expired") != std::string::npos;
    return hasExpired ? Outcome::Lost : Outcome::Refused;
}

DatabaseLink::Reply DatabaseLink::Judge(const TransferEnd& end, const std::string& user, const std::string& usedToken) {
    constexpr int silent = 204;
    const int status = end.reply.status;
    const Outcome outcome = OutcomeOf(end, user, usedToken);
    if (!end.failure.empty())
        return {.outcome = outcome, .reason = end.failure, .trouble = end.trouble.value_or(TroubleOf(0))};
    // A stream has told the time when it began: that may be hours ago.
    if (!HeaderOf(end.reply.headers, "Content-Type").starts_with("text/event-stream"))
        clockError = ClockErrorBy(end.reply.headers).value_or(clockError);
    if (outcome == Outcome::Refused) return {outcome, end.reply.Text(), status};
    if (outcome == Outcome::Lost) return {outcome, fmt::format("status {}", status), status};
    if (status == silent) return {outcome, "", status};
    try {
        return {outcome, "", status, Node::Parse(end.reply.Text()), HeaderOf(end.reply.headers, "ETag")};
    } catch (const std::invalid_argument&) {
        return {Outcome::Lost,
                "the answer is no database's"};  // but a page that wants the user to sign in to a network
    }
}

Network::Ended DatabaseLink::Judging(const std::string& user, Ended ended) {
    return [this, user, usedToken = token, ended = std::move(ended)](const TransferEnd& end) {
        ended(Judge(end, user, usedToken));
    };
}

std::unique_ptr<Transfer> DatabaseLink::Read(const std::string& user, const NodePath& path, const NodeQuery& query,
                                             bool withTag, Ended ended) {
    HttpRequest request = RequestFor(user, path, query);
    if (withTag) request.headers = {{"X-Firebase-ETag", "true"}};
    return network.Begin(std::move(request), Judging(user, std::move(ended)));
}

std::unique_ptr<Transfer> DatabaseLink::Write(const std::string& user, const std::vector<NodeChange>& changes,
                                              const std::string& tag, Ended ended) {
    const bool isPatch = changes.size() > 1;
    const NodePath path = isPatch ? CommonParent(changes) : changes.front().path;
    const Node& value = changes.front().value;
    HttpRequest request = RequestFor(user, path, {});
    if (tag.empty()) request.url += "&print=silent";
    else request.headers = {{"if-match", tag}};
    request.method = isPatch ? "PATCH" : value.IsNone() ? "DELETE" : "PUT";
    request.body = isPatch ? PatchText(path, changes) : value.IsNone() ? "" : value.Json();
    return network.Begin(std::move(request), Judging(user, std::move(ended)));
}

std::unique_ptr<Transfer> DatabaseLink::Watch(const std::string& user, const NodePath& path, const NodeQuery& query,
                                              Changed changed, Ended ended) {
    HttpRequest request = RequestFor(user, path, query);
    request.headers = {{"Accept", "text/event-stream"}};
    request.longestPause = silence::ofEvents;
    const auto stream = std::make_shared<Stream>(*this, std::move(changed), std::move(ended));
    return network.Begin(std::move(request), Judging(user, [stream](const Reply& reply) { stream->End(reply); }),
                         [stream](std::string_view piece) { stream->Take(piece); });
}

}  // namespace engine
