/// Files. Each is written whole or not at all, whenever the program is killed, and several programs may write the same
/// one. Any thread may call. What cannot be done throws std::system_error, which names the file.
///
/// A file `a/b` may stand beside a folder `a/b/`: keys of packs are like that. On the disk it then lies inside the
/// folder, under a name that no key can have.
#pragma once
#include "engine/base/Bytes.h"
#include "engine/base/Collections.h"

#include <filesystem>

namespace engine {

using Path = std::filesystem::path;

namespace files {

/// Whether a name from outside may become a path: no "..", ".", empty or absolute part, no control character.
bool IsSafeKey(std::string_view key);
/// The path of a key below a folder. Throws std::invalid_argument where the key is not safe.
Path Below(const Path& folder, std::string_view key);
/// Where a file really lies: for a library that opens it by itself.
Path OnDisk(const Path& file);

bool Exists(const Path& file);
bool FolderExists(const Path& folder);
std::int64_t Length(const Path& file);
Bytes Read(const Path& file);
std::string ReadText(const Path& file);

struct WriteOptions {
    bool ownerOnly = false;  ///< nobody else may read it
    bool durable = false;    ///< is on the disk before it takes the old one's place: survives a loss of power, slowly
};

/// Makes the folders above it too.
void Write(const Path& file, ByteView bytes, WriteOptions options = {});
inline void Write(const Path& file, std::string_view text, WriteOptions options = {}) {
    Write(file, AsBytes(text), options);
}

/// Waits until a file, or a folder's list of names, is on the disk.
void Settle(const Path& path);

/// Writes a file bit by bit. Nobody sees it before Commit, and without one nothing is left of it.
class Writer {
public:
    explicit Writer(Path file, WriteOptions options = {});
    Writer(const Writer&) = delete;
    ~Writer();

    void Append(ByteView bytes);
    std::int64_t Length() const { return length; }
    void Commit();

private:
    Path file;
    Path draft;  ///< its name on the way; none while it has no name
    WriteOptions options;
    int handle = -1;
    std::int64_t length = 0;
};

/// With those above it.
void MakeFolder(const Path& folder);
/// False where it was not there.
bool Remove(const Path& file);
/// With all below it. A file of the same name stays.
void RemoveFolder(const Path& folder);
/// The files below a folder, at any depth, as sorted keys such as "a/b". None where there is no such folder.
List<std::string> ListBelow(const Path& folder);

}  // namespace files
}  // namespace engine
