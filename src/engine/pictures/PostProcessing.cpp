/*
 * Sets up the static `Known` objects of the profile and its component.
 */
#include "engine/pictures/PostProcessing.h"

namespace engine {

static const KnownAsset<PostProcessingProfile> knownProfile;
static const Known<PostProcessing> known;

}  // namespace engine
