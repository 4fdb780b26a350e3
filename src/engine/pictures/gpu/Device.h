/// The drawing library, with owners for its objects and the few ways in which the engine draws with it.
#pragma once
#include "engine/pictures/Picture.h"
#include "engine/pictures/gpu/Shot.h"

#include <backend/PixelBufferDescriptor.h>
#include <filament/Engine.h>
#include <filament/MaterialInstance.h>
#include <filament/TextureSampler.h>
#include <math/mat4.h>
#include <utils/Entity.h>

#include <map>

namespace engine {

struct GiveBack {
    filament::Engine* to = nullptr;
    void operator()(const auto* object) const { to->destroy(object); }
};
template <class T> using Held = std::unique_ptr<T, GiveBack>;

/// Owns an entity and all that the library has attached to it. It must go before the buffers and materials that it
/// draws with.
class HeldEntity {
public:
    HeldEntity() = default;
    explicit HeldEntity(filament::Engine& engine);
    HeldEntity(HeldEntity&& other) noexcept : engine(other.engine), entity(std::exchange(other.entity, {})) {}
    HeldEntity& operator=(HeldEntity other) noexcept;
    ~HeldEntity();

    utils::Entity Get() const { return entity; }

private:
    filament::Engine* engine = nullptr;
    utils::Entity entity;
};

/// Something to draw into. Its bottom row comes first, and alpha is multiplied in.
struct Target {
    enum Layers { OnlyColor, ColorAndDepth, OnlyDepth };

    int width = 0, height = 0;
    Held<filament::Texture> color, depth;
    Held<filament::RenderTarget> frame;

    Area Whole() const { return {0, 0, width, height}; }
    glm::vec2 Size() const { return {width, height}; }
};

inline filament::math::float2 ToGpu(const glm::vec2& v) { return {v.x, v.y}; }
inline filament::math::float3 ToGpu(const glm::vec3& v) { return {v.x, v.y, v.z}; }
inline filament::math::float4 ToGpu(const glm::vec4& v) { return {v.x, v.y, v.z, v.w}; }
inline filament::math::float4 ToGpu(const Color& c) { return {c.r, c.g, c.b, c.a}; }
inline filament::math::mat3f ToGpu(const glm::mat3& m) {
    return filament::math::mat3f(ToGpu(m[0]), ToGpu(m[1]), ToGpu(m[2]));
}
inline filament::math::mat4f ToGpu(const glm::mat4& m) {
    return filament::math::mat4f(ToGpu(m[0]), ToGpu(m[1]), ToGpu(m[2]), ToGpu(m[3]));
}

/// Hands bytes to the library, which frees their owner when it has read them. `more` is what else the kind of buffer
/// needs.
template <class Buffer, class Owner> Buffer HandOverBytes(std::span<const std::byte> bytes, Owner owner, auto... more) {
    const auto free = [](void*, std::size_t, void* kept) { std::default_delete<Owner>()(static_cast<Owner*>(kept)); };
    return Buffer(bytes.data(), bytes.size(), more..., free, std::make_unique<Owner>(std::move(owner)).release());
}
template <class Buffer, class T> Buffer HandOver(std::vector<T> items, auto... more) {
    const auto bytes = std::as_bytes(std::span(items));
    return HandOverBytes<Buffer>(bytes, std::move(items), more...);
}

inline const filament::TextureSampler smoothSampler(filament::TextureSampler::MagFilter::LINEAR);

class Device {
public:
    /// Throws NoDisplay.
    explicit Device(void* nativeWindow);
    ~Device();

    filament::Engine& Engine() { return *engine; }
    template <class T> Held<T> Hold(T* object) { return Held<T>(object, {engine.get()}); }
    filament::Material& MaterialNamed(std::string_view name);
    Held<filament::MaterialInstance> InstanceOf(std::string_view material);
    /// Leaves it as it is where it has this size already.
    void Fit(Target& target, int width, int height, Target::Layers layers);

    /// Without a `ground` it draws over what is there; with one it clears the whole target first.
    void Draw(filament::Scene& scene, const Lens& lens, const Target& target, const Area& area,
              std::optional<Color> ground);
    /// Covers an area with a material, its UV from 0, 0 at the bottom left to 1, 1.
    void Cover(const Target& target, const Area& area, filament::MaterialInstance& material);
    /// Covers any quad, given in pixels.
    void Cover(const Target& target, const glm::vec2& corner, const glm::vec2& u, const glm::vec2& v,
               filament::MaterialInstance& material);
    void Finish();  ///< waits until all is drawn
    /// For whoever makes or drops many things at once: what the library has yet to do must not outgrow its queue, or it
    /// crashes.
    void CountWork(std::size_t things);
    Picture Read(const Target& target);

    /// Draws a view on the window, whose size is given. With `isRead` it hands back the picture.
    Picture Present(filament::View& shown, const std::optional<Color>& ground, int width, int height, bool isRead);

private:
    struct Shutdown {
        void operator()(filament::Engine* stopped) const { filament::Engine::destroy(stopped); }
    };
    void MakeQuad();
    void BeginFrame(filament::SwapChain& chain);
    /// `ask` orders the pixels into the buffer.
    Picture ReadBack(int width, int height, const std::function<void(filament::backend::PixelBufferDescriptor&&)>& ask);

    std::unique_ptr<filament::Engine, Shutdown> engine;
    std::map<std::string, Held<filament::Material>, std::less<>> materials;
    Held<filament::Renderer> renderer;
    Held<filament::SwapChain> window, spare;  ///< empty frames go to the spare one
    std::size_t workSinceWait = 0;
    bool isOffScreen;
    glm::ivec2 offScreenSize{0};
    HeldEntity eye;
    filament::Camera* camera = nullptr;
    Held<filament::View> view;
    Held<filament::VertexBuffer> quadCorners;
    Held<filament::IndexBuffer> quadTriangles;
    Held<filament::Scene> quadScene;
    HeldEntity quad;
};

}  // namespace engine
