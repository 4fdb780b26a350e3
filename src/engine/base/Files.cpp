#include "engine/base/Files.h"

#include "engine/base/Log.h"
#include "engine/base/Strings.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <random>

namespace engine::files {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view reserved = ".@";  ///< begins the names that this file gives
constexpr std::string_view namesake = ".@file";

[[noreturn]] void Fail(std::string_view what, const Path& path, int error = errno) {
    throw std::system_error(error, std::generic_category(), fmt::format("cannot {} {}", what, path.string()));
}

Path FolderOf(const Path& file) { return file.has_parent_path() ? file.parent_path() : "."; }

Path DraftBeside(const Path& path) {
    static const auto program = std::random_device()();
    static std::atomic<unsigned> count = 0;
    return FolderOf(path) / fmt::format("{}draft-{:x}-{}-{}", reserved, program, getpid(), count++);
}

/// Puts a folder in the place of a file, and the file inside it. Readers find the file at every moment.
void TurnIntoFolder(const Path& file) {
    const Path draft = DraftBeside(file);
    const Finally tidy{[&] { fs::remove_all(draft); }};
    fs::create_directory(draft);
    const bool isTurned = link(file.c_str(), (draft / namesake).c_str()) == 0 &&
                          renameat2(AT_FDCWD, draft.c_str(), AT_FDCWD, file.c_str(), RENAME_EXCHANGE) == 0;
    if (!isTurned && !FolderExists(file)) Fail("make the folder", file);
    if (!isTurned || !FolderExists(draft)) return;
    // Another writer was quicker, and it is their folder that was taken away.
    renameat2(AT_FDCWD, draft.c_str(), AT_FDCWD, file.c_str(), RENAME_EXCHANGE);
}

template <class Data> Data ReadAll(const Path& file) {
    const int handle = open(OnDisk(file).c_str(), O_RDONLY | O_CLOEXEC);
    if (handle < 0) Fail("read", file);
    const Finally end{[&] { close(handle); }};
    struct stat status{};
    if (fstat(handle, &status) != 0) Fail("read", file);
    Data data(std::size_t(status.st_size) + 1, 0);  // one more, so that the end is seen without growing
    for (std::size_t filled = 0;;) {
        if (filled == data.size()) data.resize(2 * filled + 4096);
        const auto count = read(handle, data.data() + filled, data.size() - filled);
        if (count < 0 && errno != EINTR) Fail("read", file);
        if (count > 0) filled += count;
        if (count != 0) continue;
        data.resize(filled);
        return data;
    }
}

}  // namespace

bool IsSafeKey(std::string_view key) {
    if (std::ranges::any_of(key, [](unsigned char c) { return c < ' ' || c == '\\'; })) return false;
    return std::ranges::none_of(Split(key, "/"), [](const std::string& part) {
        return part.empty() || part == "." || part == ".." || part.starts_with(reserved);
    });
}

Path Below(const Path& folder, std::string_view key) {
    if (!IsSafeKey(key)) throw std::invalid_argument(fmt::format("{:?} cannot be the name of a file", key));
    return folder / key;
}

Path OnDisk(const Path& file) { return FolderExists(file) ? file / namesake : file; }

bool Exists(const Path& file) {
    std::error_code absent;
    return fs::is_regular_file(OnDisk(file), absent);
}

bool FolderExists(const Path& folder) {
    std::error_code absent;
    return fs::is_directory(folder, absent);
}

std::int64_t Length(const Path& file) { return std::int64_t(fs::file_size(OnDisk(file))); }
Bytes Read(const Path& file) { return ReadAll<Bytes>(file); }
std::string ReadText(const Path& file) { return ReadAll<std::string>(file); }

void Write(const Path& file, ByteView bytes, WriteOptions options) {
    Writer writer(file, options);
    writer.Append(bytes);
    writer.Commit();
}

void Settle(const Path& path) {
    const int handle = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (handle < 0) Fail("read", path);
    const Finally end{[&] { close(handle); }};
    if (fsync(handle) != 0 && errno != EINVAL) Fail("write", path);  // a folder that is another computer's may say that
}

Writer::Writer(Path path, WriteOptions options) : file(std::move(path)), options(options) {
    MakeFolder(FolderOf(file));
    const mode_t rights = options.ownerOnly ? 0600 : 0666;
    handle = open(FolderOf(file).c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, rights);
    if (handle >= 0) return;
    draft = DraftBeside(file);  // this file system has no files without a name
    handle = open(draft.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, rights);
    if (handle < 0) Fail("write", file);
}

Writer::~Writer() {
    close(handle);
    if (!draft.empty()) unlink(draft.c_str());
}

void Writer::Append(ByteView bytes) {
    while (!bytes.empty()) {
        const auto count = write(handle, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("write", file);
        length += count;
        bytes = bytes.subspan(count);
    }
}

void Writer::Commit() {
    if (options.durable && fdatasync(handle) != 0) Fail("write", file);
    if (draft.empty()) {
        draft = DraftBeside(file);
        const std::string nameless = fmt::format("/proc/self/fd/{}", handle);
        if (linkat(AT_FDCWD, nameless.c_str(), AT_FDCWD, draft.c_str(), AT_SYMLINK_FOLLOW) != 0) Fail("write", file);
    }
    if (rename(draft.c_str(), file.c_str()) != 0 &&
        (errno != EISDIR || rename(draft.c_str(), (file / namesake).c_str()) != 0))
        Fail("write", file);
    draft.clear();
}

void MakeFolder(const Path& folder) {
    if (folder.empty() || FolderExists(folder)) return;
    MakeFolder(folder.parent_path());
    if (mkdir(folder.c_str(), 0777) == 0) return;
    if (errno != EEXIST) Fail("make the folder", folder);
    if (!FolderExists(folder)) TurnIntoFolder(folder);
}

bool Remove(const Path& file) {
    if (unlink(OnDisk(file).c_str()) == 0) return true;
    if (errno != ENOENT && errno != ENOTDIR) Fail("remove", file);
    return false;
}

void RemoveFolder(const Path& folder) {
    if (!FolderExists(folder)) return;
    if (fs::is_symlink(folder) || !Exists(folder)) return void(fs::remove_all(folder));
    for (const Path& entry : std::vector<Path>(fs::directory_iterator(folder), {}))
        if (entry.filename() != namesake) fs::remove_all(entry);
}

List<std::string> ListBelow(const Path& folder) {
    List<std::string> keys;
    if (!FolderExists(folder)) return keys;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const Path below = entry.path().lexically_relative(folder);
        const std::string key = below.filename() == namesake ? below.parent_path() : below;
        if (IsSafeKey(key)) keys.push_back(key);
    }
    std::ranges::sort(keys);
    return keys;
}

}  // namespace engine::files
