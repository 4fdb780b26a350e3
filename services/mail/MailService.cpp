#include "services/mail/MailService.h"

#include "engine/net/Mail.h"
#include "engine/net/Node.h"
#include "engine/pictures/Picture.h"

namespace services {

using engine::FormField, engine::Node;

namespace {

constexpr std::size_t mostFields = 200;
constexpr std::size_t mostAttached = 14 << 20;  ///< bytes, in a mail a third more: many servers take 25 MB
constexpr int qualityByMail = 80;

/// What follows `name=` in a header's value, with or without quotes.
std::string ParameterOf(std::string_view header, const std::string& name) {
    auto start = std::min(header.find("; " + name + '='), header.find(';' + name + '='));
    if (start == header.npos) return {};
    start = header.find('=', start) + 1;
    const bool isQuoted = header.substr(start).starts_with('"');
    start += isQuoted;
    return std::string(header.substr(start, header.find_first_of(isQuoted ? "\"" : ";\r", start) - start));
}

std::vector<FormField> FieldsOfForm(const Request& request) {
    const std::string boundary = "\r\n--" + ParameterOf(request.Header("Content-Type"), "boundary");
    const auto fault = [] { return Refusal(400, "no multipart form"); };
    std::string_view rest = request.body;
    if (!rest.starts_with(boundary.substr(2))) throw fault();
    rest.remove_prefix(boundary.size() - 2);
    std::vector<FormField> fields;
    while (!rest.starts_with("--")) {
        const auto headEnd = rest.find("\r\n\r\n");
        const auto end = headEnd == rest.npos ? rest.npos : rest.find(boundary, headEnd + 4);
        if (end == rest.npos || fields.size() == mostFields) throw fault();
        const std::string_view head = rest.substr(0, headEnd);
        fields.push_back({ParameterOf(head, "name"), std::string(rest.substr(headEnd + 4, end - headEnd - 4)),
                          ParameterOf(head, "filename")});
        rest.remove_prefix(end + boundary.size());
    }
    return fields;
}

/// An order's pictures do not fit an ordinary mail as they are. Those lie in the storage.
void Lighten(std::vector<Outbox::File>& attached) {
    std::size_t size = 0;
    for (const auto& [name, content] : attached) size += content.size();
    if (size <= mostAttached) return;
    for (auto& [name, content] : attached) {
        if (engine::http::ContentTypeOf(name) != "image/jpeg") continue;
        const auto picture = engine::Picture::Decode(engine::AsBytes(content));
        if (!picture) continue;
        const engine::Bytes lighter = picture->ToJpeg(qualityByMail);
        if (lighter.size() < content.size()) content = engine::AsText(lighter);
    }
}

std::vector<FormField> FieldsOfJson(const Request& request) {
    std::vector<FormField> fields;
    const Node mail = Node::Parse(request.body);
    for (const auto& [name, value] : mail.All()) {
        if (!value.IsList()) fields.push_back({name, value.Text()});
        else
            for (const auto& [place, item] : value.All()) fields.push_back({name, item.Text()});
    }
    if (fields.size() > mostFields) throw Refusal(400, "too many fields");
    return fields;
}

}  // namespace

Intake MailService::Admit(const Request& request) {
    const std::size_t longestMail = rights.LongestMail(request.Header("Authorization"));
    if (!longestMail) throw Refusal(401, "the token is wrong");
    if (request.method != "POST") throw Refusal(405, "only POST");
    return {.longest = longestMail, .isTrusted = rights.IsTrusted(request.Header("Authorization"))};
}

Response MailService::Answer(const Request& request) {
    const bool isForm = request.Header("Content-Type").starts_with("multipart/form-data");
    const std::string shown = request.Header("Authorization");
    std::vector<Outbox::File> attached;
    std::string head, message;
    bool hasRecipient = false;
    for (auto& [name, value, fileName, type] : isForm ? FieldsOfForm(request) : FieldsOfJson(request)) {
        if (name.find(':') != name.npos) throw Refusal(400, "a field's name holds no colon");  // it begins a line below
        if (!fileName.empty()) {
            attached.push_back({fileName, std::move(value)});
        } else if (name == "message") {
            message = std::move(value);
        } else {
            const bool isAddress = name == "to" || name == "cc" || name == "bcc";
            if (isAddress && !rights.MayWriteTo(shown, value)) {  // an older package names whom the builder had then
                if (name != "to") continue;
                value = rights.Builder();
            }
            if (isAddress && !engine::IsMailAddress(value)) throw Refusal(400, "a recipient is no mail address");
            if (name != "subject" && name != "types" && !rights.MayWriteTo(shown, value))
                throw Refusal(403, "a customer writes to the builder only");
            hasRecipient |= name == "to";
            head += engine::Replace(name + ": " + value, "\n", " ") + '\n';
        }
    }
    if (!hasRecipient) throw Refusal(400, "a mail has no recipient");
    if (const std::string sender = request.Header("Reply-To"); engine::IsMailAddress(sender))
        head += "reply-to: " + sender + '\n';
    if (!rights.MaySend(shown, outbox)) throw Refusal(429, "these are too many mails for one day");
    Lighten(attached);
    outbox.Add({{Outbox::text, head + '\n' + message + '\n'}}, attached);
    return Response::Json(R"({"message":"kept in the outbox"})");
}

Intake FunctionService::Admit(const Request& request) {
    constexpr std::string_view scheme = "Bearer ";
    const std::string shown = request.Header("Authorization");
    const Caller caller = gate.Of(shown.starts_with(scheme) ? shown.substr(scheme.size()) : "");
    if (!MayWrite(caller, engine::PathOf("Push/device/message"), Node::Of(true), tree.At({})))
        throw Refusal(401, "the token is wrong");
    if (request.path != "/functions/sendNotification") throw Refusal(404, "no such function");
    if (request.method != "POST") throw Refusal(405, "only POST");
    return {64 << 10};
}

Response FunctionService::Answer(const Request& request) {
    const Node data = Node::Parse(request.body).At("data");
    const engine::NodePath device = engine::PathOf(data.At("messagetoken").Text());
    if (device.size() != 1) throw Refusal(400, "no device is named");
    Node message;
    message.Set("from", Node::Of("sendNotification"));
    for (const char* name : {"title", "body"}) message.Set(name, Node::Of(data.At(name).Text()));
    tree.Write({"Push", device[0], pushKeys.Next()}, message);
    return Response::Json(R"({"result":"left for the device"})");
}

}  // namespace services
