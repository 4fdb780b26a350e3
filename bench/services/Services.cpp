// The server's small writes against bare SQLite with the same safety, and a large download against the curl program.
#include "engine/net/Services.h"
#include "bench/Ratio.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"

#include <curl/curl.h>
#include <sqlite3.h>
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
void WriteThroughServer(int writerCount) {
    const std::string url = Services().database + "/task.json?print=silent&auth=" + SecretIn(Services().key_file);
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

}  // namespace

int main() {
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
        return bench::Ratio(7, [=] { WriteThroughServer(writers); }, [&] { bare.WriteAll(); });
    };
    bench::Report("services: small writes by 10 writers, against SQLite", against(10), 1);
    bench::Report("services: small writes by 1 writer, against SQLite", against(1), 2.5);
    DisconnectServices();
}
