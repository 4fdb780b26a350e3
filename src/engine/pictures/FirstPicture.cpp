#include "engine/pictures/FirstPicture.h"

#include "engine/pictures/gpu/Workshop.h"

namespace engine {

bool PrepareFirstPicture() { return !Workshop::Get() || Workshop::Get()->PrepareUnseen(); }

}  // namespace engine
