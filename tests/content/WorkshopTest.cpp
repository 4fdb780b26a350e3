#include "content/tool/catalogue/Workshop.h"

#include "content/tool/catalogue/Patterns.h"
#include "engine/assets/Pack.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Prefab.h"
#include "room/editing/furniture/FloorFurnitureGameObject.h"
#include "tests/support/LoopTest.h"

namespace {

using namespace content;
using glm::vec3;
namespace files = engine::files;

const engine::Path samples = test::ProjectFolder() / "content/catalogue";

MATCHER_P(IsAt, place, "") { return glm::distance(arg, place) < 0.004f; }

class WorkshopTest : public test::LoopTest {
protected:
    /// A workshop whose files differ from the samples' by one replacement.
    Workshop Changed(const std::string& what, const std::string& with) const {
        for (const std::string& name : files::ListBelow(samples))
            files::Write(folder / name, engine::Replace(files::ReadText(samples / name), what, with));
        return Workshop(folder);
    }

    Workshop workshop{samples};
};

TEST_F(WorkshopTest, ProductsHaveTheirSizeAndMeetTheRoomAtTheOrigin) {
    const std::tuple<const char*, vec3, vec3> cases[] = {
        {"SF001", {-0.995f, 0, -0.42f}, {0.995f, 0.8f, 0.42f}},     // a sofa on the floor
        {"KR188", {-0.615f, -0.355f, 0}, {0.615f, 0.355f, 0.06f}},  // a television on the wall
        {"LS177", {-0.25f, -0.9f, -0.25f}, {0.25f, 0, 0.25f}},      // a pendant built from shapes
    };
    for (const auto& [sku, low, high] : cases) {
        const Extent extent = workshop.ModelOf(workshop.range.Find(sku)).Bounds();
        EXPECT_THAT(extent.low, IsAt(low)) << sku;
        EXPECT_THAT(extent.high, IsAt(high)) << sku;
    }
}

/// A binary glTF file of one triangle, which holds its own picture.
std::string GlbOf(const engine::Bytes& picture, const std::string& tint = "", const std::string& repeat = "") {
    const std::array<float, 15> corners{0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1};  // three places, three UVs
    std::string data(reinterpret_cast<const char*>(corners.data()), sizeof corners);
    data += engine::AsText(picture);
    std::string json = fmt::format(
        R"({{"asset": {{"version": "2.0"}}, "scenes": [{{"nodes": [0]}}], "nodes": [{{"mesh": 0}}],
        "meshes": [{{"primitives": [{{"attributes": {{"POSITION": 0, "TEXCOORD_0": 1}}, "material": 0}}]}}],
        "extensionsUsed": ["KHR_texture_transform"],
        "materials": [{{"name": "cloth", "pbrMetallicRoughness": {{{}"baseColorTexture": {{"index": 0{}}}}}}}],
        "textures": [{{"source": 0}}], "images": [{{"bufferView": 2, "mimeType": "image/png"}}],
        "accessors": [{{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3", "min": [0, 0, 0], "max": [1, 1, 0]}},
                      {{"bufferView": 1, "componentType": 5126, "count": 3, "type": "VEC2"}}],
        "bufferViews": [{{"buffer": 0, "byteLength": 36}}, {{"buffer": 0, "byteOffset": 36, "byteLength": 24}},
                        {{"buffer": 0, "byteOffset": 60, "byteLength": {}}}], "buffers": [{{"byteLength": {}}}]}})",
        tint, repeat, picture.size(), data.size());
    for (std::string* chunk : {&json, &data}) chunk->resize((chunk->size() + 3) / 4 * 4, ' ');
    const auto number = [](std::size_t value) {
        const auto word = std::uint32_t(value);
        return std::string(reinterpret_cast<const char*>(&word), sizeof word);
    };
    return "glTF" + number(2) + number(28 + json.size() + data.size()) + number(json.size()) + "JSON" + json +
           number(data.size()) + std::string("BIN\0", 4) + data;
}

constexpr const char* colladaOfClearCloth =
    R"(<COLLADA xmlns="http://www.collada.org/2005/11/COLLADASchema" version="1.4.1">
<library_effects><effect id="e"><profile_COMMON><technique sid="t"><lambert>
  <diffuse><color>1 0 0 1</color></diffuse><transparent opaque="A_ONE"><color>1 1 1 1</color></transparent>
  <transparency><float>0</float></transparency></lambert></technique></profile_COMMON></effect></library_effects>
<library_materials><material id="cloth" name="cloth"><instance_effect url="#e"/></material></library_materials>
<library_geometries><geometry id="g"><mesh>
  <source id="p"><float_array id="a" count="9">0 0 0 1 0 0 0 1 0</float_array><technique_common>
    <accessor source="#a" count="3" stride="3"><param name="X" type="float"/><param name="Y" type="float"/>
    <param name="Z" type="float"/></accessor></technique_common></source>
  <vertices id="v"><input semantic="POSITION" source="#p"/></vertices>
  <triangles count="1" material="m"><input semantic="VERTEX" source="#v" offset="0"/><p>0 1 2</p></triangles>
</mesh></geometry></library_geometries>
<library_visual_scenes><visual_scene id="s"><node><instance_geometry url="#g"><bind_material><technique_common>
  <instance_material symbol="m" target="#cloth"/></technique_common></bind_material></instance_geometry></node>
</visual_scene></library_visual_scenes><scene><instance_visual_scene url="#s"/></scene></COLLADA>)";

TEST_F(WorkshopTest, ABuildersOwnModelIsTakenWithItsPicture) {
    const engine::Bytes red = engine::Picture(8, 8, {1, 0, 0, 1}).ToPng();
    files::Write(folder / "own/sofa.glb", GlbOf(red));
    files::Write(folder / "own/old/sofa.dae", colladaOfClearCloth);
    files::Write(folder / "own/new/sofa.obj",
                 "mtllib sofa.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nvt 0 0\nvt 1 0\nvt 0 1\nusemtl cloth\nf 1/1 2/2 3/3\n");
    files::Write(folder / "own/new/sofa.mtl", "newmtl cloth\nmap_Kd red.png\n");
    files::Write(folder / "own/new/red.png", red);
    files::Write(folder / "own/new/license.txt", "CC BY, by somebody");

    Workshop own = Changed("", "");
    for (const auto& [file, hasPicture] :
         {std::pair("own/sofa.glb", true), {"own/old/sofa.dae", false}, {"own/new/sofa.obj", true}}) {
        const Model model = own.ModelOf({.model = file, .size = {2, 1, 1}});
        ASSERT_EQ(model.parts.size(), 1u) << file;
        const engine::Material& cloth = *model.parts[0].material;
        EXPECT_EQ(cloth.name, "cloth") << file;
        EXPECT_EQ(cloth.renderMode, engine::RenderMode::Opaque) << file;
        EXPECT_EQ(bool(cloth.mainTexture), hasPicture) << file;
    }
    EXPECT_EQ(own.models.Find("own/sofa.glb").licence, "");
    EXPECT_EQ(own.models.Find("own/new/sofa.obj").licence, "CC BY, by somebody");

    files::Write(folder / "own/new/red.png", engine::Picture(8, 8, {0, 1, 0, 1}).ToPng());
    for (const auto& [file, isMadeAnew] : {std::pair("own/sofa.glb", false), {"own/new/sofa.obj", true}})
        EXPECT_EQ(Workshop(folder).models.Find(file).recipe.Hash() != own.models.Find(file).recipe.Hash(), isMadeAnew);
}

TEST_F(WorkshopTest, AGltfsMaterialSaysHowItsPictureIsLaidOn) {
    files::Write(folder / "own/sofa.glb",
                 GlbOf(engine::Picture(8, 8, {1, 1, 1, 0}).ToPng(), R"("baseColorFactor": [0.214, 1, 1, 1], )",
                       R"(, "extensions": {"KHR_texture_transform":
                           {"scale": [4, 2], "rotation": 1.5707963, "offset": [0.5, 0]}})"));
    Workshop own = Changed("", "");
    const Model model = own.ModelOf({.model = "own/sofa.glb", .size = {2, 1, 1}});
    const auto& [cloth, shape] = model.parts.at(0);
    EXPECT_NEAR(cloth->color.r, 0.5f, 0.002f);
    EXPECT_EQ(cloth->renderMode, engine::RenderMode::Opaque);
    glm::vec2 farthest(0);
    for (const auto& vertex : shape.vertices) farthest = glm::max(farthest, vertex.uv);
    EXPECT_NEAR(farthest.x, 2.5f, 0.001f);
    EXPECT_NEAR(farthest.y, 5, 0.001f);  // from the lower edge: the file counts from the upper one
}

TEST_F(WorkshopTest, WhatAGltfNeedsAndCannotBeReadIsNamedUnlessItIsReplaced) {
    for (const auto& [need, isShape] : {std::pair("EXT_texture_webp", false), {"KHR_mesh_quantization", true}}) {
        const std::string needs = fmt::format(R"("extensionsRequired": ["{}"], )", need);
        files::Write(folder / "own/sofa.glb", GlbOf(engine::Picture(8, 8).ToPng(), needs));
        Workshop own = Changed("", "");
        const auto isNamed = testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(need));
        EXPECT_THAT([&] { own.ModelOf({.model = "own/sofa.glb"}); }, isNamed);
        const auto inLinen = [&] {
            own.ModelOf({.model = "own/sofa.glb", .parts = {{"*", "linen"}}, .size = {2, 1, 1}});
        };
        if (isShape) EXPECT_THAT(inLinen, isNamed);
        else EXPECT_NO_THROW(inLinen());
    }
}

TEST_F(WorkshopTest, AModelsPictureIsFoundWhateverItsMakersSystemCallsIt) {
    files::Write(folder / "own/red cloth.png", engine::Picture(8, 8, {1, 0, 0, 1}).ToPng());
    files::Write(folder / "own/sofa.obj",
                 "mtllib sofa.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nvt 0 0\nvt 1 0\nvt 0 1\nusemtl cloth\nf 1/1 2/2 3/3\n");
    for (const char* name : {R"(C:\Users\Me\Red cloth.png)", "../pictures/RED CLOTH.PNG", "red%20cloth.png"}) {
        files::Write(folder / "own/sofa.mtl", fmt::format("newmtl cloth\nmap_Kd {}\n", name));
        EXPECT_TRUE(Changed("", "").ModelOf({.model = "own/sofa.obj"}).parts.at(0).material->mainTexture) << name;
    }
    files::Write(folder / "own/legs/wood.png", engine::Picture(8, 8, {1, 0, 0, 1}).ToPng());
    files::Write(folder / "own/top/wood.png", engine::Picture(8, 8, {0, 0, 1, 1}).ToPng());
    files::Write(folder / "own/sofa.mtl", "newmtl cloth\nmap_Kd top\\wood.png\n");
    const Model model = Changed("", "").ModelOf({.model = "own/sofa.obj"});
    EXPECT_GT(model.parts.at(0).material->mainTexture->Pixels().At(0, 0).b, 0.9f) << "of two with one name";
}

TEST_F(WorkshopTest, AnUnknownStuffIsToldWithItsFinishsLine) {
    const Workshop own = Changed("stuff: sheer}", "stuff: sheeer}");
    EXPECT_THAT([&] { own.RecipeOfMaterial("mat-c-7"); },
                testing::ThrowsMessage<Mistake>(testing::StartsWith(own.range.Find("mat-c-7").entry.Where())));
}

TEST_F(WorkshopTest, WhatCannotBeDrawnOfAModelIsToldWithItsProductsLine) {
    std::string parts = "mtllib sofa.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\n", materials;
    for (int i = 0; i < 101; ++i) {
        parts += fmt::format("usemtl m{}\nf 1 2 3\n", i);
        materials += fmt::format("newmtl m{}\n", i);
    }
    files::Write(folder / "own/sofa.obj", parts);
    Workshop own = Changed("model: Scopia#76,", "model: own/sofa.obj,");
    const Article& sofa = own.range.Find("SF010");
    for (const auto& [slip, problem] : {std::pair(" map_Kd red.png\n", "red.png"), {"", "101 materials"}}) {
        files::Write(folder / "own/sofa.mtl", materials + slip);
        EXPECT_THAT([&] { own.WholeModelOf(sofa); },
                    testing::ThrowsMessage<Mistake>(
                        testing::AllOf(testing::StartsWith(sofa.entry.Where()), testing::HasSubstr(problem))));
    }
}

TEST_F(WorkshopTest, SofaFacesForwardAndItsTrianglesFaceOutwards) {
    Extent back;
    float volume = 0;
    for (const auto& [material, shape] : workshop.ModelOf(workshop.range.Find("SF001")).parts)
        for (std::size_t i = 0; i < shape.indices.size(); i += 3) {
            const auto corner = [&](int k) { return shape.vertices[shape.indices[i + k]].position; };
            if (corner(0).y > 0.7f) back.Take(corner(0));
            volume += glm::dot(corner(0), glm::cross(corner(1), corner(2))) / 6;
        }
    EXPECT_LT(back.high.z, 0);
    EXPECT_GT(volume, 0.2f);
}

TEST_F(WorkshopTest, HeavyModelIsMadeLightAndKeepsItsSize) {
    ModelOrder order{.model = "BlendSwap-CC-0#140", .size = {2, 0.8f, 0.9f}, .triangles = 1000000};
    const std::size_t whole = workshop.ModelOf(order).Triangles();
    order.triangles = 8000;
    const Model light = workshop.ModelOf(order);
    EXPECT_LT(light.Triangles(), whole / 2);
    EXPECT_THAT(light.Bounds().Size(), IsAt(order.size));
}

TEST_F(WorkshopTest, TableComesOutOfItsPackWithItsAccessoriesOnTop) {
    const auto write = [](Workshop& from) {
        return engine::WritePack({engine::Prefab::Of(*from.ObjectOf(from.range.Find("TN029")))});
    };
    const engine::Bytes pack = write(workshop);
    Workshop other(samples);
    other.ObjectOf(other.range.Find("TN037"));
    EXPECT_TRUE(write(other) == pack) << "the bytes depend on what was made before";

    const auto table = engine::Pack::Open(pack)->First<engine::Prefab>()->Build();
    const auto furniture = table->Find<FloorFurnitureGameObject>();
    const auto boundsOf = [](auto object) {
        return object->template Find<engine::MeshRenderer>()->mesh->LocalBounds();
    };
    EXPECT_NEAR(boundsOf(furniture->props).min.y, boundsOf(furniture->meshObject).max.y, 0.003);
}

TEST(ShapeTest, ALeafThatWasCutOffEndsInAPointAndAStemKeepsItsLength) {
    Shape leaf;  // a strip, 10 cm long and 1 cm wide
    for (const float along : {0.f, 0.05f, 0.1f})
        for (const float aside : {0.f, 0.01f}) leaf.vertices.push_back({{along, aside, 0}, {0, 0, 1}});
    leaf.indices = {0, 2, 1, 1, 2, 3, 2, 4, 3, 3, 4, 5};
    PointLeaves(leaf);
    EXPECT_THAT(leaf.vertices[4].position, IsAt(vec3(0.1f, 0.005f, 0)));
    EXPECT_EQ(leaf.vertices[4].position, leaf.vertices[5].position);
    EXPECT_NE(leaf.vertices[2].position, leaf.vertices[3].position);
}

TEST(ShapeTest, AButtonAndTheEdgeOfAPanelGrowAndTheCushionBetweenThemStays) {
    const vec3 button(0.03f, 0.03f, 0.01f), panel(1, 0.5f, 0.02f), cushion(0.6f, 0.5f, 0.2f);
    for (const auto& [size, grown] : {std::pair(button, 0.04f), {panel, 1.01f}, {cushion, 0.6f}}) {
        Shape shape = FormNamed("box", size);
        GrowInlays(shape, 0.005f);
        EXPECT_NEAR(shape.Bounds().Size().x, grown, 1e-5f);
        EXPECT_NEAR(shape.Bounds().Size().z, size.z, 1e-5f);
    }
}

TEST(ShapeTest, AQuiltGrowsThickerAndDoesNotTearAtItsEdges) {
    Shape quilt = FormNamed("box", vec3(2, 0.01f, 1));
    Thicken(quilt, 0.004f);
    EXPECT_GT(quilt.Bounds().Size().y, 0.014f);
    std::set<std::array<float, 3>> corners;
    for (const Shape::Vertex& vertex : quilt.vertices)
        corners.insert({vertex.position.x, vertex.position.y, vertex.position.z});
    EXPECT_EQ(corners.size(), 8U);
}

TEST_F(WorkshopTest, RecipesFollowWhatIsSeenAndNothingElse) {
    struct Case {
        const char *what, *with;
        bool changesPicture, changesPack;
    };
    const Case cases[] = {
        {"en: Pikul round coffee table", "en: Round table", false, false},
        {"oak: {colour: BF9870", "oak: {colour: BF9871", true, true},
        {"walnut: {colour: 7A523A", "walnut: {colour: 7A523B", false, false},
        {"[FL214, 160, -130]", "[FL214, 150, -130]", false, true},
    };
    const Article& table = workshop.range.Find("TN029");
    for (const auto& [what, with, changesPicture, changesPack] : cases) {
        const Workshop changed = Changed(what, with);
        const Article& same = changed.range.Find("TN029");
        EXPECT_EQ(changed.RecipeOf(same).Hash() != workshop.RecipeOf(table).Hash(), changesPicture) << what;
        EXPECT_EQ(changed.RecipeOfObject(same).Hash() != workshop.RecipeOfObject(table).Hash(), changesPack) << what;
    }
}

TEST_F(WorkshopTest, WrongModelLeavesTheRecipesOfItsLibraryAlone) {
    const std::string before = workshop.models.Find("Scopia#338").recipe.Hash();
    EXPECT_ANY_THROW(workshop.models.Find("Scopia#9999"));
    EXPECT_EQ(workshop.models.Find("Scopia#338").recipe.Hash(), before);
}

TEST_F(WorkshopTest, SaysWhatLeadsNowhere) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"Scopia#338", "Scopia#9999", "no model Scopia#9999"},
        {"Scopia#338", "Nowhere#1", "Nowhere.sh3f cannot be read"},
        {"Scopia#338", "sofa.glb", "no file"},
        {"whiteTable: oak", "whiteTabel: oak", "no material \"whiteTabel\""},
        {"whiteTable: oak", "whiteTable: ook", "stuffs.yaml has no \"ook\""},
        {"whiteTable: oak", "whiteTable: oak red", "no colour"},
        {"[FL214, 160, -130]", "[FL999, 160, -130]", "has no \"FL999\""},
        {"[FL214, 160, -130]", "[FL214, 1600, -130]", "nothing to stand on"},
    };
    for (const auto& [what, with, problem] : cases) {
        Workshop changed = Changed(what, with);
        EXPECT_THAT([&] { changed.ObjectOf(changed.range.Find("TN029")); },
                    testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(problem)));
    }
}

TEST_F(WorkshopTest, ASizeInCentimetresIsToldInEachBuild) {
    const std::tuple<const char*, const char*, const char*> slips[] = {
        {"SF001", "size: [1990, 840, 800]", "size: [199, 84, 80]"},
        {"LS177", "size: [500, 500, 900]", "size: [50, 50, 90]"}};
    for (const auto& [sku, right, wrong] : slips) {
        const Workshop changed = Changed(right, wrong);
        EXPECT_THAT([&] { changed.RecipeOfObject(changed.range.Find(sku)); },
                    testing::ThrowsMessage<Mistake>(testing::HasSubstr("times less")));
    }
}

TEST_F(WorkshopTest, AToyOfSomethingLargeAndASetOfSmallThingsHaveTheirOwnSize) {
    const Workshop changed = Changed("Children / Toy:\n", R"(Children / Toy:
- {sku: FL901, model: Scopia#252, at: floor, size: [300, 140, 130], style: Modern, colours: [red], en: Car, th: รถ}
- {sku: FL902, at: floor, size: [1450, 20, 250], style: Modern, colours: [white], en: Plates, th: จาน, shapes: [
   lacquer disc -600 0 0 250 20 250, lacquer disc 0 0 0 250 20 250, lacquer disc 600 0 0 250 20 250]}
)");
    for (const char* sku : {"FL901", "FL902"}) EXPECT_NO_THROW(changed.RecipeOfObject(changed.range.Find(sku))) << sku;
}

/// How far the step across a picture's edge stands out from the greatest step between two columns or rows within it.
double Seam(const engine::Picture& picture, bool isAcross) {
    const int lines = isAcross ? picture.Width() : picture.Height(),
              length = isAcross ? picture.Height() : picture.Width();
    const std::uint8_t* rgba = picture.Rgba().data();
    const auto step = [&](int from, int to) {
        const auto at = [&](int line, int i) { return rgba + 4 * (isAcross ? i * lines + line : line * length + i); };
        int sum = 0;
        for (int i = 0; i < length; i += 4)
            for (int channel = 0; channel < 3; ++channel) sum += std::abs(at(from, i)[channel] - at(to, i)[channel]);
        return sum;
    };
    int greatest = 1;
    for (int line = 1; line < lines; ++line) greatest = std::max(greatest, step(line - 1, line));
    return double(step(lines - 1, 0)) / greatest;
}

TEST(PatternsTest, GrainsAndFinishesTileWithoutASeam) {
    std::map<std::string, engine::Picture> pictures;
    for (const char* grain : {"plaster", "linen", "wool", "wood"}) pictures[grain] = DrawGrain(grain);
    for (const Article& article : Range::Read(samples).articles)
        if (const std::string name = article.entry.Text("pattern", ""); !name.empty() && !pictures.contains(name))
            pictures[name] = DrawPattern(name, {vec3(0.9f), vec3(0.3f), vec3(0.6f)}, {0.8f, 0.8f}).Fitted(512);
    for (const auto& [name, picture] : pictures)
        EXPECT_LT(std::max(Seam(picture, true), Seam(picture, false)), 1.15) << name;
    EXPECT_GT(Seam(pictures["concrete"].Cut(0, 0, 400, 400), true), 1.15) << "the measure sees no seam at all";
}

}  // namespace
