#include "engine/pictures/gpu/Device.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/gpu/Driver.h"

#include <fcntl.h>
#include <filament/Camera.h>
#include <filament/IndexBuffer.h>
#include <filament/Material.h>
#include <filament/RenderTarget.h>
#include <filament/RenderableManager.h>
#include <filament/Renderer.h>
#include <filament/Scene.h>
#include <filament/Texture.h>
#include <filament/TransformManager.h>
#include <filament/VertexBuffer.h>
#include <filament/View.h>
#include <filament/Viewport.h>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>
#include <utils/EntityManager.h>

namespace utils {

/// Takes the place of the library's own, which ties its drawing thread to the machine's last core: there it would wait
/// for whatever else runs on that one, while others are idle.
struct JobSystem {
    static void setThreadAffinityById(std::size_t core) noexcept;
};
void JobSystem::setThreadAffinityById(std::size_t) noexcept {}

/// Likewise: the library's own lies in /tmp, and ends the program where that is full.
int ashmem_create_region(const char* name, std::size_t size) {
    const int file = memfd_create(name, MFD_CLOEXEC);
    return file >= 0 && ftruncate(file, off_t(size)) == 0 ? file : -1;
}

}  // namespace utils

namespace engine {
namespace {

#include "materials/All.inc"  // made by the build: compiledMaterials

/// While it lasts, what is printed to the standard output goes nowhere. The log has the other stream.
class Hush {
public:
    Hush() {
        std::fflush(stdout);
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        if (saved >= 0) dup2(nowhere, STDOUT_FILENO);
        close(nowhere);
    }
    Hush(const Hush&) = delete;
    ~Hush() {
        std::fflush(stdout);
        dup2(saved, STDOUT_FILENO);
        close(saved);
    }

private:
    const int saved = fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, 0);
};

filament::Engine* StartEngine() {
    const Hush hush;  // the library introduces itself, and has no switch for that
    // The software driver takes and frees memory for every thousand triangles. Handed back to the system each time, it
    // costs a quarter of a frame.
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_MMAP_THRESHOLD, 16 << 20);
    filament::Engine* engine = nullptr;
    if (!OnGoodDriver([&] { engine = filament::Engine::create(filament::Engine::Backend::OPENGL); }) || !engine)
        throw NoDisplay(
            "Nothing can be drawn: neither the graphics card's driver nor the software driver has OpenGL 4.1.");
    return engine;
}

filament::Viewport ViewportOf(const Area& area) {
    return {area.left, area.bottom, std::uint32_t(area.width), std::uint32_t(area.height)};
}

void TakeAlphaOut(Picture& picture) {
    const auto rgba = picture.Rgba();
    for (std::size_t i = 0; i < rgba.size(); i += 4) {
        const int alpha = rgba[i + 3];
        if (alpha == 0 || alpha == 255) continue;
        for (std::size_t channel = i; channel < i + 3; ++channel)
            rgba[channel] = std::uint8_t(std::min(255, (rgba[channel] * 255 + alpha / 2) / alpha));
    }
}

}  // namespace

HeldEntity::HeldEntity(filament::Engine& engine) : engine(&engine), entity(utils::EntityManager::get().create()) {}

HeldEntity& HeldEntity::operator=(HeldEntity other) noexcept {
    std::swap(engine, other.engine);
    std::swap(entity, other.entity);
    return *this;
}

HeldEntity::~HeldEntity() {
    if (!entity) return;
    engine->destroy(entity);
    utils::EntityManager::get().destroy(entity);
}

Device::Device(void* nativeWindow) : engine(StartEngine()), isOffScreen(!nativeWindow), eye(*engine) {
    renderer = Hold(engine->createRenderer());
    spare = Hold(engine->createSwapChain(1u, 1u));
    if (nativeWindow) window = Hold(engine->createSwapChain(nativeWindow));
    camera = engine->createCamera(eye.Get());
    view = Hold(engine->createView());
    view->setCamera(camera);
    view->setPostProcessingEnabled(false);
    view->setShadowingEnabled(false);
    view->setScreenSpaceRefractionEnabled(false);
    MakeQuad();
}

Device::~Device() { Finish(); }

void Device::MakeQuad() {
    using filament::VertexBuffer, filament::IndexBuffer;
    quadCorners = Hold(VertexBuffer::Builder()
                           .vertexCount(4)
                           .bufferCount(1)
                           .attribute(filament::POSITION, 0, VertexBuffer::AttributeType::FLOAT2)
                           .attribute(filament::UV0, 0, VertexBuffer::AttributeType::FLOAT2)
                           .build(*engine));
    quadCorners->setBufferAt(
        *engine, 0, HandOver<VertexBuffer::BufferDescriptor>(std::vector<glm::vec2>{{0, 0}, {1, 0}, {0, 1}, {1, 1}}));
    quadTriangles = Hold(IndexBuffer::Builder().indexCount(6).bufferType(IndexBuffer::IndexType::UINT).build(*engine));
    quadTriangles->setBuffer(*engine,
                             HandOver<IndexBuffer::BufferDescriptor>(std::vector<std::uint32_t>{0, 1, 2, 2, 1, 3}));
    quad = HeldEntity(*engine);
    filament::RenderableManager::Builder(1)
        .geometry(0, filament::RenderableManager::PrimitiveType::TRIANGLES, quadCorners.get(), quadTriangles.get())
        .culling(false)
        .receiveShadows(false)
        .build(*engine, quad.Get());
    quadScene = Hold(engine->createScene());
    quadScene->addEntity(quad.Get());
}

filament::Material& Device::MaterialNamed(std::string_view name) {
    auto known = materials.find(name);
    if (known == materials.end()) {
        const auto* compiled =
            std::ranges::find(compiledMaterials, name, &std::pair<std::string_view, ByteView>::first);
        if (compiled == std::end(compiledMaterials))
            throw std::invalid_argument(fmt::format("there is no material {}", name));
        const ByteView package = compiled->second;
        known = materials
                    .emplace(name,
                             Hold(filament::Material::Builder().package(package.data(), package.size()).build(*engine)))
                    .first;
    }
    return *known->second;
}

Held<filament::MaterialInstance> Device::InstanceOf(std::string_view material) {
    return Hold(MaterialNamed(material).createInstance());
}

void Device::Fit(Target& target, int width, int height, Target::Layers layers) {
    using filament::Texture, filament::RenderTarget;
    if (target.frame && target.width == width && target.height == height) return;
    const auto make = [&](Texture::InternalFormat format, Texture::Usage usage) {
        return Hold(Texture::Builder()
                        .width(std::uint32_t(width))
                        .height(std::uint32_t(height))
                        .format(format)
                        .usage(usage | Texture::Usage::SAMPLEABLE)
                        .build(*engine));
    };
    target.frame.reset();
    target.width = width;
    target.height = height;
    // The library wants colour even where only depths are of use.
    target.color = make(layers == Target::OnlyDepth ? Texture::InternalFormat::R8 : Texture::InternalFormat::RGBA8,
                        Texture::Usage::COLOR_ATTACHMENT);
    target.depth = layers == Target::OnlyColor
                       ? nullptr
                       : make(Texture::InternalFormat::DEPTH32F, Texture::Usage::DEPTH_ATTACHMENT);
    target.frame = Hold(RenderTarget::Builder()
                            .texture(RenderTarget::COLOR, target.color.get())
                            .texture(RenderTarget::DEPTH, target.depth.get())
                            .build(*engine));
}

void Device::Draw(filament::Scene& scene, const Lens& lens, const Target& target, const Area& area,
                  std::optional<Color> ground) {
    using Projection = filament::Camera::Projection;
    const float scale = lens.isOrthographic ? 1 : lens.near;
    const glm::vec2 low = lens.low * scale, high = lens.high * scale;
    camera->setProjection(lens.isOrthographic ? Projection::ORTHO : Projection::PERSPECTIVE, low.x, high.x, low.y,
                          high.y, lens.near, lens.far);
    // The library's cameras look down their -z. Turning that axis round is all it takes to draw a left-handed world.
    glm::mat4 pose(glm::mat3(lens.axes[0], lens.axes[1], -lens.axes[2]));
    pose[3] = glm::vec4(lens.eye, 1);
    camera->setModelMatrix(ToGpu(pose));
    view->setFrontFaceWindingInverted(true);
    view->setScene(&scene);
    view->setRenderTarget(target.frame.get());
    view->setViewport(ViewportOf(area));
    renderer->setClearOptions(
        {.clearColor = ToGpu(ground.value_or(Color())), .clear = bool(ground), .discard = bool(ground)});
    renderer->renderStandaloneView(view.get());
    view->setScene(nullptr);
    view->setRenderTarget(nullptr);
}

void Device::Cover(const Target& target, const Area& area, filament::MaterialInstance& material) {
    Cover(target, glm::vec2(area.left, area.bottom), glm::vec2(area.width, 0), glm::vec2(0, area.height), material);
}

void Device::Cover(const Target& target, const glm::vec2& corner, const glm::vec2& u, const glm::vec2& v,
                   filament::MaterialInstance& material) {
    auto& places = engine->getTransformManager();
    places.setTransform(places.getInstance(quad.Get()),
                        ToGpu(glm::mat4({u, 0, 0}, {v, 0, 0}, {0, 0, 1, 0}, {corner, 0, 1})));
    auto& renderables = engine->getRenderableManager();
    renderables.setMaterialInstanceAt(renderables.getInstance(quad.Get()), 0, &material);
    const Lens flat{.isOrthographic = true, .low = {0, 0}, .high = {target.width, target.height}, .near = -1, .far = 1};
    Draw(*quadScene, flat, target, target.Whole(), std::nullopt);
}

void Device::Finish() { engine->flushAndWait(); }

void Device::CountWork(std::size_t things) {
    constexpr std::size_t most = 1000;  // a seventh of what has made it crash
    workSinceWait += things;
    if (workSinceWait < most) return;
    workSinceWait = 0;
    Finish();
}

void Device::BeginFrame(filament::SwapChain& chain) {
    while (!renderer->beginFrame(&chain)) Finish();
}

Picture Device::ReadBack(int width, int height,
                         const std::function<void(filament::backend::PixelBufferDescriptor&&)>& ask) {
    using filament::Texture;
    Picture picture(width, height);
    bool hasArrived = false;
    const auto arrive = [](void*, std::size_t, void* flag) { *static_cast<bool*>(flag) = true; };
    ask({picture.Rgba().data(), picture.Rgba().size(), Texture::Format::RGBA, Texture::Type::UBYTE, arrive,
         &hasArrived});
    // The pixels are handed over only in the course of later frames.
    Finish();
    while (!hasArrived) {
        BeginFrame(*spare);
        renderer->endFrame();
        Finish();
    }
    return picture;
}

Picture Device::Read(const Target& target) {
    Picture picture = ReadBack(target.width, target.height, [&](auto&& buffer) {
        BeginFrame(*spare);
        renderer->readPixels(target.frame.get(), 0, 0, std::uint32_t(target.width), std::uint32_t(target.height),
                             std::move(buffer));
        renderer->endFrame();
    });
    TakeAlphaOut(picture);
    return picture;
}

Picture Device::Present(filament::View& shown, const std::optional<Color>& ground, int width, int height, bool isRead) {
    const glm::ivec2 size(width, height);
    if (isOffScreen && std::exchange(offScreenSize, size) != size)
        window = Hold(engine->createSwapChain(std::uint32_t(width), std::uint32_t(height)));
    renderer->setClearOptions(
        {.clearColor = ToGpu(ground.value_or(Color())), .clear = bool(ground), .discard = bool(ground)});
    BeginFrame(*window);
    renderer->render(&shown);
    if (!isRead) {
        renderer->endFrame();
        Finish();
        return {};
    }
    Picture picture = ReadBack(width, height, [&](auto&& buffer) {
        renderer->readPixels(0, 0, std::uint32_t(width), std::uint32_t(height), std::move(buffer));
        renderer->endFrame();
    });
    for (std::size_t alpha = 3; alpha < picture.Rgba().size(); alpha += 4) picture.Rgba()[alpha] = 255;
    return picture;
}

}  // namespace engine
