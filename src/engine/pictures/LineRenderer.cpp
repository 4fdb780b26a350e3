#include "engine/pictures/LineRenderer.h"

namespace engine {

static const Known<LineRenderer> known;

}  // namespace engine
