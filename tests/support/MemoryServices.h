/// The real services without a server: while one of these lives, every request of the engine's clients goes straight
/// into the code of `zimbrel-services` and is answered in the next frame. Make it a member of the test's fixture.
///
///     MemoryServices services;
///     services.Write("Beta/system/controller/app", R"({"status":"Open"})");    // as another device would
///     services.PutObject("Asset/Beta/1/LinuxPlayer/patch", bytes);             // at Services().files + "/" + key
///     ... run some frames ...
///     EXPECT_EQ(services.Read("Beta/user/1/task/a/status"), R"("Read")");
#pragma once
#include "engine/net/Database.h"
#include "engine/net/Network.h"
#include "engine/net/Services.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace services {
class Backend;
}

namespace test {

class MemoryServices {
public:
    MemoryServices();  ///< connects the program: DatabaseRoot() and Services() work from here on
    ~MemoryServices();

    // ---- The database, past the client ----
    void Write(std::string_view path, std::string_view json);
    std::string Read(std::string_view path) const;  ///< "null" where nothing is there
    template <class T> T ReadAs(std::string_view path) const {
        return engine::Snapshot("", engine::Node::Parse(Read(path))).As<T>();
    }

    // ---- Object storage, past the client; without a bucket the main one ----
    void PutObject(const std::string& key, std::string_view content, const std::string& bucket = {});
    void PutObject(const std::string& key, engine::ByteView content, const std::string& bucket = {});
    std::optional<std::string> Object(const std::string& key, const std::string& bucket = {}) const;

    /// Where it is set, a GET below "Asset" of the main bucket is answered from this folder, if that has the file.
    std::filesystem::path packs;

    // ---- The web API ----
    struct User {
        int id;
        std::string token;  ///< of type "Bearer"
    };
    User AddUser(const std::string& email, const std::string& password = "password1");

    // ---- What was sent ----
    std::vector<engine::HttpRequest> requests;   ///< all but the database's, in order
    std::vector<engine::Mail> mails;             ///< by SMTP
    std::vector<std::string> refusedRecipients;  ///< of each of them

    // ---- Trouble ----
    bool isDown = false;  ///< every connection fails, and those that are open break
    bool isOld = false;   ///< the server is from before the database had tags
    /// Asked first about each request, the database's too. What it returns is the answer:
    /// `Reply(500)`, `Reply(200, "text")`, `{{.failure = "cut"}}`; none leaves the request to the services.
    std::function<std::optional<engine::TransferEnd>(const engine::HttpRequest&)> intercept;
    static engine::TransferEnd Reply(int status, std::string_view body = {});
    /// Changes the services' answers on their way. What refuses then counts as on a real network, or as a page.
    std::function<void(const engine::HttpRequest&, engine::HttpReply&)> reword;
    /// Asked each frame about each request. While it says yes, the request stays on its way with a progress of 0, for
    /// as long as it bears silence.
    std::function<bool(const engine::HttpRequest&)> hold;
    double packSpeed = 0;  ///< bytes of `packs` a second, on each connection; 0: each file comes at once
    /// Nothing more comes on the connections that are open now, and nobody is told: the device has another address.
    void GoSilent();

    ::services::Backend& Backend();
    const std::filesystem::path& Folder() const;  ///< the services' data, "outbox" among it; removed at the end

private:
    class Wire;
    std::unique_ptr<Wire> wire;
};

}  // namespace test
