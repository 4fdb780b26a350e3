#include "engine/pictures/gpu/TextureStore.h"

#include "engine/pictures/light/Daylight.h"

#include <filament/Texture.h>

#include <bit>

namespace engine {
namespace {

void MultiplyAlphaIn(Picture& picture) {
    const auto rgba = picture.Rgba();
    for (std::size_t i = 0; i < rgba.size(); i += 4) {
        const int alpha = rgba[i + 3];
        if (alpha == 255) continue;
        for (std::size_t channel = i; channel < i + 3; ++channel)
            rgba[channel] = std::uint8_t((rgba[channel] * alpha + 127) / 255);
    }
}

}  // namespace

TextureStore::TextureStore(Device& device)
    : device(device),
      white(std::make_shared<Uploaded>(Upload(Picture(1, 1, {1, 1, 1, 1})))),
      grey(std::make_shared<Uploaded>(Upload(Picture(1, 1, {0.5f, 0.5f, 0.5f, 1})))) {}

Uploaded TextureStore::Upload(Picture picture) {
    using filament::Texture;
    if (picture.IsEmpty()) picture = Picture(1, 1);
    if (std::max(picture.Width(), picture.Height()) > longestDrawn) picture = picture.Fitted(longestDrawn);
    const auto width = std::uint32_t(picture.Width()), height = std::uint32_t(picture.Height());
    const auto levels = std::uint8_t(std::bit_width(std::max(width, height)));
    auto texture = device.Hold(Texture::Builder()
                                   .width(width)
                                   .height(height)
                                   .levels(levels)
                                   .format(Texture::InternalFormat::RGBA8)
                                   .build(device.Engine()));
    const glm::vec3 mean = MeanOf(picture);
    MultiplyAlphaIn(picture);
    const auto rgba = picture.Rgba();  // they stay where they are when the picture moves
    texture->setImage(device.Engine(), 0,
                      HandOverBytes<Texture::PixelBufferDescriptor>(std::as_bytes(rgba), std::move(picture),
                                                                    Texture::Format::RGBA, Texture::Type::UBYTE));
    if (levels > 1) texture->generateMipmaps(device.Engine());
    return {std::move(texture), mean};
}

std::shared_ptr<const Uploaded> TextureStore::Of(const Shared<Texture>& texture) {
    return Of(texture, Has(*texture) ? Picture() : texture->Pixels(longestDrawn));
}

std::shared_ptr<const Uploaded> TextureStore::Of(const Shared<Texture>& texture, Picture pixels) {
    Entry& entry = entries[texture->Version()];
    if (!entry.uploaded) entry.uploaded = std::make_shared<Uploaded>(Upload(std::move(pixels)));
    if (std::ranges::none_of(entry.users, [&](const auto& user) { return user.lock() == texture; }))
        entry.users.push_back(texture);
    return entry.uploaded;
}

void TextureStore::Sweep() {
    for (auto entry = entries.begin(); entry != entries.end();) {
        std::erase_if(entry->second.users,
                      [&](const auto& user) { return user.expired() || user.lock()->Version() != entry->first; });
        if (!entry->second.users.empty()) {
            ++entry;
            continue;
        }
        Retire(std::move(entry->second.uploaded));
        entry = entries.erase(entry);
    }
    going = std::exchange(retired, {});
}

}  // namespace engine
