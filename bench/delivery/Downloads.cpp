// The download queue against `curl --parallel`, both as wide and on the same local server, and what memory it takes.
// The queue also checks each file's hash, puts it in its place whole, and writes the manifest.
#include "bench/Ratio.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/NetworkManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "engine/net/Services.h"

#include <sys/resource.h>

#include <random>

namespace files = engine::files;
using namespace Zimbrel_Zaduv;
using Manifest = DictionaryOfStringAndJsonAssetManifest;

namespace {

constexpr int width = 8, runs = 5;
constexpr std::int64_t mebibyte = 1 << 20, largeFile = 500 * mebibyte;
constexpr double goal = 1 / 0.9;

/// Writes a file of noise, a piece at a time, and enters it.
void Publish(const engine::Path& folder, const std::string& key, std::int64_t length, Manifest& manifest) {
    static std::mt19937 noise;
    Bytes piece(std::min(length, mebibyte));
    std::ranges::generate(piece, [] { return std::uint8_t(noise()); });
    files::Writer file(folder / key);
    engine::ContentHasher hash;
    while (file.Length() < length) {
        file.Append(piece);
        hash.Add(piece);
    }
    file.Commit();
    manifest.Add(key, {key, hash.Text(), file.Length(), {}, false});
}

double PeakMemory() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) * 1024;
}

double AgainstCurl(const Manifest& manifest, const engine::Path& work) {
    AppInformation& info = *SettingApp::instance->appInfo;
    std::string list;
    for (const auto [key, entry] : manifest)
        list += fmt::format("url = \"{}/{}\"\noutput = \"{}\"\n", info.awsUrl, key, key);
    files::Write(work / "list", list);

    const auto queue = engine::Make<NetworkManagement>(width, ProgressBarManagement::instance);
    const auto ours = [&] {
        DataManagement::instance->jsonControlAsset = MakeShared<JsonControlAsset>(JsonControlAsset{{}, {}, manifest});
        for (const auto [key, entry] : manifest)
            Start(queue->DownloadData(info.awsUrl + "/" + key, info.saveUrl + "/Asset/" + key));
        engine::loop.RunUntil([&] { return !queue->networkActive; });
        if (DataManagement::instance->jsonControlAsset->dicAssetDownload.Count() > 0)
            throw std::runtime_error("files are missing");
    };
    const std::string command = fmt::format(
        "curl --fail --silent --no-progress-meter --parallel --parallel-immediate --parallel-max {} --create-dirs "
        "--output-dir '{}' --config '{}'",
        width, info.saveUrl, (work / "list").string());
    const auto curl = [&] {
        if (std::system(command.c_str()) != 0) throw std::runtime_error("curl failed");
    };

    // Each run fills an empty folder, and emptying it is nobody's time.
    double leastOurs = std::numeric_limits<double>::infinity(), leastCurl = leastOurs;
    for (int run = 0; run < runs; ++run) {
        files::RemoveFolder(info.saveUrl);
        leastOurs = std::min(leastOurs, bench::SecondsOf(ours));
        files::RemoveFolder(info.saveUrl);
        leastCurl = std::min(leastCurl, bench::SecondsOf(curl));
    }
    return leastOurs / leastCurl;
}

}  // namespace

int main() {
    const engine::Path work = std::filesystem::temp_directory_path() / fmt::format("zimbrel-downloads-{}", getpid());
    const Finally tidy{[&] { std::filesystem::remove_all(work); }};
    engine::OpenLogFile(work / "log");

    Manifest small, large;
    const engine::Path published = work / "seed/zimbrel/Asset";
    for (int number = 0; number < 2000; ++number)
        Publish(published, fmt::format("product/{}", number), 4096 + number * 16, small);
    Publish(published, "house/large", largeFile, large);
    files::Write(work / "seed/database.json", "{}");
    engine::ConnectServices(engine::ServiceStart{.dataFolder = work / "server", .seed = work / "seed"});

    GameObject& program = *engine::world.Root().AddChild("program");
    AppInformation& info = *program.Add<SettingApp>()->appInfo;
    program.Add<DataManagement>();
    program.Add<ProgressBarManagement>();
    info.awsUrl = engine::Services().files + "/Asset";
    info.saveUrl = work / "device";

    bench::Report("2,000 small files / curl --parallel", AgainstCurl(small, work), goal);
    const double before = PeakMemory();
    bench::Report("one file of 500 MiB / curl", AgainstCurl(large, work), goal);
    bench::Report("memory that it takes / its size", (PeakMemory() - before) / largeFile, 0.02);

    engine::world.Clear();
    engine::DisconnectServices();
}
