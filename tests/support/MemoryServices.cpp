/*
 * Answers the engine's HTTP requests and mails inside the test process, by calling the services'
 * backend directly. Each request becomes a passage, which the transfer handed to the client owns;
 * once a frame the passages that have not ended are moved on, and the tree is committed after
 * them. On its way a passage meets the switches and functions that a test has set, which can fail,
 * hold, slow or change its answer. The network is installed before the program connects, and taken
 * out after it has disconnected.
 */
#include "tests/support/MemoryServices.h"

#include "services/Backend.h"
#include "tests/support/DiskSpace.h"

#include <unistd.h>
#include <cmath>

namespace test {

using namespace engine;

namespace {

constexpr std::string_view address = "http://services.test";

// `mkdtemp` replaces the six X in place, so the name returned is that of the folder it has made.
Path NewFolder() {
    std::string name = std::filesystem::temp_directory_path() / "zimbrel-services-XXXXXX";
    if (!mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
    return name;
}

// The constant holds the two dashes that precede each delimiter in the body; the header gets it
// without them. Two fields give three delimiters, the last with two more dashes behind it.
void SetForm(services::Request& request, const std::vector<FormField>& form) {
    const std::string boundary = "--the-boundary-between-two-fields";
    request.headers.push_back({"Content-Type", "multipart/form-data; boundary=" + boundary.substr(2)});
    for (const FormField& field : form) {
        const std::string file = field.fileName.empty() ? "" : "; filename=\"" + field.fileName + '"';
        request.body += boundary + "\r\nContent-Disposition: form-data; name=\"" + field.name + '"' + file + "\r\n\r\n";
        request.body += field.value + "\r\n";
    }
    request.body += boundary + "--\r\n";
}

// The URL must begin with `address`, which Answer checks before it calls this: those 20 characters
// are cut off and the path remains.
services::Response Ask(services::Backend& backend, const HttpRequest& sent) {
    const DiskSpace ofServer(RLIM_INFINITY);  // it is another machine than the one that a test may have filled
    services::Request request(sent.method, std::string_view(sent.url).substr(address.size()), sent.headers);
    request.isTrusted = sent.signing.has_value();
    request.body = sent.bodyFile.empty() ? sent.body : files::ReadText(sent.bodyFile);
    if (!sent.form.empty()) SetForm(request, sent.form);
    // Chosen before Admit, since this service puts a refusal from there into words.
    services::Service& service = backend.ServiceFor(request);
    try {
        request.bodyFile = backend.Admit(request).file;
    } catch (const services::Refusal& refusal) {
        return service.Word(refusal);
    }
    // Admit names a file for some requests; the body has to be in it before Answer runs.
    if (!request.bodyFile.empty()) files::Write(request.bodyFile, request.body);
    return backend.Answer(request);
}

}  // namespace

class MemoryServices::Wire : public Network {
public:
    explicit Wire(MemoryServices& owner) : owner(owner) {}

    // Just takes note of the request; the work starts in the next Serve. The copy for `requests`
    // is made before the request moves into its passage, so it keeps the headers that `isOld`
    // strips later.
    std::unique_ptr<Transfer> Begin(HttpRequest request, Ended ended, Arrived arrived) override {
        if (!request.url.starts_with(Services().database + '/')) owner.requests.push_back(request);
        return Add({std::move(request), {}, std::move(ended), std::move(arrived)});
    }
    std::unique_ptr<Transfer> Begin(Mail mail, MailAccount, Ended ended) override {
        return Add({{}, std::move(mail), std::move(ended), {}});
    }
    double Serve(double seconds) override {
        std::erase_if(passages, [](const auto& passage) { return passage.expired(); });
        // Runs over a copy, as a callback may begin another transfer and so grow `passages`; that
        // one waits for the next call. The lock keeps a passage alive even if its callback drops
        // the handle.
        for (const auto& weak : std::vector(passages))
            if (const auto passage = weak.lock(); passage && passage->ended) Guarded([&] { Advance(*passage); });
        backend.tree.Commit();
        return seconds;
    }

    void GoSilent() {
        for (const auto& weak : passages)
            if (const auto passage = weak.lock()) passage->isDead = true;
    }

    // Declared before the backend, which is constructed with it.
    const Path folder = NewFolder();
    services::Backend backend{folder, std::string(address), false};

private:
    struct Passage {
        HttpRequest request;
        std::optional<Mail> mail;
        Ended ended;
        Arrived arrived;
        // Set while the answer is a stream, and keeps Advance from asking the backend again.
        std::shared_ptr<void> watching = {};
        std::string events = {};
        std::string rest = {};  ///< of a file that comes slowly
        double heldFor = 0;     ///< seconds
        bool isDead = false;
    };
    // Holds the one lasting reference to the passage. A client that drops its transfer cancels it,
    // as the weak pointer in `passages` then expires and Serve sweeps it out.
    struct Handle : Transfer {
        std::shared_ptr<Passage> passage;
    };

    std::unique_ptr<Transfer> Add(Passage passage) {
        auto handle = std::make_unique<Handle>();
        passages.push_back(handle->passage = std::make_shared<Passage>(std::move(passage)));
        return handle;
    }

    // The order decides which trouble wins: a server that is down ends even silent and streaming
    // passages, and `hold` is asked before a request is answered.
    void Advance(Passage& passage) {
        if (owner.isDown) return End(passage, {.failure = "Couldn't connect to server"});
        if (passage.mail) {
            owner.mails.push_back(*passage.mail);
            const auto& refused = owner.refusedRecipients;
            return End(passage, {.failure = refused.empty() ? "" : "refused", .refused = refused});
        }
        if (passage.isDead || (owner.hold && owner.hold(passage.request))) {
            // An open stream bears the longer of the two limits, any other request just
            // `longestSilence`; 0 means no limit. Held frames add up: with a limit of 10 and
            // frames of 0.5 seconds, frame 20 reaches 10 and frame 21 ends the passage.
            const auto& [silence, pause] = std::tie(passage.request.longestSilence, passage.request.longestPause);
            const double patience = passage.watching ? std::max(silence, pause) : silence;
            passage.heldFor += DeltaTime();
            if (patience > 0 && passage.heldFor > patience) End(passage, {.failure = "Timeout was reached"});
            return;
        }
        if (!passage.rest.empty()) return Trickle(passage);
        if (!passage.watching) Answer(passage);
        // Emptied before the call, so that events which the callback itself causes are kept for
        // the next frame.
        if (!passage.events.empty()) passage.arrived(std::exchange(passage.events, {}));
    }

    // `intercept` comes before the check of the address, so a test can answer for other hosts too.
    void Answer(Passage& passage) {
        if (auto end = owner.intercept ? owner.intercept(passage.request) : std::nullopt)
            return End(passage, std::move(*end));
        if (!passage.request.url.starts_with(address)) return End(passage, {.failure = "Could not resolve host"});
        // Cutting off the base URL and one slash leaves a key that still begins with "Asset/", so
        // `packs` needs a folder of that name.
        if (const std::string& url = passage.request.url;
            !owner.packs.empty() && url.starts_with(Services().files + "/Asset/"))
            if (const Path file = owner.packs / url.substr(Services().files.size() + 1); files::Exists(file)) {
                passage.rest = files::ReadText(file);
                return passage.request.sink && owner.packSpeed > 0
                           ? Trickle(passage)
                           : End(passage, Reply(200, std::exchange(passage.rest, {})));
            }
        if (owner.isOld)
            std::erase_if(passage.request.headers, [](const HttpHeader& header) {
                return header.name == "if-match" || header.name == "X-Firebase-ETag";
            });
        const services::Response response = Ask(backend, passage.request);
        if (!response.stream) {
            TransferEnd end = Reply(response.status, response.file ? response.file->Read() : response.body);
            end.reply.headers = response.headers;
            if (owner.reword) owner.reword(passage.request, end.reply);
            // A refusal that no longer passes for the services' own after `reword` loses its whole
            // reply and becomes a failure.
            if (owner.reword && end.reply.status >= 400 && !IsOwnRefusal(end.reply, passage.request.refusals))
                end = {.failure = "a page", .trouble = Trouble::Impostor};
            return End(passage, std::move(end));
        }
        // Events are gathered here and handed on by Advance, so the client's callback runs in a
        // frame and not inside the write that caused them.
        passage.watching = response.stream([&passage](const std::string& event) { passage.events += event; });
    }

    void Trickle(Passage& passage) {
        // Rounded up so that a slow line still moves: 100 bytes a second at frames of 0.016
        // seconds give 1.6, so 2 bytes pass.
        const std::size_t length = std::size_t(std::ceil(owner.packSpeed * DeltaTime()));
        passage.request.sink(std::string_view(passage.rest).substr(0, length));
        passage.rest.erase(0, length);
        if (passage.rest.empty()) End(passage, Reply(200));
    }

    // A sink gets the body of a success, and `ended` then sees an empty one. What the sink throws
    // reaches the client as `error`. `ended` is taken out before it is called, and its absence is
    // the mark by which Serve skips the passage.
    static void End(Passage& passage, TransferEnd end) {
        passage.watching = nullptr;
        try {
            if (passage.request.sink && end.reply.status < 400 && !end.reply.body.empty())
                passage.request.sink(AsText(std::exchange(end.reply.body, {})));
        } catch (...) {
            end.error = std::current_exception();
        }
        std::exchange(passage.ended, nullptr)(std::move(end));
    }

    MemoryServices& owner;
    std::vector<std::weak_ptr<Passage>> passages;
    // The last member, so it is made after all that Serve uses and destroyed before it.
    Subscription eachFrame = loop.On(Phase::Arrivals, [this] { Serve(0); });
};

MemoryServices::MemoryServices() : wire(std::make_unique<Wire>(*this)) {
    Network::Use(wire.get());
    ConnectServices(wire->backend.Settings());
}

// The wire is a member and outlives this body, so its folder's name can still be read in the last
// step.
MemoryServices::~MemoryServices() {
    // The test's own functions may refer to what is gone by now.
    isDown = false;
    intercept = nullptr;
    reword = nullptr;
    hold = nullptr;
    DisconnectServices();
    Network::Use(nullptr);
    std::filesystem::remove_all(wire->folder);
}

void MemoryServices::GoSilent() { wire->GoSilent(); }

// Goes into the tree without a request, so neither `requests` nor the troubles that a test has set
// see it.
void MemoryServices::Write(std::string_view path, std::string_view json) {
    Backend().tree.Write(PathOf(path), Node::Parse(json));
}

std::string MemoryServices::Read(std::string_view path) const { return wire->backend.tree.At(PathOf(path)).Json(); }

// The bytes are in the new file before Put lists it. The content type is derived from the key, the
// hash from the content.
void MemoryServices::PutObject(const std::string& key, ByteView content, const std::string& bucket) {
    const Path file = Backend().objects.NewFile();
    files::Write(file, content);
    Backend().objects.Put(bucket.empty() ? Services().bucket : bucket,
                          {key, http::ContentTypeOf(key), ContentHash(content)}, file);
}

void MemoryServices::PutObject(const std::string& key, std::string_view content, const std::string& bucket) {
    PutObject(key, AsBytes(content), bucket);
}

std::optional<std::string> MemoryServices::Object(const std::string& key, const std::string& bucket) const {
    const auto object = wire->backend.objects.Open(bucket.empty() ? Services().bucket : bucket, key);
    return object ? std::optional(object->file->Read()) : std::nullopt;
}

// Account and token are made in the backend itself, so no sign-in shows up in `requests`.
MemoryServices::User MemoryServices::AddUser(const std::string& email, const std::string& password) {
    services::Accounts& accounts = Backend().accounts;
    const int id =
        accounts.Add({.email = email, .password = password, .type = "user", .created_by_channel = "email"}, "");
    return {id, accounts.IssueToken(id, services::Accounts::Use::SignIn, std::time(nullptr))};
}

TransferEnd MemoryServices::Reply(int status, std::string_view body) { return {{status, ToBytes(body)}}; }

services::Backend& MemoryServices::Backend() { return wire->backend; }

const std::filesystem::path& MemoryServices::Folder() const { return wire->folder; }

}  // namespace test
