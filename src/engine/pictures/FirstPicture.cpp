#include "engine/pictures/FirstPicture.h"

#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/gpu/Workshop.h"
#include "engine/pictures/light/Solid.h"
#include "engine/tasks/Background.h"

namespace engine {

bool PrepareFirstPicture() { return !Workshop::Get() || Workshop::Get()->PrepareUnseen(); }

void Provisions::Add(const GameObject& object) {
    if (!Workshop::Get()) return;
    for (const MeshRenderer* renderer : ShownRenderersBelow(object)) {
        if (!HasSomethingToDraw(*renderer)) continue;
        stock->made.push_back(renderer->mesh);  // or the next pack that holds it would bring another
        ++stock->underWay;
        const auto body = std::make_shared<Body>();
        body->toWorld = ToWorld(*renderer);
        body->isRoom = renderer->lightRole == LightRole::Room;
        for (int slot = 0; slot < renderer->mesh->SubmeshCount(); ++slot)
            body->coats.push_back(Coat::Of(MaterialAt(*renderer, slot), glm::vec3(1), renderer->castsShadows, {}));
        const auto solid = std::make_shared<std::shared_ptr<const Solid>>();
        RunInBackground(
            [body, solid, order = ShapeOrder(*renderer, renderer->lightDetail)] {
                body->shape = ShapeOf(order);
                *solid = SolidOf(*body);
            },
            [solid, kept = stock] {
                kept->made.push_back(*solid);
                --kept->underWay;
            });
        for (const Shared<Material>& material : renderer->sharedMaterials)
            if (material) Add(*material);
    }
}

void Provisions::Add(const Material& material) {
    if (!Workshop::Get()) return;
    for (const Shared<Texture>& texture : Prop::TexturesOf(material)) {
        if (std::ranges::count(stock->made, std::shared_ptr<const void>(texture)) > 0) continue;
        stock->made.push_back(texture);
        if (Workshop::Get()->textures.Has(*texture)) continue;
        ++stock->underWay;
        const auto pixels = std::make_shared<Picture>();
        RunInBackground([pixels, texture] { *pixels = texture->Pixels(); },
                        [pixels, texture, kept = stock] {
                            if (Workshop* workshop = Workshop::Get())
                                workshop->textures.Of(texture, std::move(*pixels));
                            --kept->underWay;
                        });
    }
}

}  // namespace engine
