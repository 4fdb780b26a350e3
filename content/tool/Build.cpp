#include "content/tool/Build.h"

#include "content/tool/Entry.h"
#include "content/tool/Workers.h"
#include "core/records/Manifest.h"
#include "engine/assets/PackWriter.h"
#include "engine/base/FileLock.h"
#include "engine/device/Device.h"
#include "engine/net/Services.h"
#include "engine/pictures/Display.h"

#include <chrono>

namespace content {

namespace files = engine::files;
namespace fs = std::filesystem;
using engine::Bytes;

namespace {

constexpr const char* environment = "Production";
constexpr const char* assetVersion = "1.0";
constexpr const char* ledgerName = "content.ledger";
constexpr int downloadsAtOnce = 8;

/// What an earlier build left in the share folder under one name.
struct Made {
    std::string recipe, hash;
    std::int64_t length = 0;
    FIELDS(recipe, hash, length)
};
using Ledger = engine::Dictionary<std::string, Made>;

Ledger ReadLedger(const fs::path& file) {
    try {
        return engine::Read<Ledger>(files::ReadText(file), engine::Form::Plain);
    } catch (const std::exception&) {
        return {};  // everything is made anew
    }
}

/// The services take a file in again when its date has changed, so one that is right is left alone.
void WriteIfChanged(const fs::path& file, engine::ByteView bytes) {
    if (!files::Exists(file) || !std::ranges::equal(files::Read(file), bytes)) files::Write(file, bytes);
}

void ForgetUnused(const fs::path& cache) {
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::days(30);
    std::error_code gone;  // another build may be at the same work
    for (const auto& file : fs::directory_iterator(cache, gone))
        if (file.last_write_time(gone) < longAgo && !gone) fs::remove(file, gone);
}

/// Changes with the form of pack files, which is an ingredient of every pack.
const Recipe& PackForm() {
    static const Recipe form =
        Recipe("pack", 1).With(engine::AsText(engine::WritePack({std::make_shared<engine::TextAsset>()})));
    return form;
}

std::string VersionNode() {
    JsonAllVersion version;
    version.android.current = "v" + engine::device::Version();
    version.android.async = downloadsAtOnce;
    version.ios = version.window = version.android;
    version.asset.current = version.asset.update = std::string("v") + assetVersion;
    return engine::Write(version);
}

}  // namespace

Build::Build(BuildSettings settings) : settings(std::move(settings)) {}

std::string Build::NameOfPack(const std::string& key) {
    return fmt::format("seed/{}/Asset/{}/{}/{}/{}", engine::ServiceSettings().bucket, environment, assetVersion,
                       engine::device::Platform(), key);
}

void Build::Add(const std::string& name, Result result) {
    const std::string called = result.packKey.empty() ? name : result.packKey;
    if (!files::IsSafeKey(name)) Report(called + ": that is no name for a file");
    else if (!results.emplace(name, std::move(result)).second) Report(called + ": it is added twice");
}

void Build::AddPack(const std::string& key, const Recipe& recipe, Maker make) {
    if (key != engine::Lower(key)) Report(key + ": the keys of packs are in lower case");
    else Add(NameOfPack(key), {recipe.With(PackForm()).Hash(), std::move(make), key});
}

void Build::AddPack(const std::string& key, Bytes pack) {
    const Recipe recipe = Recipe("as given", 1).With(engine::AsText(pack));
    AddPack(key, recipe, [pack = std::move(pack)] { return pack; });
}

void Build::AddFile(const std::string& name, const Recipe& recipe, Maker make) {
    Add(name, {recipe.Hash(), std::move(make), ""});
}

void Build::AddFile(const std::string& name, Bytes bytes) {
    const Recipe recipe = Recipe("as given", 1).With(engine::AsText(bytes));
    AddFile(name, recipe, [bytes = std::move(bytes)] { return bytes; });
}

void Build::AddNode(const std::string& path, const std::string& json) {
    const engine::Node node = engine::Node::Parse(json);
    for (const char* root : {environment, "Beta"}) nodes.emplace_back(engine::PathOf(root + ("/" + path)), node);
}

void Build::ExpectPack(const std::string& key, const std::string& user) { expected.emplace_back(key, user); }

void Build::Report(const std::string& problem) {
    if (std::ranges::find(problems, problem) == problems.end()) problems.push_back(problem);
}

Bytes Build::Cached(const Recipe& recipe, const Maker& make) const {
    const fs::path file = settings.cache / recipe.Hash();
    const auto lock = engine::FileLock::Take(file.string() + ".lock");  // who wants the same waits for it
    if (files::Exists(file)) {
        fs::last_write_time(file, fs::file_time_type::clock::now());
        return files::Read(file);
    }
    Bytes bytes = make();
    files::Write(file, bytes, {.durable = true});  // nothing compares it with its recipe later
    return bytes;
}

Bytes Build::Kept(const std::string& name, const Recipe& recipe, const Maker& make) const {
    constexpr std::size_t digits = 8;
    const fs::path plain = files::Below(Source("kept"), name), folder = plain.parent_path();
    const std::string current =
        plain.stem().string() + "." + recipe.Hash().substr(0, digits) + plain.extension().string();
    if (files::Exists(folder / current)) return files::Read(folder / current);

    Bytes bytes = Cached(recipe, make);
    files::Write(folder / current, bytes);
    for (const auto& file : fs::directory_iterator(folder))
        if (const fs::path other = file.path().filename();
            other != current && other.stem().stem() == plain.stem() && other.extension() == plain.extension())
            files::Remove(file.path());
    return bytes;
}

std::vector<std::string> Build::MakeResults(const std::vector<std::string>& names) {
    const auto called = [&](std::size_t index) {
        const std::string& key = results.at(names[index]).packKey;
        return key.empty() ? names[index] : key;
    };
    const auto make = [&](std::size_t index) {
        try {
            WriteIfChanged(settings.share / names[index], results.at(names[index]).make());
        } catch (const Mistake&) {
            throw;  // it names its line
        } catch (const std::exception& error) {
            throw std::runtime_error(fmt::format("{}: {}", called(index), error.what()));
        }
    };
    const std::vector<std::string> failures =
        RunInWorkers(names.size(), settings.workers, make, [] { engine::display.Close(); });
    std::vector<std::string> made;
    for (std::size_t index = 0; index < names.size(); ++index) {
        if (failures[index].empty()) made.push_back(names[index]);
        else
            Report(failures[index] == workerCrashed ? fmt::format("{}: {}", called(index), workerCrashed)
                                                    : failures[index]);
    }
    return made;
}

Build::Outcome Build::Finish() {
    const auto lock = engine::FileLock::Take(settings.share / "content.lock");
    // After a mistake, what is missing may only be what the failed step did not reach.
    const bool isWhole = problems.empty();
    for (const auto& [key, user] : expected)
        if (isWhole && !results.contains(NameOfPack(key)))
            Report(fmt::format("{} needs the pack {}, which nothing makes", user, key));

    // A result leaves the ledger before it is touched, so a build that is cut short leaves no wrong entry.
    Ledger ledger = ReadLedger(settings.share / ledgerName);
    const auto saveLedger = [&] {
        WriteIfChanged(settings.share / ledgerName, engine::AsBytes(engine::Write(ledger, engine::Form::Plain)));
    };
    std::vector<std::string> due, unwanted;
    for (const auto& [name, result] : results) {
        const Made* made = ledger.Find(name);
        const fs::path file = settings.share / name;
        if (made && made->recipe == result.recipe && files::Exists(file) && files::Length(file) == made->length)
            continue;
        due.push_back(name);
        ledger.Set(name, {});
    }
    saveLedger();
    const std::vector<std::string> made = MakeResults(due);
    for (const std::string& name : made) {
        const Bytes bytes = files::Read(settings.share / name);
        ledger.Set(name, {results.at(name).recipe, engine::ContentHash(bytes), std::int64_t(bytes.size())});
    }
    // After a mistake, what nobody asked for may only be what the failed step did not reach.
    for (const auto& [name, entry] : ledger)
        if (problems.empty() && !results.contains(name)) unwanted.push_back(name);
    for (const std::string& name : unwanted) files::Remove(files::Below(settings.share, name)), ledger.Remove(name);
    saveLedger();

    const fs::path list = settings.share / NameOfPack("AssetManifest.manifest"),
                   seed = settings.share / "seed/database.json";
    DictionaryOfStringAndJsonAssetManifest manifest;
    engine::Node database;
    if (!problems.empty()) {  // for the same reason what the last build has left stays listed
        if (files::Exists(list)) manifest = ReadManifestText(files::ReadText(list));
        if (files::Exists(seed)) database = engine::Node::Parse(files::ReadText(seed));
    }
    for (const auto& [name, result] : results)
        if (const Made& entry = ledger[name]; !result.packKey.empty() && !entry.hash.empty())
            manifest.Set(result.packKey, {result.packKey, entry.hash, entry.length, std::nullopt, false});
    AddNode("version/current", VersionNode());
    for (const auto& [path, node] : nodes) database.Set(path, node);
    WriteIfChanged(list, engine::AsBytes(WriteManifestText(manifest)));
    WriteIfChanged(seed, engine::AsBytes(database.Json()));
    ForgetUnused(settings.cache);
    return {int(made.size()), int(results.size() - due.size()), problems};
}

}  // namespace content
