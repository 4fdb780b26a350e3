/*
 * Answers S3 requests in two steps. Admit comes before the body: it checks signature and rights,
 * bounds the size and names the file that takes the body. Answer then works out the place again
 * and lists, reads, stores or deletes, relying on Admit for what it does not test itself. Errors
 * are thrown as Refusal, which Word turns into XML. Customers' uploads count in `underWay` until
 * their hold is let go, while Put limits what they have stored.
 */
#include "services/storage/StorageService.h"

#include "engine/base/Markup.h"
#include "services/base/Secrets.h"
#include "services/storage/Signature.h"

#include <algorithm>
#include <charconv>

namespace services {

namespace {

constexpr std::uint64_t largestObject = 5ULL << 30;    ///< bytes
constexpr std::uint64_t largestByCustomer = 64 << 20;  ///< bytes
constexpr std::uint64_t mostUnderWay = 256 << 20;      ///< bytes of their uploads that have not ended
constexpr std::uint64_t mostByCustomer = 4ULL << 30;   ///< bytes below their prefix, with what the stations put there
constexpr std::size_t longestKey = 1024;               ///< bytes
constexpr std::uint64_t mostListed = 1000;
constexpr const char* xmlTime = "%Y-%m-%dT%H:%M:%S.000Z";

struct Place {
    std::string bucket, key;
};

// Cuts "/zimbrel/a/b" into "zimbrel" and "a/b". "/zimbrel" gives an empty key and "/" leaves both
// empty, as the minima keep substr within the path. The path must begin with a slash. An empty
// bucket comes from "/" alone, since "//a" is refused.
Place PlaceOf(const Request& request) {
    const auto slash = std::min(request.path.find('/', 1), request.path.size());
    Place place{request.path.substr(1, slash - 1), request.path.substr(std::min(slash + 1, request.path.size()))};
    if (request.path != "/" && !std::ranges::count(StorageService::buckets, place.bucket))
        throw Refusal(404, "no such bucket", "NoSuchBucket");
    if (!place.key.empty() && (place.key.size() > longestKey || !engine::files::IsSafeKey(place.key)))
        throw Refusal(400, "a key is too long, or has an empty, climbing or unprintable part", "InvalidArgument");
    // What is new must be UTF-8, or SizeBelow would not count it.
    if (request.method == "PUT") engine::Node::Parse(engine::Node::Of(place.key).Json());
    return place;
}

Refusal Denial() { return {403, "Access Denied", "AccessDenied"}; }

std::string Element(const std::string& name, std::string_view text) {
    return '<' + name + '>' + engine::EscapeMarkup(text) + "</" + name + '>';
}

// `content` must already be markup, as only Element escapes its text.
Response Xml(const std::string& name, const std::string& content, int status = 200) {
    return {status, "application/xml",
            R"(<?xml version="1.0" encoding="UTF-8"?><)" + name + '>' + content + "</" + name + '>'};
}

// An empty text, a sign, trailing characters or an overflow give none, so callers fall back to
// their default.
std::optional<std::uint64_t> NumberOf(std::string_view text) {
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    if (error != std::errc() || end != text.end()) return {};
    return number;
}

/// Narrows the file to "bytes=first-last", "bytes=first-" or "bytes=-count". Any other form asks for all, and gives
/// false.
bool Narrow(FilePart& file, std::string_view range) {
    constexpr std::string_view unit = "bytes=";
    const auto dash = range.find('-');
    if (!range.starts_with(unit) || dash == range.npos) return false;
    const auto from = range.substr(unit.size(), dash - unit.size()), to = range.substr(dash + 1);
    const auto first = NumberOf(from), last = NumberOf(to);
    // An empty optional is less than any number, so "5-x" fails here like "9-5", and so does a
    // list of ranges.
    if (first ? !(to.empty() || last >= first) : !(from.empty() && last)) return false;
    // Of 1000 bytes, "-300" starts at 700 and "-2000" at 0, as the minimum keeps the subtraction
    // from wrapping.
    const std::uint64_t size = file.length, start = first ? *first : size - std::min(*last, size);
    if (start >= size) throw Refusal(416, "the range lies behind the object's end", "InvalidRange");
    file.offset = start;
    // Of 1000 bytes, "200-299" gives 100, and "900-2000" ends at 999 and gives 100 too. The
    // minimum comes before the + 1, so a huge last byte cannot overflow.
    file.length = (first && last ? std::min(*last, size - 1) + 1 : size) - start;
    return true;
}

}  // namespace

// Reads of single objects need no signature, but one that carries an Authorization is checked and
// may fail by it. Listings are for the master alone. Rights are tested before the form of the
// request, so a caller without them gets 403 rather than 405.
Intake StorageService::Admit(const Request& request) {
    const auto [bucket, key] = PlaceOf(request);
    const bool isRead = request.method == "GET" || request.method == "HEAD";
    const bool isOpen = isRead && !key.empty() && request.Header("Authorization").empty();
    if (!isOpen && !request.isTrusted) CheckSigner(request);
    if (isRead && !key.empty()) return {};
    const Caller caller = identity.SignerOf(request.Header("x-amz-security-token"));
    if (isRead ? !caller.isMaster : !MayChangeObject(caller, bucket + '/' + key, request.method == "DELETE"))
        throw Denial();
    if (isRead) return {};
    // A parameter or a source would make it another operation, such as a copy: that must not pass for a plain one.
    const bool isPlain = request.Header("x-amz-copy-source").empty() &&
                         std::ranges::all_of(request.query, [](const auto& option) { return option.first == "x-id"; });
    if (key.empty() || !isPlain || (request.method != "PUT" && request.method != "DELETE"))
        throw Refusal(405, "only plain puts and deletes of objects are taken", "MethodNotAllowed");
    if (request.method == "DELETE") return {};
    if (caller.isMaster) return {largestObject, store.NewFile()};
    // One that does not say its length may become the longest.
    const auto size = NumberOf(request.Header("Content-Length")).value_or(largestByCustomer);
    // References into a map stay valid when others are added, so `hold` may keep this one as long
    // as its entry is not erased.
    std::uint64_t& theirs = underWay[caller.id];
    // Four uploads of 64 MiB fill the 256 MiB exactly and pass; a fifth is refused until one is
    // let go.
    if (theirs + size > mostUnderWay) throw Refusal(503, "these are too many uploads at once", "SlowDown");
    theirs += size;
    return {.longest = largestByCustomer,
            .file = store.NewFile(),
            .person = caller.id,
            .hold = {&theirs, [&theirs, size](void*) { theirs -= size; }}};
}

void StorageService::CheckSigner(const Request& request) {
    constexpr std::size_t mostNamed = 10;  // strangers may send any number
    try {
        CheckSignature(request, identity, std::time(nullptr), host);
    } catch (const Refusal& refusal) {
        // The insertion comes last, so a host is logged once and at most ten are remembered. The
        // refusal goes on either way.
        if (refusal.code == "SignatureDoesNotMatch" && strangeHosts.size() < mostNamed &&
            strangeHosts.insert(request.Header("Host")).second)
            engine::LogError("{}. A front server may have changed it, or the keys are new", refusal.what());
        throw;
    }
}

// What reaches the end is a DELETE, as Admit lets only GET, HEAD and PUT through besides. Deleting
// a missing key gives 204 too.
Response StorageService::Answer(const Request& request) {
    const auto [bucket, key] = PlaceOf(request);
    if (bucket.empty()) return ListBuckets();
    if (key.empty()) return ListObjects(request, bucket);
    if (request.method == "PUT") return Put(request, bucket, key);
    if (request.method != "DELETE") return Get(request, bucket, key);
    store.Delete(bucket, key);
    return {204};
}

Response StorageService::Word(const Refusal& refusal) const {
    const std::string code = refusal.code.empty() ? "InvalidRequest" : refusal.code;
    return Xml("Error", Element("Code", code) + Element("Message", refusal.what()), refusal.status);
}

Response StorageService::Get(const Request& request, const std::string& bucket, const std::string& key) {
    const auto object = store.Open(bucket, key);
    // Only who may list the keys is told that there is none.
    const bool isSigned = request.isTrusted || !request.Header("Authorization").empty();
    if (!object && !(isSigned && identity.SignerOf(request.Header("x-amz-security-token")).isMaster)) throw Denial();
    if (!object) throw Refusal(404, "no such key", "NoSuchKey");
    const auto& [facts, file] = *object;
    Response response{.contentType = facts.contentType,
                      .headers = {{"ETag", '"' + facts.tag + '"'},
                                  {"Last-Modified", UtcText(facts.modified, "%a, %d %b %Y %H:%M:%S GMT")},
                                  {"Accept-Ranges", "bytes"}},
                      .file = file};
    // ETag must stay the first header for this. The whole text is compared, quotes included, so a
    // list of tags or "*" gets the full object.
    if (request.Header("If-None-Match") == response.headers.front().value)
        return {.status = 304, .headers = std::move(response.headers)};
    // `file` and `response.file` are the same part, so narrowing it limits what is sent. The total
    // comes from `facts.size`, as `file->length` is now that of the range: "bytes 200-299/1000".
    if (Narrow(*file, request.Header("Range"))) {
        response.status = 206;
        response.headers.push_back({"Content-Range", fmt::format("bytes {}-{}/{}", file->offset,
                                                                 file->offset + file->length - 1, facts.size)});
    }
    return response;
}

Response StorageService::Put(const Request& request, const std::string& bucket, const std::string& key) {
    const FileDigests digests = DigestsOf(request.bodyFile);
    // Without a promise the body's own digest stands in, and the test passes.
    if (PromisedDigest(request).value_or(digests.sha256) != digests.sha256)
        throw Refusal(400, "the body is not the one that was signed", "XAmzContentSHA256Mismatch");
    const Caller caller = identity.SignerOf(request.Header("x-amz-security-token"));
    // The account may have gone while the body came, and nobody would ever remove what it leaves now.
    if (!MayChangeObject(caller, bucket + '/' + key, false)) throw Denial();
    if (!caller.isMaster) {
        // For the key "a/user/7/b" of caller 7 this is "a/user/7/". The key must hold that part,
        // or npos plus the length would cut at a wrong place.
        const std::string user = "/user/" + caller.id + '/', own = key.substr(0, key.find(user) + user.size());
        const auto replaced = store.Open(bucket, key);
        const std::uint64_t less = replaced ? std::uint64_t(replaced->facts.size) : 0;
        const std::uint64_t size = std::filesystem::file_size(request.bodyFile);
        // SizeBelow still counts the object to be replaced, hence `less`. With 4095 MiB stored,
        // one of 10 MiB may grow to 11 but not to 12. One that does not grow passes even when the
        // room is used up.
        if (size > less && store.SizeBelow(bucket, own) + size - less > mostByCustomer)
            throw Refusal(413, "there is no room for more of this customer", "EntityTooLarge");
    }
    const std::string type = request.Header("Content-Type");
    // The seed stays empty, which marks an upload that PutSamples will not replace.
    store.Put(bucket, {key, type.empty() ? "application/octet-stream" : type, digests.md5}, request.bodyFile);
    return {.headers = {{"ETag", '"' + digests.md5 + '"'}}};
}

Response StorageService::ListBuckets() const {
    std::string list;
    for (const char* bucket : buckets)
        list += "<Bucket>" + Element("Name", bucket) + Element("CreationDate", UtcText(started, xmlTime)) + "</Bucket>";
    return Xml("ListAllMyBucketsResult", "<Buckets>" + list + "</Buckets>");
}

// Looks up one entry at a time behind `last`, so a group costs one query however many keys it
// holds. An entry left over means a truncated list: of the keys a, b and c, max-keys 2 gives a and
// b, and the token b leads on to c.
Response StorageService::ListObjects(const Request& request, const std::string& bucket) {
    const std::string prefix = request.Option("prefix"), delimiter = request.Option("delimiter");
    const std::uint64_t most = std::min(NumberOf(request.Option("max-keys")).value_or(mostListed), mostListed);
    std::string last =
        std::max({request.Option("continuation-token"), request.Option("start-after"), request.Option("marker")});
    const auto next = [&]() -> std::optional<ObjectFacts> {
        // No UTF-8 holds \xff, so that skips all keys within a group; \1 sorts before any letter that a key may hold.
        const bool wasGroup = !delimiter.empty() && last.size() > prefix.size() && last.ends_with(delimiter);
        // After the group "p/x/" this starts at "p/x/\xff", after the key "p/x" at "p/x\1".
        // Starting no lower than the prefix, the first key without it lies behind all that have it
        // and ends the list.
        const auto found = store.List(bucket, std::max(prefix, last + (wasGroup ? '\xff' : '\1')), 1);
        return !found.empty() && found[0].key.starts_with(prefix) ? std::optional(found[0]) : std::nullopt;
    };
    std::string objects, groups;
    std::uint64_t count = 0;
    auto object = next();
    for (; object && count < most; object = next(), ++count) {
        // The search starts behind the prefix, so with "p/" the key "p/x/1" falls into the group
        // "p/x/".
        const auto cut = delimiter.empty() ? std::string::npos : object->key.find(delimiter, prefix.size());
        last = cut == std::string::npos ? object->key : object->key.substr(0, cut + delimiter.size());
        if (cut != std::string::npos) groups += "<CommonPrefixes>" + Element("Prefix", last) + "</CommonPrefixes>";
        else
            objects += "<Contents>" + Element("Key", last) +
                       Element("LastModified", UtcText(object->modified, xmlTime)) +
                       Element("ETag", '"' + object->tag + '"') + Element("Size", std::to_string(object->size)) +
                       "</Contents>";
    }
    std::string head = Element("Name", bucket) + Element("Prefix", prefix) +
                       Element("KeyCount", std::to_string(count)) + Element("IsTruncated", object ? "true" : "false");
    // `last` may be a group, which the next request knows by the delimiter at its end.
    if (object) head += Element(request.Option("list-type") == "2" ? "NextContinuationToken" : "NextMarker", last);
    return Xml("ListBucketResult", head + objects + groups);
}

}  // namespace services
