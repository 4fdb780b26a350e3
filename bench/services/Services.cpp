// The server's small writes against bare SQLite with the same safety, a large download against the curl program, and
// what many customers cost each other.
#include "engine/net/Services.h"
#include "bench/Ratio.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <curl/curl.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <ranges>
#include <thread>

using namespace engine;

namespace {

constexpr int writes = 2000;
constexpr std::string_view value = R"({"status":"new","finished_at":"2024-03-05 14:07:00"})";
constexpr std::size_t downloadSize = 1 << 30;

void Need(bool isDone, const char* what) {
    if (!isDone) throw std::runtime_error(what);
}

class BareFile {
public:
    explicit BareFile(const Path& path) {
        Need(sqlite3_open(path.c_str(), &file) == SQLITE_OK, "SQLite cannot open its file");
        sqlite3_exec(file,
                     "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; CREATE TABLE t (k INTEGER PRIMARY KEY, v)",
                     nullptr, nullptr, nullptr);
        sqlite3_prepare_v2(file, "INSERT INTO t (v) VALUES (?)", -1, &insert, nullptr);
        sqlite3_bind_text(insert, 1, value.data(), int(value.size()), SQLITE_STATIC);
    }
    ~BareFile() {
        sqlite3_finalize(insert);
        sqlite3_close(file);
    }
    void WriteAll() const {
        for (int i = 0; i < writes; ++i)
            Need(sqlite3_step(insert) == SQLITE_DONE && !sqlite3_reset(insert), "SQLite did not write");
    }

private:
    sqlite3* file = nullptr;
    sqlite3_stmt* insert = nullptr;
};

/// Each writer waits for one answer before its next write.
void WriteThroughServer(const ServiceSettings& server, int writerCount) {
    const std::string url = server.database + "/task.json?print=silent&auth=" + SecretIn(server.key_file);
    std::vector<std::jthread> writers;
    for (int writer = 0; writer < writerCount; ++writer)
        writers.emplace_back([&url, count = writes / writerCount, handle = curl_easy_init()] {
            curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
            curl_easy_setopt(handle, CURLOPT_PROXY, "");
            curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
            curl_easy_setopt(handle, CURLOPT_FAILONERROR, 1L);
            curl_easy_setopt(handle, CURLOPT_POSTFIELDS, value.data());
            for (int i = 0; i < count; ++i) Need(curl_easy_perform(handle) == CURLE_OK, "the server did not write");
            curl_easy_cleanup(handle);
        });
    writers.clear();
}

/// Both throw the bytes away, so the disk has no say.
void Download(const std::string& url) {
    std::size_t size = 0;
    Task<HttpReply> request = http::Send({.url = url, .sink = [&](std::string_view piece) { size += piece.size(); }});
    loop.RunUntil([&] { return request.IsDone(); });
    Need(size == downloadSize, "the download is not whole");
}

void AllowManyConnections() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

/// 50 writers beside customers who only keep their ten event streams open, and beside none.
void MeasureIdleCustomers() {
    constexpr int customers = 1000, streamsEach = 10, writerCount = 50;
    const test::ServerProcess crowded, empty;
    std::vector<test::Socket> streams;
    for (int i = 0; i < customers * streamsEach; ++i) {
        const test::Socket& stream = streams.emplace_back(crowded.settings.storage);
        stream.Send(
            fmt::format("GET /database/Production/user/{}/{}.json?auth={} HTTP/1.1\r\n"
                        "Accept: text/event-stream\r\n\r\n",
                        i / streamsEach, i % streamsEach, crowded.Key()));
        Need(!stream.ReadUntil("}\n\n").empty(), "a stream did not begin");
    }
    const auto writeTo = [](const test::ServerProcess& server) { WriteThroughServer(server.settings, writerCount); };
    bench::Report("services: small writes beside 1,000 idle customers, against none",
                  bench::Ratio(7, [&] { writeTo(crowded); }, [&] { writeTo(empty); }), 1.2);
}

/// Each on a connection of their own, as after a mail to all.
void MeasureSignIns() {
    constexpr int people = 300;
    const test::ServerProcess server;
    const auto request = [](const std::string& method, const std::string& path, const std::string& body) {
        return fmt::format("{} {} HTTP/1.1\r\nContent-Length: {}\r\n\r\n{}", method, path, body.size(), body);
    };
    const auto ask = [&](const std::string& bytes) {
        const test::Socket socket(server.settings.storage);
        socket.Send(bytes);
        socket.ReadUntil("\r\n\r\n");
    };
    const std::string form = R"({"email":"a@b.c","password":"password1","password_confirmation":"password1"})";
    ask(request("POST", "/api/v1.0/signup-email", form));

    double first = 0, download = 0;
    const double last = bench::SecondsOf([&] {
        std::vector<test::Socket> sockets;
        first = bench::SecondsOf([&] {
            for (int i = 0; i < people; ++i)
                sockets.emplace_back(server.settings.storage).Send(request("POST", "/api/v1.0/login-email", form));
            download = bench::SecondsOf([&] { ask(request("GET", "/zimbrel/picture", "")); });
            sockets[0].ReadUntil("\r\n\r\n");
        });
        for (const test::Socket& socket : sockets | std::views::drop(1)) socket.ReadUntil("\r\n\r\n");
    });
    bench::Report("services: the first of 300 sign-ins at once, against the last", first / last, 0.05);
    bench::Report("services: a download beside them, against the last", download / last, 0.01);
}

}  // namespace

int main() {
    AllowManyConnections();
    const Path folder = device::CacheFolder() / fmt::format("bench-services-{}", device::ProcessId());
    const Finally cleanUp{[&] { files::RemoveFolder(folder); }};
    files::Write(folder / "seed/database.json", "{}");
    files::Write(folder / "seed/zimbrel/large", "");
    std::filesystem::resize_file(folder / "seed/zimbrel/large", downloadSize);
    ConnectServices({.dataFolder = folder, .seed = folder / "seed"});

    const std::string url = Services().files + "/large";
    const auto byCurl = [&] {
        Need(!std::system(("curl -sf --noproxy '*' -o /dev/null " + url).c_str()), "curl failed");
    };
    bench::Report("services: a download of 1 GiB, against the curl program",
                  bench::Ratio(5, [&] { Download(url); }, byCurl), 1.2);

    const BareFile bare(folder / "bare.sqlite");
    const auto against = [&](int writers) {
        return bench::Ratio(7, [=] { WriteThroughServer(Services(), writers); }, [&] { bare.WriteAll(); });
    };
    bench::Report("services: small writes by 10 writers, against SQLite", against(10), 1);
    bench::Report("services: small writes by 1 writer, against SQLite", against(1), 2.5);
    MeasureIdleCustomers();
    MeasureSignIns();
    DisconnectServices();
}
