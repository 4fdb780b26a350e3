#pragma once

#include "content/tool/catalogue/ModelFiles.h"
#include "content/tool/catalogue/Range.h"

namespace engine {
class Material;
class Texture;
}  // namespace engine

namespace content {

/// The files count to the right as seen by somebody who faces the front, which is towards -x.
inline glm::vec3 FromTheFront(float right, float up, float front) { return {-right, up, front}; }

/// Triangles with their materials, not yet an object.
struct Model {
    struct Part {
        engine::Shared<engine::Material> material;
        Shape shape;
    };
    std::vector<Part> parts;

    /// Joins the part that has the same material.
    void Add(const engine::Shared<engine::Material>& material, const Shape& shape);
    void Add(const Model& other);
    void Transform(const glm::mat4& by);
    /// Turns it clockwise seen from above, then moves it.
    Model Placed(const glm::vec3& at, float yaw = 0) const;
    Extent Bounds() const;
    std::size_t Triangles() const;
    /// An object outside the world whose renderer has one slot for each part.
    std::unique_ptr<engine::GameObject> ToObject(const std::string& name) const;
};

/// Something that stands on a product, in the product's own space.
struct Accessory {
    Model model;
    glm::vec3 at{};
    float yaw = 0;
    bool hasOwnSides = false;  ///< it stays an object of its own
};

enum class Mounting;
/// The height of the highest face right below or above a point of the plan (x, z); none where there is none.
std::optional<float> TopAt(const Model& model, glm::vec2 point);

/// A product that can be placed in a room, with the children "mesh" and, where there are accessories, "props".
std::unique_ptr<engine::GameObject> Rigged(const std::string& name, Mounting mounting, const Model& body,
                                           const std::vector<Accessory>& accessories);

/// How a model is taken over.
struct ModelOrder {
    std::string model;  ///< as ModelFiles knows it
    std::map<std::string, std::string> parts =
        {};                        ///< its materials, or "*", with the stuffs that replace them; "-" drops one
    glm::vec3 size{};              ///< metres, after the turn; without one, its file's
    float yaw = 0;                 ///< clockwise seen from above
    std::size_t triangles = 8000;  ///< about as many are kept, unless that would spoil its form
    float inlays = 0;              ///< metres that buttons and panels in cloth grow by at each side
    bool isThin = false;
    glm::vec4 blank{};  ///< a rectangle to paint out of its pictures: left, top, width, height from 0 to 1
};

/// Makes materials, models and products from content/catalogue. All of it takes time, so use it in makers; steps only
/// ask for recipes. Materials and textures are made once and shared by all who ask: copy one before changing it.
class Workshop {
public:
    /// `folder` is content/catalogue. Throws where its files cannot be read.
    explicit Workshop(const std::filesystem::path& folder);

    const Range range;
    const ModelFiles models;

    /// A name of stuffs.yaml, with a colour of its own where one follows: "plaster", "linen 8A9E92".
    /// Or the SKU of a finish, in either case: "mat-f-1". Finishes expect meshes whose UVs count metres.
    engine::Shared<engine::Material> MaterialOf(const std::string& name);
    Recipe RecipeOfMaterial(const std::string& name) const;

    /// Its front faces +z, and it stands on the origin with the middle of its footprint.
    Model ModelOf(const ModelOrder& order);
    Recipe RecipeOf(const ModelOrder& order) const;
    /// From lines as under "shapes" in products.yaml, whose numbers count so many metres.
    Model ModelOfShapes(const Entry& shapes, float unit);
    Recipe RecipeOfShapes(const Entry& shapes) const;

    /// A product without its accessories. Its front faces +z. The origin is where it meets the room: the middle of its
    /// footprint, of its back (wall) or of its top (ceiling).
    Model ModelOf(const Article& product);
    Recipe RecipeOf(const Article& product) const;
    void CheckSize(const Article& product) const;
    /// None for most products.
    std::vector<Accessory> AccessoriesOf(const Article& product);
    /// The product with its accessories.
    Model WholeModelOf(const Article& product);
    Recipe RecipeOfWholeModel(const Article& product) const;
    /// The product as its pack holds it, outside the world: with its furniture component, colliders and markers.
    std::unique_ptr<engine::GameObject> ObjectOf(const Article& product);
    Recipe RecipeOfObject(const Article& product) const;
    /// As its card shows it: with its accessories, and with a gleam on its mirrors, which have no room to show.
    Model PortraitOf(const Article& product);
    Recipe RecipeOfPortrait(const Article& product) const;

private:
    engine::Shared<engine::Material> MakeStuff(const std::string& name);
    engine::Shared<engine::Material> MakeFinish(const Article& finish);
    engine::Shared<engine::Texture> Drawn(const std::string& name, const std::function<engine::Bytes()>& draw);
    Entry StuffNamed(const std::string& name) const;

    Entry stuffs;
    std::map<std::string, engine::Shared<engine::Material>> materials;
    std::map<std::string, engine::Shared<engine::Texture>> textures;
    std::map<std::string, Model> accessories;  ///< by SKU, where they stand on nothing
};

}  // namespace content
