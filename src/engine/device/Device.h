/// The machine that the program runs on, and its folders there.
#pragma once
#include "engine/base/Files.h"

#include <optional>

namespace engine::device {

/// Where the program keeps the user's data: $ZIMBREL_DATA, else zimbrel in the user's data folder.
Path DataFolder();
/// Another one from now on; none brings the usual one back.
void SetDataFolder(const Path& folder);
/// Nobody else on this machine may look into it: customers' pictures and addresses are there. Makes it where it is
/// missing.
void MakeDataFolderPrivate();
/// For what is slow to make and can be made again: $ZIMBREL_CACHE, else zimbrel in the user's cache folder.
Path CacheFolder();
/// Where this program and its fellows lie.
Path ProgramFolder();
/// What comes with the program, beside that folder: fonts, the built-in pack, the sample content.
Path ShareFolder();

std::string Platform();  ///< "Linux"
std::string Version();   ///< of the application, as in "1.0.0"
std::string Name();      ///< of the machine
int ProcessId();

/// Whether the machine has any network beside its own loopback. It says nothing of a server.
bool IsOnline();
/// From now on IsOnline says this; none brings the truth back.
void PretendOnline(std::optional<bool> isOnline);

/// Puts a picture file into an album of the user's pictures ($ZIMBREL_PICTURES, else the desktop's folder for them),
/// as SaveAsNew does.
Path SaveToGallery(ByteView picture, std::string_view album, std::string_view name);
/// Writes a file among the user's own, and says where: a name that is taken gets a number. When it returns the disk has
/// it, and a stick may be pulled out; so call it in the background. Throws where it cannot.
Path SaveAsNew(const Path& wanted, ByteView content);

}  // namespace engine::device
