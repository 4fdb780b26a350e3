#include "engine/pictures/gpu/Gpu.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/gpu/Driver.h"
#include "engine/pictures/gpu/Workshop.h"

namespace engine {
namespace {

std::unique_ptr<Gpu> open;

}  // namespace

Gpu* Gpu::Get() { return open.get(); }

void Gpu::Open(void* nativeWindow) {
    auto gpu = std::make_unique<Gpu>();
    gpu->workshop = std::make_shared<Workshop>(nativeWindow);
    open = std::move(gpu);
}

void Gpu::Close() {
    if (!open) return;
    open->closing();
    open.reset();
}

filament::Engine& Gpu::Engine() { return workshop->device.Engine(); }

filament::Material& Gpu::MaterialNamed(std::string_view name) { return workshop->device.MaterialNamed(name); }

const RenderTexture* Gpu::Screen() { return workshop->Screen(); }

std::optional<Area> Gpu::ScreenChangeSince(std::uint64_t version) const { return workshop->ScreenChangeSince(version); }

bool Gpu::IsAtRest() { return workshop->IsAtRest(); }

void Gpu::ComeToRest() { workshop->ComeToRest(); }

void Gpu::Refresh(const Texture& texture) {
    if (const auto* drawn = dynamic_cast<const RenderTexture*>(&texture)) workshop->Refresh(*drawn);
}

filament::Texture& Gpu::TextureOf(const Shared<Texture>& texture) {
    if (const auto* drawn = dynamic_cast<const RenderTexture*>(&*texture)) return TextureOf(*drawn);
    return *workshop->textures.Of(texture)->texture;
}

filament::Texture& Gpu::TextureOf(const RenderTexture& texture) { return *workshop->SurfaceOf(texture).target.color; }

bool Gpu::IsUploaded(const Texture& texture) const {
    return dynamic_cast<const RenderTexture*>(&texture) || workshop->textures.Has(texture);
}

void Gpu::Present(filament::View& view, const std::optional<Color>& ground) {
    workshop->device.Present(view, ground, display.WindowWidth(), display.WindowHeight(), false);
    workshop->textures.Sweep();
}

Picture Gpu::PresentAndRead(filament::View& view, const std::optional<Color>& ground) {
    Picture picture = workshop->device.Present(view, ground, display.WindowWidth(), display.WindowHeight(), true);
    workshop->textures.Sweep();
    return picture;
}

bool Gpu::KeepsPicture() { return DriverKeepsPicture(); }

void Gpu::Add(SceneDrawing& drawing) {
    Remove(drawing);
    Workshop::Drawings().push_back(&drawing);
}

void Gpu::Remove(SceneDrawing& drawing) { std::erase(Workshop::Drawings(), &drawing); }

}  // namespace engine
