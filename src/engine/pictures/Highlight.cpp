#include "engine/pictures/Highlight.h"

namespace engine {

static const KnownAsset<HighlightProfile> knownProfile;
static const Known<HighlightEffect> knownEffect;
static const Known<MeshOutline> knownOutline;

void HighlightEffect::LoadProfile(Shared<HighlightProfile> from) {
    if (!from) return;
    profile = std::move(from);
    outlineColor = profile->outlineColor;
    outlineWidth = profile->outlineWidth;
    overlay = profile->overlay;
}

}  // namespace engine
