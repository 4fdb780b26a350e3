#include "render/documents/DocumentService.h"

#include "core/helpers/HelpTool.h"
#include "core/records/Catalogue.h"
#include "delivery/SaveFolder.h"
#include "engine/assets/Pack.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/print/Label.h"
#include "engine/ui/Phrase.h"
#include "render/documents/DesignGuide.h"
#include "render/documents/Requests.h"

namespace files = engine::files;
using engine::Path, engine::Picture;

namespace {

constexpr std::string_view plainEnding = "HQ.jpg", markedEnding = "SQ.jpg";
constexpr int markedQuality = 85;         // it is compressed a second time
constexpr std::size_t mostLetters = 120;  // of a room's description

template <class Record> Record BodyOf(const engine::HttpRequest& request) {
    try {
        return engine::Read<Record>(request.body, engine::Form::Plain);
    } catch (const engine::JsonError& error) {
        throw std::invalid_argument(error.what());
    }
}

/// One small line in the lower right corner, on a shade that lets it be read over any floor.
void Mark(Picture& picture, const std::string& description) {
    List<std::string> letters = engine::CodePoints(engine::Replace(description, "\n", " "));
    if (letters.size() > mostLetters) letters.resize(mostLetters);
    const float size = std::max(float(picture.Height()) / 72, 4.0f);
    const Color ink{1, 1, 1, 1};
    const Picture label =
        engine::print::Label({{engine::device::ShareFolder() / "fonts"}, "Noto Sans,Noto Sans Thai"},
                             {{"Zimbrel", {600, size, ink}}, {"   " + engine::Join(letters, ""), {400, size, ink}}},
                             Color::Hex(0x1D2733, 0.38f), {size, size * 0.35f});
    const int margin = int(size * 1.5f);
    picture.Paste(label, picture.Width() - label.Width() - margin, picture.Height() - label.Height() - margin);
}

AppDataKey RoomOf(const engine::HttpRequest& request) {
    const std::string keys = engine::HeaderOf(request.headers, documents::roomHeader);
    return keys.empty() ? AppDataKey() : engine::Read<AppDataKey>(keys);
}

/// Its station may have been ended meanwhile, and the order's folder removed: it is not made anew.
void AddToOrder(const Path& file, const Bytes& bytes) {
    if (!files::FolderExists(file.parent_path())) throw std::runtime_error("the order has left this machine");
    files::Write(file, bytes);
}

}  // namespace

DocumentService::DocumentService(Path dataFolder, GuideContacts contacts)
    : dataFolder(std::move(dataFolder)), contacts(std::move(contacts)) {
    engine::AllPhrases();  // loaded now: several threads may print the first guides
}

Path DocumentService::Allowed(const std::string& asked, std::string_view ending) const {
    const std::string path = Path(asked).lexically_normal();
    const Path tasks = (dataFolder / "Task").lexically_normal();
    const std::string prefix = tasks.string() + "/";
    const std::string key = path.starts_with(prefix) ? path.substr(prefix.size()) : "";
    // Where the two differ, a link lies on the way.
    if (!files::IsSafeKey(key) || !key.ends_with(ending) || std::filesystem::is_symlink(path) ||
        std::filesystem::weakly_canonical(path) != std::filesystem::weakly_canonical(tasks) / key)
        throw std::invalid_argument(fmt::format("only \"*{}\" in the folder of an order may be named", ending));
    return path;
}

void DocumentService::AddWatermark(const engine::HttpRequest& request) const {
    const auto asked = BodyOf<WatermarkInfoJson>(request);
    List<std::pair<Path, Path>> copies;
    for (const std::string& path : asked.imagePaths) {
        const Path plain = Allowed(path, plainEnding);
        if (!files::Exists(plain)) throw std::invalid_argument("there is no " + plain.filename().string());
        const std::string stem = path.substr(0, path.size() - plainEnding.size());
        copies.emplace_back(plain, Allowed(stem + std::string(markedEnding), markedEnding));
    }
    for (const auto& [plain, marked] : copies) {
        std::optional<Picture> picture = Picture::Decode(files::Read(plain));
        if (!picture) throw std::invalid_argument(plain.filename().string() + " is no picture");
        Mark(*picture, asked.roomDescription);
        AddToOrder(marked, picture->ToJpeg(markedQuality));
    }
}

void DocumentService::ToPDF(const engine::HttpRequest& request) const {
    const auto asked = BodyOf<PdfInfoJson>(request);
    const Path file = Allowed(asked.pdfPath, ".pdf"), store = dataFolder / "Asset";
    const Shared<engine::Pack> pack = engine::Pack::Open(store / SaveFolder::patchKey);
    const Shared<PatchSO> catalogue = pack ? pack->First<PatchSO>() : nullptr;
    if (!catalogue) throw std::runtime_error("the stations' store has no catalogue");

    const auto begun =
        engine::DateTime::Parse(engine::HeaderOf(request.headers, documents::begunHeader), HelpTool::storedDateForm);
    const DesignGuide guide{.installation = DesignGuide::UsualInstallation(),
                            .store = store,
                            .contacts = contacts,
                            .email = asked.user_data.email,
                            .room = RoomOf(request),
                            .lines = asked.dicProductEstimatePrice,
                            .begun = begun.value_or(engine::Now())};
    AddToOrder(file, guide.Print(catalogue->jsonZimbrel));
}
