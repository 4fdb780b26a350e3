#pragma once
#include "engine/pictures/Texture.h"
#include "engine/pictures/gpu/Device.h"

#include <unordered_map>

namespace engine {

/// A picture in the renderer: with smaller copies for the distance, top row first, alpha multiplied in.
struct Uploaded {
    Held<filament::Texture> texture;
    glm::vec3 mean{1};  ///< of its colours, linear
};

/// Uploads each picture once, and lets it go when no texture shows it any more.
class TextureStore {
public:
    static constexpr int longestDrawn = 8192;  ///< pixels along a side; larger ones are drawn smaller

    explicit TextureStore(Device& device);

    Uploaded Upload(Picture picture);
    std::shared_ptr<const Uploaded> Of(const Shared<Texture>& texture);
    /// For a texture that the caller has decoded.
    std::shared_ptr<const Uploaded> Of(const Shared<Texture>& texture, Picture pixels);
    bool Has(const Texture& texture) const { return entries.contains(texture.Version()); }
    const std::shared_ptr<const Uploaded>& White() const { return white; }
    const std::shared_ptr<const Uploaded>& Grey() const { return grey; }

    /// Keeps something that a list of the canvas may still name, through the next sweep.
    void Retire(std::shared_ptr<const void> old) { retired.push_back(std::move(old)); }
    /// After each frame.
    void Sweep();

private:
    struct Entry {
        std::shared_ptr<const Uploaded> uploaded;
        std::vector<std::weak_ptr<Texture>> users;
    };

    Device& device;
    std::shared_ptr<const Uploaded> white, grey;
    std::unordered_map<std::uint64_t, Entry> entries;  ///< by version
    std::vector<std::shared_ptr<const void>> retired, going;
};

}  // namespace engine
