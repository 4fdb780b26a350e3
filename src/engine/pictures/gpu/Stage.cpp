#include "engine/pictures/gpu/Stage.h"

#include "engine/pictures/gpu/Fingerprint.h"
#include "engine/pictures/gpu/Gpu.h"
#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/traced/Scenery.h"
#include "engine/pictures/traced/TracedPicture.h"

#include <filament/Scene.h>
#include <filament/Texture.h>

namespace engine {
namespace {

using Sampler = filament::TextureSampler;

constexpr float shadowsAroundRoom = 1.0f, tallestTree = 30;  // metres
constexpr float brightestRoom = 0.65f;                       // in the mean, on a studio picture's film
constexpr float brightestOutdoors = 1.7f, floorOfPlans = 0.62f, sunOfPlans = 0.4f;

const Sampler betweenLevels(Sampler::MinFilter::LINEAR_MIPMAP_LINEAR, Sampler::MagFilter::LINEAR);

Sampler Comparing(Sampler::MagFilter filter) {
    Sampler sampler(filter);
    sampler.setCompareMode(Sampler::CompareMode::COMPARE_TO_TEXTURE,
                           Sampler::CompareFunc::GE);  // the nearest depth is 1
    return sampler;
}

/// The sun's view of a box, and of all that could throw a shadow into it.
Lens SunLens(const glm::vec3& toSun, const Extent& box) {
    Lens lens{.eye = (box.low + box.high) / 2.0f, .isOrthographic = true};
    lens.axes = glm::mat3_cast(LookRotation({-toSun.x, -toSun.y, -toSun.z}));
    Extent seen;
    for (int corner = 0; corner < 8; ++corner) seen.Include(lens.Own(box.Corner(corner)));
    lens.low = glm::vec2(seen.low) - shadowsAroundRoom;
    lens.high = glm::vec2(seen.high) + shadowsAroundRoom;
    lens.near = seen.low.z - tallestTree;
    lens.far = seen.high.z + tallestTree;
    return lens;
}

/// From the world to the place in that view, and to its depth: 1 at the near plane, 0 at the far one.
glm::mat4 ToDepths(const Lens& lens) {
    const glm::vec3 origin(lens.low, lens.far), size(lens.high - lens.low, lens.near - lens.far);
    glm::mat4 matrix(1);
    for (int axis = 0; axis < 3; ++axis) matrix[axis] = glm::vec4(glm::transpose(lens.axes)[axis] / size, 0);
    matrix[3] = glm::vec4((lens.Own(glm::vec3(0)) - origin) / size, 1);
    return matrix;
}

}  // namespace

Stage::Stage(Device& device, TextureStore& textures)
    : device(device), textures(textures), plain(device.InstanceOf("plain")) {
    using filament::Texture;
    reflections = device.Hold(Texture::Builder()
                                  .width(Reflections::size)
                                  .height(Reflections::size)
                                  .levels(Reflections::levelCount)
                                  .sampler(Texture::Sampler::SAMPLER_CUBEMAP)
                                  .format(Texture::InternalFormat::RGBA8)
                                  .build(device.Engine()));
    Upload(Reflections::Even(0.2f));
}

void Stage::Update(const Cast& cast) {
    const bool isNewDay = cast.day != order.day;
    const std::uint64_t changesBefore = changes;
    RemoveProps(cast);
    AddProps(cast);
    UpdateProps(cast, isNewDay);

    std::uint64_t drawingsPrint = 0, layersPrint = 0;
    drawings = cast.drawings;
    for (SceneDrawing* drawing : drawings)
        drawingsPrint = Fingerprint(drawingsPrint, drawing->Version(), drawing->Layer());
    for (const auto& [renderer, standing] : props) layersPrint += Fingerprint(renderer, standing.prop->Layer());
    exposure = cast.exposure;
    if (isNewDay) whiteBalance = cast.day.WhiteBalance();
    const std::uint64_t print = Fingerprint(drawingsPrint, layersPrint, exposure,
                                            cast.reflectionPoint.value_or(glm::vec3(0)), cast.hasBrightReflections);
    if (std::exchange(restPrint, print) != print || isNewDay) Change();

    if (changes != changesBefore) {
        OrderLight(cast);
        scenery = nullptr;
    }
    TakeLight();
}

/// First, because the drawing library may have no place for those that come as well.
void Stage::RemoveProps(const Cast& cast) {
    for (auto& [renderer, standing] : props) standing.isStillThere = false;
    for (const MeshRenderer* renderer : cast.renderers)
        if (const auto known = props.find(renderer); known != props.end())
            known->second.isStillThere = HasSomethingToDraw(*renderer);
    std::size_t dropped = 0;
    std::erase_if(props, [&](const auto& entry) {
        if (entry.second.isStillThere) return false;
        dropped += entry.second.prop->MostObjects();
        return true;
    });
    if (dropped == 0) return;
    Change();
    device.CountWork(dropped);
}

/// Shapes are made and pictures decoded on all cores: a room brings dozens of each.
void Stage::AddProps(const Cast& cast) {
    std::vector<const MeshRenderer*> newcomers;
    std::vector<Shared<Texture>> lacking;
    for (const MeshRenderer* renderer : cast.renderers) {
        const Prop* known = PropOf(*renderer);
        if (!HasSomethingToDraw(*renderer) || (known && known->StandsFor(*renderer))) continue;
        const bool mayWait = !known && renderer->lightRole == LightRole::Outdoors && !renderer->castsShadows;
        if (mayWait && !cast.wanted.Has(renderer->Owner().layer)) continue;
        newcomers.push_back(renderer);
        for (const Shared<Texture>& texture : Prop::TexturesOf(*renderer))
            if (!textures.Has(*texture) && std::ranges::count(lacking, texture->Version(), &Texture::Version) == 0)
                lacking.push_back(texture);
    }
    if (newcomers.empty()) return;

    std::vector<Picture> pictures(lacking.size());
    std::vector<std::shared_ptr<const Shape>> shapes(newcomers.size());
    InParallel(pictures.size() + shapes.size(), [&](std::size_t turn) {
        if (turn < pictures.size()) {
            pictures[turn] = lacking[turn]->Pixels(TextureStore::longestDrawn);
            return;
        }
        const MeshRenderer& renderer = *newcomers[turn - pictures.size()];
        shapes[turn - pictures.size()] = ShapeOf(ShapeOrder(renderer, cast.detail.value_or(renderer.lightDetail)));
    });
    for (std::size_t i = 0; i < pictures.size(); ++i) textures.Of(lacking[i], std::move(pictures[i]));
    for (std::size_t i = 0; i < shapes.size(); ++i)
        props.insert_or_assign(newcomers[i], Standing{std::make_unique<Prop>(device, *newcomers[i], shapes[i])});
}

void Stage::UpdateProps(const Cast& cast, bool isNewDay) {
    std::vector<Prop*> unlit;
    for (const MeshRenderer* renderer : cast.renderers) {
        const auto known = props.find(renderer);
        if (known == props.end()) continue;
        Standing& standing = known->second;
        const bool isNew = std::exchange(standing.isNew, false);
        Prop& prop = *standing.prop;
        const Extent wasAt = prop.AsBody().Bounds();
        const bool hasMoved = prop.FollowPlace(*renderer), hasNewLook = prop.FollowLook(*renderer, textures);
        if (hasNewLook || (hasMoved && !standing.isMoving)) {
            Change();
        } else if (hasMoved) {
            StirWithShadow(wasAt);
            StirWithShadow(prop.AsBody().Bounds());
        }
        if (hasMoved || isNew) ++moves;
        standing.isMoving |= hasMoved && !isNew;
        if (isNew || isNewDay || (hasMoved && !prop.NeedsRays())) unlit.push_back(&prop);
    }
    std::vector<std::vector<PointLight>> guesses(unlit.size());
    InParallel(unlit.size(), [&](std::size_t i) { guesses[i] = unlit[i]->GuessedLight(cast.day); });
    for (std::size_t i = 0; i < unlit.size(); ++i) unlit[i]->SetLight(std::move(guesses[i]));
}

void Stage::Change() {
    ++changes;
    stirred.reset();
}

void Stage::Stir(const glm::vec3& point) {
    ++changes;
    if (stirred) stirred->push_back(point);
}

void Stage::StirWithShadow(const Extent& box) {
    constexpr float lowestSun = 0.05f;
    const glm::vec3 upToSun = order.day.toSun / std::max(order.day.toSun.y, lowestSun);
    const float floor = std::min(room.low.y, box.low.y);
    for (const glm::vec3& corner : box.Corners()) {
        Stir(corner);
        Stir(corner - upToSun * (corner.y - floor));
    }
}

std::optional<std::vector<glm::vec3>> Stage::TakeStirred() {
    auto points = std::exchange(stirred, std::vector<glm::vec3>());
    return room.IsEmpty() ? std::nullopt : points;
}

void Stage::OrderLight(const Cast& cast) {
    LightWorker::Order next{.bodies = {}, .day = cast.day, .reflectionPoint = cast.reflectionPoint};
    room = {};
    for (const auto& [renderer, standing] : props) {
        const Body& body = standing.prop->AsBody();
        if (standing.prop->NeedsRays()) next.bodies.push_back(body);
        if (body.isRoom) room.Include(body.Bounds());
    }
    std::ranges::sort(next.bodies, {}, &Body::id);
    if (!next.reflectionPoint && !room.IsEmpty()) next.reflectionPoint = (room.low + room.high) / 2.0f;
    if (!cast.hasBrightReflections) next.brightestReflection = Brightness(cast.day.sky);
    if (next == order) return;
    order = next;
    worker.Set(std::move(next));
}

void Stage::TakeLight() {
    LightWorker::Results results = worker.Take();
    if (results.light.empty() && !results.reflections) return;
    for (const auto& [renderer, standing] : props)
        if (const auto light = results.light.find(standing.prop->AsBody().id); light != results.light.end())
            standing.prop->SetLight(std::move(light->second));
    if (results.reflections) Upload(std::move(*results.reflections));
    if (results.isEverywhere || room.IsEmpty()) return Change();
    for (const Extent& box : results.around)
        for (const glm::vec3& corner : box.Corners()) Stir(glm::clamp(corner, room.low, room.high));
    for (const auto& [renderer, standing] : props)  // by now they are elsewhere
        if (standing.isMoving && results.light.contains(standing.prop->AsBody().id))
            StirWithShadow(standing.prop->AsBody().Bounds());
}

void Stage::WaitForLight(LightWorker::Progress wanted) {
    worker.Reach(wanted);
    TakeLight();
}

void Stage::Upload(Reflections from) {
    using filament::Texture;
    for (std::size_t level = 0; level < from.levels.size(); ++level) {
        const Texture::FaceOffsets faces(from.levels[level].size() / 6);
        auto pixels = HandOver<Texture::PixelBufferDescriptor>(std::move(from.levels[level]), Texture::Format::RGBA,
                                                               Texture::Type::UBYTE);
        reflections->setImage(device.Engine(), level, std::move(pixels), faces);
    }
}

const Prop* Stage::PropOf(const MeshRenderer& renderer) const {
    const auto known = props.find(&renderer);
    return known == props.end() ? nullptr : known->second.prop.get();
}

void Stage::AwaitMoveOf(const GameObject& piece) {
    for (const MeshRenderer* renderer : ShownRenderersBelow(piece))
        if (const auto known = props.find(renderer); known != props.end()) known->second.isMoving = true;
}

/// The drawing library crashes when more is held than it has room for, at once or later. In a very full room only what
/// the present effort draws is held, for which IsRoomForMeshes leaves room.
void Stage::MakeRoomFor(Effort effort) {
    constexpr std::size_t most = 7500;  // textures and the screen have theirs
    std::size_t needed = 0;
    for (const auto& [renderer, standing] : props) needed += standing.prop->MostObjects();
    if (needed <= most) return;
    bool hasDropped = false;
    for (const auto& [renderer, standing] : props) hasDropped |= standing.prop->KeepOnly(effort);
    if (hasDropped) device.Finish();  // or they would still count
}

/// The depths stay good while only cameras move, which is why they are not left to the library. In drafts they also
/// stay good while a piece moves: that has small depths of its own.
bool Stage::DrawShadows(Effort effort) {
    MakeRoomFor(effort);
    const bool hasSun = Brightness(order.day.sun) > 0;
    Extent box = room;
    std::uint64_t print = 0;
    for (auto& [renderer, standing] : props) {
        if (effort != Effort::Draft) standing.isMoving = false;
        if (!standing.isMoving) print += standing.prop->ShadowPrint();
        if (room.IsEmpty() && standing.prop->Role() == LightRole::Furniture)
            box.Include(standing.prop->AsBody().Bounds());
    }
    if (box.IsEmpty()) box.Include(glm::vec3(0));
    print = hasSun ? Fingerprint(print, order.day.toSun, box) : 1;
    const int size = !hasSun ? 4 : effort == Effort::Draft ? 1024 : effort == Effort::Good ? 2048 : 3072;
    SunMap& map = effort == Effort::Draft && fineSun.print != print ? roughSun : fineSun;
    sun = &map;
    sunLens = SunLens(order.day.toSun, box);
    const bool isOutdated = std::exchange(map.print, print) != print || map.depths.width < size;
    if (isOutdated) {
        const auto scene = device.Hold(device.Engine().createScene());
        for (const auto& [renderer, standing] : props)
            if (hasSun && !standing.isMoving && standing.prop->Shadow(effort))
                scene->addEntity(standing.prop->Shadow(effort));
        device.Fit(map.depths, size, size, Target::OnlyDepth);
        device.Draw(*scene, sunLens, map.depths, map.depths.Whole(), Color());
    }
    DrawMovingShadows();
    return isOutdated;
}

void Stage::DrawMovingShadows() {
    constexpr int size = 256;
    constexpr float margin = 0.02f;  // metres
    const auto scene = device.Hold(device.Engine().createScene());
    std::uint64_t print = sun->print;
    Extent seen;
    for (const auto& [renderer, standing] : props) {
        const Prop& prop = *standing.prop;
        if (!standing.isMoving || !prop.Shadow(Effort::Draft)) continue;
        scene->addEntity(prop.Shadow(Effort::Draft));
        print += prop.ShadowPrint();
        for (const glm::vec3& corner : prop.AsBody().Bounds().Corners()) seen.Include(sunLens.Own(corner));
    }
    if (std::exchange(movingPrint, print) == print) return;
    device.Fit(movingDepths, size, size, Target::OnlyDepth);
    toMovingDepths = {0, 0, -1, -1};  // beside the map
    if (seen.IsEmpty()) return;

    Lens lens = sunLens;
    lens.low = glm::vec2(seen.low) - margin;
    lens.high = glm::vec2(seen.high) + margin;
    device.Draw(*scene, lens, movingDepths, movingDepths.Whole(), Color());
    toMovingDepths = glm::vec4(sunLens.high - sunLens.low, sunLens.low - lens.low) /
                     glm::vec4(lens.high - lens.low, lens.high - lens.low);
}

bool Stage::IsTraced(const Shot& shot, Effort effort) const {
    return effort == Effort::Best && !order.day.isOpenAir && !shot.lens.isOrthographic && !room.IsEmpty() &&
           room.DistanceTo(shot.lens.eye) == 0;
}

Picture Stage::Trace(const Shot& shot, int width, int height) {
    worker.SetPaused(true);
    const Finally goOn{[this] { worker.SetPaused(false); }};
    if (!scenery) {
        std::vector<Scenery::Piece> pieces;
        for (const auto& [renderer, standing] : props) pieces.push_back({standing.prop->AsBody(), renderer});
        std::ranges::sort(pieces, {}, [](const Scenery::Piece& piece) { return piece.body.id; });
        scenery = std::make_shared<Scenery>(pieces, order.day);
    }
    Film film{ExposureOf(LightRole::Room), ExposureOf(LightRole::Outdoors), *GroundOf(shot, true)};
    // The exposure goes by the light that arrives. Where walls and floor throw most of it back, all would be one white.
    film.indoors *= std::min(1.0f, brightestRoom / Brightness(scenery->MeanOfRoom() * film.indoors));
    return TracePicture(*scenery, shot, film, width, height);
}

void Stage::Draw(const Shot& shot, bool isFirst, Effort effort, const Target& target, const Area& area) {
    DrawShadows(effort);
    const float pixel = shot.coarseness * (shot.lens.high.y - shot.lens.low.y) / float(area.height);
    const auto scene = device.Hold(device.Engine().createScene());
    for (const auto& [renderer, standing] : props) {
        const Prop& prop = *standing.prop;
        const float distance = shot.lens.isOrthographic ? 1 : prop.AsBody().Bounds().DistanceTo(shot.lens.eye);
        const utils::Entity drawn = prop.Drawn(effort, pixel * distance);
        if (!drawn || !shot.Sees(prop.Layer())) continue;
        prop.ForEachSurface(effort,
                            [&](filament::MaterialInstance& surface) { SetUp(surface, shot, effort, prop.Role()); });
        scene->addEntity(drawn);
    }
    for (SceneDrawing* drawing : drawings)
        if (const utils::Entity entity = shot.Sees(drawing->Layer()) ? drawing->Prepare() : utils::Entity())
            scene->addEntity(entity);

    device.Draw(*scene, shot.lens, target, area, GroundOf(shot, isFirst));
}

void Stage::Patch(Shot shot, bool isFirst, const Target& target, const Area& area) {
    if (const auto ground = GroundOf(shot, isFirst)) {
        plain->setParameter("color", ToGpu(*ground));
        device.Cover(target, area, *plain);
    }
    shot.ground = Shot::Ground::PictureBefore;
    shot.lens = shot.lens.Part(area, target.width, target.height);
    Draw(shot, false, Effort::Draft, target, area);
}

std::optional<Color> Stage::GroundOf(const Shot& shot, bool isFirst) const {
    if (shot.ground == Shot::Ground::Sky) return SkyColor();
    return shot.ground == Shot::Ground::Color || isFirst ? std::optional(shot.color) : std::nullopt;
}

void Stage::SetUp(filament::MaterialInstance& surface, const Shot& shot, Effort effort, LightRole role) const {
    constexpr float endless = 1e4f;
    // A plan has no depth to tell a table from a floor of the same wood, so its floor and its sunshine stand back.
    const bool isPlan = shot.lens.isOrthographic && shot.lens.axes[2].y < -0.99f;
    surface.setParameter("sunDepths", sun->depths.depth.get(), Comparing(Sampler::MagFilter::LINEAR));
    surface.setParameter("toSunDepths", ToGpu(ToDepths(sunLens)));
    surface.setParameter("movingDepths", movingDepths.depth.get(), Comparing(Sampler::MagFilter::NEAREST));
    surface.setParameter("toMovingDepths", ToGpu(toMovingDepths));
    const float sunWidth = std::max(sunLens.high.x - sunLens.low.x, sunLens.high.y - sunLens.low.y);
    const float texel = sunWidth / float(sun->depths.width),
                blur = std::max(texel, effort == Effort::Best ? 0.011f : 0.007f);
    surface.setParameter("sunBlur", blur / sunWidth);
    surface.setParameter("sunLift", blur + 1.3f * texel);
    surface.setParameter("toSun", ToGpu(order.day.toSun));
    surface.setParameter("sun", ToGpu(order.day.sun * (isPlan ? sunOfPlans : 1)));
    surface.setParameter("reflections", reflections.get(), betweenLevels);
    surface.setParameter("reflectionPoint", ToGpu(order.reflectionPoint.value_or(glm::vec3(0))));
    surface.setParameter("roomLow", ToGpu(room.IsEmpty() ? glm::vec3(-endless) : room.low));
    surface.setParameter("roomHigh", ToGpu(room.IsEmpty() ? glm::vec3(endless) : room.high));
    surface.setParameter(
        "eye", ToGpu(shot.lens.isOrthographic ? glm::vec4(-shot.lens.axes[2], 0) : glm::vec4(shot.lens.eye, 1)));
    surface.setParameter("exposure", ToGpu(ExposureOf(role) * (isPlan && role == LightRole::Room ? floorOfPlans : 1)));
    surface.setParameter("isGraded", float(shot.isGraded));
    surface.setParameter("dither", shot.isDithered ? 2.0f / 255 : 0.0f);
}

/// At a room's exposure all outdoors would be white.
glm::vec3 Stage::ExposureOf(LightRole role) const {
    const bool isOutside = role == LightRole::Outdoors && !order.day.isOpenAir;
    return isOutside ? glm::vec3(std::min(exposure, brightestOutdoors)) : whiteBalance * exposure;
}

/// Seen from a room the sky is all but white, and keeps a little of its colour.
Color Stage::SkyColor() const {
    const glm::vec3 sky = glm::max(order.day.sky, 1e-4f);
    const glm::vec3 tint = glm::pow(sky / std::max({sky.r, sky.g, sky.b}), glm::vec3(0.6f, 0.35f, 0.35f)) * 0.99f;
    return {tint.r, tint.g, tint.b, 1};
}

}  // namespace engine
