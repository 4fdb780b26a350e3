#pragma once
#include "engine/Engine.h"

namespace engine {

class Texture;

/// The kinds of material, by the names that `Material::shader` takes. Any other name is drawn as `standard`.
namespace shaders {
inline constexpr const char* standard = "Standard";      ///< lit by sun and sky
inline constexpr const char* avp = "AVP";                ///< lit as well; a kind that copies of it keep
inline constexpr const char* backdrop = "Backdrop";      ///< the view from a window; as it is at an emission of 2
inline constexpr const char* unlit = "Unlit";            ///< its colour and texture exactly as they are
inline constexpr const char* shadowOnly = "ShadowOnly";  ///< not drawn; still casts its shadow and throws light back
}  // namespace shaders

enum class RenderMode {
    Opaque,
    Cutout,       ///< holes where the texture's alpha is below a half: leaves
    Transparent,  ///< see-through by its alpha; casts no shadow
};
constexpr std::string_view WordsFor(RenderMode) { return "opaque, cutout, transparent"; }

/// How a surface looks. Fields may be changed at any time; the next picture shows it.
class Material : public Asset {
public:
    std::string shader = shaders::standard;
    RenderMode renderMode = RenderMode::Opaque;
    Color color{1, 1, 1, 1};         ///< sRGB; multiplies the main texture
    Shared<Texture> mainTexture;     ///< not a RenderTexture
    Vector2 mainTextureScale{1, 1};  ///< repeats in a mesh's UV from 0 to 1
    float metallic = 0;              ///< "_Metallic", 0 to 1
    float smoothness = 0.4f;         ///< "_Glossiness": 1 less the roughness
    float reflectance = 0.5f;        ///< how much a non-metal mirrors: 0.35 cloth, 0.5 most things, 0.6 varnish
    float emission = 0;              ///< "_Emission": light of its own, in its colour; 1 looks like a wall in daylight
    Color emissionColor{1, 1, 1, 1};
    float occlusionStrength = 1;  ///< "_OcclusionStrength"; only kept: rays find the shade of what is really there
    bool isThin = false;          ///< leaf, curtain, lamp shade: light shines through

    /// Fine structure such as weave or wood: slope in red and green, brightness in blue, each 0.5 where there is none.
    /// It is laid on from three sides by the place in the mesh, so it needs no UVs.
    Shared<Texture> grain;
    Vector2 grainScale{1, 1};     ///< repeats a metre
    float grainRelief = 0;        ///< 0.1 plaster, 0.5 linen, 0.9 wool
    float grainShade = 0;         ///< how far its blue changes the brightness: 0.03 plaster, 0.5 wood
    bool isGrainUpright = false;  ///< on upright faces it runs up, not along

    /// By the names above. Another name throws.
    void SetFloat(std::string_view property, float value);

    /// A new one that is alike, name included. Textures are shared.
    Shared<Material> Copy() const;
    /// Takes over everything but name and shader.
    void CopyPropertiesFrom(const Material& other);

    MORE_FIELDS(Asset, shader, renderMode, color, mainTexture, mainTextureScale, metallic, smoothness, reflectance,
                emission, emissionColor, occlusionStrength, isThin, grain, grainScale, grainRelief, grainShade,
                isGrainUpright)
};

}  // namespace engine
