/*
 * Reads and frees what the Workshop has drawn for a texture. The texture holds its surface only
 * weakly, so each method copes with one that is gone.
 */
#include "engine/pictures/RenderTexture.h"

#include "engine/pictures/gpu/Workshop.h"

namespace engine {

static const KnownAsset<RenderTexture> known;

RenderTexture::~RenderTexture() { Release(); }

Picture RenderTexture::Pixels(int) const {
    if (Workshop* workshop = Workshop::Get())
        if (auto drawn = workshop->Read(*this)) return std::move(*drawn);
    return Picture(std::clamp(width, 1, longestSide), std::clamp(height, 1, longestSide), {0, 0, 0, 1});
}

std::uint64_t RenderTexture::Version() const {
    const auto drawn = surface.lock();
    return drawn ? drawn->version : 0;
}

void RenderTexture::Release() {
    // Emptying the pointer first makes a second call do nothing. The Workshop may already be gone
    // when the destructor gets here.
    const auto drawn = std::exchange(surface, {}).lock();
    if (drawn && Workshop::Get()) Workshop::Get()->Release(drawn);
}

}  // namespace engine
