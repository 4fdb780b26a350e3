/// The catalogue drawer with 10,000 products, against the same with as many as the sample has.
#include "bench/Ratio.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Hand.h"
#include "engine/ui/ScrollView.h"
#include "room/interface/RoomUIController.h"
#include "tests/support/RoomTest.h"

namespace {

class FullCatalogue : public test::RoomTest {
public:
    void TestBody() override {
        Enter();
        const auto [opening, scrolling] = Measure(200);
        const auto [openingMany, scrollingMany] = Measure(10'000);
        // The grid stands after half a second either way. What counts is that no frame is lost on the way.
        bench::Report("catalogue drawer, opening: what 10,000 products add / a frame", (openingMany - opening) / frame,
                      0.5);
        bench::Report("catalogue drawer, scrolling: 10,000 products / 200", scrollingMany / scrolling, 1.2);
        TearDown();
    }

private:
    void Offer(int count) {
        JsonControlProduct& tables = Catalogue().jsonControlProduct;
        const auto picture = engine::Sprite::FromPixels(engine::Picture(1, 1));
        for (; offered < count; ++offered) {
            const std::string sku = fmt::format("P{}", offered), category = fmt::format("Kind {}", offered % 12);
            data->AddSpriteToDictionary(AddProduct(sku, 1000).ImageKeys().front(), picture);
            if (offered == 0) tables.dicViewCategory.Add("Furniture-Floor");
            if (offered < 12) tables.dicViewCategory["Furniture-Floor"].list.push_back(category);
            if (offered < 12) tables.dicProductCategory.Add("Furniture-Floor-" + category);
            tables.dicProductCategory["Furniture-Floor-" + category].listData.list.push_back(sku);
        }
    }

    /// The seconds of work from the tap until the grid stands, and of a second of scrolling.
    std::pair<double, double> Measure(int products) {
        Offer(products);
        double opening = std::numeric_limits<double>::infinity(), scrolling = opening;
        for (int run = 0; run < 10; ++run) {
            Zimbrel_Zaduv::RoomUIController::instance->currentFeature_view.clear();
            opening =
                std::min(opening, bench::SecondsOf([&] { engine::hand::Tap("FeatureBar/Furniture"), Pass(0.7); }));
            const auto grid = engine::hand::Find("Products")->Find<engine::ScrollView>();
            scrolling = std::min(scrolling, bench::SecondsOf([&] {
                                     for (int turn = 0; turn < 60; ++turn) grid->OnWheel({0, -1}), Step();
                                 }));
            if (grid->Offset(engine::Y) < 1000) throw std::logic_error("the grid did not scroll");
            engine::hand::Tap("CatalogueDrawer/Hide"), Pass(0.5);
        }
        return {opening, scrolling};
    }

    int offered = 0;
};

}  // namespace

int main() { FullCatalogue().TestBody(); }
