#include "engine/pictures/Material.h"

#include "engine/pictures/Texture.h"

namespace engine {
namespace {

const KnownAsset<Material> known;

const std::map<std::string_view, float Material::*> properties{{"_Metallic", &Material::metallic},
                                                               {"_Glossiness", &Material::smoothness},
                                                               {"_Emission", &Material::emission},
                                                               {"_OcclusionStrength", &Material::occlusionStrength}};

}  // namespace

void Material::SetFloat(std::string_view property, float value) {
    const auto named = properties.find(property);
    if (named == properties.end()) throw std::invalid_argument(fmt::format("a material has no property {}", property));
    this->*named->second = value;
}

Shared<Material> Material::Copy() const { return std::make_shared<Material>(*this); }

void Material::CopyPropertiesFrom(const Material& other) {
    Material taken = other;
    taken.name = name;
    taken.shader = shader;
    *this = taken;
}

}  // namespace engine
