#include "engine/pictures/Texture.h"

#include "engine/pictures/gpu/Fingerprint.h"

namespace engine {
namespace {

const KnownAsset<Texture> knownTexture;
const KnownAsset<Sprite> knownSprite;

std::uint64_t PrintOf(ByteView bytes) { return std::hash<std::string_view>()(AsText(bytes)); }

}  // namespace

bool Texture::SetFile(Bytes bytes) {
    const auto decoded = Picture::Decode(bytes);
    if (!decoded) return false;
    size = {decoded->Width(), decoded->Height()};
    file = std::move(bytes);
    pixels = {};
    version = PrintOf(file);
    return true;
}

void Texture::SetPixels(Picture picture) {
    size = {picture.Width(), picture.Height()};
    file = {};
    pixels = std::move(picture);
    version = Fingerprint(PrintOf(pixels.Rgba()), size);
}

Picture Texture::Pixels(int longest) const {
    if (file.empty()) return pixels;
    if (auto decoded = Picture::Decode(file, longest)) return std::move(*decoded);
    LogError("The picture \"{}\" cannot be decoded.", name);
    return Picture(1, 1, {0.8f, 0.8f, 0.8f, 1});
}

Bytes Texture::SavePayload() const {
    if (file.empty() && pixels.IsEmpty()) return {};
    ByteWriter writer;
    writer.Write(size);
    writer.WriteList(file.empty() ? pixels.ToPng() : file);
    return std::move(writer.bytes);
}

void Texture::LoadPayload(ByteView payload) {
    if (payload.empty()) return;
    ByteReader reader(payload);
    const auto read = reader.Read<decltype(size)>();
    if (std::min(read.width, read.height) < 1 || std::max(read.width, read.height) > Picture::longestSide)
        throw std::invalid_argument("the picture has an impossible size");
    file = reader.ReadList<std::uint8_t>();
    size = read;
    pixels = {};
    version = PrintOf(file);
}

Shared<Sprite> Sprite::FromFile(Bytes bytes) {
    auto sprite = std::make_shared<Sprite>();
    return sprite->SetFile(std::move(bytes)) ? sprite : nullptr;
}

Shared<Sprite> Sprite::FromPixels(Picture picture) {
    auto sprite = std::make_shared<Sprite>();
    sprite->SetPixels(std::move(picture));
    return sprite;
}

}  // namespace engine
