#include "content/tool/catalogue/Workshop.h"

#include "content/tool/catalogue/Patterns.h"
#include "engine/assets/Pack.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Prefab.h"
#include "room/editing/FloorFurnitureGameObject.h"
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
    const std::string before = workshop.package.Find("Scopia#338").recipe.Hash();
    EXPECT_ANY_THROW(workshop.package.Find("Scopia#9999"));
    EXPECT_EQ(workshop.package.Find("Scopia#338").recipe.Hash(), before);
}

TEST_F(WorkshopTest, SaysWhatLeadsNowhere) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"Scopia#338", "Scopia#9999", "no model Scopia#9999"},
        {"Scopia#338", "Nowhere#1", "Nowhere.sh3f cannot be read"},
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
