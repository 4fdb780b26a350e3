/// The machine that the program runs on, and its folders there.
#pragma once
#include "engine/base/Files.h"

namespace engine::device {

/// Where the program keeps the user's data: $ZIMBREL_DATA, else zimbrel in the user's data folder.
Path DataFolder();
/// Another one from now on; none brings the usual one back.
void SetDataFolder(const Path& folder);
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

}  // namespace engine::device
