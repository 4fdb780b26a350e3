#include "engine/pictures/Material.h"

#include "engine/pictures/Texture.h"

namespace engine {
namespace {

const KnownAsset<Material> known;

const std::map<std::string_view, float Material::*> properties{{"_Metallic", &Material::metallic},
                                                               {"_Glossiness", &Material::smoothness},
                                                               {"_Emission", &Material::emission},
                                                               {"_OcclusionStrength", &Material::occlusionStrength}};

float Material::* PropertyNamed(std::string_view name) {
    const auto property = properties.find(name);
    if (property == properties.end()) throw std::invalid_argument(fmt::format("a material has no property {}", name));
    return property->second;
}

}  // namespace

float Material::GetFloat(std::string_view property) const { return this->*PropertyNamed(property); }

void Material::SetFloat(std::string_view property, float value) { this->*PropertyNamed(property) = value; }

bool Material::HasProperty(std::string_view property) const { return properties.contains(property); }

Shared<Material> Material::Copy() const { return std::make_shared<Material>(*this); }

void Material::CopyPropertiesFrom(const Material& other) {
    Material taken = other;
    taken.name = name;
    taken.shader = shader;
    *this = taken;
}

}  // namespace engine
